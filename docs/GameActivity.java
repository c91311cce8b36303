package dev.zadudazu;

import android.app.Activity;
import android.app.AlertDialog;
import android.content.Intent;
import android.content.pm.PackageManager;
import android.net.Uri;
import android.opengl.GLSurfaceView;
import android.os.Build;
import android.os.Bundle;
import android.os.Process;
import android.text.InputFilter;
import android.text.InputType;
import android.util.Log;
import android.view.Choreographer;
import android.view.KeyEvent;
import android.view.MotionEvent;
import android.view.View;
import android.view.ViewGroup.LayoutParams;
import android.view.inputmethod.EditorInfo;
import android.view.inputmethod.InputMethodManager;
import android.widget.EditText;
import java.util.Locale;
import javax.microedition.khronos.egl.EGLConfig;
import javax.microedition.khronos.opengles.GL10;
import org.libsdl.app.SDL;

/** The application around the game, as short as it can be. */
public final class GameActivity extends Activity implements GLSurfaceView.Renderer, Choreographer.FrameCallback {
    static {
        System.loadLibrary("SDL2"); // by itself, or it doesn't find its Java part
        System.loadLibrary("zadudazu");
    }

    static GameActivity activity;
    static int width, height; // of the first surface, and so of the game as long as the process lives
    GLSurfaceView view;
    EditText editLine;
    long lastFrame; // nanoseconds

    @Override protected void onCreate(Bundle state) {
        super.onCreate(state);
        activity = this;
        SDL.setupJNI();
        SDL.initialize();
        SDL.setContext(this);

        view = new GLSurfaceView(this);
        view.setEGLContextClientVersion(2);
        view.setEGLConfigChooser(8, 8, 8, 8, 0, 8); // the last one: masks need a stencil
        view.setPreserveEGLContextOnPause(true);
        if (width > 0)
            view.getHolder().setFixedSize(width, height);
        view.setRenderer(this);
        view.setRenderMode(GLSurfaceView.RENDERMODE_WHEN_DIRTY);
        view.setOnTouchListener((v, event) -> touch(event));
        setContentView(view);

        editLine = new EditText(this) {
            @Override protected void onTextChanged(CharSequence text, int start, int before, int after) {
                String whole = text.toString();
                view.queueEvent(() -> nativeText(whole));
            }
            @Override public boolean onKeyPreIme(int key, KeyEvent event) { // the player puts the keyboard away
                if (key != KeyEvent.KEYCODE_BACK || event.getAction() != KeyEvent.ACTION_UP)
                    return super.onKeyPreIme(key, event);
                Device.closeKeyboard();
                view.queueEvent(GameActivity::nativeKeyboardClosed);
                return true;
            }
        };
        editLine.setOnEditorActionListener((line, action, event) -> {
            if ((line.getInputType() & InputType.TYPE_TEXT_FLAG_MULTI_LINE) != 0)
                return false; // Enter breaks the line, and the text tells of it
            if (event == null || event.getAction() == KeyEvent.ACTION_DOWN)
                view.queueEvent(GameActivity::nativeReturn);
            return true;
        });
        editLine.setImeOptions(EditorInfo.IME_FLAG_NO_FULLSCREEN); // in landscape the keyboard would hide the game
        editLine.setVisibility(View.GONE);
        addContentView(editLine, new LayoutParams(LayoutParams.MATCH_PARENT, LayoutParams.WRAP_CONTENT));
    }

    // Each refresh of the display: one in two, three or four makes 30 frames a second.
    @Override public void doFrame(long now) {
        Choreographer.getInstance().postFrameCallback(this);
        if (now - lastFrame < 30_000_000)
            return;
        lastFrame = now;
        view.requestRender();
    }

    @Override protected void onPause() {
        Choreographer.getInstance().removeFrameCallback(this);
        view.queueEvent(GameActivity::nativePause); // first: the view stops its thread
        view.onPause();
        super.onPause();
    }
    @Override protected void onResume() {
        super.onResume();
        view.onResume();
        Choreographer.getInstance().postFrameCallback(this);
    }
    @Override public void onBackPressed() { view.queueEvent(GameActivity::nativeBackKey); }

    // On the thread of the surface.
    @Override public void onSurfaceCreated(GL10 gl, EGLConfig config) {}
    @Override public void onSurfaceChanged(GL10 gl, int newWidth, int newHeight) {
        if (width == 0) {
            if (newWidth < newHeight)
                return; // the phone is still turning into the game's orientation
            width = newWidth;
            height = newHeight;
            runOnUiThread(() -> view.getHolder().setFixedSize(width, height));
        }
        nativeInit(width, height);
        nativeResume(); // each return to the game brings a new surface
    }
    @Override public void onDrawFrame(GL10 gl) { nativeFrame(); }

