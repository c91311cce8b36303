// Scripts carry their values in blobs: in the lists of events, in the custom data of widgets, in the
// parameters of modules. A blob is the value's bytes, not a cipher; only the serial code hides anything.
#include "framework/bytes/blob.h"
#include "framework/bytes/digest.h"
#include "framework/text/text.h"
#include "model/script_records.h"
#include "script/spaces/vesk_space.h"
#include "scriptapi/functions.h"

using Kelm::TinyBinary;

namespace {

constexpr u32 noId = 0xFFFFFFFF;

std::string callerOf(lua_State* state) { return VeskInputArgumentException::create_tail_call_info(state); }

void report(const std::string& text) { printScriptError(text.substr(0, 2047).c_str()); }

std::string textOf(const TinyBinary& blob) { return blob.bytes().c_str(); } // up to its first NUL

// Values by kind. A blob that doesn't fit gives the fallback.

template<Kelm::Literal kind, class T> TinyBinary r_common_serialize(lua_State* state, T value) {
    TinyBinary blob;
    try {
        blob << value;
    } catch (const Kelm::Exception& error) {
        report(
            Kelm::formatText("Vesk %s Serialize:%s.(%s)", __PRETTY_FUNCTION__, error.what(), callerOf(state).c_str()));
    }
    return blob;
}

template<Kelm::Literal kind, class T, T fallback> T r_common_unSerialize(lua_State* state, TinyBinary blob) {
    try {
        T value{};
        blob >> value;
        return value;
    } catch (const Kelm::Exception& error) {
        const std::string bytes = Wrap::convertDataToHexStringWithSpace(blob.bytes());
        report("Vesk " + std::string(__PRETTY_FUNCTION__) + "(" + std::to_string(sizeof kind.text - 1) + kind.text +
               ") UnSerialize \"" + bytes + "\":" + error.what() + ".(" + callerOf(state) + ")");
        return fallback;
    }
}

// Numbers that say which function failed. A longer blob still gives its first number.

template<Kelm::Literal function, class T> TinyBinary pack(T value) {
    TinyBinary blob;
    try {
        blob << value;
    } catch (const Kelm::Exception&) {
        report(std::string("client error r_") + function.text + GetVeskPlace());
    }
    return blob;
}

template<Kelm::Literal function, class T, T fallback> T unpack(TinyBinary blob) {
    T value = fallback;
    try {
        blob >> value;
    } catch (const Kelm::Exception&) {
        report(std::string("client error r_") + function.text + GetVeskPlace());
    }
    return value;
}

TinyBinary r_BoolToEncryptData(bool value) { return pack<"BoolToEncryptData">(int(value)); }
bool r_EncryptDataToBool(TinyBinary blob) { return unpack<"EncryptDataToBool", int, 0>(std::move(blob)) != 0; }

int r_EncryptDataToInt(lua_State* state, TinyBinary blob) {
    if (GVeskSpace && blob.getSize() != sizeof(int))
        veskLog(" ( client error r_EncryptDataToInt   Handle:%d\"%s\" %s )", GVeskSpace->getHandle().index,
                GVeskSpace->getName().c_str(), callerOf(state).c_str());
    return unpack<"EncryptDataToInt", int, -1>(std::move(blob));
}

bool r_isEncryptDataHasContent(TinyBinary blob) { return !blob.empty(); }
std::string r_EncryptDataToHexString(TinyBinary blob) {
    return Wrap::convertDataToHexString(blob.bytes(), Wrap::HexSpaces::no, Wrap::HexCase::upper);
}
TinyBinary r_HexStringToEncryptData(std::string text) { return Wrap::convertHexStringToData(text); }

TinyBinary r_EncryptdatalistToEncryptdata(std::vector<TinyBinary> list) {
    return pack<"EncryptdatalistToEncryptdata">(std::move(list));
}

std::vector<TinyBinary> r_EncryptdataToEncryptdataList(lua_State* state, TinyBinary blob) {
    std::vector<TinyBinary> list; // keeps what was read before a fault
    Kelm::BufferStream stream(blob.bytes());
    try {
        u8 count;
        read(stream, count);
        while (count--) {
            TinyBinary entry;
            read(stream, entry);
            list.push_back(std::move(entry));
        }
        if (stream.getRemainingReadSize() != 0)
            Kelm::checkAllRead(stream, blob.getSize(), "QXV_ENCRYPTDATA::VEC_TYPE");
    } catch (const Kelm::Exception& error) {
        report("Vesk QXV_ENCRYPTDATA::VEC_TYPE r_EncryptdataToEncryptdataList(VeskState, const TYPE&)"
               "(QXV_ENCRYPTDATA::VEC_TYPE) UnSerialize \"" +
               Wrap::convertDataToHexStringWithSpace(blob.bytes()) + "\":" + error.what() + ".(" + callerOf(state) +
               ")");
    }
    return list;
}

// The serial code: a blob as letters that a person can copy. A key scrambles it, and letters in between
// check it. The blob is one large number whose last byte counts most, and so are its digits of base 26.

using Digits = std::vector<u8>;

// Lowest digits first. The work grows with the square of the length, so it is done in words of several digits.
template<u64 from, u64 to> Digits convertBase(std::span<const u8> number) {
    constexpr int perWord = to == 256 ? 4 : 6;
    constexpr u64 wordBase = to == 256 ? 1ull << 32 : to * to * to * to * to * to;
    std::vector<u32> words;
    for (auto digit = number.rbegin(); digit != number.rend();) {
        u64 carry = 0, factor = 1;
        for (; digit != number.rend() && factor * from <= 1ull << 32; factor *= from)
            carry = carry * from + *digit++;
        for (u32& word : words) {
            carry += word * factor;
            word = u32(carry % wordBase);
            carry /= wordBase;
        }
        for (; carry; carry /= wordBase)
            words.push_back(u32(carry % wordBase));
    }
    Digits digits;
    for (u32 word : words)
        for (int i = 0; i < perWord; ++i, word /= to)
            digits.push_back(u8(word % to));
    while (!digits.empty() && digits.back() == 0)
        digits.pop_back();
    return digits;
}
std::span<const u8> bytesOf(const std::string& text) { return {reinterpret_cast<const u8*>(text.data()), text.size()}; }

// Digits that follow from a text, at most `width` of them.
Digits digitStream(std::string_view text, std::size_t width) {
    Wrap::Digest digest;
    Wrap::GenBufferMD5(text, digest);
    Digits digits = convertBase<256, 26>(digest);
    if (digits.size() >= 2)
        digits.pop_back();
    while (digits.size() > width) {
        u8& folded = digits[(digits.size() - 1) % width];
        folded = (folded + digits.back()) % 26;
        digits.pop_back();
    }
    return digits;
}

struct SerialKey {
    static constexpr std::size_t keyWidth = 32;
    Digits digits;

