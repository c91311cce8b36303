#include "engine/app/platform.h"

#include <chrono>

namespace engine {

double Platform::seconds() const {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

void messageBox(const std::string& text, const std::string& title) {
    if (Platform* platform = Platform::find())
        platform->showMessage(text, title);
    else
        logLine("%s: %s", title.c_str(), text.c_str());
}

} // namespace engine
