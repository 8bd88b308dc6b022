#include "engine/template/Instantiate.h"
#include "ui/ScreenTest.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/navigation/SelectableItem.h"

/// A list of the UI kit for which only the rectangle is set, and entries that are based on the kit's row.
struct KitListTest : ScreenTest {
    KitListTest() {
        List.AddItems<ZRScrollListItem>(*Screen->GetObject().FindInChildren("entry"), 10, [](ZRScrollListItem& entry) {
            entry.GetObject().SetName(std::to_string(entry.Index));
            entry.GetObject().SetActive(true);
            entry.Control()->EventClick += [&entry] { engine::CallLog::Add(entry.Name()); };
        });
        Tick();
    }
    ZRScrollList& ShowList() {
        Show("", R"({ "name": "list", "template": "templates/ui/kit/list",
                      "components": [{ "type": "Rectangle", "AnchorMin": [0.5, 0.5], "AnchorMax": [0.5, 0.5], "SizeDelta": [600, 300] }] },
                    { "name": "entry", "active": false, "template": "templates/ui/kit/row", "components": [{ "type": "ZRScrollListItem" }] })");
        return GetComponent<ZRScrollList>("list");
    }
    /// In units of the scene. A pixel is 0.01.
    engine::Bounds GetBounds(int32_t entry) const { return List.GetItem(entry)->Bounds(); }

    ZRScrollList& List = ShowList();
};

TEST_F(KitListTest, EntriesFillItsWidthAndCanBePressed) {
    const engine::Bounds window = List.GetVisibleAreaBounds();
    // Margins and gaps are 8 pixels wide.
    EXPECT_NEAR(GetBounds(0).Size().X, 5.84f, 0.01f);
    EXPECT_NEAR(GetBounds(0).Max().Y, window.Max().Y - 0.08f, 0.01f);
    for (int32_t i = 1; i < 10; ++i) EXPECT_NEAR(GetBounds(i).Max().Y, GetBounds(i - 1).Min().Y - 0.08f, 0.01f);
    EXPECT_THAT(Tap("1"), testing::ElementsAre("1"));
}

TEST_F(KitListTest, ScrollsToTheEntryThatAGamepadSelects) {
    const auto isSeen = [&](int32_t entry) {
        const engine::Bounds window = List.GetVisibleAreaBounds(), box = GetBounds(entry);
        return box.Max().Y <= window.Max().Y + 0.01f && box.Min().Y >= window.Min().Y - 0.01f;
    };
    EXPECT_FALSE(isSeen(9));
    List.GetItem(9)->GetObject().Get<SelectableItem>()->SetSelectionState(SelectionState::Selected);
    for (int32_t i = 0; i < 50; ++i) Tick();
    EXPECT_TRUE(isSeen(9));
    List.SetValue(1); // the end of the list
    EXPECT_NEAR(GetBounds(9).Min().Y, List.GetVisibleAreaBounds().Min().Y, 0.01f);
    GetComponent<engine::Rectangle>("list").SetSizeDelta({600, 500});
    Tick();
    EXPECT_NEAR(List.VisibleAreaLength(), 500, 0.1f) << "the visible area follows the size of the list";
}
