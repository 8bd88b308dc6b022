/*
 * Checks how languages are chosen, loaded and remembered, how ability values become texts, and how
 * helpers format numbers, strings and paths. TextManager is shared and holds one language at a
 * time, so several tests return to English before they end. The player's choice is kept in the
 * profile, from which a newly created manager takes its language. The helpers are plain functions,
 * but the decimal sign depends on the current language.
 */
#include "TempFolder.h"
#include "app/profile/Profile.h"
#include "app/texts/LocalizedMembers.h"
#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "app/texts/ZRTextManager.h"
#include "engine/Headless.h"
#include "engine/device/DeviceStore.h"
#include "engine/resources/AssetLibrary.h"
#include "game/data/balance/EffectDescs.h"

#include <gmock/gmock.h>

namespace BX::Core::Engine {
namespace {

struct TextManagerTest : engine::Headless {};

TEST_F(TextManagerTest, HasOneLanguageAtATime) {
    TextManager& manager = TextManager::Instance();
    manager.SetCurrentLanguage("english");
    std::vector<std::string> changes;
    Subscriptions subscriptions;
    // The event comes only if the language really changes. The first "klingon" falls back to
    // English, which is already in use, and reports nothing. After "russian" the same fallback is
    // a change, so two events remain.
    subscriptions.Add(TextManager::EventLanguageChanged, [&](const std::string& name) { changes.push_back(name); });
    manager.SetCurrentLanguage("klingon"); // unknown, so English is used
    manager.SetCurrentLanguage("russian");
    manager.SetCurrentLanguage("klingon");
    EXPECT_THAT(changes, testing::ElementsAre("russian", "english"));
    EXPECT_EQ(StringExt::Translate("no such text"), ">no such text<");

    manager.LoadXML(R"(<words><word id="hail" text="Heil"/></words>)");
    // Empty, non-XML and truncated input all throw. The translation that still works below shows
    // that a failed load leaves the earlier texts in place.
    for (const char* damaged : {"", "{}", "<words><word id="})
        EXPECT_THROW(manager.LoadXML(damaged), base::FormatException);
    EXPECT_EQ(StringExt::Translate("hail"), "Heil");
    manager.SetCurrentLanguage("russian"); // discards the loaded text
    manager.SetCurrentLanguage("english");
}

TEST_F(TextManagerTest, ALanguageCanBeASingleFile) {
    // The name of the file makes "german" a known language. Without it, the manager would fall
    // back to English as it does for "klingon".
    engine::AssetLibrary::Current().Resources->Add("config/languages/german.xml", [] {
        return base::ToBytes(base::AsBytes(R"(<words><word id="hail" text="Heil"/></words>)"));
    });
    TextManager::Instance().SetCurrentLanguage("german");
    EXPECT_EQ(StringExt::Translate("hail"), "Heil");
    TextManager::Instance().SetCurrentLanguage("english");
}

TEST_F(TextManagerTest, StartsWithTheLanguageThatThePlayerChose) {
    const TempFolder folder;
    // Works in the temporary folder. Declared after it, the store is destroyed before the folder.
    const engine::DeviceStore store{folder.Path};
    // A reference, so the expectations below see the current value in the profile and not a copy
    // of the first one.
    std::string& savedLanguage = Profile::Instance().LocalizationSettings.CurrentLanguage;
    EXPECT_THAT(ZRTextManager::Instance().SupportedLanguages(), testing::ElementsAre("english", "russian"));
    EXPECT_EQ(savedLanguage, "") << "the device's language isn't the player's choice";
    TextManager::Instance().SetCurrentLanguage("russian");
    EXPECT_EQ(savedLanguage, "russian");
    // Acts like a restart of the game: the next Instance() is a new manager, which has to get
    // "russian" from the profile.
    TextManager::FreeInstance();
    EXPECT_EQ(TextManager::Instance().CurrentLanguage(), "russian");
}

TEST_F(TextManagerTest, ShowsTheValuesOfAnAbility) {
    TextManager::Instance().SetCurrentLanguage("english");
    ZR_Core::SpeedUpEffectDesc haste;
    haste.MovementAcceleratePercentage = 12.5f;
    haste.Duration = 3;
    auto values = GetLocalizedMembers(haste.AsRecord());
    EXPECT_EQ(values.Count(), 3);
    CleanupList(values); // removes the one that is 0
    // ASSERT ends the test here if the number is wrong, before values[1] is read.
    ASSERT_EQ(values.Count(), 2);
    EXPECT_EQ(values[0].LocalizedName + " " + values[0].LocalizedValue, "Speed 12.5%");
    EXPECT_EQ(values[1].LocalizedName + " " + values[1].LocalizedValue, "Duration 3 s");
    EXPECT_EQ(GetLocalizedMainMember(haste.AsRecord())->LocalizedName, "Speed");
}

TEST(StringExt, ReadsTheQueryOfAUrl) {
    // The leading "?" is dropped, "%c3%b6" becomes the two bytes of "ö", and "+" becomes a space.
    // Only the first "=" separates, so x keeps "1=2". A part without "=" is stored under the empty
    // name.
    const auto values = StringExt::ParseQueryString("?name=Bj%c3%b6rn+B&x=1=2&rest");
    EXPECT_EQ(values["name"], "Bj\xc3\xb6rn B");
    EXPECT_EQ(values["x"], "1=2");
    EXPECT_EQ(values[""], "rest");
    // A repeated name is an error; neither value silently wins.
    EXPECT_THROW(StringExt::ParseQueryString("a=1&a=2"), base::ArgumentException);
    EXPECT_TRUE(StringExt::ParseQueryString("").empty());
}

TEST(StringExt, FillsInValuesAndRemovesParts) {
    // Numbers are grouped and texts are left alone: 12500 gets a no-break space, while the string
    // "2026" stays as it is.
    EXPECT_EQ(StringExt::SetMessageArgs("{0} of {1}, as in {2}", 3, 12500, "2026"), "3 of 12\u00A0500, as in 2026");
    // Only the placeholders of the text itself are replaced, not those in the values.
    EXPECT_EQ(StringExt::SetMessageArgs("{0} greets {1} {2} {x} {", "{1}", "Eir"), "{1} greets Eir {2} {x} {");
    // The emoji takes four bytes in UTF-8 and would be a surrogate pair in UTF-16, so it is
    // removed. The "ä" is not one and stays.
    EXPECT_EQ(StringExt::RemoveSurrogatePairs("hä \xF0\x9F\x98\x80!"), "hä !");
    EXPECT_EQ(StringExt::DeleteSuffix("Door(Clone)", "(Clone)"), "Door");
}

TEST_F(TextManagerTest, FormatsNumbersAndTextsForPlayers) {
    TextManager::Instance().SetCurrentLanguage("english");
    using Utils = ZR_Client::Utils::StringUtils;
    // The second argument is the size of a group, counted from the right: 12345 in groups of 2
    // gives 1, 23 and 45. The minus sign isn't counted as a digit, so -999 gets no separator.
    EXPECT_EQ(Utils::FormatNumberByDigitNumber(1234567, 3), "1 234 567");
    EXPECT_EQ(Utils::FormatNumberByDigitNumber(-999, 3), "-999");
    EXPECT_EQ(Utils::FormatNumberByDigitNumber(12345, 2), "1 23 45");
    // Two decimals are requested. A fraction that has only one is left out.
    const std::pair<float, const char*> fractions[] = {
        {-12.25f, "-12.25"}, {12.5f, "12"}, {1.996f, "2"}, {1234.75f, "1 234.75"}, {12, "12"}};
    // Rounding comes before the fraction is dropped: 1.996 becomes 2.00 and is shown as "2", not
    // "1".
    for (const auto& [number, text] : fractions) EXPECT_EQ(Utils::FormatNumberByDigitNumber(number, 3, 2), text);
    // FormatNumberByDigitNumber3 adds the missing zero instead.
    EXPECT_EQ(Utils::FormatNumberByDigitNumber3(12500.5f, 2), "12 500.50");
    // The zeros are added only to a number that has a fraction; a whole one is shown without
    // decimals.
    EXPECT_EQ(Utils::FormatNumberByDigitNumber3(12500, 2), "12 500");
    // The language decides on the decimal sign: Russian has a comma where English has a point.
    TextManager::Instance().SetCurrentLanguage("russian");
    EXPECT_EQ(Utils::FormatNumberByDigitNumber3(12500.5f, 2), "12 500,50");
    TextManager::Instance().SetCurrentLanguage("english");
    // "+1", "0" and "-1".
    EXPECT_EQ(Utils::ToSignedString(1) + Utils::ToSignedString(0) + Utils::ToSignedString(-1), "+10-1");
    // Numbers above 20 give an empty text.
    EXPECT_EQ(Utils::ConvertToRomeDigit(19) + Utils::ConvertToRomeDigit(20) + Utils::ConvertToRomeDigit(21), "xixxx");
    // The channels are scaled to 255 and cut off, not rounded: 0.5 gives 127.5, which becomes 127
    // or 7F.
    EXPECT_EQ(Utils::GetRichTextColored("axe", {1, 0.5f, 0, 1}), "<color=#FF7F00FF>axe</color>");
    EXPECT_EQ(Utils::GetAllowedString("a-b!c\xC3\xB6", "", "-!"), "abc\xC3\xB6");
    // Removal wins over permission: "-" is in both lists and disappears. The "!" goes because the
    // list of allowed characters lacks it.
    EXPECT_EQ(Utils::GetAllowedString("a-b!c", "abc-", "-"), "abc");
    // The first letter has two bytes, so the change to upper case must treat them as one letter.
    EXPECT_EQ(Utils::TitleUpper("\xC3\xB6l"), "\xC3\x96l");
}

TEST(StringUtils, ConvertsProjectPathsToResourcePaths) {
    // The folders up to "resources/" and one supported extension are removed. In "red.asset.xml"
    // only the last extension goes, although ".asset" might look like one as well.
    const std::pair<const char*, const char*> paths[] = {{"Assets/resources/gui/red.mat", "gui/red"},
                                                         {"gui/red.asset.xml", "gui/red.asset"},
                                                         {"Assets/resources/gui/red.png", "gui/red.png"}, // unsupported
                                                         {"", ""}};
    for (const auto& [file, resource] : paths) EXPECT_EQ(ZR_Client::Utils::StringUtils::ToResourcePath(file), resource);
}

}
}
