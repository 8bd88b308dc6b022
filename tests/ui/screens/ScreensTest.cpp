/*
 * Opens screens by their type and checks how containers find, load and swap them. One group of
 * tests reads screens and their texts from content files and waits for background loading. The
 * other builds a village from child objects and follows a change of buildings: the current panel
 * must stop being busy before the next one appears, and input stays blocked until then. Calls to
 * the village scene are logged, so their order and number can be compared.
 */
#include "app/AsyncHeadless.h"
#include "app/TestContent.h"
#include "app/texts/StringExt.h"
#include "core/diagnostics/Guards.h"
#include "engine/ui/CanvasTest.h"
#include "ui/screens/PanelType.h"
#include "ui/screens/UIVillageFrontend.h"
#include "ui/screens/ZRPanel.h"

namespace BX::Core::Engine::test {

using engine::CallLog;

struct TestVillagePanel : ZRPanel, IVillagePanel {
    // IsBuilding is set by the design, while IsShown follows the two calls below.
    bool IsBuilding = false, IsShown = true;
    bool IsCameraActive() const override { return !IsBuilding; }
    bool IsAnimShow() const override { return IsShown; }
    bool IsBuildingPanel() const override { return IsBuilding; }
    void ShowAllAnimatedObjects() override { IsShown = true; }
    void HideAllAnimatedObjects() override { IsShown = false; }
    RECORD(TestVillagePanel)
};
DESCRIBE(TestVillagePanel, Base<ZRPanel>, IsBuilding)

struct TestBuildings : ZR_Client::UI::IVillageBuildings {
    // Logs the building's name, so a test can tell which one was entered and when.
    void ShowVillageBuilding(VillageBuildingType building) override { CallLog::Add("in " + base::EnumText(building)); }
    void HideActiveBuilding(bool) override { CallLog::Add("out"); }
};

// The type's name matters: it is also the name of the template and of the folder in which the
// container looks for its screens.
struct TestHarbour : ZRPanelContainer<TestHarbour> {
    RECORD(TestHarbour)
};
DESCRIBE(TestHarbour, Base<PanelContainer>)

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(PanelTypes, LeadToTemplates) {
    EXPECT_EQ(PanelTypeExt::GetPanelPath(PanelType::BattleSettingsPanel, "SubpanelsContainer"),
              "templates/scripts/ui/panels/SubpanelsContainer/BattleSettingsPanel");
    // Each container has its own range of values.
    EXPECT_TRUE(PanelTypeExt::IsUIBattleInScenePanel(PanelType(399)) &&
                PanelTypeExt::IsObbDownloaderPanel(PanelType(800)));
    // Together with the check above, this tests the border of a range: 800 belongs to it and 799
    // doesn't.
    EXPECT_FALSE(PanelTypeExt::IsUIFrontendPanel(PanelType::None) ||
                 PanelTypeExt::IsObbDownloaderPanel(PanelType(799)));
}

/// Content with three screens. The container's template only lists the first one. The others are found in its folder,
/// so two people can add screens at the same time without changing the same file.
struct HarbourContent {
    HarbourContent() {
        const std::string scripts = "resources/templates/scripts/ui/", panels = scripts + "panels/TestHarbour/";
        m_content.Add(scripts + "TestHarbour.json", R"({ "components": [ { "type": "TestHarbour", "m_panelLoadDescs": [
            { "m_panelPath": "templates/scripts/ui/panels/TestHarbour/MainVillagePanel" } ] } ] })");
        for (const std::string name : {"MainVillagePanel", "DrakkarPanel", "KnorrPanel"}) {
            m_content.Add(panels + name + ".json",
                          R"({ "name": ")" + name + R"(", "components": [ { "type": "ZRPanel" } ] })");
            // The text's id is the screen's name, so a translated name proves that the screen's
            // own words were loaded.
            m_content.Add("resources/config/languages/english/" + name + ".xml",
                          "<words><word id=\"" + name + "\" text=\"This is " + name + "\"/></words>");
        }
        m_content.Add(panels + "parts/row.json", "{}"); // not a screen, since it is in a subfolder
    }

private:
    const TestContent m_content;
};
// The order of the bases matters. The content is added before the engine starts and is removed
// after the engine has ended.
struct HarbourScreens : HarbourContent, AsyncHeadless {};

TEST_F(HarbourScreens, ANewScreenOnlyNeedsItsOwnFiles) {
    TestHarbour& screens = TestHarbour::CreateInstance(nullptr);
    // One screen is listed and two are found. The listed one is also in the folder but must not
    // count twice, and the row in the subfolder must not count at all.
    EXPECT_EQ(screens.PanelGetters().size(), 3);
    for (const PanelType type : {PanelType::DrakkarPanel, PanelType::KnorrPanel}) {
        const std::string name = base::EnumText(type);
        screens.ShowPanel(type);
        // Loading goes on in the background, so the current panel can't be checked right after the
        // call.
        StepUntil([&] { return !screens.IsNextPanelLoading(); });
        ASSERT_TRUE(screens.CurrentPanel());
        // Compares just the start, so the test doesn't depend on what may be appended to the name
        // of an instance.
        EXPECT_THAT(screens.CurrentPanel()->Name(), testing::StartsWith(name));
        EXPECT_EQ(StringExt::Translate(name), "This is " + name);
    }
    screens.FreeInstance();
    EXPECT_THAT(Errors, IsEmpty());
}

