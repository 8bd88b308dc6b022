#include "client/village/VillageSessionClient.h"
#include "protocol/metagame/ItemCommands.h"
#include "screens/VillageScreensTest.h"
#include "screens/sacks/KnorrPackagesSubpanel.h"
#include "screens/shared/SubpanelsContainer.h"
#include "ui/screens/PanelType.h"
#include "village/buildings/Knorr.h"

namespace {

using namespace ZR_MultiplayerCore;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// The player has 3 sacks of materials and 1 of runes.
struct SacksTest : VillageScreensTest {
    SacksTest() {
        Village().Knorr().SetMaterialsSackCount(3);
        Village().Knorr().SetRunesSackCount(1);
    }
    ~SacksTest() override { HideAll(); }

    void Open() {
        m_screen = ShowSubpanel<KnorrPackagesSubpanel>(PanelType::KnorrPackagesSubpanel);
        Host->PopMessages();
    }
    void Press(std::string_view path) {
        const auto control = m_screen->GetObject().Find(path)->Get<Control>();
        control->Down();
        control->ClickAndRelease();
        RunFrames(3);
    }
    void TapSack() {
        FindSack()->Control()->Down();
        FindSack()->Control()->ClickAndRelease();
        RunFrames(3);
    }
    engine::Handle<UnpackableSack> FindSack() const {
        return m_screen->GetObject().GetInChildren<UnpackableSack>(engine::Inactive::Included);
    }
    int32_t CardsCount() const { return m_screen->GetObject().GetAllInChildren<UnpackedResourceCard>().Count(); }
    bool IsVisible(std::string_view path) const { return m_screen->GetObject().Find(path)->IsActiveInHierarchy(); }
    void SendSackContents(int32_t count) {
        Host->SendToClient<CmdUnpackResourcesAnswerDesc>([&](auto& answer) {
            answer.CraftingResourceType = CraftingResourceType::Material;
            for (int32_t i = 0; i < count; ++i)
                answer.Materials.Add({MaterialType(i % 3), MaterialQuality(i / 3 % 3), i + 1});
        });
        RunFrames(3);
    }

    /// Waits for a second. Returns true if the player can continue, because all cards have stopped moving.
    bool FinishesInASecond() {
        EXPECT_FALSE(CardsCount() > 0 && IsVisible("window/finished"))
            << "otherwise the player could continue before seeing the cards";
        Environment->Clock.Advance(base::TimeSpan::FromSeconds(1));
        RunFrames(3);
        return IsVisible("window/finished");
    }

    engine::Handle<KnorrPackagesSubpanel> m_screen;
};

TEST_F(SacksTest, ATapOpensASackAndShowsItsContentsOneByOne) {
    Open();
    TapSack();
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr(R"("Count":1)")));
    EXPECT_EQ(Village().Knorr().MaterialsSackCount(), 2);
    TapSack();
    EXPECT_THAT(Host->PopMessages(), IsEmpty()) << "the content isn't known yet";
    SendSackContents(3);
    EXPECT_EQ(CardsCount(), 1);
    TapSack();
    EXPECT_EQ(CardsCount(), 2);
    Press("window/opening/open");
    EXPECT_EQ(CardsCount(), 3);
    EXPECT_TRUE(FinishesInASecond());

    Press("window/finished/done");
    EXPECT_EQ(CardsCount(), 0);
    EXPECT_TRUE(IsVisible("stage/block")) << "the next sack is moving in";
    Environment->Clock.Advance(base::TimeSpan::FromSeconds(1));
    RunFrames(3);
    EXPECT_EQ(FindSack()->CurrentState(), UnpackableSack::State::Packed);
    EXPECT_FALSE(IsVisible("stage/block"));
}

TEST_F(SacksTest, SeveralSacksAreOpenedAtOnce) {
    for (const int32_t itemCount : {0, 1, 12, 13}) { // the fan is made for up to 12 cards
        Village().Knorr().SetMaterialsSackCount(3);
        Open();
        Press("window/opening/count/more");
        Press("window/opening/count/more");
        EXPECT_FALSE(IsVisible("window/opening/count/more"));
        Press("window/opening/open");
        EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr(R"("Count":3)")));
        SendSackContents(itemCount);
        EXPECT_EQ(CardsCount(), itemCount);
        EXPECT_TRUE(FinishesInASecond());
        Press("window/finished/done");
        EXPECT_EQ(FindSack()->CraftingResourceType(), CraftingResourceType::Rune)
            << "the player also has sacks of this type";
        HideAll();
    }
}

