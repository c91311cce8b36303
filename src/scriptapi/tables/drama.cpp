// The entries of story scenes and the items of layouts. Scripts count both from 1.
#include "tables/drama.h"
#include "scriptapi/functions.h"

#include "scriptapi/point2d.h"
#include "scriptapi/tables/rows.h"

using namespace Config;
using scriptapi::Answer;
using scriptapi::partOf;

namespace {

// Scenes

const DramaScriptItem* entryOf(int dramaId, int number) {
    const auto drama = DramaScriptReader::getInstance().getItemWithId(u32(dramaId));
    // Number 1 is the entry at index 0. The answer is null for an unknown scene or a number
    // outside it, and the functions below rely on that instead of checking the range themselves.
    return drama ? itemAt(drama->entries, i64(number) - 1) : nullptr;
}

// The count is also the last valid number, so a script can loop from 1 up to and including it. An
// unknown scene gives 0, and such a loop doesn't run.
int r_GetDramaEntryCount(int dramaId) {
    const auto drama = DramaScriptReader::getInstance().getItemWithId(u32(dramaId));
    return drama ? int(drama->entries.size()) : 0;
}

std::string r_GetDramaEntryTextContent(int drama, int number) {
    return partOf<&DramaScriptItem::text>(entryOf(drama, number));
}

// The first addition with the key wins. A missing entry, a missing key and an empty value all look
// the same to the script.
std::string r_GetDramaEntryAdditionalContent(int drama, int number, std::string key) {
    if (const DramaScriptItem* entry = entryOf(drama, number))
        for (const DramaAdditionItem& addition : entry->additions)
            if (addition.key == key)
                return addition.value;
    return "";
}

// An entry holds only the id of its template, so the part is read in two steps: first the entry,
// then the template's row. Without an entry the answer is the empty value of the part's type, such
// as 0 or an empty text.
template<auto part> Answer<part> templateField(int drama, int number) {
    const DramaScriptItem* entry = entryOf(drama, number);
    return entry ? field<part>(int(entry->entryTemplateId)) : Answer<part>();
}

// The ids are 0 for an entry in which nobody speaks, and -1 when something is missing.
template<auto part> Answer<part> headField(int drama, int number) {
    const DramaScriptItem* entry = entryOf(drama, number);
    // Asks partOf with a null pointer so that a missing entry gets the same -1 answer as a missing
    // template.
    if (!entry)
        return partOf<part, -1>(nullptr);
    // The id 0 is handled before the lookup. Otherwise an entry without a speaker would be
    // searched for in the table and could come out as missing.
    return entry->headTemplateId == 0 ? Answer<part>() : field<part, -1>(int(entry->headTemplateId));
}

// Written as a function of the row so that headField can use it like a field; the script then gets
// the text and not its id.
std::string speakerName(const DramaHeadTemplateInfo& head) { return textOf(int(head.nameId)); }

// Layouts

using Styles = ArrangedStyleReader;

// The counterpart of entryOf for layouts, with the same rule: number 1 is index 0, and null stands
// for a missing layout or item.
const ArrangedStyleItem* itemOf(int styleId, int number) {
    const auto style = recordOf<ArrangedStyleInfo>(styleId);
    return style ? itemAt(style->items, i64(number) - 1) : nullptr;
}

// Joins the search for the item with the reading of one part, so each layout entry in the table
// names only its part. A part may be a member, a function of the reader or a function from here,
// such as position.
template<auto part> Answer<part> itemField(int style, int number) { return partOf<part>(itemOf(style, number)); }

std::size_t itemCount(const ArrangedStyleInfo& style) { return style.items.size(); }

// The data holds thousandths, so 1500 becomes 1.5. The conversion to float comes before the
// division, which would otherwise cut off the fraction.
Point2D position(const ArrangedStyleItem& item) {
    const auto [x, y] = Styles::getPostionFromData(item);
    return {float(x) / 1000, float(y) / 1000};
}

// Stands apart from itemField because the text also needs the script's arguments, which a part
// that sees only the item couldn't receive.
std::string r_GetArrangedStyleItemText(int style, int number, std::vector<std::string> arguments) {
    const ArrangedStyleItem* item = itemOf(style, number);
    return item ? StringTableInfoReader::getInstance().GetStringInfo(Styles::getTextStringIDFromData(*item), arguments)
                : "";
}

}

// templateField, headField and itemField take the scene or layout first and the number second. An
// entry built with field, such as GetArrangedStyleItemCount, takes only the id of the row.
const ScriptTable dramaFunctions{
    everySpace,
    {
        SCRIPT_FN(GetDramaEntryCount),
        SCRIPT_FN(GetDramaEntryTextContent),
        SCRIPT_FN(GetDramaEntryAdditionalContent),
        script<"GetDramaEntryModeCode", &templateField<&DramaTemplateTypeInfo::modeCode>>(),
        script<"GetDramaEntryHeadPosX", &templateField<&DramaTemplateTypeInfo::headPositionX>>(),
        script<"GetDramaEntryDialogResource", &templateField<&DramaTemplateTypeInfo::dialogueResource>>(),
        script<"GetDramaEntryFontColor", &templateField<&DramaTemplateTypeInfo::fontColor>>(),
        script<"GetDramaEntryDelayMSEL", &templateField<&DramaTemplateTypeInfo::delayMs>>(),
        script<"GetDramaEntryBGMResource", &templateField<&DramaTemplateTypeInfo::backgroundMusic>>(),
        script<"GetDramaEntrySEResource", &templateField<&DramaTemplateTypeInfo::soundEffect>>(),
        script<"GetDramaEntryHeadModelID", &headField<&DramaHeadTemplateInfo::modelId>>(),
        script<"GetDramaEntryHeadExpressionID", &headField<&DramaHeadTemplateInfo::expressionId>>(),
        script<"GetDramaEntryHeadActionID", &headField<&DramaHeadTemplateInfo::actionId>>(),
        script<"GetDramaEntryHeadPicture", &headField<&DramaHeadTemplateInfo::picture>>(),
        script<"GetDramaEntryHeadName", &headField<&speakerName>>(),

        script<"GetArrangedStyleItemCount", &field<&itemCount>>(),
        script<"GetArrangedStyleItemModeCode", &itemField<&ArrangedStyleItem::modeCode>>(),
        script<"GetArrangedStyleItemFilterCode", &itemField<&ArrangedStyleItem::filterCode>>(),
        script<"GetArrangedStyleItemPos", &itemField<&position>>(),
        script<"GetArrangedStyleItemRatio", &itemField<&Styles::getMultiRatioFromData>>(),
        script<"GetArrangedStyleItemLengthMSEL", &itemField<&Styles::getTimeLengthMSELFromData>>(),
        SCRIPT_FN(GetArrangedStyleItemText),
        script<"GetArrangedStyleItemSubStyleID", &itemField<&Styles::getSubStyleIDFromData>>(),
        script<"GetArrangedStyleItemSubPropertyTag", &itemField<&Styles::getPropertyTagFromData>>(),
        script<"GetArrangedStyleItemPicture", &itemField<&Styles::getPictureResourceFromData>>(),
        script<"GetArrangedStyleItemFrame", &itemField<&Styles::getFrameResourceFromData>>(),
        script<"GetArrangedStyleItemColor", &itemField<&Styles::getColorResourceFromData>>(),
        script<"GetArrangedStyleItemBGM", &itemField<&Styles::getBackGroudMusicResourceFromData>>(),
        script<"GetArrangedStyleItemSE", &itemField<&Styles::getSoundEffectResourceFromData>>(),
    }};
