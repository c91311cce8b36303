#include "host/java.h"

#include "engine/app/platform.h"
#include "engine/base/log.h"

#include <cstring>
#include <vector>

namespace {

constexpr jint references = 32; // local ones of one call

JNIEnv* environmentOf(JavaVM& vm) {
    void* env = nullptr;
    return vm.GetEnv(&env, JNI_VERSION_1_4) == JNI_OK ? static_cast<JNIEnv*>(env) : nullptr;
}

bool takeException(JNIEnv& env) {
    if (!env.ExceptionCheck())
        return false;
    env.ExceptionDescribe();
    env.ExceptionClear();
    return true;
}

jvalue toJava(JNIEnv& env, const JavaValue& value) {
    jvalue result{};
    if (const int* number = std::get_if<int>(&value))
        result.i = *number;
    else if (const std::string* text = std::get_if<std::string>(&value))
        result.l = javaText(env, *text);
    return result;
}

void reportMissing(const JavaMethod& method, const char* callerFile, int callerLine) {
    if (method.missing == JavaMethod::boxes) {
        engine::messageBox(method.box, "jni error");
    } else if (method.missing == JavaMethod::logs) {
        const char* name = std::strrchr(callerFile, '/');
        engine::logLine("%s %d: error to get methodInfo", name ? name + 1 : callerFile, callerLine);
    }
}

}

// Java's own conversion, since that of JNI knows only an encoding of its own: there a character
// beyond 16 bits, such as an emoji, takes six bytes.
std::string textOf(JNIEnv& env, jstring text) {
    if (!text)
        return {};
    const jclass type = env.GetObjectClass(text);
    const jmethodID getBytes = env.GetMethodID(type, "getBytes", "(Ljava/lang/String;)[B");
    const auto bytes = static_cast<jbyteArray>(env.CallObjectMethod(text, getBytes, env.NewStringUTF("UTF-8")));
    if (takeException(env))
        return {};
    std::string result(std::size_t(env.GetArrayLength(bytes)), '\0');
    env.GetByteArrayRegion(bytes, 0, jsize(result.size()), reinterpret_cast<jbyte*>(result.data()));
    return result;
}

jstring javaText(JNIEnv& env, const std::string& text) {
    const jclass type = env.FindClass("java/lang/String");
    const jmethodID make = env.GetMethodID(type, "<init>", "([BLjava/lang/String;)V");
    const jbyteArray bytes = env.NewByteArray(jsize(text.size()));
    env.SetByteArrayRegion(bytes, 0, jsize(text.size()), reinterpret_cast<const jbyte*>(text.data()));
    return static_cast<jstring>(env.NewObject(type, make, bytes, env.NewStringUTF("UTF-8")));
}

JavaClass::JavaClass(JavaVM& vm, const char* name) : vm(vm) {
    JNIEnv* env = environmentOf(vm);
    const jclass found = env ? env->FindClass(name) : nullptr;
    if (found)
        type = static_cast<jclass>(env->NewGlobalRef(found));
    else if (env)
        takeException(*env);
}

JavaClass::~JavaClass() {
    if (JNIEnv* env = type ? environmentOf(vm) : nullptr)
        env->DeleteGlobalRef(type);
}

bool JavaClass::registerNatives(std::initializer_list<JNINativeMethod> methods) {
    JNIEnv* env = type ? environmentOf(vm) : nullptr;
    return env && env->RegisterNatives(type, methods.begin(), jint(methods.size())) == JNI_OK && !takeException(*env);
}

std::optional<JavaValue> JavaClass::call(const JavaMethod& method, std::initializer_list<JavaValue> arguments,
                                         const char* callerFile, int callerLine) const {
    JNIEnv* env = type ? environmentOf(vm) : nullptr;
    const jmethodID id = env ? env->GetStaticMethodID(type, method.name, method.signature) : nullptr;
    if (!id) {
        if (env)
            env->ExceptionClear();
        reportMissing(method, callerFile, callerLine);
        return {};
    }

    env->PushLocalFrame(references);
    std::vector<jvalue> values;
    for (const JavaValue& argument : arguments)
        values.push_back(toJava(*env, argument));
    JavaValue result;
    switch (std::strchr(method.signature, ')')[1]) {
    case 'V':
        env->CallStaticVoidMethodA(type, id, values.data());
        break;
    case 'I':
        result = int(env->CallStaticIntMethodA(type, id, values.data()));
        break;
    default:
        const auto text = static_cast<jstring>(env->CallStaticObjectMethodA(type, id, values.data()));
        result = env->ExceptionCheck() ? std::string() : textOf(*env, text);
    }
    const bool failed = takeException(*env);
    env->PopLocalFrame(nullptr);
    return failed ? std::nullopt : std::optional(result);
}
