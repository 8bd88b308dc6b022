/*
 * Shows subpanels in the holders of a container, one in each holder, and logs the calls that they
 * receive. A request for an occupied holder waits until the old subpanel is no longer busy, and
 * input is blocked meanwhile. The container makes progress when it ticks, so the tests run frames
 * by hand and then compare the log. They also cover subpanels that throw, that are added later, or
 * that are still waiting when the container ends.
 */
#include "ui/screens/SubpanelContainer.h"

#include "engine/resources/Resources.h"
#include "engine/ui/CanvasTest.h"

namespace BX::Core::Engine::test {

using engine::CallLog;

struct TestSubpanel : Subpanel {
    bool Fails = false;
    void Show() override {
        Subpanel::Show();
        CallLog::Add("+" + Name());
        // Throws after the base class has done its work, so the subpanel counts as shown despite
        // the error.
        if (Fails) throw base::Exception("Show fails");
    }
    void Hide() override {
        CallLog::Add("-" + Name());
        // Throws before the base class is called, so its part of hiding is skipped. The container
        // has to cope with a subpanel that fails halfway.
        if (Fails) throw base::Exception("Hide fails");
        Subpanel::Hide();
    }
    void OnOtherSubpanelShown(Subpanel& other) override { CallLog::Add(Name() + " beside " + other.Name()); }
    RECORD(TestSubpanel)
};
DESCRIBE(TestSubpanel, Base<Subpanel>, Fails)

/// Adds subpanels at run time, as the village's halves are added.
struct GrowingContainer final : SubpanelContainer {
    void Add(Subpanel& subpanel) {
        // The subpanel is initialized before the container takes it in.
        InitSubpanel(subpanel);
        AddSubpanel(subpanel);
    }
    RECORD(GrowingContainer)
};
DESCRIBE(GrowingContainer, Base<SubpanelContainer>)

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct SubpanelContainerTest : engine::CanvasTest {
    SubpanelContainerTest() {
        Container.Init(CanvasObject.Get<engine::Canvas>()->Camera);
        Container.Show();
        RunFrames(2);
        // Drops what was logged during the start, so each test compares just its own calls.
        CallLog::PopLines();
    }
    ~SubpanelContainerTest() override {
        // A test may have ended the container itself, and it must not be ended twice.
        if (Container.IsInited()) Container.DeInit();
    }
    void RunFrames(int count = 1) {
        while (count-- > 0) {
            App->Step(0.02);
            try {
                Container.Tick();
            } catch (const base::Exception& error) {
                // Turns an error into a line of the log. This shows when it happened in relation
                // to the other calls, and the remaining frames still run.
                CallLog::Add(error.Message());
            }
        }
    }
    void Show(const char* holder, const char* subpanel) {
        // Errors aren't caught here, unlike those in RunFrames(), so a test can expect them from
        // the call itself.
        Container.ShowSubPanel(*Root.Find(holder), *Root.Find(subpanel));
    }
    std::string GetShownIn(const char* holder) const {
        const auto subpanel = Container.CurrentSubpanel(*Root.Find(holder));
        // Also returns an empty name if the holder has a subpanel whose object is hidden, or
        // hidden by a parent.
        return subpanel && subpanel->GetObject().IsActiveInHierarchy() ? subpanel->Name() : "";
    }
    UIBehaviourBase& FindWidgetOf(const char* subpanel) {
        return *Root.Find(subpanel)->GetInChildren<UIBehaviourBase>();
    }

    engine::SceneObject& Root =
        CanvasTest::Show(R"({ "name": "areas", "components": [ { "type": "SubpanelContainer" } ],
        "children": [
            { "name": "left" }, { "name": "right" }, { "name": "own", "components": [ { "type": "UIBehaviourBase" } ] },
            { "name": "folder", "active": false, "children": [
                { "name": "chat", "components": [ { "type": "TestSubpanel" }, { "type": "UIBehaviourBase" } ] } ] },
            { "name": "mail", "components": [ { "type": "TestSubpanel" }, { "type": "UIBehaviourBase" } ] },
            { "name": "clan", "components": [ { "type": "TestSubpanel" }, { "type": "UIBehaviourBase" } ] },
            { "name": "bad", "components": [ { "type": "TestSubpanel", "Fails": true } ] } ] })");
    // Must be declared after Root, since members are initialized in this order.
    SubpanelContainer& Container = *Root.Get<SubpanelContainer>();
};

