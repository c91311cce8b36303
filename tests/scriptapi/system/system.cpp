// What scripts use beside the interface: their memory, timers, sounds, languages and the device.
#include "scriptapi/game_script.h"

#include "engine/audio/recorded_audio.h"
#include "engine/files/store.h"
#include "framework/files.h"
#include "framework/log/log.h"
#include "launch/launch_managers.h"
#include "launch/login_config.h"
#include "launch/shown_progress.h"
#include "script/timers/wob_timer_set.h"
#include "tables/models.h"
#include "tables/presentation.h"
#include "tables/system.h"

#include <thread>

namespace {

class Game : public GameScript {
protected:
    struct Case {
        const char *action, *expression, *expected;
    };
    // Runs each action before it reads the expression. The cases share one game and go in order,
    // so a later case sees what earlier ones have stored; an empty action only reads.
    void check(std::initializer_list<Case> cases) {
        for (const auto& [action, expression, expected] : cases) {
            run(action);
            EXPECT_EQ(value(expression), expected) << action;
        }
    }
};

TEST_F(Game, KeepsTheValuesOfScripts) {
    // Stored without the "c_" that SetStorageKeyValue puts before the keys of scripts. With '<:>'
    // before the key, a script can read such a value of the game itself, but its attempt to write
    // "new" must leave "own" in place.
    engine::Store::get().set("system", "own");
    // A key with a space is not stored, so it reads as empty. InitGlobelParam sets a value only
    // where there is none, which is why "a" outlasts the second call, while SetGlobelParam
    // replaces it.
    check({
        {"SetStorageKeyValue('best_score', '5')", "GetStorageKeyValue('best_score')", "5"},
        {"SetStorageKeyValue('best score', '5')", "GetStorageKeyValue('best score')", ""},
        {"SetStorageKeyValue('<:>system', 'new')", "GetStorageKeyValue('<:>system')", "own"},
        {"SetDictionary('a', 'x')", "GetDictionary('a')", "x"},
        {"CleanupDictionary('a')", "GetDictionary('a')", ""},
        {"InitGlobelParam('p', 'a') InitGlobelParam('p', 'b')", "GetGlobelParam('p')", "a"},
        {"SetGlobelParam('p', 'b')", "GetGlobelParam('p')", "b"},
        {"", "isEncryptDataHasContent(GetGlobelParam('none'))", "false"},
    });
    EXPECT_EQ(engine::Store::get().text("c_best_score"), "5");

    const engine::Store onDisk(scratch.path + "store");
    run("SetStorageKeyValue('level', '7')");
    // The file is read right after the call, with no flush in between: key and value must already
    // be on disk, each on a line of its own.
    EXPECT_NE(Kelm::readFileOfPath(scratch.path + "store").value_or("").find("c_level\n7\n"), std::string::npos)
        << "a phone may end the game at any time";
}

TEST_F(Game, TellsWhoAsked) {
    // Message 0 runs outer, which first queues message 2 and then sends message 1, so that inner
    // runs within outer. The stack therefore lists inner before outer. The node that inner queues
    // under "tag" is removed by CleanupQueuePRI before the queue has had an update, and so must
    // never appear.
    run(R"(inner_Conditions = function() return true end
           inner_Actions = function()
               stack = table.concat(getCurrentTriggerStack(), ",")
               SetQueuePRI("tag")
               CreateDrawNode(0, "never", "main")
           end
           TriggerRegisterEvUICustomMessageEvent("inner", "e1", 1)
           outer_Conditions = inner_Conditions
           outer_Actions = function() SendMessageForUIDelay(0, 2, {}) SendMessageToUI(1, {}) end
           TriggerRegisterEvUICustomMessageEvent("outer", "e2", 0)
           late_Conditions = inner_Conditions
           late_Actions = function() source = getCurrentTaskSourceTrigger() end
           TriggerRegisterEvUICustomMessageEvent("late", "e3", 2)
           SendMessageToUI(0, {}) CleanupQueuePRI("tag"))");
    EXPECT_EQ(value("stack"), "inner[test],outer[test]");
    // Outside of a task there is no source. Only the update below runs the delayed message, and
    // late must then see outer as its source, although outer ended long before.
    EXPECT_EQ(value("getCurrentTaskSourceTrigger()"), "");
    queue().update(0);
    EXPECT_EQ(value("source"), "outer[test]");
    EXPECT_EQ(value("GetUIObjectIsExist('never')"), "false");
}

TEST_F(Game, SpeedsUpAndEndsTheTasksOfABattle) {
    run("SetCompetitionAccelerate(200)");
    EXPECT_EQ(value("GetCompetitionAccelerate()"), "200");
    // The node is created while the group is open, so its delayed task belongs to the battle's
    // effects, which the acceleration and the cleanup act on. A failing ASSERT_TRUE leaves only
    // this lambda, not the test.
    const auto show = [&](const std::string& effect) {
        ASSERT_TRUE(queue().createNewDelayTaskGroup("Battle", competitionEffectGroup));
        run("CreateDrawNode(1000, '" + effect + "', 'main')");
        queue().endDelayTaskGroup();
    };
    show("kept");
    // At 200 percent the delay of 1000 ms takes 0.5 s. After 0.4 s the node must still be missing,
    // and after 0.6 s it must be there. The update without a step comes first, so that the queue
    // knows the time from which the steps count.
    queue().update(clock);
    queue().update(clock += 0.4);
    EXPECT_EQ(value("GetUIObjectIsExist('kept')"), "false");
    queue().update(clock += 0.2);
    EXPECT_EQ(value("GetUIObjectIsExist('kept')"), "true");

    show("ended");
    // The speed goes back to 100 percent, and 2 s are twice the delay of 1000 ms. A task that had
    // survived the cleanup would have created its node by then, so its absence can't come from
    // waiting too briefly.
    run("CleanupAllCompetitionTask() SetCompetitionAccelerate(100)");
    queue().update(clock);
    queue().update(clock += 2);
    EXPECT_EQ(value("GetUIObjectIsExist('ended')"), "false");
}

TEST_F(Game, RunsTimersByName) {
    run("StartOneTimer('t', false, 1000) SetTimerTotalTime('t', 5000) SetTimerCustomData('t', 'key', 'x')");
    EXPECT_EQ(value("TimeIsExist('t')"), "true");
    // A timer exists as soon as it is started, but its time left is -1 until the first Tick. After
    // that it counts from the total of 5000, which has replaced the 1000 given at the start.
    EXPECT_EQ(value("GetTimerLeftTime('t')"), "-1");
    WobTimer_Set::getInstance().Tick(0);
    EXPECT_EQ(value("GetTimerLeftTime('t')"), "5000");
    EXPECT_EQ(value("GetTimerCustomData('t', 'key')"), "x");
    run("CloseOneTimer('t')");
    WobTimer_Set::getInstance().Tick(0);
    EXPECT_EQ(value("TimeIsExist('t')"), "false");
}

TEST_F(Game, PlaysSoundsOfItsTables) {
    MusicInfoReader::getInstance().initialFrom(
        Kelm::writeTable<Config::MusicInfo>({{1, "theme", "theme.mp3"}, {2, "lost", "lost.mp3"}}));
    SoundEffectInfoReader::getInstance().initialFrom(
        Kelm::writeTable<Config::SoundEffectInfo>({{1, "hit", "hit.wav"}}));
    write("music/theme.mp3", "x");
    write("music/hit.wav", "x");
    engine::RecordedAudio& audio = driver.audio();

    // "lost" has a record but no file, and "none" has no record. Neither may stop or replace the
    // theme that already plays.
    run("PlayMusic('theme', true) PlayMusic('lost', true) PlayMusic('none', true)");
    EXPECT_TRUE(audio.music.ends_with("music/theme.mp3")) << audio.music;
    handle("StopPlayMusicDelay(0)");
    EXPECT_EQ(audio.music, "");

    run("PlaySoundEffect('hit', false)");
    ASSERT_EQ(audio.effects.size(), 1u);
    EXPECT_EQ(value("GetLastSoundEffectId()"), std::to_string(audio.effects[0].id));
    handle("StopSoundEffectWithIdDelay(0, GetLastSoundEffectId())");
    EXPECT_FALSE(audio.effects[0].playing);
    // While resumed is set, a sound played from a queued task group is held back instead of
    // dropped: the number of effects stays at 1 until the flag is cleared and the queue has moved
    // on by 0.3 s. The sound before it was played outside of such a group and started at once.
    resumed = true;
    ASSERT_TRUE(queue().createNewDelayTaskGroup("Test", eventGroup));
    run("PlaySoundEffect('hit', false)");
    queue().endDelayTaskGroup();
    EXPECT_EQ(audio.effects.size(), 1u) << "the device isn't ready yet";
    resumed = false;
    queue().update(clock);
    queue().update(clock += 0.3);
    EXPECT_EQ(audio.effects.size(), 2u);

    EXPECT_EQ(value("GetGlobalMusicVolumn()"), "100");
    run("SetMusicVolumn(40)");
    EXPECT_EQ(value("GetGlobalMusicVolumn()"), "40");
    // Scripts give the volume in percent and the audio takes a fraction, so 40 becomes 0.4.
    EXPECT_FLOAT_EQ(audio.musicVolume, 0.4f);
}

TEST_F(Game, ChangesLanguagesAndModels) {
    GlobalConfigInfoReader::getInstance().initialFrom(Kelm::writeTable<Config::GlobalConfigInfo>(
        {{.configId = 1, .allowedCVLanguages = {"jp", "en"}, .allowedLanguages = {0, 2}}}));
    LanguageConfigInfoReader::getInstance().initialFrom(
        Kelm::writeTable<Config::LanguageConfigInfo>({{2, "de", "Deutsch"}}));
    // Entries are separated by commas. Setting group 4 for role 3 drops "3:2" and appends "3:4",
    // while "3:2:9" with its third part stays untouched; -1 removes the role's entry without a new
    // one.
    engine::Store::get().set("custom_model_group", "3:2:9,3:2,5:1");
    // The language 0 is allowed but has no record, so it can be chosen and its code is empty; 'fr'
    // isn't allowed and leaves 'en'. The loop adds 901 entries of 8 characters with their commas,
    // over 7000 in all, so the stored text must not be cut at a small fixed size.
    check({
        {"SetSystemLanguage(2)", "GetSystemLanguageId()", "2"},
        {"", "table.concat(GetSystemAllowLanguageList(), ',')", "0,2"},
        {"", "GetLanguageCode(2) .. GetLanguageDescription(2) .. GetLanguageCode(1)", "deDeutsch"},
        {"SetCVLanguageCode('en')", "GetCVLanguageCode()", "en"},
        {"SetCVLanguageCode('fr')", "GetCVLanguageCode()", "en"},
        {"", "GetRoleModelResGroup(3)", "2"},
        {"", "GetRoleModelResGroup(4)", "-1"},
        {"SetRoleModelResGroup(3, 4)", "GetStorageKeyValue('<:>custom_model_group')", "3:2:9,5:1,3:4"},
        {"SetRoleModelResGroup(3, -1)", "GetStorageKeyValue('<:>custom_model_group')", "3:2:9,5:1"},
        {"for id = 1000, 1900 do SetRoleModelResGroup(id, 12) end", "GetRoleModelResGroup(1899)", "12"},
        {"SetGlobalModelResGroup(1)", "GetGlobalModelResGroup()", "1"},
        {"SetSystemLanguage(0)", "GetLanguageCode(GetSystemLanguageId())", ""},
    });
    EXPECT_EQ(RoleModelCacheManager::sharedManager().getGlobalModelResGroupId(), 0) << "the models keep their files";
}

TEST_F(Game, WorksWithTextsAndPoints) {
    // The character in the middle has three bytes but counts as one. Its literal ends before the
    // b, because a hex escape would take the b as a further digit. ParseKeyFromString answers in
    // the order of the keys asked for, with an empty text for the missing c. Scripts give
    // coordinates in thousandths: 1500 is 1.5, and 5 must survive the way through 0.005 and back.
    check({
        {"",
         "table.concat(SplitUtf8Character('a\xE4\xB8\xAD"
         "b'), '|')",
         "a|\xE4\xB8\xAD|b"},
        {"",
         "CountStringUTF8('a\xE4\xB8\xAD"
         "b')",
         "3"},
        {"", "JoinSplitString({'a', 'b', 'c'}, ', ')", "a, b, c"},
        {"", "JoinSplitString({}, ',')", ""},
        {"", "CheckSumForString('')", "d41d8cd98f00b204e9800998ecf8427e"},
        {"", "table.concat(ParseKeyFromString('a:1|b:2', '|', ':', {'b', 'c', 'a'}), ',')", "2,,1"},
        {"", "CreatePoint2D(1500, -250).y", "-0.25"},
        {"", "GetPoint2DCoord(CreatePoint2D(1500, -250), 1)", "-250"},
        {"", "GetPoint2DCoord(CreatePoint2D(5, 0), 0)", "5"},
        {"", "GetScreenHeightWide(0) .. ',' .. GetScreenHeightWide(5)", "960000,640000"},
        {"", "GetCurTouchPosX()", "-1"},
    });
}

TEST_F(Game, FollowsTheLaunch) {
    write("login.conf", "PatchVersionUrl=http://127.0.0.1/version\nSpecialCustomCode=xy\n");
    ASSERT_TRUE(loadLoginConfig(true, true));
    check({
        {"", "GetPatchProgressPhase() .. GetDataPackageProgressPhase() .. GetDownloadStorageProgressPhase()", "622"},
        {"PatchHoldOnNextPhase(true)", "GetPatchProgressIsBlocked()", "false"}, // no run is active
        {"", "GetPackageSepcialCustomCode()", "xy"},
        {"", "GetDataPackageEntryUpdateStatus('none')", "1"},
        {"", "#GetDataPackageGroupEntryList('none')", "0"},
    });
    // The hold is remembered even though nothing was there to be blocked, so
    // GetPatchProgressIsBlocked says false while the mask already has its bit.
    EXPECT_EQ(launchManagers().patches.getCurrentBlockingMask(), 1u);

    // The descriptions are read from this shared state, so filling it by hand tests them without a
    // run. In the joined answer "Bytes=50.125000", "Bytes=5" comes from description 2 and 0.125000
    // from description 3. The text "broken" stays hidden because phase 4 is no failure.
    shownProgress.patch = {4, "loading", 0.125, "1.5M", "broken", "Bytes=5"};
    shownProgress.dataPackage = {.phase = 7, .target = "voices", .extra = "2M"};
    shownProgress.download.entry = {"file", "url", ""};
    check({
        {"", "GetPatchProgressPhase()", "4"},
        {"", "GetPatchProgressStatusDesc(0)", "loading(1.5M):12.5%"},
        {"", "GetPatchProgressStatusDesc(1)", ""}, // nothing has failed
        {"", "GetPatchProgressStatusDesc(2) .. GetPatchProgressStatusDesc(3)", "Bytes=50.125000"},
        {"", "GetPatchProgressStatusDesc(5) .. GetPatchProgressStatusDesc(6)", "1.5M"},
        {"", "GetDataPackageProgressStatusDesc(0) .. GetDataPackageProgressStatusDesc(6)", "voices2M"},
        {"", "GetDownloadStorageProgressStatusDesc(5) .. GetDownloadStorageProgressStatusDesc(6)", "fileurl"},
    });
    // shownProgress outlives the test, so the made-up values must go before the real managers are
    // asked and before other tests run.
    shownProgress = {};

    DownloadStorageManager& downloads = launchManagers().downloads;
    run("DownloadStorageForceDownloadEntry('..', 'url', true)");
    // A run can stop at a blocked phase. Clearing all bits of the mask again and again lets it go
    // on until it ends, here with an error, as ".." can't name an entry.
    while (downloads.isProgressActiving())
        downloads.modifyCurrentBlockingMask(~0u, false);
    EXPECT_NE(downloads.getLastError(), 0);
    check({{"", "GetDownloadStorageProgressStatusDesc(1)", ""}}); // it's over

    DataPackageManager& packages = launchManagers().packages;
    PackageVerifyStatus voices{{"g", "voices", "url", "v/", "", "", std::string(32, '0'), "2"}, {}, ""};
    // u8 keeps the lowest 8 bits of i, so file 1 gets a checksum that begins with 01 and, as the
    // other bytes are zero, reads as 01 followed by 30 zeros.
    for (int i = 1; i <= 10'000; ++i)
        voices.files[std::to_string(i)] = {u8(i)};
    write("package/voices.pcv", "");
    ASSERT_TRUE(packages.initialConfig("", scratch.path + "package/"));
    ASSERT_TRUE(packages.writeVerifyForEntry("voices", voices));
    packages.trySourcePackageVerify();
    // The answers below rest on what the verification has found, so it has to end first.
    while (packages.isProgressActiving())
        std::this_thread::yield();
    // Each of the 10,000 files answers with 6 characters, 60000 in all. Going through the whole
    // list for each file would take 100 million steps, which the time limit is meant to notice.
    const auto start = std::chrono::steady_clock::now();
    check({
        {"", "GetDataPackageLocalEntryDesc('voices', 7) .. GetDataPackageLocalEntryDesc('none', 7)", "2"},
        {"", "GetDataPackageEntryUpdateStatus('voices')", "1"}, // in no catalogue
        {"", "GetDataPackageLocalFileStatus('voices', '1', 1)", "01000000000000000000000000000000"},
        {"", "GetDataPackageLocalFileStatus('voices', 'none', 0)", ""},
        {"known = 0 for _, file in ipairs(GetDataPackageLocalEntryFiles('voices')) do "
         "known = known + #GetDataPackageLocalFileStatus('voices', file, 0) end",
         "known", "60000"},
    });
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5))
        << "each call is as cheap as the first";
    closeLaunch();
}

