#include "tables/presentation.h"

#include "tables/language.h"
#include "tables/reading/data_reader_codec.h"

#include <set>

template struct Kelm::TableCodec<Config::UIStyle>;
template struct Kelm::TableCodec<Config::UIColor>;
template struct Kelm::TableCodec<Config::UIFont>;
template struct Kelm::TableCodec<Config::UIListFrame>;
template struct Kelm::TableCodec<Config::ParticlesInfo>;
template struct Kelm::TableCodec<Config::PictureFontInfo>;
template struct Kelm::TableCodec<Config::MaskProgressBarInfo>;
template struct Kelm::TableCodec<Config::MusicInfo>;
template struct Kelm::TableCodec<Config::SoundEffectInfo>;
template struct Kelm::TableCodec<Config::defaultLayer>;
template struct Kelm::TableCodec<Config::loadingInfo>;

void UIStyleInfoReader::index() {
    for (const Record& style : *this)
        if (style->id.language == g_defaultLanguageType || style->id.language == g_systemLanguageType)
            byName[style->name] = style;
    clear();
}

void UIStyleInfoReader::indexFailed(UIStyleInfoReader& old) {
    byName = std::move(old.byName);
    clear();
}

void UIFontInfoReader::index() {
    eraseIf([](const Config::UIFont& font) { return font.id.language != g_systemLanguageType; });
    NamedDataReader::index();
}

void UIFontInfoReader::indexFailed(UIFontInfoReader& old) { byName = std::move(old.byName); }

void UIListFrameInfoReader::index() {
    const auto isForeign = [](const Config::UIListFrame& frames) {
        return frames.id.language != 0 && frames.id.language != g_systemLanguageType;
    };
    eraseIf(isForeign);
    NamedDataReader::index();

    std::set<u32> translated;
    for (const Record& frames : *this)
        if (frames->id.language != 0)
            translated.insert(frames->id.id);
    eraseIf([&](const Config::UIListFrame& frames) {
        return frames.id.language == 0 && translated.contains(frames.id.id);
    });
}
