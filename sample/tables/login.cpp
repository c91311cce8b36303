// The launch and the login.
#include "sample/tables.h"

// Each row is a name and the words shown for it, where #$1 and #$2 mark the places for values.
// Some names end in a number and give a particular case words of its own: "unknown_error_-500101"
// beside "unknown_error", or "install_failstorage_quist_9" beside "install_failstorage". The
// general row shows the number, the particular one leaves it out because its words already say
// what happened. Different causes may share their words, as the host and netblock errors do, but
// each still needs its own row. "install_writting" is nothing but its placeholder, so there the
// progress stands alone.
static const Tables::NamedText texts[] = {
    {"account", "Account"},
    {"password", "Password"},
    {"log_in", "Log in"},
    {"new_account", "New account"},
    {"first_steps", "Try alice with the password secret."},
    {"up_to_date", "The game is up to date now."},
    {"welcome", "Welcome!"},
    {"name", "What is your name?"},
    {"begin", "Begin"},
    {"log_out", "Log out"},
    {"last_login", "Last here on #$1"},
    {"fields_empty", "Please fill in both fields."},
    {"name_empty", "Please enter a name."},

    {"connecting", "Looking for the castle …"},
    {"logging_in", "Knocking at the gate …"},
    {"registering", "Writing you into the book …"},
    {"entering", "The gate opens …"},
    {"no_server", "There is no server to play on."},

    // Errors of the server and of the connection; GetLastErrorString() tells the name of the last one.
    {"error_kelm_remote", "The connection was lost."},
    {"error_kelm_pingtimeout", "The server doesn't answer."},
    {"error_kelm_netblock", "The server can't be reached."},
    {"error_kelm_host", "The server can't be reached."},
    {"error_kelm_timeout", "The server doesn't answer."},
    {"error_proto_userpass", "The account or the password is wrong."},
    {"error_proto_duplicate", "This name is taken."},
    {"error_proto_town", "Your town doesn't let you in today."},
    {"error_proto_online", "You are playing on another device."},
    {"error_proto_closed", "The server is closed for now."},
    {"unknown_error", "Something went wrong. (#$1)"},
    {"unknown_error_-500101", "There is no network."}, // the network's own errors
    {"unknown_error_-500111", "The server can't be reached."},
    {"unknown_error_-500113", "The server can't be reached."},
    {"error_custom_system_release", "There is a new version of the game. Please install it."},
    {"error_custom_logout", "See you soon!"},
    {"error_custom_serverlist", "There is no server to play on."},
    {"error_custom_serverkey", "This server is gone."},

    // The launch. #$1 is the part that is done, #$2 what it is about.
    {"install_prompt", "Unpacking the game. This happens only once."},
    {"install_launch", "Starting …"},
    {"install_analyse", "Looking through the package …"},
    {"install_storage", "Making room …"},
    {"install_writting", "#$1"},
    {"install_complete", "Ready"},
    {"patch_launch", "Looking for news …"},
    {"patch_pack_connect", "Looking for news …"},
    {"patch_summary_download", "Fetching the new version: #$1"},
    {"patch_downloading", "Fetching the new version: #$1"},
    {"patch_check", "Checking what came …"},
    {"patch_summary_analyse", "Unpacking the new version …"},
    {"patch_analyse", "Unpacking the new version …"},
    {"patch_summary_writting", "Unpacking the new version: #$1"},
    {"patch_writting", "Unpacking the new version: #$1"},
    {"patch_apply", "Ready"},
    {"patch_skip", "The game is up to date. One moment …"},
    {"network_show", "Network: #$1"},

    // Its failures. #$1 is the number of the error.
    {"install_failcode", "This package is broken. (#$1)"},
    {"install_failstorage", "There is no room for the game on this device. (#$1)"},
    {"install_failstorage_quist_9", "The storage of this device can't be reached. Please try again later."},
    {"patch_failhost", "The server can't be found. (#$1)"},
    {"patch_failnetwork", "The server can't be reached. (#$1)"},
    {"patch_failtimeout", "The server doesn't answer. (#$1)"},
    {"patch_failcurl", "The connection was lost. (#$1)"},
    {"patch_failwrite", "The new version can't be kept on this device. (#$1)"},
    {"patch_failfile", "The new version is broken. (#$1)"},
    {"patch_failcorrupt", "The new version came incomplete. (#$1)"},
    {"patch_failread", "The new version can't be read. (#$1)"},
    {"patch_faillock", "The new version can't be read. (#$1)"},
    {"patch_failcode", "The new version can't be used. (#$1)"},
    {"patch_failsystem", "There is no room for the new version on this device. (#$1)"},
    {"patch_failremotepreload", "The server can't be reached. (#$1)"},
    {"patch_faileserverlist", "There is no server to play on. (#$1)"},
    {"patch_curl", "The connection was lost. (#$1)"},
    {"touch_exit", "Touch the screen to leave."},
    {"game_exiting", "Goodbye!"},
};

// Adds the words above and three scripts, each under a different heading of Tables. There are no
// rows for game rules here: what the login shows is made of these texts and of the pictures, fonts
// and colours that addLook enters for all screens.
void addLogin(Tables& tables) {
    // The array takes its length from its rows, so a new text needs no count to be changed. It is
    // static, as the other files of tables have a `texts` of their own.
    tables.addTexts(texts);
    // The login itself and its screen are separate scripts: this one goes under login,
    // "login_screen" under ui with the screens of the other files.
    tables.addScript(Tables::login, "login");
    tables.addScript(Tables::hints, "news");
    tables.addScript(Tables::ui, "login_screen");
}
