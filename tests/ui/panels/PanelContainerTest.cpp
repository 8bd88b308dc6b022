/*
 * Runs a PanelContainer, built from a template text, through panel switches, failures, template
 * loading and destruction. A request such as ShowPanel or Back only starts a switch; Step moves it
 * on by running a frame and ticking the container. Each child panel holds a bell, a widget that
 * logs when it appears or hides and can hold up a switch by claiming to be busy. Results are read
 * from the shown panel's name, the shared CallLog, the Errors of the fixture and a counter of
 * input blocks, which has to return to 0 after each switch.
 */
#include "async/ThreadSyncContext.h"
#include "base/Thread.h"
#include "core/diagnostics/Guards.h"
#include "engine/Headless.h"
#include "engine/template/DesignFile.h"
#include "ui/panels/PanelContainerOf.h"

#include <gmock/gmock.h>

namespace BX::Core::Engine::test {

using engine::CallLog;
using testing::ElementsAre;
using testing::IsEmpty;

/// Throws in the step that its template names.
struct TestScreen : Panel {
    std::string FailsIn;
    void OnInit() override { FailIfRequested("Init"); }
    void Show() override {
        Panel::Show();
        FailIfRequested("Show");
    }
    void Hide() override {
        Panel::Hide();
        FailIfRequested("Hide");
    }
    void ShowFinish() override {
        Panel::ShowFinish();
        FailIfRequested("ShowFinish");
    }
    void HideFinish() override {
        // Fails before the base call, so the base part of this step never runs and the container
        // has to complete the switch without it.
        FailIfRequested("HideFinish");
        Panel::HideFinish();
    }
    void OnTick() override { FailIfRequested("Tick"); }
    void OnDeInit() override { FailIfRequested("DeInit"); }
    void FailIfRequested(std::string_view step) const {
        if (FailsIn == step) throw base::Exception(Name() + " fails");
    }
    RECORD(TestScreen)
};
DESCRIBE(TestScreen, Base<Panel>, FailsIn)

struct TestScreens : PanelContainer {
    int32_t OwnBlocks = 0;        // how many switches between panels are blocking input
    int32_t* Blocks = &OwnBlocks; // tests that destroy the container set a counter of their own
    // Each start has to be matched by one finish, also when the switch is aborted. A counter that
    // stays above 0 means that input is still blocked.
    void OnStartShowPanelAsync() override { ++*Blocks; }
    void OnFinishShowPanelAsync(bool isAborted) override {
        --*Blocks;
        PanelContainer::OnFinishShowPanelAsync(isAborted);
    }
    RECORD(TestScreens)
};
DESCRIBE(TestScreens, Base<PanelContainer>)

struct TestHeader : PanelContainerOf<TestHeader> {
    bool IsTicking = false;
    void ShowStartPanel() override {} // its template has no panel
    void Tick() override { IsTicking = true; }
    RECORD(TestHeader)
};
DESCRIBE(TestHeader, Base<PanelContainer>)

struct TestBell : UIBehaviourBase {
    void OnInit() override { SubscribeToPanel(); }
    void Tick() override {
        ++Ticks;
        if (IsBroken) throw base::Exception("no sound");
    }
    int32_t Ticks = 0;
    bool IsBroken = false;
    bool AppearsSlowly = false; // keeps the panel waiting
    RECORD(TestBell)

private:
    void OnAppearStart() override {
        CallLog::Add("bell appears");
        // Replaces the progress set before: false lets the panel finish appearing, true holds it
        // until a test calls SetInProggres(false).
        SetInProggres(AppearsSlowly);
    }
    void OnHideStart() override { CallLog::Add("bell hides"); }
};
DESCRIBE(TestBell, Base<UIBehaviourBase>)

namespace {

struct PanelContainerTest : engine::Headless {
    // Builds the template as text, with a load description for each panel and a child object for
    // those that come from the children. Every entry ends with a comma, even the last; the reader
    // accepts this, as the check for errors confirms. After Init and a step map is shown, and the
    // log is emptied so that tests start without old lines.
    PanelContainerTest() {
        std::string descriptions, children;
        const auto add = [&](const std::string& name, const std::string& failsIn = "") {
            // The DeInit panel is unloaded when it hides, so that its OnDeInit runs during the
            // switch away from it and not at the end of the container.
            descriptions += R"({ "m_panelPath": ")" + name + R"(", "m_getFromChildren": true, "m_isUnloadOnHide": )" +
                            (name == "DeInit" ? "true" : "false") + " },";
            // This panel is described but has no child object, so loading it fails.
            if (name == "missing") return;
            children += R"({ "name": ")" + name + R"(", "components": [ { "type": "TestScreen", "FailsIn": ")" +
                        failsIn +
                        R"(" } ], "children": [ { "name": "bell", "components": [ { "type": "TestBell" } ] } ] },)";
        };
        for (const char* name : {"map", "shop", "offer", "missing"}) add(name);
        // The name of each of these panels is also the step in which it fails: Show("Hide") opens
        // the panel that throws in Hide.
        for (const char* step : {"Init", "Show", "ShowFinish", "Hide", "HideFinish", "DeInit"}) add(step, step);
        for (const char* isAsync : {"true", "false"})
            descriptions += R"({ "m_panelPath": ")" + GetTemplatePath(isAsync) +
                            R"(", "m_isUnloadOnHide": true, "m_isLoadAsync": )" + isAsync + "},";
        engine::DesignFile file;
        const auto root = engine::ReadTemplate(
            R"({ "name": "screens", "components": [ { "type": "TestScreens", "m_panelLoadDescs": [)" + descriptions +
                R"(] } ], "children": [)" + children + "] }",
            file);
        EXPECT_THAT(file.Errors, IsEmpty());
        Screens = engine::Instantiate(*root).Get<TestScreens>();
        Screens->Init(nullptr);
        Step();
        CallLog::PopLines();
    }
    ~PanelContainerTest() override {
        // The handle is empty if a test has ended the container itself, so DeInit isn't repeated.
        if (Screens) Screens->DeInit();
    }

    /// Neither file exists, so both templates are generated from the class. Each panel needs a path of its own.
    static std::string GetTemplatePath(const std::string& isLoadAsync) {
        return isLoadAsync == "true" ? "templates/scripts/TestScreen" : "templates/scripts/ui/TestScreen";
    }
    void Step() {
        // The frame runs first, then the container is ticked by hand. A widget gets one tick per
        // Step, which AWidgetLeavesItsPanelOnce counts on.
        App->Step(0.02);
        Screens->Tick();
    }
    void Show(const std::string& name) {
        Screens->ShowPanel(Screens->GetPanelGetter(name));
        WaitUntilStable();
    }
    // A switch is spread over several frames. Five are enough if no widget is busy; a busy one
    // keeps the switch open however many steps follow.
    void WaitUntilStable() {
        for (int32_t i = 0; i < 5; ++i) Step();
    }
    std::string ShownPanelName() const {
        const auto& panel = Screens->CurrentPanel();
        return panel && IsShow(panel->State()) && panel->GetObject().IsActive() ? panel->Name() : "";
    }
    TestBell& FindBell() const { return *Screens->CurrentPanel()->GetObject().GetInChildren<TestBell>(); }

    engine::Handle<TestScreens> Screens;
};

