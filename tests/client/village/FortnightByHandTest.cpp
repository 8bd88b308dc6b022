#include "base/FindRow.h"
#include "client/village/RandomUiTest.h"
#include "servers/village/HostVillage.h"
#include "ui/screens/PanelType.h"
#include "village/player/RandomBattle.h"

#include <iostream>

namespace {

const ScreenAction RewardActions[] = {
    // Chooses no tab, because the panel opens on one with finished tasks.
    {"CmdTakeTaskRewardDesc", OpenPanel<PanelType::DailyTasksPanel>, "take/button"},
    base::FindRow(ScreenActions, &ScreenAction::MessageName, "CmdTakeBattlePassRewardDesc"),
    base::FindRow(ScreenActions, &ScreenAction::MessageName, "CmdCollectVidezevudOfferingsDesc"),
    base::FindRow(ScreenActions, &ScreenAction::MessageName, "CmdUnpackResourcesDesc"),
    base::FindRow(ScreenActions, &ScreenAction::MessageName, "CmdIncreaseLevelDesc"),
};
const ScreenAction ImprovementActions[] = {
    {"CmdUpgradeBuildingDesc", OpenShipwright<ShipyardPanelState::Drakkar>, "upgrade/start yes"},
    {"CmdUpgradeBuildingDesc", OpenBuilding<VillageBuildingType::GreatHall>, "upgrade/start yes"},
    {"CmdUpgradeBuildingDesc", OpenBuilding<VillageBuildingType::Smithy>, "upgrade/start yes"},
    {"CmdUpgradeBuildingDesc", OpenBuilding<VillageBuildingType::Shrine>, "upgrade/start yes"},
    {"CmdUpgradeBuildingDesc", OpenBuilding<VillageBuildingType::Knorr>, "upgrade/start yes"},
    {"CmdUpgradeBuildingDesc", OpenBuilding<VillageBuildingType::Videzevud>, "upgrade/start yes"},
    base::FindRow(ScreenActions, &ScreenAction::MessageName, "CmdStartSmithingProcessDesc"),
    base::FindRow(ScreenActions, &ScreenAction::MessageName, "CmdEquipItemDesc"),
};
const ScreenAction ExpensiveActions[] = {
    base::FindRow(ScreenActions, &ScreenAction::MessageName, "CmdBuyCharacterDesc"),
    base::FindRow(ScreenActions, &ScreenAction::MessageName, "CmdBuyEquipmentDesc"),
    base::FindRow(ScreenActions, &ScreenAction::MessageName, "CmdBuyDrakkarHeadDesc"),
};

/// Counts the messages that the host receives. A base class, so that the counts exist longer than the host.
struct HostMessageCounts {
    std::map<std::string, int> Counts;
};

/// A new player who plays for an hour a day: six battles, after which they claim everything they can and buy what they
/// can afford. Fortnight in test_village does the same without screens.
struct FortnightByHandTest : private HostMessageCounts, RandomUiTest {
    FortnightByHandTest() : RandomUiTest(14) { // the hour at which the player begins
        BX::Core::RandomUtils::Seed(uint32_t(EnvironmentNumber("SEED", 1)));
        AvoidsExchanges = true; // never exchanges gold for missing resources
        Servers->Village->Connection->UseMiddleware(
            [messageCounts = static_cast<HostMessageCounts*>(this)](const auto& message, const auto& next) {
                ++messageCounts->Counts[std::string(message->TypeInfo().Name())];
                return next(message);
            });
    }

    void PlayDay(int day) {
        ActionCounts.clear();
        EarnedSilver = SpentSilver = 0;
        Subscriptions purse;
        purse.Add(Village().EventSilverChanged, [this](int32_t, int32_t change, const auto&) {
            (change > 0 ? EarnedSilver : SpentSilver) += std::abs(change);
        });
        AnswerAllBoards();
        for (int battle = 0; battle < 6; ++battle) {
            Servers->Realm->Villages->ApplyAction({PlayerSession().AccountID, MakeRandomBattle(PlayerSession()).End});
            AnswerAllBoards();
        }
        ClaimRewards();
        for (const ScreenAction& action : ImprovementActions)
            for (int tries = 0; tries < 4 && !TryAction(action); ++tries) { // not every item fits every hero
            }
        if (day % 3 == 0) // the player saves money on the other days
            for (const ScreenAction& action : ExpensiveActions) TryAction(action);
        ClaimRewards();
    }

    int32_t EarnedSilver = 0, SpentSilver = 0;   ///< on the current day
    std::map<std::string, int32_t> ActionCounts; ///< successful actions on the current day, by message

private:
    void ClaimRewards() {
        for (const ScreenAction& action : RewardActions)
            for (int i = 0; i < 10 && TryAction(action); ++i) {
            }
    }
    /// Returns false if the host received no message, because the action isn't possible.
    bool TryAction(const ScreenAction& action) {
        const std::string message(action.MessageName);
        const int previousCount = Counts[message];
        DoAction(action);
        if (ShownScreen().starts_with("NotEnough")) PressEscape();
        AnswerAllBoards();
        ReturnToMainScreen();
        if (Counts[message] == previousCount) return false;
        ++ActionCounts[message];
        return true;
    }
};

/// Environment: DAYS=14 plays the full two weeks, which takes minutes; SEED=2 plays as another player.
TEST_F(FortnightByHandTest, EachDayBringsARewardAndAnImprovement) {
    std::cout << "day | level | silver earned | spent | left | gold | actions\n";
    for (int day = 1; day <= EnvironmentNumber("DAYS", 1); ++day) {
        SCOPED_TRACE(day);
        PlayDay(day);
        const auto& owner = Village();
        std::cout << day << " | " << owner.Level() << " | " << EarnedSilver << " | " << SpentSilver << " | "
                  << owner.Silver() << " | " << owner.Gold() << " |";
        for (const auto& [action, count] : ActionCounts) std::cout << " " << action << " " << count << ",";
        std::cout << std::endl;
        const auto hasDone = [&](const ScreenAction& screenAction) {
            return ActionCounts.contains(std::string(screenAction.MessageName));
        };
        EXPECT_TRUE(hasDone(RewardActions[0])) << "no task's reward was claimed";
        EXPECT_TRUE(std::ranges::any_of(ImprovementActions, hasDone) || std::ranges::any_of(ExpensiveActions, hasDone));
        ExpectEqualVillages();
        SkipOfflineTime(std::chrono::hours(23));
    }
}

}
