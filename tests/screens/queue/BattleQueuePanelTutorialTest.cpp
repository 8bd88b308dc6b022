/*
 * Shows the tutorial's battle queue in the upper overlay container, then checks how many player
 * places are visible and what the accept button does. The fixture registers a recording tutorial,
 * which names the arena and the bots, and creates the container that holds the panel. The effect
 * of the tap is read from the shared call log.
 */
#include "screens/queue/BattleQueuePanelTutorial.h"

#include "client/ITutorialFlow.h"
#include "game/data/kinds/Arenas.h"
#include "game/data/kinds/PlayerLooks.h"
#include "screens/VillageScreensTest.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "ui/screens/PanelType.h"

namespace {

struct RecordingTutorial final : ZR_Client::ITutorialFlow {
    RecordingTutorial() { BX::Core::SingletonManual<ITutorialFlow>::SetInstance(this); }
    ~RecordingTutorial() override { BX::Core::SingletonManual<ITutorialFlow>::SetInstance(nullptr); }
    void DelayLoadBattle(BattleMode, std::function<void()>) override {}
    void DelayLoadVillage(BattleMode, std::function<void()>) override {}
    void PlayTutorialInBattle(BattleMode) override {}
    void OnLoadingScreenHidden() override {}
    void LoadCurrentTutorialBattle() override { engine::CallLog::Add("battle"); }
    ArenaType CurrentArenaType() const override { return ArenaType::Trollheim; }
    BXList<AvatarType> BotAvatars() const override { return {AvatarType::Default2}; } // fewer avatars than bots
};

/// The queue for the tutorial's battle, in which all other players are bots.
struct BattleQueuePanelTutorialTest : VillageScreensTest {
    BattleQueuePanelTutorialTest() { UIManager::VillageOverlayUpperContainer.Create(UIManager::Instance().UICamera()); }
    ~BattleQueuePanelTutorialTest() override { UIManager::VillageOverlayUpperContainer.Free(); }
    // Registered before the constructor's body creates the container, and unregistered after the
    // destructor's body has freed it.
    const RecordingTutorial Tutorial;
};

TEST_F(BattleQueuePanelTutorialTest, HasAsManySlotsAsTheArenaAndStartsTheBattle) {
    auto& screens = *VillageOverlayUpperContainer::Current();
    screens.ShowPanel(PanelType::BattleQueuePanelTutorial);
    StepUntil([&] { return !screens.IsNextPanelLoading(); });
    RunFrames(20);
    const int32_t slotCount =
        ZR_Core::Managers::BalanceManager::Instance().BattleSettings[ArenaType::Trollheim]->MaxPlayersPerTeam;
    // Checks hidden places as well as shown ones: with a limit of 4, place_0 to place_3 have to be
    // active, and place_4 and place_5 inactive.
    for (const char* team : {"own", "enemies"})
        for (int32_t i = 0; i < 6; ++i)
            EXPECT_EQ(
                screens.CurrentPanel()->GetObject().Find(base::Format("{0}/players/place_{1}", team, i))->IsActive(),
                i < slotCount);
    // Drops what was logged while the panel opened, so that the exact match below sees just the
    // tap.
    engine::CallLog::PopLines();
    Tap(*screens.CurrentPanel(), "accept");
    EXPECT_THAT(engine::CallLog::PopLines(), testing::ElementsAre("battle"));
}

}
