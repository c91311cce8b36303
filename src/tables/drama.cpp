/*
 * Narrows the story scenes to the player's language, walks the tutorial chain backwards and picks
 * single values out of layout items. Scenes are found through a map that index() fills, so it has
 * to run before getItemWithId. The layout getters keep no state: each asks for a fixed code in the
 * item's numbers or strings and falls back to a default.
 */
#include "tables/drama.h"

#include "tables/language.h"
#include "tables/reading/data_reader_codec.h"

template struct Kelm::TableCodec<Config::DramaScriptInfo>;
template struct Kelm::TableCodec<Config::DramaTemplateTypeInfo>;
template struct Kelm::TableCodec<Config::DramaHeadTemplateInfo>;
template struct Kelm::TableCodec<Config::novice>;
template struct Kelm::TableCodec<Config::ArrangedStyleInfo>;
template struct Kelm::TableCodec<Config::dialogueInfo>;
template struct Kelm::TableCodec<Config::DiffusionLineInfo>;

void DramaScriptReader::index() {
    // Must come before the loop: with one language left, dramaId alone tells the rows apart and
    // can be the key of byId. The other rows are gone from this reader, so another language needs
    // a new load.
    eraseIf([](const Config::DramaScriptInfo& drama) { return drama.id.language != g_systemLanguageType; });
    for (const Record& drama : *this)
        byId[drama->id.dramaId] = drama;
}

// Takes only the map, so getItemWithId answers with the old reader's scenes, while this reader's
// own records stay as they are.
void DramaScriptReader::indexFailed(DramaScriptReader& old) { byId = std::move(old.byId); }

// Scans the table on each call, since records link only forwards. With 10 leading to 11,
// getprevious(11) gives 10.
int NoviceInfoReader::getprevious(int record) const {
    const Record found = findFirst([&](const Config::novice& step) { return step.nextRecordId == record; });
    return found ? int(found->recordId) : -1;
}

namespace {

// Returns a reference into the entries or to the fallback itself, so the fallback must live as
// long as the result is used.
template<class Entry, class Value>
const Value& valueOfCode(const std::vector<Entry>& entries, u8 code, const Value& fallback) {
    const auto found = std::ranges::find(entries, code, &Entry::code);
    return found == entries.end() ? fallback : found->value;
}

int numberOf(const Config::ArrangedStyleItem& item, u8 code, int fallback = 0) {
    return valueOfCode(item.numbers, code, fallback);
}

const std::string& stringOf(const Config::ArrangedStyleItem& item, u8 code) {
    // Static because callers receive a reference to it.
    static const std::string none;
    return valueOfCode(item.strings, code, none);
}

}

// Numbers and strings have separate codes: 1 is the ratio here, but the picture among the strings.
int ArrangedStyleReader::getMultiRatioFromData(const Config::ArrangedStyleItem& item) { return numberOf(item, 1, 1); }
// Each half falls back alone: code 2 with 40 and no code 3 gives {40, 0}.
std::pair<int, int> ArrangedStyleReader::getPostionFromData(const Config::ArrangedStyleItem& item) {
    return {numberOf(item, 2), numberOf(item, 3)};
}
i64 ArrangedStyleReader::getTimeLengthMSELFromData(const Config::ArrangedStyleItem& item) { return numberOf(item, 4); }
int ArrangedStyleReader::getTextStringIDFromData(const Config::ArrangedStyleItem& item) { return numberOf(item, 5); }
int ArrangedStyleReader::getSubStyleIDFromData(const Config::ArrangedStyleItem& item) { return numberOf(item, 6); }
int ArrangedStyleReader::getPropertyTagFromData(const Config::ArrangedStyleItem& item) { return numberOf(item, 7); }

const std::string& ArrangedStyleReader::getPictureResourceFromData(const Config::ArrangedStyleItem& item) {
    return stringOf(item, 1);
}
const std::string& ArrangedStyleReader::getFrameResourceFromData(const Config::ArrangedStyleItem& item) {
    return stringOf(item, 2);
}
const std::string& ArrangedStyleReader::getColorResourceFromData(const Config::ArrangedStyleItem& item) {
    return stringOf(item, 3);
}
const std::string& ArrangedStyleReader::getBackGroudMusicResourceFromData(const Config::ArrangedStyleItem& item) {
    return stringOf(item, 4);
}
const std::string& ArrangedStyleReader::getSoundEffectResourceFromData(const Config::ArrangedStyleItem& item) {
    return stringOf(item, 5);
}
