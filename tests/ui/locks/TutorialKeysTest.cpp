/*
 * Tests which keys TutorialComponentsContainer announces and which component it returns for a key.
 * The fixture's callbacks log "+key" and "-key", and each PopLines() also empties the log, so an
 * expectation covers only the changes since the previous one. Keys come either from the targets
 * themselves or from adapters, which number the children of a group or the items of a list.
 */
#include "ui/ScreenTest.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/locks/TutorialAdapters.h"
#include "ui/locks/TutorialComponentsContainer.h"
#include "ui/locks/TutorialTargets.h"

namespace {

using engine::CallLog;
using testing::ElementsAre;

struct TutorialKeysTest : ScreenTest {
    using Component = TutorialComponentsContainer::Component;

    void OnAdded(const std::string& key, const Component&) { CallLog::Add("+" + key); }
    void OnRemoved(const std::string& key, const Component&) { CallLog::Add("-" + key); }
    void StartTracking() {
        Keys.StartCollection(Method<&TutorialKeysTest::OnAdded>(this), Method<&TutorialKeysTest::OnRemoved>(this));
    }
    void StopTracking() {
        Keys.StopCollection(Method<&TutorialKeysTest::OnAdded>(this), Method<&TutorialKeysTest::OnRemoved>(this));
    }
    // Doubled braces are literal braces for the formatter. The settings follow the key inside the
    // same JSON object, so they must begin with a comma; the text ends with one so that several
    // targets can be joined.
    static std::string MakeTarget(const char* name, const char* key, const char* settings = "") {
        return base::Format(R"({{ "name": "{0}", "components": [ {{ "type": "Rectangle" }},
            {{ "type": "TutorialClickTarget", "m_uniqueKey": "{1}" {2} }} ] }}, )",
                            name, key, settings);
    }

    TutorialComponentsContainer Keys;
};

TEST_F(TutorialKeysTest, AKeyExistsWhileItsObjectIsActive) {
    Show("", MakeTarget("axe", "weapon") + MakeTarget("bow", "far"));
    StartTracking();
    // Targets that were there before tracking began are announced too.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("+weapon", "+far"));
    GetComponent<TutorialClickTarget>("bow").GetObject().SetActive(false);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("-far"));
    EXPECT_EQ(Keys.GetComponent<TutorialClickTarget>("weapon"),
              engine::Handle(GetComponent<TutorialClickTarget>("axe")));
    // A known key with the wrong type gives an empty result, whereas an unknown key throws, as the
    // next line checks.
    EXPECT_FALSE(Keys.GetComponent<TutorialDragTarget>("weapon")) << "the component has another type";
    EXPECT_THROW(Keys.GetComponent<TutorialClickTarget>("far"), base::KeyNotFoundException);
    StopTracking();
    // Stopping reports the keys that are left as removed; "far" is already gone.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("-weapon"));
}

TEST_F(TutorialKeysTest, TheFirstComponentWithAKeyKeepsIt) {
    Show("", MakeTarget("axe", "weapon") + MakeTarget("bow", "other"));
    TutorialUniqueComponent& bow = GetComponent<TutorialClickTarget>("bow");
    // The failed registration must not replace the entry, so "weapon" still leads to "axe".
    EXPECT_THROW(Keys.Register("weapon", bow), base::Exception);
    EXPECT_EQ(Keys.GetComponent<TutorialClickTarget>("weapon")->Name(), "axe");
}

TEST_F(TutorialKeysTest, ChildrenAreNumbered) {
    // Both children have the key "hero", which only one component could hold. They don't register
    // themselves; the adapter of the parent adds the index to the key.
    const auto hero = MakeTarget("hero", "hero", R"(, "m_registerOnEnable": false)");
    Show("", R"({ "name": "heroes", "components": [ { "type": "Rectangle" }, { "type": "TutorialLayoutGroupAdapter" } ],
                  "children": [ )" +
                 hero + hero + "] }");
    StartTracking();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("+hero0", "+hero1"));
    engine::SceneObject& heroes = *Screen->GetObject().FindInChildren("heroes");
    engine::Instantiate(heroes.Child(0), {.Parent = heroes});
    App->Step(0.02);
    // A new child makes the adapter remove the old keys and number all the children again, instead
    // of only adding "hero2".
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("-hero0", "-hero1", "+hero0", "+hero1", "+hero2"));
    heroes.SetActive(false);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("-hero0", "-hero1", "-hero2"));
    StopTracking();
}

TEST_F(TutorialKeysTest, ItemsOfAListAreNumbered) {
    Show("",
         MakeWidget("note", "test/note", {0, 300},
                    R"({ "type": "TutorialClickTarget", "m_uniqueKey": "open", "m_registerOnEnable": false })") +
             MakeWidget("list", "kit/list", {0, 0}, R"({ "type": "TutorialScrollListAdapter", "m_uniqueKey": "notes",
                     "m_panel": "@", "m_scrollList": "@list" })"));
    StartTracking();
    auto& list = GetComponent<ZRScrollList>("list");
    list.AddItems<ZRScrollListItem>(GetComponent<TutorialClickTarget>("note").GetObject(), 3, {});
    // A key consists of the adapter's key, the target's key and the index: "notes", "open" and 0
    // give "notes_open_0".
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("+notes_open_0", "+notes_open_1", "+notes_open_2"));
    const auto second = list.GetItem(1);
    EXPECT_EQ(&Keys.GetComponent<TutorialClickTarget>("notes_open_1")->GetObject(), &second->GetObject());

    list.RemoveItem(*list.GetItem(0));
    Tick();
    // With three items, removing the first moves the others to positions 0 and 1. Only the highest
    // key disappears, and "notes_open_0" now leads to the former second item.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("-notes_open_2"))
        << "the keys belong to positions in the list, not to items";
    EXPECT_EQ(&Keys.GetComponent<TutorialClickTarget>("notes_open_0")->GetObject(), &second->GetObject());
    EXPECT_FALSE(GetComponent<TutorialScrollListAdapter>("list").GetThis("notes_open_x")) << "the key has no number";
    StopTracking();
}

}