struct VillageScreens : engine::CanvasTest {
    VillageScreens() {
        BX::Core::SingletonManual<ZR_Client::UI::IVillageBuildings>::SetInstance(&m_buildings);
        std::string descriptions, children;
        for (const char* name : {"MainVillagePanel", "SmithPanel", "KnorrPanel", "ShrinePanel"}) {
            const std::string path = "templates/scripts/ui/panels/UIVillageFrontend/" + std::string(name);
            descriptions += R"({ "m_getFromChildren": true, "m_panelPath": ")" + path + R"(" },)";
            // It has a description but no child object, which lets a test open a panel that can't
            // be found.
            if (std::string_view(name) == "ShrinePanel") continue; // this one is missing
            children += R"({ "name": ")" + std::string(name) + R"(", "components": [
                { "type": "UIBehaviourBase" }, { "type": "TestVillagePanel", "IsBuilding": )" +
                        (name[0] == 'M' ? "false" : "true") + " } ] },";
        }
        for (const char* folder : {"UIVillageFrontend", "panels", "ui", "scripts", "templates"})
            children = R"({ "name": ")" + std::string(folder) + R"(", "children": [ )" + children + "] },";
        Screens = CanvasTest::Show(R"({ "name": "screens", "components": [ { "type": "UIVillageFrontend",
            "m_panelLoadDescs": [ )" +
                                   descriptions + "] } ], \"children\": [ " + children + "] }")
                      .Get<UIVillageFrontend>();
        Screens->Init(nullptr);
        // The first panel must be shown before a test starts, because SetBusy() needs a current
        // panel.
        RunFrames();
    }
    ~VillageScreens() override {
        // The screens end while the buildings are still registered. The registration must be gone
        // before m_buildings is destroyed.
        Screens->DeInit();
        BX::Core::SingletonManual<ZR_Client::UI::IVillageBuildings>::SetInstance(nullptr);
    }
    void RunFrames(int count = 2) {
        while (count-- > 0) {
            App->Step(0.02);
            Screens->Tick();
        }
    }
    std::string GetShownPanelName() const { return Screens->CurrentPanel() ? Screens->CurrentPanel()->Name() : ""; }
    // The busy state belongs to the widget beside the panel on the same object. There must be a
    // current panel, as the handle isn't checked.
    void SetBusy(bool isBusy) { Screens->CurrentPanel()->GetObject().Get<UIBehaviourBase>()->SetInProggres(isBusy); }

    engine::Handle<UIVillageFrontend> Screens;

private:
    TestBuildings m_buildings;
};

TEST_F(VillageScreens, TheSceneEntersAndLeavesBuildings) {
    // A busy panel can't be replaced yet, so the change stays pending until the flag is cleared.
    SetBusy(true);
    Screens->ShowBuildingPanel(PanelType::SmithPanel, VillageBuildingType::Smithy);
    EXPECT_TRUE(UISpin::Instance().IsUIBlock());
    EXPECT_FALSE(Screens->ShowBuildingPanel(PanelType::KnorrPanel, VillageBuildingType::Knorr))
        << "another building is already opening";
    // The scene enters a building together with its panel and not when the panel is requested.
    EXPECT_THAT(CallLog::PopLines(), IsEmpty());
    SetBusy(false);
    RunFrames();
    EXPECT_EQ(GetShownPanelName(), "SmithPanel");
    EXPECT_FALSE(UISpin::Instance().IsUIBlock());
    // Repeated taps must count as one: the log below contains a single "out".
    for (int taps = 0; taps < 3; ++taps) Screens->BackToFirstPanel();
    RunFrames();
    Screens->Back();
    RunFrames();
    EXPECT_EQ(GetShownPanelName(), "MainVillagePanel") << "there is no previous panel";
    // The rejected Knorr request has left no trace in the log.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("in Smithy", "out"));
    EXPECT_THAT(Errors, IsEmpty());

    // A failed change must clean up after itself. It ends with one error, the scene enters
    // nothing, and the next building can still be opened.
    Screens->ShowBuildingPanel(PanelType::ShrinePanel, VillageBuildingType::Shrine);
    RunFrames();
    EXPECT_EQ(Errors.size(), 1) << "the panel is missing";
    Screens->ShowBuildingPanel(PanelType::KnorrPanel, VillageBuildingType::Knorr);
    RunFrames();
    EXPECT_EQ(GetShownPanelName(), "KnorrPanel");
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("in Knorr"));
    EXPECT_FALSE(UISpin::Instance().IsUIBlock());
}

TEST_F(VillageScreens, ABuildingCanBeLeftBeforeItWasShown) {
    SetBusy(true);
    Screens->ShowBuildingPanel(PanelType::SmithPanel, VillageBuildingType::Smithy);
    // The request is dropped while the main panel is still busy, so the smithy never appears.
    Screens->BackToFirstPanel();
    SetBusy(false);
    RunFrames();
    EXPECT_EQ(GetShownPanelName(), "MainVillagePanel");
    // The scene is told to leave a building that it never entered, so an implementation of
    // HideActiveBuilding() must accept a call without an earlier ShowVillageBuilding().
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("out"));
}

}

}
