// The seam to the device: who shows frames, tells the time and feeds the input services.
#pragma once

#include "engine/base/current.h"

#include <string>

namespace engine {

struct EntryRules;

class Platform : public Current<Platform> {
public:
    virtual ~Platform() = default;

    virtual double seconds() const; // steady clock
    virtual void pump(double) {}    // feeds the input services; waits at most so many seconds
    virtual void present() {}       // shows the finished frame
    virtual void showMessage(const std::string& text, const std::string& title) = 0; // returns at once
    virtual void openKeyboard(const std::string&, const EntryRules&) {}
    virtual void closeKeyboard() {}
};

void messageBox(const std::string& text, const std::string& title); // without a platform: a log line

} // namespace engine
