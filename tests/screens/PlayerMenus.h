#pragma once

#include "engine/text/MarkedText.h"
#include "screens/VillageScreensTest.h"
#include "ui/context/ContextMenuOpener.h"

/// A name with markup for red, bold and a placeholder.
inline constexpr const char* RogueName = "^CFF0000FF<b>{1}";

/// Checks that the whole screen shows players' texts without interpreting their markup.
inline void ExpectAsWritten(const engine::SceneObject& screen) {
    int32_t count = 0;
    for (const auto& label : screen.GetAllBelow<ZRText>()) {
        const std::string& text = label->Text();
        if (text.find("{1}") == text.npos) continue;
        ++count;
        const auto letters = engine::MarkedText::Read(text).Letters;
        const std::string seen = label->Style().HasTags ? std::string(letters.begin(), letters.end()) : text;
        EXPECT_THAT(seen, testing::HasSubstr(RogueName)) << label->GetObject().Name();
    }
    EXPECT_GT(count, 0) << "nobody of that name is there";
}

/// Returns the options of a player's open menu.
inline std::vector<std::string> OptionsOf(const ContextMenuOpener& opener) {
    std::vector<std::string> options;
    if (const auto& menu = opener.CurrentContextMenu())
        for (const auto& text : menu->GetObject().GetAllBelow<ZRText>())
            if (!text->Text().empty()) options.push_back(text->Text());
    return options;
}
/// Presses an option of the menu.
inline void Choose(VillageScreensTest& test, const ContextMenuOpener& opener, std::string_view option) {
    ASSERT_TRUE(opener.CurrentContextMenu()) << "there is no menu with " << option;
    for (const auto& text : opener.CurrentContextMenu()->GetObject().GetAllBelow<ZRText>())
        if (text->Text() == option) {
            test.TapOn(*opener.Panel(), text->GetObject());
            return test.WaitForScreens();
        }
    ADD_FAILURE() << "the menu doesn't offer " << option;
}
