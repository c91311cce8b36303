// Shows markup (markup.h) as lines of labels and pictures, anchored at its middle. It is as wide as it was
// told to be and as high as its lines are. A line breaks between any two characters.
//
// Without a width nothing wraps, and only the first line shows. Pictures that are missing are left out, and
// so is the rest of a text whose next character doesn't fit on an empty line.
#pragma once

#include "ui/zel_node_common_attr.h"

class ZelRichText : public engine::Node, public ZelNodeCommonAttr {
public:
    ZelRichText(std::string_view markup, float width); // points
};
