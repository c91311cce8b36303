// The game on a phone: a Java application loads the library, owns the GL surface and drives the game
// through the native methods of its activity class. docs/android.md has such an application.
//
//   nativeInit(int width, int height)   there is a surface; again: a new one, with the old GL context or a
//                                       new one. The first surface decides the size of the game: wait for
//                                       one in the game's orientation, keep its size with
//                                       getHolder().setFixedSize(), and scale the touches to it. Without
//                                       8 bits of stencil masks clip nothing
//   nativeFrame()                       draws one frame. The game has 30 in a second; asked more often, it
//                                       sleeps first, and touches wait for it
//   nativePause(), nativeResume()       to the background and back
//   nativeEnd()                         the game is over, and passes over whatever follows. It may be called
//                                       while the game calls the application, and goes after that. The
//                                       application ends its process then: only a new one can play again
//   nativeTouch(int phase, int finger, float x, float y)    0 began, 1 moved, 2 ended, 3 cancelled
//   nativeBackKey(), nativeMenuKey()
//   nativeText(String whole), nativeReturn()    from the edit line
//   nativeKeyboardClosed()              the player has put the keyboard away. Not after the game's own
//                                       closeKeyboard(): it would end the next field
//   nativeSignValidateResult(String × 5, int code), nativeLogoutRequest()
//
// All of them belong on the thread of the surface.
//
// java_host.cpp and phone.cpp list what the game calls in turn. Of these,
//
//   getWritablePath()                   answers getNoBackupFilesDir(), or the key of the stored password goes
//                                       into backups
//   openKeyboard(String text, int maxCharacters, int mode, int flag)    0 characters: no limit; mode 0:
//                                       several lines; flag 0: a password
//
// Only native code calls them, so a release build that is shrunk keeps them by two rules, or
// the screen stays black and the log silent:
//
//   -keep class dev.zadudazu.** { *; }
//   -keep class org.libsdl.app.** { *; }
//
// The latter is SDL's own Java part, without which there is no sound. Before this library is loaded, the
// application calls System.loadLibrary("SDL2"), and before nativeInit() SDL.setupJNI(), SDL.initialize() and
// SDL.setContext(activity).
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