TEST_F(PanelContainerTest, PanelsOpenStackAndClose) {
    EXPECT_EQ(ShownPanelName(), "map");
    Show("shop");
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("bell hides", "bell appears"));
    Show("offer");
    EXPECT_EQ(ShownPanelName(), "offer");
    Screens->Back();
    WaitUntilStable();
    EXPECT_EQ(ShownPanelName(), "shop");
    Screens->Back();
    WaitUntilStable();
    EXPECT_EQ(ShownPanelName(), "map");
    // The history now holds just map, so going back closes the container and leaves map inactive.
    Screens->Back();
    WaitUntilStable();
    EXPECT_FALSE(Screens->IsActive()) << "there is nothing to go back to";
    EXPECT_FALSE(Screens->GetObject().Find("map")->IsActive());
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(PanelContainerTest, WidgetsAppearEvenIfTheyAreAddedWhileTheirPanelAppears) {
    Panel& shop = *Screens->GetObject().Find("shop")->Get<TestScreen>();
    TestBell& bell = *shop.GetObject().GetInChildren<TestBell>(engine::Inactive::Included);
    bell.AppearsSlowly = true;
    Show("shop");
    EXPECT_EQ(shop.State(), PanelState::ShowingAsync);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("bell hides", "bell appears"));
    shop.AddBehaviours(engine::Instantiate(bell.GetObject(), {.Parent = shop.GetObject()}));
    // The first bell lets the panel finish. It has already logged its line, so the one expected
    // now comes from the copy that was added late.
    bell.SetInProggres(false);
    WaitUntilStable();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("bell appears"));
}

