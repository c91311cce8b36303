#include "host/phone_output.h"

#include <cstdio>
#include <unistd.h>

namespace {

constexpr JavaMethod logMethod{"log", "(Ljava/lang/String;)V", JavaMethod::keepsSilent};

}

PhoneOutput::PhoneOutput(JavaVM& vm, const JavaClass& device) {
    int ends[2];
    if (pipe(ends) != 0)
        return;
    std::fflush(stdout);
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    source = ends[0];
    oldOutput = dup(STDOUT_FILENO);
    dup2(ends[1], STDOUT_FILENO);
    close(ends[1]);
    thread = std::thread([this, &vm, &device] { forward(vm, device); });
}

PhoneOutput::~PhoneOutput() {
    if (!thread.joinable())
        return;
    std::fflush(stdout);
    dup2(oldOutput, STDOUT_FILENO); // the pipe ends with its last writer, and the thread with the pipe
    thread.join();
    close(oldOutput);
    close(source);
}

void PhoneOutput::forward(JavaVM& vm, const JavaClass& device) const {
    void* env = nullptr;
    JavaVMAttachArgs arguments{JNI_VERSION_1_4, nullptr, nullptr};
#ifdef __ANDROID__
    const jint attached = vm.AttachCurrentThreadAsDaemon(reinterpret_cast<JNIEnv**>(&env), &arguments);
#else
    const jint attached = vm.AttachCurrentThreadAsDaemon(&env, &arguments);
#endif
    std::string lines;
    char bytes[4096];
    for (ssize_t count; (count = read(source, bytes, sizeof bytes)) > 0;) { // reads on even without a log
        lines.append(bytes, std::size_t(count));
        std::size_t begin = 0;
        for (std::size_t end; (end = lines.find('\n', begin)) != std::string::npos; begin = end + 1)
            if (attached == JNI_OK)
                device.call(logMethod, {lines.substr(begin, end - begin)});
        lines.erase(0, begin);
    }
    if (attached == JNI_OK)
        vm.DetachCurrentThread();
}
