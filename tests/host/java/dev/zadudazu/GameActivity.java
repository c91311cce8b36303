package dev.zadudazu;

import java.util.ArrayList;
import java.util.Arrays;
import java.util.List;

/** In place of a phone's activity: writes down what the game calls, and answers something known. */
public final class GameActivity {
    static final List<String> calls = new ArrayList<>();

    static void note(String name, Object... arguments) { calls.add(name + Arrays.toString(arguments)); }

    static String takeCalls() {
        String all = String.join("\n", calls);
        calls.clear();
        return all;
    }

    static String getAppPackageName() { return "dev.sample"; }
    static String getAppPackageVersion() { return "1.5"; }
    static String externalRoot = "/storage/\u00e4\ud83d\ude00";
    static String getAppExternalRootPath() { return externalRoot; }
    static String getAppLoginSignValidateMode() { return null; }
    static String getAppSystemLocalLanguage() { return "de_DE"; }
    static String getSystemNetworkMainStatus() { return "mobile"; }
    static String getSystemNetworkSubStatus() { return "LTE"; }
    static String fetchUserCenterKeyContentList() { return "a:1|b:2"; }
    static String fetchUserCenterStatusWithKey(String key) { return "status of " + key; }
    static int getDeviceOrientation() { return 3; }
    static int callThirdPartyBackLayer() { throw new IllegalStateException("no layer"); }

    static void openURLInSystemExplorer(String url) { note("openURL", url); }
    static void setAppAccountValidateLevel(int level) { note("level", level); }
    static void activateLoginActivity() { note("login"); }
    static void activateLogoutActivity() { note("logout"); }
    static void onUserTryLogout() { note("tryLogout"); }
    static void activateUserCenterActivityWithKey(String key) { note("userCenter", key); }
    static void callBackgroundDataCount(String a, String b) { note("count", a, b); }
    static void resetDeviceOrientation(int orientation) { note("orientation", orientation); }
    static boolean ends;
    static void endWhenAsked() { ends = true; }
    static void platformExitGame() {
        note("exit");
        if (ends)
            nativeEnd();
    }
    static void onAccountLoginStatusChanged(String a, int n, String b, int m, String c, String d, String e) {
        note("account", a, n, b, m, c, d, e);
    }
    static void ActivatePayActivity(String a, String b, int n, String c, String d, int m, int k, String e) {
        note("pay", a, b, n, c, d, m, k, e);
    }

    static native void nativeInit(int width, int height);
    static native void nativeFrame();
    static native void nativePause();
    static native void nativeResume();
    static native void nativeEnd();
    static native void nativeTouch(int phase, int finger, float x, float y);
    static native void nativeBackKey();
    static native void nativeMenuKey();
    static native void nativeText(String whole);
    static native void nativeReturn();
    static native void nativeKeyboardClosed();
    static native void nativeSignValidateResult(String a, String b, String c, String d, String e, int code);
    static native void nativeLogoutRequest();
}
