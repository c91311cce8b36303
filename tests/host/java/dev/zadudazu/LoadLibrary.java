package dev.zadudazu;

/** Starts the phone's whole library, with a package that holds no game. It asks for the end. */
final class LoadLibrary {
    public static void main(String[] arguments) {
        GameActivity.externalRoot = Device.getWritablePath();
        System.load(arguments[0]);
        GameActivity.nativeInit(960, 640);
        GameActivity.nativeFrame();
        GameActivity.nativeEnd();
        String calls = GameActivity.takeCalls();
        if (calls.equals("exit[]"))
            return;
        System.err.println("The game called: " + calls + "\nIts log: " + Device.readLog());
        System.exit(1);
    }
}
