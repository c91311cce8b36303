/*
 * Checks how scripts read the lines of a drama scene and the items of an arranged style. Each test
 * loads records that refer to one another by id, then asks for single fields by record and
 * position. Positions count from 1, and a position or reference that leads nowhere gives an empty
 * text or a default number.
 */
#include "tables/drama.h"

#include "scriptapi/tables/answers.h"

using DramaAnswers = TableAnswers;

TEST_F(DramaAnswers, readTheEntriesOfAScene) {
    Config::DramaScriptItem first{1, 1, "Hello"};
    // Two additions share a name, so that the answer shows that the first one counts. Names are
    // compared with their case.
    first.additions = {{"voice", "a.mp3"}, {"voice", "b.mp3"}};
    // The second line has the head 0, which means no head, and the third refers to 9, which is in
    // neither table. The first gives the model 0, the second -1.
    load<DramaScriptReader>({{{1, 0}, {first, {1, 0, "Silence"}, {9, 9, "Lost"}}}});
    load<DramaTemplateTypeReader>({{1, "left", -20, 0, "box", "red", 300, "tune", "bang"}});
    // The record with the id 0 is a trap: a lookup that doesn't treat 0 as "no head" would answer
    // 9 for the second line.
    load<DramaHeadTemplateReader>({{0, 9, 9, 9, 9, "never"}, {1, 4, 5, 6, 7, "face"}});
    expect({{"GetDramaEntryCount(#)", "3", "0"},
            {"GetDramaEntryTextContent(#, 3)", "Lost", ""},
            {"GetDramaEntryTextContent(1, 0)", ""},
            {"GetDramaEntryTextContent(1, 4)", ""},
            {"GetDramaEntryAdditionalContent(#, 1, 'voice')", "a.mp3", ""},
            {"GetDramaEntryAdditionalContent(1, 1, 'Voice')", ""},
            {"GetDramaEntryModeCode(#, 1)", "left", ""},
            {"GetDramaEntryHeadPosX(#, 1)", "-20", "0"},
            {"GetDramaEntryHeadPosX(1, 3)", "0"},
            {"GetDramaEntryDialogResource(#, 1)", "box", ""},
            {"GetDramaEntryFontColor(#, 1)", "red", ""},
            {"GetDramaEntryDelayMSEL(#, 1)", "300", "0"},
            {"GetDramaEntryBGMResource(#, 1)", "tune", ""},
            {"GetDramaEntrySEResource(#, 1)", "bang", ""},
            {"GetDramaEntryHeadModelID(#, 1)", "4", "-1"},
            {"GetDramaEntryHeadModelID(1, 2)", "0"},
            {"GetDramaEntryHeadModelID(1, 3)", "-1"},
            {"GetDramaEntryHeadName(#, 1)", "t5", ""},
            {"GetDramaEntryHeadName(1, 2)", ""},
            {"GetDramaEntryHeadExpressionID(#, 1)", "6", "-1"},
            {"GetDramaEntryHeadActionID(#, 1)", "7", "-1"},
            {"GetDramaEntryHeadPicture(#, 1)", "face", ""}});
}

TEST_F(DramaAnswers, readTheItemsOfALayout) {
    // Numbers and texts are stored as pairs of a key and a value. Key 6 occurs twice and the
    // first, 60, counts. The keys 2 and 3 are thousandths, so 1500 and -250 become 1.5 and -0.25.
    // The second item is empty and shows the defaults, such as a ratio of 1, whereas a third
    // doesn't exist and has 0.
    load<ArrangedStyleReader>({{1,
                                {{"mode",
                                  "filter",
                                  {},
                                  {{1, 3}, {2, 1500}, {3, -250}, {4, 40}, {5, 8}, {6, 60}, {6, 61}, {7, 70}},
                                  {{1, "picture"}, {2, "frame"}, {3, "color"}, {4, "music"}, {5, "sound"}}},
                                 {}}}});
    expect({{"GetArrangedStyleItemCount(#)", "2", "0"},
            {"GetArrangedStyleItemModeCode(#, 1)", "mode", ""},
            {"GetArrangedStyleItemFilterCode(#, 1)", "filter", ""},
            {"GetArrangedStyleItemPos(#, 1)", "{x=1.5,y=-0.25}", "{x=0.0,y=0.0}"},
            {"GetArrangedStyleItemRatio(#, 1)", "3", "0"},
            {"GetArrangedStyleItemRatio(1, 2)", "1"},
            {"GetArrangedStyleItemRatio(1, 3)", "0"},
            {"GetArrangedStyleItemLengthMSEL(#, 1)", "40", "0"},
            {"GetArrangedStyleItemText(#, 1, {'!'})", "t8!", ""},
            {"GetArrangedStyleItemSubStyleID(#, 1)", "60", "0"},
            {"GetArrangedStyleItemSubPropertyTag(#, 1)", "70", "0"},
            {"GetArrangedStyleItemPicture(#, 1)", "picture", ""},
            {"GetArrangedStyleItemFrame(#, 1)", "frame", ""},
            {"GetArrangedStyleItemColor(#, 1)", "color", ""},
            {"GetArrangedStyleItemBGM(#, 1)", "music", ""},
            {"GetArrangedStyleItemSE(#, 1)", "sound", ""}});
}
