#include "engine/base/decimal.h"

#include <cmath>
#include <locale.h>
#include <stdlib.h>
#include <string>

namespace engine {

// A phone's standard library has from_chars for whole numbers only.
std::optional<double> readDecimal(std::string_view text) {
    if (text.empty() || text.find_first_not_of("0123456789+-.eE") != text.npos)
        return {};
    static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
    const std::string copy(text);
    char* end;
    const double number = strtod_l(copy.c_str(), &end, plain);
    return *end == '\0' && std::isfinite(number) ? std::optional(number) : std::nullopt;
}

} // namespace engine
