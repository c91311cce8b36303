// The game on a phone: a Java application loads the library, owns the GL surface and drives the game
// through the native methods of its activity class. All of them belong on the thread of the surface.
//
//   nativeInit(int width, int height)   the surface exists; again: its GL context is a new one. The first
//                                       surface decides the size of the game
//   nativeFrame()                       draws one frame
//   nativePause(), nativeResume()       to the background and back
//   nativeEnd()                         the game is over, and passes over whatever follows. The host ends its
//                                       process then: only a new one can play again
//   nativeTouch(int phase, int finger, float x, float y)    0 began, 1 moved, 2 ended, 3 cancelled
//   nativeBackKey(), nativeMenuKey()
//   nativeText(String whole), nativeReturn(), nativeKeyboardClosed()    from the edit line
//   nativeSignValidateResult(String × 5, int code), nativeLogoutRequest()
//
// java_host.cpp and phone.cpp list what the game calls in turn.
#pragma once

#include <array>
#include <jni.h>
#include <memory>
#include <string>

namespace engine {
struct AppHooks;
}

// What the phone's glue needs to know about the game.
class PhoneGame {
public:
    virtual ~PhoneGame() = default;
    virtual engine::AppHooks& hooks() = 0;
    // The host's own login screen has closed. 1: success, -1: cancelled, else it failed.
    virtual void onSignValidateLoginCallback(const std::array<std::string, 5>& texts, int code) = 0;
    virtual void tryLogoutAccountFromServer() = 0; // the host wants the player to log out
};

// For JNI_OnLoad, which answers what this answers.
jint loadOnPhone(JavaVM* vm, std::unique_ptr<PhoneGame> (*makeGame)());
