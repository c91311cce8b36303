/*
 * Builds the function signature for an error's text from a type's demangled name, or its raw name
 * when demangling fails.
 */
#include "framework/bytes/blob.h"

#include <cstdlib>
#include <cxxabi.h>

std::string Kelm::signatureOfRead(const std::type_info& type) {
    char* name = abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr);
    const std::string text = std::string("void Kelm::operator>>(const Kelm::TinyBinary&, T&) [with T = ") +
                             (name ? name : type.name()) + "]";
    std::free(name);
    return text;
}
