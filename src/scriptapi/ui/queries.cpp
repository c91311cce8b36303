// What the scripts ask about their widgets, and the events that they send to each other.
#include "scriptapi/commands.h"
#include "scriptapi/custom_events.h"
#include "scriptapi/functions.h"
#include "tables/presentation.h"
#include "ui/drawing/ui_pictures.h"
#include "ui/widgets/zel_button.h"

using Name = const std::string&;
using Kelm::TinyBinary;

namespace {

UIManager& ui() { return UIManager::getInstance(); }

// A label without a text to give reads as an empty string, so the script can't tell it from a
// label whose text is empty.
std::string r_GetLabelText(Name name) { return ui().getLabelText(name).value_or(""); }
// Label sizes go out as whole thousandths, so the fraction of a width survives the integer result.
int r_GetLabelWidth(Name name) { return toMilli(ui().getLabelSize(name).x); }
int r_GetLabelHeight(Name name) { return toMilli(ui().getLabelSize(name).y); }
// Zero asks for one axis and every other number, negative ones too, for the other.
int r_GetPictureWideHeight(Name tag, int axis) { return getPictureWideHeight(tag, axis != 0); }

// The pointer turns into a bool, so a key whose value is empty still counts as present. Asking
// here first spares the trace line that the getter below writes for a missing key.
bool r_CheckUINodeStringHasCustomData(Name name, Name key) { return ui().getUINodeStringCustomData(name, key); }

// Returns a copy, so the script's value doesn't depend on the widget's storage afterwards.
TinyBinary r_GetUINodeStringCustomData(Name name, Name key) {
    if (const TinyBinary* value = ui().getUINodeStringCustomData(name, key))
        return *value;
    // A missing key is no error for the script: it is traced with the widget's name and the key,
    // and the script gets an empty value.
    VeskGame::get().traceLog(name + " has not custom data, key = " + key);
    return {};
}

bool r_GetIsHasUIFunction(Name name, int function) { return ui().getIsHasUIFunction(name, function); }

// An unknown name and a row without frames both give 0.
int r_GetUIListframeNumber(Name name) {
    const auto row = UIListFrameInfoReader::getInstance().getItemFromName(name);
    return row ? int(row->frames.size()) : 0;
}

}

// The on entries call the manager itself and the onWidget entry calls a method of the widget.
// SCRIPT_FN is for the functions above, which convert a result or supply a default.
const ScriptTable uiQueries{
    spaces(0, 3, 10),
    {
        script<"GetUIObjectIsExist", on<&UIManager::getUIObjectIsExist>>(),
        script<"GetUIObjectIsVisiable", on<&UIManager::getUIObjectIsVisiable>>(),
        script<"GetUIObjectFather", on<&UIManager::getUIObjectFather>>(),
        script<"GetNodeAllChildren", on<&UIManager::getNodeAllChildren>>(),
        script<"GetNodeZ", on<&UIManager::getNodeZ>>(),
        script<"GetUIPos", on<&UIManager::getUIPos>>(),
        script<"GetControlHeightWide", on<&UIManager::getControlHeightWide>>(),
        SCRIPT_FN(GetPictureWideHeight),
        SCRIPT_FN(GetUIListframeNumber),
        SCRIPT_FN(GetLabelText),
        SCRIPT_FN(GetLabelWidth),
        SCRIPT_FN(GetLabelHeight),
        script<"GetButtonTouchHoldCount", onWidget<&ZelButton::getTouchHoldCount>>(),

        script<"GetUIFunction", on<&UIManager::getUIFunction>>(),
        SCRIPT_FN(GetIsHasUIFunction),
        script<"GetUINodeCustomData", on<&UIManager::getUINodeCustomData>>(),
        SCRIPT_FN(GetUINodeStringCustomData),
        SCRIPT_FN(CheckUINodeStringHasCustomData),
        script<"GetUICustomEventData", on<&UIManager::getCurCustomData>>(),
        script<"GetCurCustomMouseUINode", on<&UIManager::getCurCustomMouseUINode>>(),
        script<"GetDragUINode", on<&UIManager::getDragUINode>>(),
    },
};

// A table of its own because a table has one list of spaces, and the senders are offered in more
// of them than uiQueries: in 1, 2, 4, 5, 6 and 8 as well.
const ScriptTable uiEventSenders{
    spaces(0, 1, 2, 3, 4, 5, 6, 8, 10),
    {
        script<"SendMessageToUI", &sendEvent<&UIManager::processCustomEvent>>(),
        script<"SendMessageForUIDelay", &sendEventLater<"SendMessageForUIDelay", &UIManager::processCustomEvent>>(),
    },
};