TEST_F(PanelContainerTest, APanelShownAgainIsOnlyOnceInTheHistory) {
    // map is already open. If this request added it to the history again, one Back would lead from
    // map to map and leave the container active.
    Show("map");
    Screens->Back();
    WaitUntilStable();
    EXPECT_FALSE(Screens->IsActive());
}

TEST_F(PanelContainerTest, TheContainerReportsAChangeBeforeTheWidgets) {
    const IPanelContainer::OnPanel notify = [](auto&, Panel& panel) { CallLog::Add("screens: " + panel.Name()); };
    // Calls back at once for map, which is open at this point, so that line is dropped before the
    // switch.
    Screens->StartShowedPanelCollection(notify, notify);
    CallLog::PopLines();
    Show("shop");
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("screens: map", "bell hides", "screens: shop", "bell appears"));
    Screens->StopShowedPanelCollection(notify, notify);
}

TEST_F(PanelContainerTest, RequestsDuringASwitchWaitForItsEnd) {
    // A busy bell keeps map from finishing its hiding. map stays the current panel meanwhile, so
    // FindBell returns the same bell when it is released below.
    FindBell().SetInProggres(true);
    Screens->ShowPanel(Screens->GetPanelGetter("shop"));
    WaitUntilStable();
    EXPECT_TRUE(Screens->IsNextPanelLoading()) << "the bell is still busy";
    EXPECT_EQ(*Screens->Blocks, 1);
    Screens->ShowPanel(nullptr);      // is ignored
    Screens->ForceShowPanel(nullptr); // would wait, but the next request replaces it
    Screens->ForceShowPanel(Screens->GetPanelGetter("offer"));
    FindBell().SetInProggres(false);
    WaitUntilStable();
    EXPECT_EQ(ShownPanelName(), "offer");

    FindBell().SetInProggres(true);
    Screens->ShowPanel(Screens->GetPanelGetter("map"));
    Screens->Back();
    FindBell().SetInProggres(false);
    WaitUntilStable();
    EXPECT_EQ(ShownPanelName(), "offer") << "going back has cancelled the switch to the map";
    EXPECT_EQ(*Screens->Blocks, 0);
}

TEST_F(PanelContainerTest, AFailureLeavesAScreenThatCanBeUsed) {
    struct Case {
        std::string Name, Shown;
    };
    // missing and Init fail before the new panel can take over, so map stays. The others are shown
    // despite their error: Show and ShowFinish fail while opening, but Hide, HideFinish and DeInit
    // fail later, when shop replaces them. In each case the two switches together report one
    // error.
    for (const auto& [name, shown] : {Case{"missing", "map"},
                                      {"Init", "map"},
                                      {"Show", "Show"},
                                      {"ShowFinish", "ShowFinish"},
                                      {"Hide", "Hide"},
                                      {"HideFinish", "HideFinish"},
                                      {"DeInit", "DeInit"}}) {
        SCOPED_TRACE(name);
        Show("map");
        Errors.clear();
        Show(name);
        EXPECT_EQ(ShownPanelName(), shown);
        Show("shop");
        EXPECT_EQ(ShownPanelName(), "shop");
        EXPECT_FALSE(Screens->GetObject().Find("map")->IsActive());
        EXPECT_EQ(*Screens->Blocks, 0);
        EXPECT_EQ(Errors.size(), 1);
    }
}

