#include "screens/VillageScreensTest.h"

#include "base/Describe.h"
#include "client/village/VillageControllerClient.h"
#include "engine/resources/AssetLibrary.h"
#include "ui/texts/ZRText.h"
#include "village/buildings/VillageBuildingsController.h"

/// Tells what it hears.
struct TestHalf : VillageBuildingSubpanel {
    void Show() override {
        VillageBuildingSubpanel::Show();
        engine::Diary::Add("+" + Place());
    }
    void OnBuildingChanged() override {
        VillageBuildingSubpanel::OnBuildingChanged();
        engine::Diary::Add(Place() + " of " + (Building() ? base::EnumText(Building()->BuildingType()) : "nothing"));
    }
    std::string Place() const { return base::EnumText(SubpanelType()) + base::EnumText(PanelSide()); }
    RECORD(TestHalf)
};
DESCRIBE(TestHalf, Base<VillageBuildingSubpanel>)

struct TestAnimatedObject : UIBehaviourBase, IAnimatedObject {
    void PlayShow() override { engine::Diary::Add("comes"); }
    void PlayHide() override { engine::Diary::Add("goes"); }
    RECORD(TestAnimatedObject)
};
DESCRIBE(TestAnimatedObject, Base<UIBehaviourBase>)

namespace {

using engine::Diary;
using enum SubpanelType;
using enum PanelSide;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// With halves that no game has.
struct VillageScreens : VillageScreensTest {
    VillageScreens() {
        for (const std::string name : {"ShrineRunescripts", "ShrineSupplies", "ShrineRunescript"})
            engine::AssetLibrary::Current().Resources->Add(
                "templates/scripts/ui/panels/VillageSubpanels/" + name + ".json", [] {
                    const auto text = base::AsBytes(R"({ "template": "templates/ui/village/half", "components": [
                        { "type": "TestHalf", "m_startGamepad": "@" } ] })");
                    return base::Bytes(text.begin(), text.end());
                });
    }
    VillageBuilding& Smithy() const {
        return Village().VillageBuildingsController->GetBuilding(VillageBuildingType::Smithy);
    }
};

TEST_F(VillageScreens, ABuildingWithoutAScreenOfItsOwnTellsWhatItIsAndLeadsOut) {
    auto& smithy = Enter(PanelType::ArsenalPanel, VillageBuildingType::Smithy);
    const auto text = [&](const char* path) { return smithy.GetObject().Find(path)->Get<ZRText>()->Text(); };
    EXPECT_EQ(text("window/title/text"), "Smithy");
    EXPECT_EQ(text("window/level"), base::Format("Level {0}", Smithy().Level()));
    Smithy().StartUpgrade();
    Smithy().FinishUpgradeProcess();
    EXPECT_EQ(text("window/level"), base::Format("Level {0}", Smithy().Level()));
    Tap(smithy, "window/leave");
    WaitForScreens();
    EXPECT_THAT(Frontend().CurrentPanel()->Name(), testing::StartsWith("MainVillagePanel"));
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(VillageScreens, ASecondHalfComesBesideTheFirst) {
    Enter(PanelType::ArsenalPanel, VillageBuildingType::Smithy);
    auto& schemes = ShowHalf(ShrineRunescripts, Right);
    EXPECT_THAT(Diary::Take(), ElementsAre("ShrineRunescriptsRight of Smithy", "+ShrineRunescriptsRight"));
    ShowHalf(ShrineSupplies, Left);
    EXPECT_EQ(&ShowHalf(ShrineRunescripts, Right), &schemes) << "it is there already";
    EXPECT_THAT(Diary::Take(), ElementsAre("ShrineSuppliesLeft of Smithy", "+ShrineSuppliesLeft"));
    EXPECT_EQ(schemes.OtherSubpanel()->GetObject().Parent()->Name(), "left");

    // The same half can lie on both sides.
    ShowHalf(ShrineRunescript, Left);
    ShowHalf(ShrineRunescript, Right);
    EXPECT_EQ(schemes.Container()->LastSubpanel.Get(), &schemes);
    EXPECT_THAT(Diary::Take(), ElementsAre("ShrineRunescriptLeft of Smithy", "+ShrineRunescriptLeft",
                                           "ShrineRunescriptRight of Smithy", "+ShrineRunescriptRight"));

    Subpanels().HidePanel();
    WaitForScreens();
    EXPECT_FALSE(Subpanels().CurrentPanel());
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(VillageScreens, AHalfLoadsOnceHoweverManyAskForIt) {
    auto& halves = ShowSubpanel<VillageSubpanels>(PanelType::VillageSubpanels);
    for (int32_t i = 0; i < 2; ++i)
        halves.ShowSubpanelAsync<TestHalf>(ShrineRunescripts, Right, [](TestHalf& half) { Diary::Add(half.Place()); });
    EXPECT_FALSE(IsInputFree());
    WaitForScreens();
    EXPECT_THAT(Diary::Take(), ElementsAre("ShrineRunescriptsRight of nothing", "+ShrineRunescriptsRight",
                                           "ShrineRunescriptsRight", "ShrineRunescriptsRight"));

    halves.ShowSubpanelAsync(ShrineSupplies, Left);
    const auto& needed = halves.GetPanel(ShrineSupplies, Left); // at once
    WaitForScreens();
    EXPECT_EQ(halves.GetCurrentSubpanel(Left).Get(), &needed);
    EXPECT_EQ(halves.AllSubpanels().Count(), 2);

    halves.ShowSubpanelAsync(ShrineRunescript, Left);
    Subpanels().HidePanel(); // nobody waits for it any more
    WaitForScreens();
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(VillageScreens, AScreenThatDoesntExistYetIsNamedAndLeavesInputFree) {
    auto& halves = ShowSubpanel<VillageSubpanels>(PanelType::VillageSubpanels);
    EXPECT_FALSE(VillageSubpanels::Exists(ArsenalGlyph));
    const auto isNamed = testing::ThrowsMessage<base::Exception>(HasSubstr("has no screen ArsenalGlyph yet"));
    EXPECT_THAT([&] { halves.ShowSubPanel(Right, ArsenalGlyph); }, isNamed);
    EXPECT_THAT([&] { halves.ShowSubpanelAsync(ArsenalGlyph, Right); }, isNamed);
    EXPECT_TRUE(IsInputFree());
}

TEST_F(VillageScreens, AnimatedObjectsLeaveAFreeView) {
    auto& smithy = Enter(PanelType::ArsenalPanel, VillageBuildingType::Smithy);
    auto& object = smithy.GetObject().Add<TestAnimatedObject>();
    smithy.AddBehaviour(object);
    Frontend().HideAllAnimatedObjects();
    EXPECT_FALSE(smithy.IsAnimShow());
    object.SetInProggres(true);
    EXPECT_TRUE(smithy.IsAnimationInProgress());
    object.SetInProggres(false);
    smithy.ShowAllAnimatedObjects();
    smithy.RemoveBehaviour(object);
    smithy.HideAllAnimatedObjects();
    EXPECT_THAT(Diary::Take(), ElementsAre("goes", "comes"));
}

}
