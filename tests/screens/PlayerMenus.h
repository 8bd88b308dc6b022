#pragma once

#include "engine/text/MarkedText.h"
#include "screens/VillageScreensTest.h"
#include "ui/context/ContextMenuOpener.h"

/// A name with markup for red, bold and a placeholder.
inline constexpr const char* MaliciousName = "^CFF0000FF<b>{1}";

/// Checks that the whole screen shows players' texts without interpreting their markup.
inline void ExpectPlainText(const engine::SceneObject& screen) {
    int32_t count = 0;
    for (const auto& label : screen.GetAllInChildren<ZRText>()) {
        const std::string& text = label->Text();
        if (text.find("{1}") == text.npos) continue;
        ++count;
        const auto letters = engine::ParsedText::Read(text).Letters;
        const std::string visibleText = label->Style().HasTags ? std::string(letters.begin(), letters.end()) : text;
        EXPECT_THAT(visibleText, testing::HasSubstr(MaliciousName)) << label->GetObject().Name();
    }
    EXPECT_GT(count, 0) << "no text contains the player's name";
}

/// Returns the options of a player's context menu, or an empty list if it isn't open.
inline std::vector<std::string> GetOptions(const ContextMenuOpener& opener) {
    std::vector<std::string> options;
    if (const auto& menu = opener.CurrentContextMenu())
        for (const auto& text : menu->GetObject().GetAllInChildren<ZRText>())
            if (!text->Text().empty()) options.push_back(text->Text());
    return options;
}
/// Presses an option of the menu.
inline void ChooseOption(VillageScreensTest& test, const ContextMenuOpener& opener, std::string_view option) {
    ASSERT_TRUE(opener.CurrentContextMenu()) << "there is no menu with " << option;
    for (const auto& text : opener.CurrentContextMenu()->GetObject().GetAllInChildren<ZRText>())
        if (text->Text() == option) {
            test.TapOn(*opener.Panel(), text->GetObject());
            return test.WaitForScreens();
        }
    ADD_FAILURE() << "the menu doesn't offer " << option;
}
