package dev.zadudazu;

/** In place of the class that knows the device. */
public final class Device {
    static final StringBuffer log = new StringBuffer();

    static String getDeviceModel() { return "Test-1"; }
    static String getPackagePath() { return ""; }
    static String getWritablePath() { return System.getProperty("java.io.tmpdir"); }
    static void showMessage(String text, String title) { GameActivity.note("box", text, title); }
    static void openKeyboard(String text, int maxCharacters, int mode, int flag) {
        GameActivity.note("keyboard", text, maxCharacters, mode, flag);
    }
    static void closeKeyboard() { GameActivity.note("closeKeyboard"); }
    static void log(String line) { log.append(line).append('\n'); }
    static String readLog() { return log.toString(); }
}