TEST_F(SubpanelContainerTest, EachHolderShowsOneSubpanel) {
    // These are chat, mail, clan and bad. The first one counts although its folder is inactive.
    EXPECT_EQ(Container.AllSubpanels().Count(), 4);
    // This is the component of "own", which doesn't belong to a subpanel.
    EXPECT_EQ(Container.Components().Count(), 1) << "the components of subpanels aren't included";
    Show("left", "mail");
    // An empty holder has nothing to wait for, so the subpanel is shown at once, without a frame.
    EXPECT_EQ(GetShownIn("left"), "mail");
    EXPECT_FALSE(UISpin::Instance().IsUIBlock());
    Show("right", "clan");
    // Nobody is beside the mail when it appears. The clan then leads to two lines, because both
    // sides are told about each other.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("+mail", "+clan", "mail beside clan", "clan beside mail"));

    // From here on, the left holder can't be emptied, so the next request has to wait.
    FindWidgetOf("mail").SetInProggres(true);
    Show("left", "bad");
    Show("left", "clan"); // ignored, because another subpanel is already waiting
    RunFrames(3);
    EXPECT_EQ(GetShownIn("left"), "mail") << "this subpanel is busy";
    EXPECT_TRUE(UISpin::Instance().IsUIBlock());
    FindWidgetOf("mail").SetInProggres(false);
    RunFrames(2);
    EXPECT_EQ(GetShownIn("left"), "bad");
    EXPECT_FALSE(UISpin::Instance().IsUIBlock());
    // The error comes last: the subpanels were told about each other before it was passed on. The
    // block has ended despite it.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("-mail", "+bad", "clan beside bad", "bad beside clan", "Show fails"));

    // The old subpanel isn't busy, so it is hidden within this call, and its error reaches the
    // caller. The request survives and is completed in the next frame.
    EXPECT_THROW(Show("left", "mail"), base::Exception);
    RunFrames();
    EXPECT_EQ(GetShownIn("left"), "mail") << "an error in one subpanel doesn't block the next one";
    EXPECT_FALSE(UISpin::Instance().IsUIBlock());
}

TEST_F(SubpanelContainerTest, DeInitAlsoEndsTheSubpanels) {
    int32_t loaded = 0;
    const IPanelContainer::OnLoadedPanel load = [&](auto&, auto*, auto&) { ++loaded; };
    const IPanelContainer::OnLoadedPanel unload = [&](auto&, auto*, auto&) { --loaded; };
    Show("left", "mail");
    // Reports the subpanels that are already shown at once, which is just the mail here.
    Container.StartLoadedPanelCollection(load, unload);
    EXPECT_EQ(loaded, 1);

    FindWidgetOf("mail").SetInProggres(true);
    // This request is still waiting when the container ends, so the block that it started must be
    // removed by DeInit().
    Show("left", "clan");
    ASSERT_TRUE(UISpin::Instance().IsUIBlock());
    Container.DeInit();
    EXPECT_FALSE(UISpin::Instance().IsUIBlock());
    EXPECT_EQ(loaded, -3) << "one subpanel was reported as loaded, and all four as unloaded";
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(SubpanelContainerTest, ASubpanelThatIsAddedLaterBehavesLikeTheOthers) {
    auto& container = *CanvasTest::Show(R"({ "components": [ { "type": "GrowingContainer" } ],
        "children": [ { "name": "left" }, { "name": "mail", "components": [ { "type": "TestSubpanel" } ] } ] })")
                           .Get<GrowingContainer>();
    container.Init(CanvasObject.Get<engine::Canvas>()->Camera);
    container.Show();
    std::vector<std::string> loaded;
    const IPanelContainer::OnLoadedPanel load = [&](auto&, auto*, Panel& panel) { loaded.push_back(panel.Name()); };
    // Erasing a name that isn't in the list does nothing, so a subpanel that was never reported
    // does no harm here.
    const IPanelContainer::OnLoadedPanel unload = [&](auto&, auto*, Panel& panel) { std::erase(loaded, panel.Name()); };
    // Existing subpanels are only reported if they are shown, so "mail" isn't. New ones are always reported.
    container.StartLoadedPanelCollection(load, unload);

    // The template brings widgets of its own, so the test can check that the container collects
    // them for the new subpanel.
    const auto widget = engine::Resources::Load<engine::SceneObject>("templates/ui/kit/touch");
    engine::SceneObject& late = engine::Instantiate(*widget, {.Parent = container.GetObject()});
    late.SetName("late");
    auto& subpanel = late.Add<TestSubpanel>();
    // This single call reports the subpanel, sets its parent, hides it and collects its
    // components, as the checks below show.
    container.Add(subpanel);
    EXPECT_THAT(loaded, ElementsAre("late"));
    EXPECT_EQ(subpanel.Parent.Get(), &container);
    EXPECT_FALSE(late.IsActive()) << "hidden until it is shown explicitly";
    EXPECT_GT(subpanel.Components().Count(), 0);

    engine::SceneObject& left = *container.GetObject().Find("left");
    container.ShowSubPanel(left, *container.GetObject().Find("mail"));
    container.ShowSubPanel(left, subpanel);
    for (int i = 0; i < 3; ++i) container.Tick();
    EXPECT_EQ(container.CurrentSubpanel(left), engine::Handle(subpanel));
    // Both use the same holder, one after the other, so there is no line about a neighbour.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("+mail", "-mail", "+late"));
    container.DeInit();
    EXPECT_THAT(loaded, IsEmpty());
    EXPECT_FALSE(subpanel.IsInited());
    EXPECT_FALSE(UISpin::Instance().IsUIBlock());
}

TEST_F(SubpanelContainerTest, ItHidesAfterItsSubpanels) {
    Show("left", "mail");
    RunFrames();
    FindWidgetOf("mail").SetInProggres(true);
    // The routine hides the subpanels first. While the mail is busy, the container must stay in
    // its hiding state, and it may become inactive only after that.
    Container.StartRoutine(Container.HideAsync());
    RunFrames(2);
    EXPECT_TRUE(IsHiding(Container.State()));
    FindWidgetOf("mail").SetInProggres(false);
    RunFrames(4);
    EXPECT_TRUE(IsHide(Container.State()));
    EXPECT_FALSE(Container.IsActive());
}

}

}
