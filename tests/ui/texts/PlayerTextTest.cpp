/*
 * Feeds control characters, broken UTF-8, unclosed tags and thousands of repeats to both kinds of
 * text component. After each text, one frame is stepped, and then the layout or the mesh is
 * checked. Texts must stay unchanged when tags are off, keep to the limit of lines, and still give
 * a mesh.
 */
#include "base/Text.h"
#include "engine/ui/CanvasTest.h"
#include "ui/texts/SpriteText.h"
#include "ui/texts/TestFont.h"
#include "ui/texts/ZRText.h"

using namespace BX::Core::Engine;

namespace {

/// Returns the part 5,000 times.
std::string Repeat(std::string_view part) {
    std::string text;
    for (int32_t i = 0; i < 5000; ++i) text += part;
    return text;
}

/// Texts that could break a screen, written by malicious players.
struct PlayerTextTest : engine::CanvasTest {
    // The settings follow a comma here, so they must not be empty or start with one.
    ZRText& MakeText(const std::string& settings) {
        return *Show(R"({ "name": "label", "components": [ { "type": "Rectangle", "SizeDelta": [200, 100] },
            { "type": "ZRText", )" +
                     settings + " } ] }")
                    .Get<ZRText>();
    }

    // The text with a zero byte passes its length of 5, because a plain literal would end after
    // the first letter.
    const std::vector<std::string> HarmfulTexts{
        "<size=99999>big</size><color=red>",
        "^CFF0000FFred^C",
        std::string("a\0b\x01\x7F", 5),
        "\xFF\xC3 half a letter \xF0\x9F",
        "\u202Eturned \u0639\u0631\u0628\u064A \U0001F469\u200D\U0001F680",
        Repeat("\u0301"),
        Repeat("x"),
        Repeat("\n"),
        Repeat("<"),
        Repeat("^"),
        Repeat("two words "),
        "word" + Repeat(" ") + "word",
    };
};

TEST_F(PlayerTextTest, TextsAreShownAsTheyWereWritten) {
    ZRText& label = MakeText(R"("Style": { "HasTags": false })");
    for (const std::string& text : HarmfulTexts) {
        label.SetText(text);
        App->Step(0.02);
        EXPECT_EQ(label.Text(), text);
        // With tags off, markup counts as letters, so the first text has 33 of them. Characters
        // that need more than 16 bits count twice.
        EXPECT_EQ(label.Layout().CharacterCount(), base::Utf16Length(text));
    }
}

TEST_F(PlayerTextTest, TextsAreCutToTheMaximumNumberOfLines) {
    ZRText& label = MakeText(R"("m_cuttingLines": true, "m_maxCountOfLines": 2)");
    for (const std::string& text : HarmfulTexts) {
        label.SetText(text);
        App->Step(0.02);
        EXPECT_LE(label.Layout().Lines().size(), 2) << text.substr(0, 20);
    }
}

TEST_F(PlayerTextTest, ASpriteTextCanShowHarmfulTexts) {
    auto& sprite = engine::Scene::Create("text").Add<SpriteText>();
    sprite.SetFont(MakeTestFont());
    sprite.SetTextFrameWidth(50);
    sprite.SetTextFrameHeight(20);
    sprite.SetEnableTextFrame(true);
    for (const std::string& text : HarmfulTexts) {
        sprite.SetText(text);
        App->Step(0.02);
        EXPECT_TRUE(sprite.Mesh);
    }
}

}
