#include "tables/presentation.h"

#include "tables/data_reader_codec.h"
#include "tables/language.h"

#include <set>

template class Kelm::DataReader<Config::UIStyle>;
template class Kelm::DataReader<Config::UIColor>;
template class Kelm::DataReader<Config::UIFont>;
template class Kelm::DataReader<Config::UIListFrame>;
template class Kelm::DataReader<Config::ParticlesInfo>;
template class Kelm::DataReader<Config::PictureFontInfo>;
template class Kelm::DataReader<Config::MaskProgressBarInfo>;
template class Kelm::DataReader<Config::MusicInfo>;
template class Kelm::DataReader<Config::SoundEffectInfo>;
template class Kelm::DataReader<Config::defaultLayer>;
template class Kelm::DataReader<Config::loadingInfo>;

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