TEST_F(PanelContainerTest, AnErrorInAFrameDoesNotBlockOthers) {
    // The bell claims to be busy and then fails in its tick. The later switch to shop still
    // completes, so a widget that has failed no longer holds up its panel.
    FindBell().SetInProggres(true);
    FindBell().IsBroken = true;
    dynamic_cast<TestScreen&>(*Screens->CurrentPanel()).FailsIn = "Tick";
    WaitUntilStable();
    EXPECT_THAT(Errors, ElementsAre("no sound", "map fails")) << "what fails isn't updated again";
    EXPECT_EQ(ShownPanelName(), "map");
    Show("shop");
    EXPECT_EQ(ShownPanelName(), "shop");
    EXPECT_EQ(Errors.size(), 2);
}

TEST_F(PanelContainerTest, ListenersCannotStopASwitch) {
    const auto fail = [](auto&&...) { throw base::Exception("not now"); };
    Panel& map = *Screens->CurrentPanel();
    const IPanelContainer::OnPanel onPanel = fail;
    const std::pair<const char*, std::function<void()>> listeners[] = {
        {"appear start", [&] { map.EventAppearStart += fail; }},
        {"appear finish", [&] { map.EventAppearFinish += fail; }},
        {"hide start", [&] { map.EventHideStart += fail; }},
        {"hide finish", [&] { map.EventHideFinish += fail; }},
        {"activity", [&] { Screens->EventOnActivityChanged += fail; }},
        {"collections", [&] { EXPECT_THROW(Screens->StartShowedPanelCollection(onPanel, onPanel), base::Exception); }},
    };
    // Listeners are added but not removed, so each round also runs with those of the rounds before
    // it. Going to shop and back makes map both hide and appear, and fail is passed as the
    // callback of the request too.
    for (const auto& [name, listen] : listeners) {
        SCOPED_TRACE(name);
        listen();
        for (const char* panel : {"shop", "map"}) {
            Screens->ShowPanel(Screens->GetPanelGetter(panel), fail);
            WaitUntilStable();
            EXPECT_EQ(ShownPanelName(), panel);
            EXPECT_EQ(*Screens->Blocks, 0);
        }
    }
    EXPECT_FALSE(Errors.empty());
}

