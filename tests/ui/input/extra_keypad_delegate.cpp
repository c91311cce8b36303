/*
 * Feeds back and menu keys to the delegate and checks what reaches the script and how often the
 * host is told to exit. The heard text accumulates, so an unchanged value means that no signal
 * came.
 */
#include "ui/input/extra_keypad_delegate.h"

#include "host/host.h"
#include "ui/ui_test.h"

namespace {

class KeyPad : public UITest {
protected:
    bool isPatchShown() override { return patchShown; }

    bool patchShown = false;
};

TEST_F(KeyPad, TheBackKeyAsksTheApplicationFirst) {
    struct Device : Host {
        int callSDKBackLayer() override { return takesBackKey; }
        void platformExitGame() override { ++exits; }
        int takesBackKey = 0, exits = 0;
    } device;
    ExtraKeyPadDelegate keys;
    engine::Keys::get().add(keys);
    VeskSpace& space = runScript("hear('EvExternSignal', 1) hear('EvExternSignal', 2)");
    engine::Keys::get().feedBack();
    EXPECT_EQ(value(space, "heard"), "EvExternSignal(1) ");
    EXPECT_EQ(device.exits, 1) << "the script host has not begun";
    patchShown = true;
    device.takesBackKey = 1;
    engine::Keys::get().feedBack();
    EXPECT_EQ(value(space, "heard"), "EvExternSignal(1) ");
    // This one press adds two exits, with the patch shown and the host taking the key.
    EXPECT_EQ(device.exits, 3);
    engine::Keys::get().feedMenu();
    // The menu key reaches the script even while the patch is shown.
    EXPECT_EQ(value(space, "heard"), "EvExternSignal(1) EvExternSignal(2) ");
}

}