    explicit SerialKey(const std::string& text) : digits(digitStream(text, keyWidth)) {
        if (digits.empty())
            digits.push_back(0);
    }
    int operator[](std::size_t i) const { return digits[i % digits.size()]; }
};

// The letters that check a blob, "a" beyond the last digit.
struct CheckLetters {
    std::size_t count;
    Digits digits;

    CheckLetters(const TinyBinary& blob, int count)
        : count(std::size_t(std::max(count, 0))),
          digits(count > 0 ? digitStream(blob.bytes(), this->count) : Digits()) {}
    char operator[](std::size_t i) const { return char('a' + (i < digits.size() ? digits[i] : 0)); }
};

// Zeros at the end would count nothing: the number ends before them, and the marker tells how many there
// were. The byte before them grows by one, so that it isn't 0 itself. A marker of 0: there were none.
int convertToPlusKey(std::string& bytes, int limit) {
    if (bytes.empty() || bytes.back() != 0)
        return 0;
    int marker = 1;
    while (marker < int(bytes.size()) && marker < limit) {
        const u8 before = u8(bytes[bytes.size() - std::size_t(marker) - 1]);
        if (before == 255)
            break;
        ++marker;
        if (before != 0)
            break;
    }
    bytes.resize(bytes.size() - std::size_t(marker) + 1);
    ++bytes.back();
    return marker;
}

constexpr int longest = 2 * TinyBinary::maximum; // more digits than the largest blob has

std::string r_EncryptDataToSerialCode(std::string keyText, int checks, TinyBinary blob, int minimumLength) {
    const SerialKey key(keyText);
    const CheckLetters check(blob, checks);
    std::string bytes = blob.bytes(), code;
    code += char('a' + convertToPlusKey(bytes, 25));
    Digits digits = convertBase<256, 26>(bytesOf(bytes));
    if (minimumLength > int(digits.size()))
        digits.resize(std::size_t(std::min(minimumLength, longest)));
    for (std::size_t i = 0; i < digits.size(); ++i) {
        code += char('a' + (digits[i] + key[i]) % 26);
        if (i < check.count)
            code += check[i];
    }
    return {code.rbegin(), code.rend()};
}

TinyBinary r_SerialCodeToEncryptData(std::string keyText, int checks, std::string code) {
    Common::strTolower(code);
    if (code.empty() || !std::all_of(code.begin(), code.end(), [](char c) { return c >= 'a' && c <= 'z'; }))
        return {};
    std::reverse(code.begin(), code.end());

    const SerialKey key(keyText);
    Digits digits;
    std::string found; // check letters
    for (std::size_t i = 1; i < code.size(); ++i) {
        digits.push_back(u8((code[i] - 'a' + 26 - key[digits.size()]) % 26));
        if (int(digits.size()) <= checks && ++i < code.size())
            found += code[i];
    }

    if (digits.size() > longest)
        return {};
    const Digits number = convertBase<26, 256>(digits);
    std::string bytes(number.begin(), number.end());
    if (bytes.empty())
        return {};
    if (const int marker = code[0] - 'a'; marker > 0) {
        --bytes.back();
        bytes.append(std::size_t(marker) - 1, '\0');
    }
    if (bytes.size() > TinyBinary::maximum)
        return {};
    TinyBinary blob(std::move(bytes));
    const CheckLetters check(blob, checks);
    for (std::size_t i = 0; i < found.size(); ++i)
        if (found[i] != check[i])
            return {};
    return blob;
}

constexpr ResourceData noResource;
constexpr Config::CompetitionParseProgress noProgress{noId, 255};
constexpr Config::CapsuleDeployPair noPair{noId, 255};
constexpr AbsorbedCapsule noCapsule{-1, 0};

// Both directions of a kind.
#define NUMBER(X, kind)                                                                                                \
    script<#X "ToEncryptdata", &r_common_serialize<kind, int>>(),                                                      \
        script<"EncryptdataTo" #X, &r_common_unSerialize<kind, int, -1>>()
#define TEXT(X, kind)                                                                                                  \
    script<#X "ToEncryptdata", &r_common_serialize<kind, std::string>>(), script<"EncryptdataTo" #X, &textOf>()
#define RECORD(X, kind, T, fallback)                                                                                   \
    script<#X "ToEncryptdata", &r_common_serialize<kind, T>>(),                                                        \
        script<"EncryptdataTo" #X, &r_common_unSerialize<kind, T, fallback>>()
#define OWN(X, T, fallback)                                                                                            \
    script<#X "ToEncryptdata", &pack<#X "ToEncryptdata", T>>(),                                                        \
        script<"EncryptdataTo" #X, &unpack<"EncryptdataTo" #X, T, fallback>>()

}

