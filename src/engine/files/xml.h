// The one way into the XML parser. By itself that trusts its text: it calls itself for each level, and
// steps over whole characters without looking for the end.
#pragma once

#include <string>
#include <string_view>

class TiXmlDocument;

namespace engine {

// Fills the document from UTF-8. Answers what is wrong with the text, or "" when nothing is.
std::string parseXml(std::string_view text, TiXmlDocument& document);

} // namespace engine
