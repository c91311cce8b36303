// Numbers as files write them: "-12", "0.5", "1e-3". The locale has no say.
#pragma once

#include <optional>
#include <string_view>

namespace engine {

// Nothing: the text isn't one such number from end to end, or that is too large. One that is too small is 0.
std::optional<double> readDecimal(std::string_view text);

} // namespace engine
