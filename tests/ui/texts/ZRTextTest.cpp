/*
 * Tests the text component that turns colour codes into tags, cuts texts to a number of lines and
 * shows translated texts. Labels are made from JSON settings, and the results are read back from
 * them.
 */
#include "ui/texts/ZRText.h"

#include "engine/ui/CanvasTest.h"

namespace {

struct ZRTextTest : engine::CanvasTest {
    // The settings are added right after the type, so they must begin with a comma.
    ZRText& MakeText(const std::string& settings) {
        return *Show(R"({ "name": "label", "components": [ { "type": "Rectangle" }, { "type": "ZRText")" + settings +
                     " } ] }")
                    .Get<ZRText>();
    }
};

TEST_F(ZRTextTest, ColourCodesBecomeTags) {
    const std::pair<const char*, const char*> cases[] = {
        {"", ""},
        {"plain", "plain"},
        {"^CFF0000FFred^C00FF00FFgreen", "<color=#FF0000FF>red</color><color=#00FF00FF>green</color>"},
        {"^CFF0000FFred^C00", "<color=#FF0000FF>red</color>^C00"},
        {"^CFF", "^CFF"},
        {"^Cжжжжжжжж!", "<color=#жжжжжжжж>!</color>"}, // the colour has eight characters, not bytes
    };
    // A complete code closes the tag before it. The last tag is closed at the end of the text or
    // ahead of an incomplete code, which stays as it is.
    for (const auto& [text, expected] : cases) EXPECT_EQ(ZRText::GetRichTextString(text), expected);
}

TEST_F(ZRTextTest, LinesThatDoNotFitEndInDots) {
    ZRText& label = MakeText(R"(, "m_cuttingLines": true, "m_maxCountOfLines": 2)");
    // At this width, only the written line breaks count. In the second case, the dots replace n, d
    // and the line break, while the tags around them are kept.
    label.GetObject().Get<engine::Rectangle>()->SetSize({1000, 100});
    const std::pair<const char*, const char*> cases[] = {
        {"first\n<b>second</b>", "first\n<b>second</b>"},
        {"first\n<b>second</b>\nthird\nfourth", "first\n<b>seco..</b>."}, // the last dot replaces a line break
        {"\n\n\n", "..."},                                                // only line breaks
    };
    for (const auto& [text, expected] : cases) {
        label.SetText(text);
        EXPECT_EQ(label.Text(), expected);
    }
    // Now the words have to wrap, so the limit applies to lines that the layout makes.
    label.GetObject().Get<engine::Rectangle>()->SetSize({150, 100});
    label.SetText("Långa ord står på många rader, och de sista syns inte alls här");
    EXPECT_TRUE(label.Text().ends_with("...")) << label.Text();
    EXPECT_EQ(label.Layout().Lines().size(), 2) << label.Text();
}

TEST_F(ZRTextTest, ATranslatedLabelShowsItsTextAtOnce) {
    // IDs without a text are shown like this.
    EXPECT_EQ(MakeText(R"(, "m_translate": true, "m_localizationId": "no such text")").Text(), ">no such text<");
}

}
