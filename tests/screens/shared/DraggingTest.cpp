#include "screens/shared/items/Dragging.h"

#include "ui/ScreenTest.h"

namespace {

using testing::ElementsAre;
using ZR_Client::UI::Common::ReplaceState;

struct TestThing final : UIBehaviourBase, IDragObject {
    void OnInit() override {
        m_subscriptions.Add(Control()->EventClick, [this] { ReplaceController::Instance().SetObject(*this); });
        m_subscriptions.Add(Control()->EventDown, [this] {
            ReplaceController::Instance().StartDrag(*this, *GetObject().Get<DragPrimitiveSettings>(), *Panel());
        });
    }
    void ReplaceTo(const ReplaceController::Target& target) override {
        engine::CallLog::Add(target ? "it has a place" : "it stays");
    }
    ReplaceState GetReplaceState(const ReplaceController::Target& target) const override {
        return target ? ReplaceState::CanBePlaced : ReplaceState::CanNotBePlaced;
    }
    void OnDragStarted() override { engine::CallLog::Add("drag"); }
    void OnDragFinished() override { engine::CallLog::Add("drop"); }
    const engine::Handle<BX::Core::Engine::UILegacy::Control>& Control() const override {
        return UIBehaviourBase::Control();
    }
    RECORD(TestThing)
};
DESCRIBE(TestThing, Base<UIBehaviourBase>)

struct TestSlot final : UIBehaviourBase, IDragTarget {
    ReplaceState Answer = ReplaceState::CanBePlaced;
    void OnInit() override {
        m_subscriptions.Add(Control()->EventClick, [this] { ReplaceController::Instance().SetTarget(*this); });
    }
    void Place(const ReplaceController::Object& object) override {
        engine::CallLog::Add(object ? "filled" : "refused");
    }
    ReplaceState GetReplaceState(const ReplaceController::Object&) const override { return Answer; }
    RECORD(TestSlot)
};
DESCRIBE(TestSlot, Base<UIBehaviourBase>)

struct DraggingTest : ScreenTest {
    DraggingTest() {
        Show(
            "",
            MakeWidget(
                "thing", "kit/item_slot", {-300, 0},
                R"({ "type": "TestThing" }, { "type": "DragPrimitiveSettings", "m_iconImage": "@thing/look/picture" })") +
                MakeWidget("slot", "kit/item_slot", {300, 0}, R"({ "type": "TestSlot" })"));
        UseGamepad(false);
    }
    std::vector<std::string> Drag(float distance, int32_t frames) {
        const Vector3f from = Screen->Camera()->WorldToScreen(GetComponent<TestThing>("thing").GetObject().Position());
        auto& input = engine::Input::Current();
        input.Report(engine::FingerDown{1, {from.X, from.Y}});
        for (int32_t i = 1; i <= frames; ++i) {
            Tick();
            input.Report(engine::FingerMove{1, {from.X + distance * float(i) / float(frames), from.Y}});
        }
        Tick();
        input.Report(engine::FingerUp{1});
        Tick();
        Tick();
        return PopDragEvents();
    }
    /// Returns the events without those like "slot?", which mean that the finger has reached a widget.
    static std::vector<std::string> PopDragEvents() {
        auto calls = engine::CallLog::PopLines();
        std::erase_if(calls, [](const std::string& word) { return word.ends_with("?"); });
        return calls;
    }
};

TEST_F(DraggingTest, AnItemCanOnlyBeDroppedWhereItIsAllowed) {
    EXPECT_THAT(Drag(600, 20), ElementsAre("drag", "it has a place", "filled", "drop"));
    GetComponent<TestSlot>("slot").Answer = ReplaceState::CanNotBePlaced;
    EXPECT_THAT(Drag(600, 20), ElementsAre("drag", "it stays", "refused", "drop"));
    EXPECT_THAT(Drag(300, 20), ElementsAre("drag", "it stays", "drop")) << "there is no slot at this position";
    EXPECT_THAT(Drag(0, 5), ElementsAre("thing")) << "a short press is a click";
    EXPECT_THAT(Drag(0, 40), ElementsAre("drag", "it stays", "drop")) << "a long press isn't a click";
}

TEST_F(DraggingTest, TwoTapsAlsoPlaceAnItem) {
    EXPECT_THAT(Tap("slot"), ElementsAre("slot?", "slot")) << "no item is selected";
    Tap("thing");
    EXPECT_THAT(Tap("slot"), ElementsAre("slot?", "it has a place", "filled", "slot"));
}

}