const ScriptTable encryptDataFunctions{
    everySpace,
    {
        SCRIPT_FN(isEncryptDataHasContent),
        SCRIPT_FN(EncryptDataToHexString),
        SCRIPT_FN(HexStringToEncryptData),
        SCRIPT_FN(EncryptDataToSerialCode),
        SCRIPT_FN(SerialCodeToEncryptData),
        SCRIPT_FN(EncryptDataToInt),
        script<"EncryptToString", &textOf>(),
        script<"IntDataToEncrypt", &pack<"IntDataToEncrypt", int>>(),
        script<"StringToEncrypt", &pack<"StringToEncrypt", std::string>>(),
        SCRIPT_FN(EncryptdatalistToEncryptdata),
        SCRIPT_FN(EncryptdataToEncryptdataList),
        SCRIPT_FN(BoolToEncryptData),
        SCRIPT_FN(EncryptDataToBool),

        OWN(CompetitionModelImplementId, u32, noId),
        OWN(EffectId, u32, noId),
        OWN(Fund, u32, noId),
        OWN(FundType, u32, noId),
        OWN(FieldObjectHandle, int, -1),
        OWN(CompetitionModelId, u32, noId),
        OWN(Action, u32, noId),
        OWN(ActionPoint, u32, noId),
        OWN(Status, u32, noId),
        OWN(Bone, u32, noId),
        OWN(AbsorbedCapsule, AbsorbedCapsule, noCapsule),
        script<"UIColorToEncryptdata", &pack<"UIColorToEncryptdata", std::string>>(),
        script<"EncryptdataToUIColor", &textOf>(),

        NUMBER(PlayerID, "QXV_PLAYERID"),
        NUMBER(ScrambleRecord, "QXV_SCRAMBLERECORDID"),
        NUMBER(FacultyCategory, "QXV_FACULTY_CATEGORY"),
        NUMBER(FacultyTrainType, "QXV_FACULTY_TRAIN_TYPE"),
        NUMBER(FacultyTrainID, "QXV_FACULTY_TRAIN_TYPE"),
        NUMBER(TacticsID, "QXV_TACTICS_ID"),
        NUMBER(SkillID, "QXV_SKILL_ID"),
        NUMBER(DramaID, "QXV_DRAMA_ID"),
        NUMBER(FormationType, "QXV_FORMATION_TYPE"),
        NUMBER(ProductLineType, "QXV_PRODUCE_LINE_TYPE"),
        NUMBER(CampaignTypeID, "QXV_CAMPAIGN_TYPE_ID"),
        NUMBER(FacultyID, "QXV_FACULTYID"),
        NUMBER(FacultyTrend, "QXV_FACULTY_TREND"),
        NUMBER(ArrangedStyleID, "QXV_ARRANGED_STYLE_ID"),
        NUMBER(PropertyTag, "QXV_PROPERTY_TAG"),
        NUMBER(HitEventType, "QXV_HIT_EVENT_TYPE"),
        NUMBER(HitResultType, "QXV_HIT_RESULT_TYPE"),
        NUMBER(HitQualityType, "QXV_HIT_QUALITY_TYPE"),
        NUMBER(UnitAttributeType, "QXV_UNIT_ATTRIBUTE_TYPE"),
        NUMBER(FieldImplementType, "QXV_FIELD_IMPLEMENT_TYPE"),
        NUMBER(CooldownGroup, "QXV_INT"),
        NUMBER(SerialParamID, "QXV_SERIAL_PARAM_ID"),
        NUMBER(EngageDecisionType, "QXV_ENGAGE_DECISION_TYPE"),
        NUMBER(CompetitionTag, "QXV_COMPETITION_TAG"),
        NUMBER(RolePropertyID, "QXV_ROLE_PROPERTY_ID"),
        NUMBER(AccelerateRuleID, "QXV_ACCELERATE_RULE_ID"),
        NUMBER(CraftTrend, "QXV_CRAFT_TREND"),

        TEXT(ReplayCode, "QXV_REPLAYCODE"),
        TEXT(UnitAttributeCode, "QXV_UNIT_ATTRIBUTE_CODE"),
        TEXT(SoundEffect, "QXV_STRING"),

        RECORD(ResourceData, "QXV_RESOURCEDATA", ResourceData, noResource),
        RECORD(CompetitionParseProgress, "QXV_COMPETITION_PARSE_PROGRESS", Config::CompetitionParseProgress,
               noProgress),
        RECORD(CapsuleDeployPair, "QXV_CAPSULE_DEPLOY_PAIR", Config::CapsuleDeployPair, noPair),
    },
};
