/*
 * Checks the script functions that pack values into binary strings and unpack them again, by
 * running Lua expressions and comparing their results as text. The fixture gives each test a Lua
 * state with just this function table and gathers the reported errors in a list. The tests cover
 * the byte layouts, then all functions of the same signature, then input that does not fit, and
 * last the conversion to letters with a key.
 */
#include "scriptapi/functions.h"

#include <gtest/gtest.h>
#include <lua.hpp>

namespace {

struct EncryptData : testing::Test {
    lua_State* state = luaL_newstate();
    std::vector<std::string> errors;

    EncryptData() {
        luaL_openlibs(state);
        const ScriptTable* tables[] = {&encryptDataFunctions};
        installFunctions(state, 0, tables);
        setScriptErrorSink([this](const char* line) { errors.push_back(line); });
        // Short names for the expressions below. The functions must be installed by now, or both
        // would be nil.
        run("hex, bytes = EncryptDataToHexString, HexStringToEncryptData");
    }
    ~EncryptData() override { lua_close(state); }

    // A Lua error becomes an exception, which fails the test instead of leaving an error message
    // to be taken for a result. Results of the chunk stay on the stack for value to fetch.
    void run(const std::string& chunk) {
        if (luaL_dostring(state, chunk.c_str()))
            throw std::runtime_error(lua_tostring(state, -1));
    }
    // The text ends at its first zero byte, so binary results have to go through hex. It is copied
    // before the stack is cleared, because Lua's pointer need not outlive the value there.
    std::string value(const std::string& expression) {
        run("return tostring(" + expression + ")");
        std::string text = lua_tostring(state, -1);
        lua_settop(state, 0);
        return text;
    }
};

TEST_F(EncryptData, HoldsValuesAsTheirBytes) {
    // Numbers are stored with the lowest byte first, so -2 becomes FE FF FF FF. Texts get a
    // closing zero byte, but reading also accepts one without it. A list is a count byte, then a
    // two-byte length before each item: 02, 0000, 0200 6162 for an empty item and 'ab'.
    const std::pair<const char*, const char*> cases[] = {
        {"hex(IntDataToEncrypt(-2))", "FEFFFFFF"},
        {"EncryptDataToInt(bytes('FEFFFFFF'))", "-2"},
        {"hex(PlayerIDToEncryptdata(5))", "05000000"},
        {"EncryptdataToPlayerID(bytes('05000000'))", "5"},
        {"hex(FundToEncryptdata(4294967294))", "FEFFFFFF"},
        {"EncryptdataToFund(bytes('FEFFFFFF'))", "4294967294"},
        {"hex(BoolToEncryptData(true))", "01000000"},
        {"EncryptDataToBool(bytes('07000000'))", "true"},
        {"hex(StringToEncrypt('abc'))", "61626300"},
        {"EncryptToString(bytes('616263'))", "abc"},
        {"EncryptdataToReplayCode(bytes('610062'))", "a"},
        {"hex(AbsorbedCapsuleToEncryptdata({id = 1, generate = 2}))", "0100000002000000"},
        {"EncryptdataToAbsorbedCapsule(bytes('0100000002000000')).generate", "2"},
        {"hex(CapsuleDeployPairToEncryptdata({capsuleID = 7, deployIndex = 3}))", "0700000003"},
        {"EncryptdataToCompetitionParseProgress(bytes('0700000003')).innerIndex", "3"},
        {"hex(ResourceDataToEncryptdata({type = 1, key1 = 2, key2 = 3, toplimit = 4, contextid = {low = 5, high = 6}, "
         "value = 7}))",
         "01000000020000000300000004000000050000000600000007000000"},
        {"hex(EncryptdatalistToEncryptdata({'', 'ab'}))", "02000002006162"},
        {"#EncryptdataToEncryptdataList(bytes('02000002006162'))", "2"},
        {"hex(EncryptdatalistToEncryptdata({}))", "00"},
        {"hex(bytes('0a ff'))", "0AFF"},
        {"hex(bytes('0g'))", ""},
        {"isEncryptDataHasContent(bytes(''))", "false"},
    };
    for (const auto& [expression, expected] : cases)
        EXPECT_EQ(value(expression), expected) << expression;
    // The message is evaluated only on failure, so errors[0] is not touched while the list is
    // empty.
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(EncryptData, DoesTheSameForAllFunctionsOfAKind) {
    // The key is the signature, the value an expression with %s for the function name and its
    // expected result. "5-1" is 5 from four good bytes followed by -1 from an empty blob; the
    // unsigned kind shows the same bits as 4294967295.
    const std::map<std::string, std::pair<const char*, const char*>> kinds = {
        {"int -> EncryptData", {"hex(%s(5))", "05000000"}},
        {"uint -> EncryptData", {"hex(%s(5))", "05000000"}},
        {"string -> EncryptData", {"hex(%s('ab'))", "616200"}},
        {"EncryptData -> int", {"%s(bytes('05000000')) .. %s('')", "5-1"}},
        {"EncryptData -> uint", {"%s(bytes('05000000')) .. ' ' .. %s('')", "5 4294967295"}},
        {"EncryptData -> string", {"%s(bytes('616200'))", "ab"}},
    };
    int tried = 0;
    for (const ScriptFunction& function : encryptDataFunctions.functions) {
        const auto kind = kinds.find(function.signature());
        // The hex functions convert digits and not plain text, so the patterns for strings do not
        // hold for them.
        if (kind == kinds.end() || std::string(function.name).find("Hex") != std::string::npos)
            continue;
        std::string expression = kind->second.first;
        for (std::size_t at; (at = expression.find("%s")) != std::string::npos;)
            expression.replace(at, 2, function.name);
        EXPECT_EQ(value(expression), kind->second.second) << expression;
        ++tried;
    }
    // Without this count, a changed signature would drop functions from the test unnoticed. It has
    // to change when functions of these kinds are added or removed.
    EXPECT_EQ(tried, 86);
}

TEST_F(EncryptData, ReportsWhatDoesNotFit) {
    struct Case {
        const char *expression, *expected, *report;
    };
    // What remains after a failure differs. EncryptDataToInt still returns 5 from six bytes, where
    // EncryptdataToSkillID gives -1. The capsule keeps the id it could read, and the list its
    // first item. "-100000" is type -1 followed by five fields of 0. A list of 256 items is one
    // more than its count byte can hold.
    const Case cases[] = {
        {"EncryptDataToInt(bytes('0102'))", "-1", "client error r_EncryptDataToInt"},
        {"EncryptDataToInt(bytes('050000000000'))", "5", "client error r_EncryptDataToInt"},
        {"EncryptdataToFund('')", "4294967295", "client error r_EncryptdataToFund"},
        {"EncryptDataToBool('')", "false", "client error r_EncryptDataToBool"},
        {"EncryptdataToAbsorbedCapsule(bytes('01000000')).id", "1", "client error r_EncryptdataToAbsorbedCapsule"},
        {"EncryptdataToSkillID(bytes('010203'))", "-1", "UnSerialize \"01 02 03\":Read Data > Valid Size !"},
        {"EncryptdataToSkillID(bytes('010000000000'))", "-1", "(12QXV_SKILL_ID) UnSerialize"},
        {"EncryptdataToSkillID(bytes('010000000000'))", "-1", "TinyBinary Message ReadData 4 < 6 ("},
        {"EncryptdataToCapsuleDeployPair('x').capsuleID", "4294967295", "UnSerialize \"78\""},
        {"(function(r) return r.type .. r.key1 .. r.key2 .. r.toplimit .. r.contextid.low .. r.value end)"
         "(EncryptdataToResourceData(''))",
         "-100000", "UnSerialize \"\""},
        {"#EncryptdataToEncryptdataList(bytes('0201006101'))", "1", "UnSerialize \"02 01 00 61 01\""},
        {"#SoundEffectToEncryptdata(string.rep('x', 16384))", "0", "Serialize:Write Data > Buffer Size !"},
        {"#StringToEncrypt(string.rep('x', 16384))", "0", "client error r_StringToEncrypt"},
        {"#EncryptdatalistToEncryptdata((function() local l = {} for i = 1, 256 do l[i] = '' end return l end)())", "0",
         "client error r_EncryptdatalistToEncryptdata"},
    };
    for (const auto& [expression, expected, report] : cases) {
        // Cleared for each case, so that exactly one report must come from this expression.
        errors.clear();
        EXPECT_EQ(value(expression), expected) << expression;
        ASSERT_EQ(errors.size(), 1u) << expression;
        EXPECT_NE(errors[0].find(report), std::string::npos) << errors[0];
    }
    // The longest text that fits: 16383 characters and the closing zero byte make 16384.
    EXPECT_EQ(value("#SoundEffectToEncryptdata(string.rep('x', 16383))"), "16384");
}

TEST_F(EncryptData, BecomesLettersAndBack) {
    run("function code(text, checks, least) return EncryptDataToSerialCode('key', checks, bytes(text), least) end "
        "function back(code, checks) return hex(SerialCodeToEncryptData('key', checks, code)) end");
    // Zero bytes at the end, and blobs of nothing else, must keep their length on the way back.
    const char* const blobs[] = {"01", "0102030405060708", "05 00", "00", "00 00 00", "FF 00 00", "61 FF 00 00 00"};
    for (const std::string blob : blobs)
        for (const std::string checks : {"0", "1", "4", "60"})
            EXPECT_EQ(value("back(code('" + blob + "', " + checks + ", 0), " + checks + ")"),
                      value("hex(bytes('" + blob + "'))"))
                << blob << " with " << checks << " check letters";
    EXPECT_EQ(value("back(code(string.rep('00', 30), 4, 0), 4)"), std::string(60, '0'));

    // Fixed results pin the encoding itself; a round trip would still pass if both directions
    // changed alike. Of these 12 letters, 3 are check letters and one is the marker, which leaves
    // 8 digits.
    EXPECT_EQ(value("code('0102030405', 3, 0)"), "tnwwoublfgra");
    EXPECT_EQ(value("code('61FF0000', 2, 0)"), "fuvgdvc");

    // The code stays in the global c for the checks below.
    run("c = code('0102030405', 3, 0)");
    EXPECT_EQ(value("back(string.upper(c), 3)"), "0102030405");
    EXPECT_EQ(value("#code('0102030405', 3, 40)"), "44") << "40 digits, 3 check letters and the marker";
    EXPECT_EQ(value("back(code('0102030405', 3, 40), 3)"), "0102030405");
    EXPECT_EQ(value("#code('01', 0, 2000000000)"), "131071") << "no script may fill the memory";
    EXPECT_EQ(value("SerialCodeToEncryptData('other', 3, c)"), "");
    // Swaps the third letter from the end for one that surely differs: tnwwoublfgra becomes
    // tnwwoublfara. The check letters thus stand last, and a mismatch gives an empty blob.
    EXPECT_EQ(value("back(c:sub(1, -4) .. (c:sub(-3, -3) == 'a' and 'b' or 'a') .. c:sub(-2), 3)"), "")
        << "the first check letter is wrong";
    EXPECT_EQ(value("back('', 0)"), "");
    EXPECT_EQ(value("back(('z'):rep(5000000), 0)"), "") << "no blob is that long";
    EXPECT_EQ(value("back('a-b', 0)"), "");
}

}