TEST_F(PanelContainerTest, TemplatesAreLoadedAndUnloaded) {
    const auto context = base::Make<Duskel::Async::ThreadSyncContext>();
    const base::SyncContextScope scope(context);
    // An asynchronous load returns to this thread through the context, so each round sleeps, runs
    // what was posted to the context and then steps the container. Without context->Tick that load
    // could not finish.
    const auto wait = [&] {
        while (Screens->IsNextPanelLoading()) {
            base::Thread::Sleep(std::chrono::milliseconds(1)); // gives other threads time
            context->Tick();
            Step();
        }
    };
    const IPanelContainer::OnLoadedPanel load = [](auto&, PanelGetter* getter, auto&) {
        if (!getter->Desc.m_getFromChildren) CallLog::Add("loaded");
    };
    const IPanelContainer::OnLoadedPanel unload = [](auto&, PanelGetter* getter, auto&) {
        if (!getter->Desc.m_getFromChildren) CallLog::Add("unloaded");
    };
    Screens->StartLoadedPanelCollection(load, unload);
    for (const char* isAsync : {"true", "false"}) {
        SCOPED_TRACE(isAsync);
        Screens->ShowPanel(Screens->GetPanelGetter(GetTemplatePath(isAsync)));
        wait();
        const engine::Handle<Panel> panel = Screens->CurrentPanel();
        ASSERT_TRUE(panel);
        EXPECT_EQ(panel->GetObject().Parent(), engine::Handle(Screens->GetObject()));
        EXPECT_TRUE(IsShow(panel->State()));
        // There is no "bell appears" because the generated template contains no bell.
        EXPECT_THAT(CallLog::PopLines(), ElementsAre("bell hides", "loaded"));
        Screens->Back();
        wait();
        Step();
        EXPECT_EQ(ShownPanelName(), "map");
        EXPECT_FALSE(panel);
        EXPECT_THAT(CallLog::PopLines(), ElementsAre("unloaded", "bell appears"));
    }
    Screens->StopLoadedPanelCollection(load, unload);
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(PanelContainerTest, AContainerIsCreatedFromTheTemplateWithItsName) {
    EXPECT_EQ(TestHeader::Path(), "templates/scripts/UI/TestHeader");
    const engine::Handle<TestHeader> header = TestHeader::CreateInstance(nullptr);
    EXPECT_TRUE(header->GetObject().IsKeptAcrossScenes());
    int32_t count = 0;
    const Handler<PanelContainerRegistrator::Container> add = [&](auto) { ++count; }, remove = [&](auto) { --count; };
    PanelContainerRegistrator::Instance().StartContainersCollection(add, remove);
    EXPECT_EQ(count, 2);
    Step();
    EXPECT_TRUE(header->IsTicking);
    header->FreeInstance();
    EXPECT_EQ(count, 1);
    // Ending the collection calls remove for each container still registered. Here that is the one
    // of the fixture, so the count drops from 1 to 0.
    PanelContainerRegistrator::Instance().StopContainersCollection(add, remove);
    EXPECT_EQ(count, 0);
    Step();
    EXPECT_FALSE(header);
}

TEST_F(PanelContainerTest, TheEndOfAContainerEndsItsSwitch) {
    FindBell().SetInProggres(true);
    Screens->ShowPanel(Screens->GetPanelGetter("shop"));
    Screens->DeInit();
    EXPECT_EQ(*Screens->Blocks, 0);
    EXPECT_FALSE(Screens->IsNextPanelLoading());
    Screens = nullptr;
}

TEST_F(PanelContainerTest, PanelsDestroyedDuringASwitchLeaveNoBlock) {
    for (const char* name : {"map", "shop", "screens"}) { // the last one is the container itself
        SCOPED_TRACE(name);
        const auto screens = engine::Instantiate(Screens->GetObject()).Get<TestScreens>();
        int32_t blocks = 0;
        // Has to be set before Init, which leads to the first switch. The counter lives outside
        // the container, so it can still be read after the container is destroyed.
        screens->Blocks = &blocks;
        screens->Init(nullptr);
        const auto run = [&] {
            for (int32_t i = 0; i < 5; ++i) {
                App->Step(0.02);
                if (screens) screens->Tick();
            }
        };
        run();
        screens->CurrentPanel()->GetObject().GetInChildren<TestBell>()->SetInProggres(true);
        screens->ShowPanel(screens->GetPanelGetter("shop"));
        run();
        EXPECT_EQ(blocks, 1);
        // map is the panel being hidden and shop the one to come. No child is called "screens", so
        // in that round the container itself is destroyed.
        const auto child = screens->GetObject().Find(name);
        engine::DestroyNow(child ? *child : screens->GetObject());
        run();
        if (screens) {
            // There may be no current panel if map was destroyed. If map is still there, its bell
            // has to be released, or the switch would go on waiting for it.
            if (const auto panel = screens->CurrentPanel())
                panel->GetObject().GetInChildren<TestBell>()->SetInProggres(false);
            run();
            EXPECT_FALSE(screens->IsNextPanelLoading());
            screens->ShowPanel(screens->GetPanelGetter("offer"));
            run();
            EXPECT_EQ(screens->CurrentPanel()->Name(), "offer");
            screens->DeInit();
        }
        EXPECT_EQ(blocks, 0);
    }
}

TEST_F(PanelContainerTest, AWidgetLeavesItsPanelOnce) {
    Panel& panel = *Screens->CurrentPanel();
    TestBell& bell = FindBell();
    int32_t ends = 0;
    bell.EventDeInited += [&](UIBehaviourBase&) { ++ends; };
    bell.SetInProggres(true);
    // This removal waits while the bell is busy, so the bell stays registered and gets one more
    // tick. RemoveBehaviourImmediate doesn't wait, and the DeInit of the panel afterwards doesn't
    // end the bell a second time, so ends is 1.
    panel.RemoveBehaviour(bell);
    const int32_t ticksBefore = bell.Ticks;
    Step();
    EXPECT_TRUE(panel.IsBehaviourRegistred(bell)) << "the widget is busy";
    EXPECT_EQ(bell.Ticks, ticksBefore + 1);
    panel.RemoveBehaviourImmediate(bell);
    EXPECT_FALSE(panel.IsBehaviourRegistred(bell));
    panel.DeInit();
    EXPECT_EQ(ends, 1);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("bell hides"));
}

}

}
