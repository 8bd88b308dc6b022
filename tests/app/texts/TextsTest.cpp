#include "app/texts/StringExt.h"
#include "app/texts/TextManager.h"
#include "engine/Headless.h"

#include <gmock/gmock.h>

namespace BX::Core::Engine {
namespace {

struct TextManagerTest : engine::Headless {};

TEST_F(TextManagerTest, HasOneLanguageAtATime) {
    TextManager& manager = TextManager::Instance();
    manager.SetCurrentLanguage("english");
    std::vector<std::string> changes;
    Subscriptions subscriptions;
    subscriptions.Add(TextManager::EventLanguageChanged, [&](const std::string& name) { changes.push_back(name); });
    manager.SetCurrentLanguage("klingon");
    manager.SetCurrentLanguage("russian");
    manager.SetCurrentLanguage("klingon");
    EXPECT_THAT(changes, testing::ElementsAre("russian", "english"));
    EXPECT_EQ(StringExt::Translate("no such text"), ">no such text<");

    manager.LoadXML(R"(<words><word id="hail" text="Heil"/></words>)");
    for (const char* damaged : {"", "{}", "<words><word id="})
        EXPECT_THROW(manager.LoadXML(damaged), base::FormatException);
    EXPECT_EQ(StringExt::Translate("hail"), "Heil");
    manager.SetCurrentLanguage("russian");
    manager.SetCurrentLanguage("english");
}

TEST(StringExt, ReadsTheQueryOfAUrl) {
    const auto values = StringExt::ParseQueryString("?name=Bj%c3%b6rn+B&x=1=2&rest");
    EXPECT_EQ(values["name"], "Bj\xc3\xb6rn B");
    EXPECT_EQ(values["x"], "1=2");
    EXPECT_EQ(values[""], "rest");
    EXPECT_THROW(StringExt::ParseQueryString("a=1&a=2"), base::ArgumentException);
    EXPECT_TRUE(StringExt::ParseQueryString("").empty());
}

TEST(StringExt, FillsTheGivenTextOnly) {
    EXPECT_EQ(StringExt::SetMessageArgs("{0} of {1}", 3, 5), "3 of 5");
    EXPECT_EQ(StringExt::SetMessageArgs("{0} greets {1} {2} {x} {", "{1}", "Eir"), "{1} greets Eir {2} {x} {");
    EXPECT_EQ(StringExt::RemoveSurrogatePairs("hä \xF0\x9F\x98\x80!"), "hä !");
    EXPECT_EQ(StringExt::DeleteSuffix("Door(Clone)", "(Clone)"), "Door");
}

}
}