TEST_F(SacksTest, TheScreenClosesAfterTheLastSack) {
    Village().Knorr().SetMaterialsSackCount(1);
    Village().Knorr().SetRunesSackCount(0);
    Open();
    TapSack();
    SendSackContents(1);
    EXPECT_TRUE(FinishesInASecond());
    Press("window/finished/done");
    WaitForScreens();
    EXPECT_FALSE(SubpanelsContainer::Current()->CurrentPanel());
    EXPECT_TRUE(IsInputFree());
}

TEST_F(SacksTest, TwoClicksInOneFrameBothCount) {
    Open();
    auto& input = engine::Input::Current();
    for (const char* path : {"window/opening/count/more", "window/opening/open"}) {
        const Vector3f at = m_screen->Camera()->WorldToScreen(m_screen->GetObject().Find(path)->Position());
        input.Report(engine::MouseMove{{at.X, at.Y}, {}});
        for (const bool isDown : {true, false}) input.Report(engine::MouseClick{engine::MouseButton::Left, isDown});
    }
    RunFrames(6);
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr(R"("Count":2)")));
}

TEST_F(SacksTest, AnswersMayComeAfterTheScreenHasClosed) {
    for (const bool hasGamepad : {false, true}) {
        UseGamepad(hasGamepad);
        const auto press = [&] {
            if (!hasGamepad) return TapSack();
            for (const float force : {1.f, 0.f}) MovePad(engine::PadPart::A, force);
        };
        const auto openSack = [&, this] {
            Village().Knorr().SetMaterialsSackCount(3);
            Open();
            if (hasGamepad)
                m_screen->GetObject().Get<GamepadPanelBehaviour>()->SelectItem(
                    FindSack()->GetObject().Get<GamepadSack>());
            press();
            EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr(R"("Count":1)"))) << hasGamepad;
        };
        for (const int32_t itemCount : {0, 1, 12, 13}) {
            openSack();
            HideAll();
            EXPECT_TRUE(IsInputFree());
            SendSackContents(itemCount);
            openSack();
            SendSackContents(itemCount);
            for (int32_t i = 1; i < itemCount; ++i) press();
            EXPECT_EQ(CardsCount(), itemCount) << hasGamepad;
            EXPECT_TRUE(FinishesInASecond());
            HideAll();
            EXPECT_TRUE(IsInputFree());
        }
    }
}

TEST_F(SacksTest, LeavingAHalfOpenedSackLeavesOtherScreensUsable) {
    Open();
    TapSack();
    Press("window/tabs/runes");
    SendSackContents(3);
    EXPECT_EQ(CardsCount(), 0) << "the cards belong to the previous sack";
    EXPECT_EQ(FindSack()->CraftingResourceType(), CraftingResourceType::Rune);

    Press("window/tabs/materials");
    TapSack();
    SendSackContents(1);
    EXPECT_TRUE(FinishesInASecond());
    Press("window/finished/done");
    EXPECT_TRUE(IsVisible("stage/block")) << "the next sack is moving in";
    Press("window/tabs/runes");
    EXPECT_FALSE(IsVisible("stage/block"));
    EXPECT_EQ(FindSack()->CurrentState(), UnpackableSack::State::Packed);
    WaitForBoard();
    m_screen->ExternalHide();
    WaitForScreens();
    EXPECT_TRUE(IsInputFree());
}

TEST_F(SacksTest, RunesComeFirstIfThereAreNoOtherSacks) {
    Village().Knorr().SetMaterialsSackCount(0);
    Open();
    EXPECT_EQ(FindSack()->CraftingResourceType(), CraftingResourceType::Rune);
    Village().Knorr().SetMaterialsSackCount(1);
    Press("window/tabs/materials");
    EXPECT_TRUE(IsVisible("window/choose")) << "the player can choose a sack";
}

}
