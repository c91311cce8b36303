// Calls of static Java methods, and the texts that cross on the way.
#pragma once

#include <initializer_list>
#include <jni.h>
#include <optional>
#include <string>
#include <variant>

struct JavaMethod {
    enum Missing { logs, boxes, keepsSilent };

    const char* name;
    const char* signature; // results may be void, int or String; arguments int or String
    Missing missing = logs;
    const char* box = ""; // the text of the box
};
using JavaValue = std::variant<std::monostate, int, std::string>;

class JavaClass {
public:
    JavaClass(JavaVM& vm, const char* name); // on the thread that loads the library
    ~JavaClass();
    JavaClass(const JavaClass&) = delete;
    JavaClass& operator=(const JavaClass&) = delete;

    explicit operator bool() const { return type; } // false: there is no such class
    bool registerNatives(std::initializer_list<JNINativeMethod> methods);

    // Empty when the method is missing or throws; the former is reported as the method says. From any
    // thread that the virtual machine knows.
    std::optional<JavaValue> call(const JavaMethod& method, std::initializer_list<JavaValue> arguments = {},
                                  const char* callerFile = __builtin_FILE(), int callerLine = __builtin_LINE()) const;

private:
    JavaVM& vm;
    jclass type = nullptr;
};

// UTF-8 on our side; null is empty.
std::string textOf(JNIEnv& env, jstring text);
jstring javaText(JNIEnv& env, const std::string& text);