    private boolean touch(MotionEvent event) {
        int action = event.getActionMasked();
        boolean all = action == MotionEvent.ACTION_MOVE || action == MotionEvent.ACTION_CANCEL;
        boolean ended = action == MotionEvent.ACTION_UP || action == MotionEvent.ACTION_POINTER_UP;
        int phase = action == MotionEvent.ACTION_MOVE ? 1 : ended ? 2 : all ? 3 : 0;
        for (int i = 0; i < event.getPointerCount(); ++i)
            if (all || i == event.getActionIndex())
                touch(phase, event.getPointerId(i), event.getX(i) / view.getWidth(), event.getY(i) / view.getHeight());
        return true;
    }
    private void touch(int phase, int finger, float x, float y) { // shares of the view
        view.queueEvent(() -> nativeTouch(phase, finger, x * width, y * height));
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

    // What the game calls. src/host/host.h says what it is for.
    static void platformExitGame() {
        activity.view.queueEvent(() -> {
            nativeEnd();
            activity.finishAndRemoveTask();
            // Only a new process can play again. System.exit would take away what the system's threads still use.
            Process.killProcess(Process.myPid());
        });
    }
    static String getAppPackageName() { return activity.getPackageName(); }
    static String getAppPackageVersion() throws PackageManager.NameNotFoundException {
        return activity.getPackageManager().getPackageInfo(activity.getPackageName(), 0).versionName;
    }
    static String getAppExternalRootPath() { return Device.getWritablePath(); }
    static String getAppSystemLocalLanguage() { return Locale.getDefault().toString(); }
    static int getDeviceOrientation() { return activity.getRequestedOrientation(); }
    static void resetDeviceOrientation(int orientation) { activity.setRequestedOrientation(orientation); }
    static void openURLInSystemExplorer(String url) {
        activity.startActivity(new Intent(Intent.ACTION_VIEW, Uri.parse(url)));
    }
    static String getSystemNetworkMainStatus() { return ""; }
    static String getSystemNetworkSubStatus() { return ""; }
    static int callThirdPartyBackLayer() { return 0; }

    // For accounts, payments and statistics of the application's own.
    static String getAppLoginSignValidateMode() { return ""; }
    static String fetchUserCenterKeyContentList() { return ""; }
    static String fetchUserCenterStatusWithKey(String key) { return ""; }
    static void activateUserCenterActivityWithKey(String key) {}
    static void activateLoginActivity() {}
    static void activateLogoutActivity() {}
    static void onUserTryLogout() {}
    static void setAppAccountValidateLevel(int level) {}
    static void callBackgroundDataCount(String a, String b) {}
    static void onAccountLoginStatusChanged(String server, int account, String accountName, int player,
            String nickname, String chargeHost, String serverName) {}
    static void ActivatePayActivity(String name, String url, int account, String accountName, String description,
            int price, int commodity, String extra) {}
}

/** What the game's engine asks of the device. */
final class Device {
    static String getDeviceModel() { return Build.MODEL; }
    static String getPackagePath() { return GameActivity.activity.getPackageCodePath(); }
    static String getWritablePath() { return GameActivity.activity.getNoBackupFilesDir().getPath(); }
    static void log(String line) { Log.i("zadudazu", line); }
    static void showMessage(String text, String title) {
        GameActivity.activity.runOnUiThread(() -> new AlertDialog.Builder(GameActivity.activity)
                .setTitle(title).setMessage(text).setPositiveButton(android.R.string.ok, null).show());
    }

    static void openKeyboard(String text, int maxCharacters, int mode, int flag) {
        EditText line = GameActivity.activity.editLine;
        line.post(() -> {
            line.setFilters(maxCharacters == 0 ? new InputFilter[0]
                    : new InputFilter[] {new InputFilter.LengthFilter(maxCharacters)});
            line.setText(text); // before the type, which reports the text once more
            line.setInputType(InputType.TYPE_CLASS_TEXT | (mode == 0 ? InputType.TYPE_TEXT_FLAG_MULTI_LINE : 0)
                    | (flag == 0 ? InputType.TYPE_TEXT_VARIATION_PASSWORD : 0));
            line.setSelection(line.length());
            line.setVisibility(View.VISIBLE);
            line.requestFocus();
            keyboard().showSoftInput(line, 0);
        });
    }
    static void closeKeyboard() {
        EditText line = GameActivity.activity.editLine;
        line.post(() -> {
            line.setVisibility(View.GONE);
            keyboard().hideSoftInputFromWindow(line.getWindowToken(), 0);
        });
    }
    static InputMethodManager keyboard() {
        return GameActivity.activity.getSystemService(InputMethodManager.class);
    }
}
