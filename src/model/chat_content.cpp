#include "model/chat_content.h"

#include "framework/text/text.h"

namespace Wrap {

void convertChatTextToContent(std::string_view text, Proto::ChatContent& content) {
    for (std::string& piece : splitChatText(text))
        content.units.emplace_back().text = std::move(piece);
}

bool appendChatUnitStringText(const Proto::ChatDataUnit& unit, std::string& text) {
    if (!unit.isText())
        return false;
    text += unit.text;
    return text.size() < 16'384;
}

bool convertChatContentToText(const Proto::ChatContent& content, std::string& text) {
    text.clear();
    for (const Proto::ChatDataUnit& unit : content.units)
        if (!appendChatUnitStringText(unit, text))
            return false;
    return true;
}

std::string convertChatContentToText(const Proto::ChatContent& content) {
    std::string text;
    convertChatContentToText(content, text);
    return text;
}

}
