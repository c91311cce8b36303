#include "engine/app/platform.h"

namespace engine {

void messageBox(const std::string& text, const std::string& title) {
    if (Platform* platform = Platform::find())
        platform->showMessage(text, title);
    else
        logLine("%s: %s", title.c_str(), text.c_str());
}

} // namespace engine
