/*
 * Writes values through Store and compares what a second Store, or the raw file, gives back.
 * Changes are held in memory until flush() or the destructor writes them. In the file each entry
 * starts with the lengths of key and value, which allows any bytes in both, and a last line "end"
 * shows that nothing was cut off.
 */
#include "engine/files/store.h"

#include "engine/scratch.h"

#include <climits>
#include <gtest/gtest.h>
#include <optional>
#include <sys/wait.h>
#include <unistd.h>

using namespace engine;
using namespace std::string_literals;

TEST(Store, keepsAnyBytesForTheNextProcess) {
    const Scratch scratch;
    // The suffix s keeps the zero byte inside the string. The line "4 4" looks like the lengths of
    // another entry, which must not mislead the reader.
    const std::string path = scratch.path + "values", text = "two\nlines\0and a zero\n4 4\n"s;
    const pid_t child = fork();
    if (child == 0) {
        {
            // No flush() is called: the end of this block destroys the store, and that has to
            // write the file. _exit() would run no destructors.
            Store store(path);
            store.set("long text", text);
            store.set("", -7);
        }
        _exit(0);
    }
    waitpid(child, nullptr, 0);

    const Store store(path);
    EXPECT_EQ(store.text("long text"), text);
    EXPECT_EQ(store.number(""), -7);
    // "0 2" belongs to the empty key and "-7", "9 25" to "long text" and its 25 bytes. The empty
    // key comes first although it was set last.
    EXPECT_EQ(scratch.read("values"), "values 1\n0 2\n\n-7\n9 25\nlong text\n" + text + "\nend\n");
}

TEST(Store, valuesHaveNoType) {
    Store store("");
    store.set("text", "12 apples");
    store.set("number", 12);
    store.set("huge", "-99999999999999999999");
    store.set("empty", "");
    EXPECT_EQ(store.text("number"), "12");
    // A number at the start isn't enough; the whole text must be one, or the fallback counts.
    EXPECT_EQ(store.number("text", 5), 5);
    // A number out of range goes to the nearest limit.
    EXPECT_EQ(store.number("huge"), INT_MIN);
    EXPECT_EQ(store.number("empty", 5), 5);
    EXPECT_EQ(store.text("empty", "fallback"), "");
    EXPECT_EQ(store.text("absent", "fallback"), "fallback");
    EXPECT_TRUE(store.flush()); // in memory only
}

TEST(Store, putsABrokenFileAside) {
    // In turn: no content, another format, no end line, a value longer than its stated 3 bytes,
    // and a length that overflows.
    const std::string broken[] = {
        "",
        "<xml/>",
        "values 1\n3 3\nkey\nval",
        "values 1\n3 3\nkey\nvalue\nend\n",
        "values 1\n3 99999999999999999999\nkey\nval\nend\n",
    };
    for (const std::string& bytes : broken) {
        // A new folder for each round, so that an earlier values.broken can't pass for this one.
        const Scratch scratch;
        Store store(scratch.write("values", bytes));
        EXPECT_EQ(store.text("key", "none"), "none") << bytes;
        EXPECT_EQ(scratch.read("values.broken"), bytes);
        store.set("key", "fresh");
        EXPECT_TRUE(store.flush());
        EXPECT_EQ(scratch.read("values"), "values 1\n3 5\nkey\nfresh\nend\n");
    }
}

TEST(Store, failedFlushIsReportedAndTriedAgain) {
    const Scratch scratch;
    Store store(scratch.path + "later/values");
    store.set("key", 1);
    EXPECT_FALSE(store.flush());
    std::filesystem::create_directory(scratch.path + "later");
    // No value was set in between, so the failed attempt must have left the change marked as
    // unsaved.
    EXPECT_TRUE(store.flush());
    EXPECT_EQ(Store(scratch.path + "later/values").number("key"), 1);
}