TEST_F(Game, ShowsFilesOfItsFolderOnly) {
    Kelm::Log::create();
    write("storage/a/one.txt", "0123456789");
    write("storage/a/b/two.txt", "");
    write("outside.txt", "");
    Kelm::Log::setFileAbsolutePath(scratch.path + "storage");
    // Paths start at the folder of the log. In Lua patterns | is a plain character, so the matches
    // expect it literally. Only direct entries are listed: one.txt and b, but not b/two.txt. Each
    // spelling of the root must be refused by the removal. Mode 0 leaves a folder that has
    // entries, and mode 2 empties it but keeps the folder itself.
    check({
        {"", "GetFileEntryType('a')", "0"},
        {"", "GetFileEntryType('a/one.txt')", "1"},
        {"", "GetFileEntryType('none')", "-1"},
        {"", "GetFileEntryType('../outside.txt')", "-1"},
        {"", "GetFileEntryInfoDesc('a/one.txt', {0}):match('^FileBytes=10|FileSizeDesc=') ~= nil", "true"},
        {"", "GetFileEntryInfoDesc('a/one.txt', {}):match('|ModifyTimeSec=%d+|ModifyDateTime=%d') ~= nil", "true"},
        {"", "table.concat(ListEntriesInRelativePath('a', {1}, true), ',')", "a/one.txt"},
        {"", "#ListEntriesInRelativePath('a', {}, false)", "2"},
        {"", "#ListEntriesInRelativePath('a', {16}, false)", "0"},
        {"for _, root in ipairs{'', '.', './', './/.', '/', 'a/..'} do RemoveEntryForPath(root, 1) "
         "RemoveEntryForPath(root, 2) end",
         "GetFileEntryType('a/one.txt')", "1"},
        {"RemoveEntryForPath('a', 0)", "GetFileEntryType('a')", "0"},
        {"RemoveEntryForPath('a', 2)", "#ListEntriesInRelativePath('a', {}, false)", "0"},
        {"RemoveEntryForPath('../outside.txt', 0)", "GetFileEntryType('a')", "0"},
    });
    // Scripts can't see this file, so the test has to look at the disk to know that it was not
    // removed.
    EXPECT_TRUE(std::filesystem::exists(scratch.path + "outside.txt"));
    Kelm::Log::destroy();
}

}
