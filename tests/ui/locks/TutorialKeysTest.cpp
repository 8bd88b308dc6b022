#include "ui/ScreenTest.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/locks/TutorialAdapters.h"
#include "ui/locks/TutorialComponentsContainer.h"
#include "ui/locks/TutorialTargets.h"

namespace {

using engine::Diary;
using testing::ElementsAre;

struct TutorialKeysTest : ScreenTest {
    using Component = TutorialComponentsContainer::Component;

    void Added(const std::string& key, const Component&) { Diary::Add("+" + key); }
    void Removed(const std::string& key, const Component&) { Diary::Add("-" + key); }
    void Follow() {
        Keys.StartCollection(Method<&TutorialKeysTest::Added>(this), Method<&TutorialKeysTest::Removed>(this));
    }
    void Leave() {
        Keys.StopCollection(Method<&TutorialKeysTest::Added>(this), Method<&TutorialKeysTest::Removed>(this));
    }
    static std::string Key(const char* name, const char* key, const char* more = "") {
        return base::Format(R"({{ "name": "{0}", "components": [ {{ "type": "Rectangle" }},
            {{ "type": "TutorialClickTarget", "m_uniqueKey": "{1}" {2} }} ] }}, )",
                            name, key, more);
    }

    TutorialComponentsContainer Keys;
};

TEST_F(TutorialKeysTest, AKeyIsThereAsLongAsItsObject) {
    Show("", Key("axe", "weapon") + Key("bow", "far"));
    Follow();
    EXPECT_THAT(Diary::Take(), ElementsAre("+weapon", "+far"));
    Get<TutorialClickTarget>("bow").GetObject().SetActive(false);
    EXPECT_THAT(Diary::Take(), ElementsAre("-far"));
    EXPECT_EQ(Keys.GetComponent<TutorialClickTarget>("weapon"), engine::Handle(Get<TutorialClickTarget>("axe")));
    EXPECT_FALSE(Keys.GetComponent<TutorialDragTarget>("weapon")) << "it is something else";
    EXPECT_THROW(Keys.GetComponent<TutorialClickTarget>("far"), base::KeyNotFoundException);
    Leave();
    EXPECT_THAT(Diary::Take(), ElementsAre("-weapon"));
}

TEST_F(TutorialKeysTest, TheFirstWithAKeyKeepsIt) {
    Show("", Key("axe", "weapon") + Key("bow", "other"));
    TutorialUniqueComponent& bow = Get<TutorialClickTarget>("bow");
    EXPECT_THROW(Keys.Register("weapon", bow), base::Exception);
    EXPECT_EQ(Keys.GetComponent<TutorialClickTarget>("weapon")->Name(), "axe");
}

TEST_F(TutorialKeysTest, ChildrenAreNumbered) {
    const auto hero = Key("hero", "hero", R"(, "m_registerOnEnable": false)");
    Show("", R"({ "name": "heroes", "components": [ { "type": "Rectangle" }, { "type": "TutorialLayoutGroupAdapter" } ],
                  "children": [ )" +
                 hero + hero + "] }");
    Follow();
    EXPECT_THAT(Diary::Take(), ElementsAre("+hero0", "+hero1"));
    engine::SceneObject& heroes = *Screen->GetObject().FindBelow("heroes");
    engine::Instantiate(heroes.Child(0), {.Parent = heroes});
    App->Step(0.02);
    EXPECT_THAT(Diary::Take(), ElementsAre("-hero0", "-hero1", "+hero0", "+hero1", "+hero2"));
    heroes.SetActive(false);
    EXPECT_THAT(Diary::Take(), ElementsAre("-hero0", "-hero1", "-hero2"));
    Leave();
}

TEST_F(TutorialKeysTest, ItemsOfAListAreNumbered) {
    Show("", Widget("note", "test/note", {0, 300},
                    R"({ "type": "TutorialClickTarget", "m_uniqueKey": "open", "m_registerOnEnable": false })") +
                 Widget("list", "kit/list", {0, 0}, R"({ "type": "TutorialScrollListAdapter", "m_uniqueKey": "notes",
                     "m_panel": "@", "m_scrollList": "@list" })"));
    Follow();
    auto& list = Get<ZRScrollList>("list");
    list.AddItems<ZRScrollListItem>(Get<TutorialClickTarget>("note").GetObject(), 3, {});
    EXPECT_THAT(Diary::Take(), ElementsAre("+notes_open_0", "+notes_open_1", "+notes_open_2"));
    const auto second = list.GetItem(1);
    EXPECT_EQ(&Keys.GetComponent<TutorialClickTarget>("notes_open_1")->GetObject(), &second->GetObject());

    list.RemoveItem(*list.GetItem(0));
    Tick();
    EXPECT_THAT(Diary::Take(), ElementsAre("-notes_open_2")) << "the keys are those of places";
    EXPECT_EQ(&Keys.GetComponent<TutorialClickTarget>("notes_open_0")->GetObject(), &second->GetObject());
    EXPECT_FALSE(Get<TutorialScrollListAdapter>("list").GetThis("notes_open_x"));
    Leave();
    Diary::Take();
}

}
