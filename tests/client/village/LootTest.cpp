#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/VillageUiTest.h"
#include "client/village/actions/CraftActions.h"
#include "client/village/actions/HeroActions.h"
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/TaskCommands.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/prices/StoreCharacterInfoUtils.h"
#include "screens/tasks/BattlePassPanel.h"
#include "screens/tasks/TaskScrollItem.h"
#include "servers/village/HostVillage.h"
#include "ui/panels/PanelExtentions.h"
#include "village/TestBattle.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/session/TutorialController.h"
#include "village/tasks/TaskController.h"

namespace {

using GameServers::HostVillage;

/// A player who claims rewards. Tests can kill the game at any message to the host.
struct LootTest : VillageUiTest {
    /// Thrown when the game is killed in the middle of something.
    struct GameKilled {};

    explicit LootTest(int hour = 14) : VillageUiTest(hour) {
        using Result = BX::Network::NetMessageHandleResult;
        Servers->Village->Connection->UseMiddleware([this](const auto& message, const auto& next) {
            const std::string_view name = message->TypeInfo().Name();
            const auto connection = message->ReceiveInfo().Connection;
            const bool isCounted = name != "PingRequest" && name != "CmdLogEventDesc";
            if (isCounted && connection != m_killedConnection) HostMessages.emplace_back(name);
            if (MessagesUntilKill && int(HostMessages.size()) > *MessagesUntilKill) {
                m_killedConnection = connection;
                MessagesUntilKill = {};
                m_isBeingKilled = true;
                if (IsLastMessageHandled) return next(message);
            }
            return connection == m_killedConnection ? Duskel::Async::Task<Result>(Result::Handled) : next(message);
        });
    }
    static AuthenticationSettings& Account() { return Profile::Instance().AuthenticationSettings; }
    std::string DescribePossessions() const {
        return AccessHostVillage([](HostVillage& village) {
            const VillageController& owner = *village.VillageController;
            return base::Format("{0} silver, {1} gold, {2} fame, {3} trophies, {4} daily rewards", owner.Silver(),
                                owner.Gold(), owner.BattlePoints(), village.LeagueController().Trophies(),
                                village.PlayerDesc.DailyRewardsDesc.RewardsTaken);
        });
    }
    static int32_t Count(const auto& things) {
        int32_t count = 0;
        for (const auto& thing : things) count += thing->Count();
        return count;
    }
    void Step(double seconds) override {
        if (std::exchange(m_isBeingKilled, false)) throw GameKilled();
        VillageUiTest::Step(seconds);
    }
    using VillageUiTest::Step;

    void StartNewAccount() {
        Account().ResetAccountData();
        Account().IsAutoRegistrationSkipped = false;
        Profile::Instance().SaveAuthenticationSettings();
        Restart();
    }
    /// Adds a victory, and removes the daily tasks first, since these differ between players.
    void WinBattle() {
        AccessHostVillage([](HostVillage& village) {
            const BXList<int32_t> taskIds = village.TaskController->DailyTasks().Keys();
            village.Send<ZR_MultiplayerCore::CmdUpdateDailyTasksDesc>(
                [&](auto& message) { message.TasksForDelete = taskIds; });
            village.TaskController->UpdateAllDailyTasks(taskIds, {}, /*updateChangeCounter*/ false);
        });
        TestBattle battle(/*isWon*/ true);
        battle.Reward().BattleReward = {.Silver = 1000, .Gold = 5, .Trophies = 20, .BattlePoints = 250};
        battle.Reward().BattleReward.Medals = 30;
        battle.Reward().LeagueReward = {.LeagueNumber = 10, .Silver = 70};
        Servers->Realm->Villages->ApplyAction({Account().PlayerID, battle.End});
    }

    void OpenScreen(const std::string& path) {
        AnswerAllBoards();
        PressAndWaitForScreen([&] { Press(path); });
    }
    /// Claims a completed task, which is at the top of the list. Returns false if there is none.
    bool ClaimTaskReward() {
        OpenScreen("things/corner/tasks");
        const auto rows = GetFrontPanel()->GetObject().GetAllInChildren<TaskScrollItem>();
        const auto* const row = rows.Find([](const auto& item) { return item->GetObject().Find("take")->IsActive(); });
        if (row) Press(*(*row)->GetObject().Find("take"));
        AnswerAllBoards();
        LeaveScreen();
        return row;
    }
    /// Claims everything, by pressing the buttons.
    void ClaimAllRewards() {
        while (ClaimTaskReward()) {
        }
        OpenScreen("things/corner/season");
        for (const auto& row : dynamic_cast<BattlePassPanel&>(*GetFrontPanel()).Rewards())
            if (row->HasUntakenRewards()) {
                Press(*row->GetObject().Find("free"));
                AnswerAllBoards();
            }
        PressAndWaitForScreen([this] { Press(*GetFrontPanel()->GetObject().FindInChildren("close")); });
    }

    std::vector<std::string> HostMessages; ///< messages that the host has received
    std::optional<int> MessagesUntilKill;
    bool IsLastMessageHandled = false; ///< if false, the game is killed before the host handles the message

private:
    base::Weak<BX::Network::NetworkConnection> m_killedConnection; // its further messages are ignored
    bool m_isBeingKilled = false;
};

/// Wherever the game is killed, the player must find everything that they haven't claimed yet, and nothing twice.
/// With KILLS=1000 in the environment, the game is killed once at every message to the host. This takes minutes.
TEST_F(LootTest, EverythingArrivesOnceEvenIfTheGameIsKilled) {
    WinBattle();
    HostMessages.clear();
    ClaimAllRewards();
    const std::string possessions = DescribePossessions();
    const int count = int(HostMessages.size()), kills = std::min(EnvironmentNumber("KILLS", 1), count);
    for (int i = 0; i < kills; ++i) {
        StartNewAccount();
        WinBattle();
        HostMessages.clear();
        MessagesUntilKill = (2 * i + 1) * count / (2 * kills); // evenly distributed
        try {
            ClaimAllRewards();
        } catch (const GameKilled&) {
        }
        const std::string lastMessage = HostMessages.back();
        Restart();
        ClaimAllRewards();
        EXPECT_EQ(DescribePossessions(), possessions) << "killed before " << lastMessage;
    }
}

TEST_F(LootTest, AVictoryOpensAChest) {
    WinBattle();
    AnswerAllBoards();
    PressAndWaitForScreen(
        [] { CallIfRegistered(&IVillageHeader::ShowBuilding, VillageBuildingType::Videzevud, nullptr); });
    const std::string possessions = DescribePossessions();
    Press("ways/open");
    EXPECT_THAT(AnswerAllBoards(), testing::Contains("ChestReward"));
    EXPECT_NE(DescribePossessions(), possessions);
    ExpectEqualVillages();
}

/// Until the player has the smithy and the shrine, the host removes materials and runes from rewards.
TEST_F(LootTest, MaterialsAndRunesComeWithTheirBuildings) {
    AccessHostVillage([](HostVillage& village) {
        using Packages = BXDictionary<int32_t, ZR_Core::TutorialDataDesc>;
        auto& packages = const_cast<Packages&>(village.TutorialController->TutorialData());
        for (const int32_t package : {5, 27}) packages[package].CurrentScreenID = 1; // locks the shrine and the smithy
    });
    Restart();
    AnswerAllBoards();
    ASSERT_FALSE(PlayerTutorial().IsBuildingAvailable(VillageBuildingType::Smithy));
    const auto countGoods = [this] {
        return AccessHostVillage([](HostVillage& village) {
            const InventoryJunk& goods = *village.VillageController->InventoryJunk;
            return std::pair(Count(goods.Materials()), Count(goods.Runes()));
        });
    };
    const auto initialGoods = countGoods();
    TestBattle battle(/*isWon*/ true);
    battle.Reward().BattleReward.Materials.Add({.Quality = MaterialQuality::Ordinary, .Count = 9});
    battle.Reward().BattleReward.Runes.Add({.Type = RuneType::Special, .Count = 2});
    Servers->Realm->Villages->ApplyAction({Account().PlayerID, battle.End});
    EXPECT_THAT(AnswerAllBoards(), testing::Contains("BattleResultsPanel"));
    EXPECT_EQ(countGoods(), initialGoods);
    ExpectEqualVillages();
}

/// A player who pays for everything that the smithy and the shrine offer, and for another hero.
struct PaymentsTest : LootTest {
    static constexpr int32_t Axe = 900'001, OldAxe = 900'002;

    static void GiveGoodsTo(VillageController& owner) {
        for (const auto quality : {MaterialQuality::Trash, MaterialQuality::Ordinary})
            for (const auto type : base::EnumValues<MaterialType>())
                owner.InventoryJunk->AddMaterials(type, quality, 50);
        for (const auto type : base::EnumValues<RuneType>()) owner.InventoryJunk->AddRunes(type, 50);
        owner.ChangeResourceCount(ResourceType::Premium, 1000, ResourceChangeReason::Tutorial, "", "");
        owner.ChangeResourceCount(ResourceType::Silver, 10'000, ResourceChangeReason::Tutorial, "", "");
        for (const int32_t id : {Axe, OldAxe}) {
            ZR_Core::EquipmentItemDesc item;
            item.DBID = id;
            item.BalanceID = Balance().CraftingRecipes.begin()->Key;
            item.GlyphSlots.Add(base::Make<ZR_Core::GlyphSlot>());
            owner.InventoryEquip->AddUnequippedItemToInventory(item, /*usesReservedSlot*/ false);
        }
    }
    void GiveGoods() {
        GiveGoodsTo(Village());
        AccessHostVillage([](HostVillage& village) { GiveGoodsTo(*village.VillageController); });
    }
    std::string DescribeHostState() const {
        return AccessHostVillage([](HostVillage& village) {
            const VillageController& owner = *village.VillageController;
            const InventoryJunk& goods = *owner.InventoryJunk;
            return base::Format("{0} silver, {1} gold, {2} smiths, {3} orders, {4} items, {5} materials, {6} runes, ",
                                owner.Silver(), owner.Gold(), owner.Smithy().MaxProcessesCount,
                                owner.Smithy().Processes().Count(), owner.InventoryEquip->Inventory().Count(),
                                Count(goods.Materials()), Count(goods.Runes())) +
                   base::Format("{0} glyphs, {1} heroes in {2} places", Count(goods.GetGlyphsList()),
                                owner.Arsenal().TotalCharactersCount(), owner.Arsenal().DrakkarCharacterSlotsCount());
        });
    }
    /// Drops the result of the action.
    template <class F> static Duskel::Async::Task<> RunAsync(F action) { co_await action(); }
    /// Runs an action that costs something, in the same way as the screens do.
    template <class F> void Pay(F action) {
        PanelExtentions::DoOnceAsync(*GetFrontPanel(), [action] { return RunAsync(action); });
        RecordState();
    }
    void RecordState() {
        AnswerAllBoards();
        PossibleStates.insert(DescribeHostState());
    }
    void PayForAll() {
        RecipeDesc recipe = *Village().Smithy().Recipes()[0];
        recipe.Materials[0].Quality = MaterialQuality::Trash;
        RecordState();
        Pay([=] { return PlayerActions::SmithyStartProductionProcess(recipe, nullptr); });
        PlayerActions::FinishProductionProcessInstantly(0);
        RecordState();
        Pay([=] { return PlayerActions::SmithyStartProductionProcess(recipe, nullptr); });
        PlayerActions::CancelProductionProcess(0);
        RecordState();
        PlayerActions::SmithyBuySmith();
        RecordState();
        PlayerActions::DestroyItem(OldAxe);
        RecordState();
        const CharacterEffectType glyph = Balance().GlyphTypes[GlyphActivity::Passive][0];
        Pay([=] { return PlayerActions::StartRunespellProcess(glyph, 1); });
        Pay([=] { return PlayerActions::StartEnchantment(Axe, glyph, 0); });
        Pay([=] { return PlayerActions::ApplyEnchantment(Axe, 0); });
        PlayerActions::BuyCharacterSlot(/*isDrakkarSlot*/ true);
        RecordState();
        PlayerActions::BuyCharacter(StoreCharacterInfoUtils::CreateDefault(CharacterType::Berserk));
        RecordState();
    }

    std::set<std::string> PossibleStates; ///< what the host may have stored: either the goods or the money
};

/// The game is killed before the host handles a message, or right after that. With KILLS=1000 in the environment, both
/// happen at every message.
TEST_F(PaymentsTest, ThePlayerHasTheGoodsOrTheMoneyAfterTheGameIsKilled) {
    GiveGoods();
    HostMessages.clear();
    PayForAll();
    const std::set<std::string> possibleStates = PossibleStates;
    EXPECT_GT(possibleStates.size(), 7u) << "several payments have changed nothing";
    const int count = int(HostMessages.size()), kills = std::min(EnvironmentNumber("KILLS", 1), count);
    for (int i = 0; i < 2 * kills; ++i) {
        StartNewAccount();
        GiveGoods();
        HostMessages.clear();
        IsLastMessageHandled = i % 2 == 0;
        MessagesUntilKill = (i / 2 * 2 + 1) * count / (2 * kills); // evenly distributed, each twice
        try {
            PayForAll();
        } catch (const GameKilled&) {
        }
        const std::string lastMessage = HostMessages.back();
        Restart();
        AnswerAllBoards();
        EXPECT_THAT(possibleStates, testing::Contains(DescribeHostState())) << "killed at " << lastMessage;
        ExpectEqualVillages();
    }
}

/// The player starts late in the evening.
struct MidnightTest : LootTest {
    MidnightTest() : LootTest(23) {}
};

/// The player is on a screen or in the village when the day ends. DAYS=30 in the environment plays a month, in which
/// weeks and a season end, too. This takes minutes.
TEST_F(MidnightTest, EachDayHasSomethingNew) {
    const std::string buttonPaths[] = {"things/corner/tasks", "things/corner/season", ""};
    for (int day = 0; day < EnvironmentNumber("DAYS", 1); ++day) {
        const base::DateTime midnight = Clock.UtcNow().Date().AddDays(1);
        if (day > 0) SkipOfflineTime(midnight - Clock.UtcNow() - std::chrono::minutes(10));
        AnswerAllBoards();
        if (const std::string& path = buttonPaths[day % std::size(buttonPaths)]; !path.empty()) OpenScreen(path);
        AdvanceTime(midnight - Clock.UtcNow() - std::chrono::seconds(3));
        HostMessages.clear();
        for (int second = 0; second < 85; ++second) Step(1); // long enough to notice messages that are repeated
        std::map<std::string, int> count;
        for (const std::string& message : HostMessages) {
            const int maximum =
                message == "CmdRefreshAdsDesc" ? 2 : 1; // at the end of the day, and of the advert streak
            EXPECT_LE(++count[message], maximum) << message << " on day " << day;
        }

        const auto describe = [](VillageSessionBase& village) {
            return testing::PrintToString(village.TaskController->DailyTasks().Keys()) + " " +
                   base::ToText(village.SeasonController->LeagueController->Trophies());
        };
        EXPECT_EQ(describe(*VillageSessionClient::Current()), AccessHostVillage(describe));

        Restart(); // on the new day
        EXPECT_THAT(AnswerAllBoards(), testing::Contains("DailyRewards")) << "day " << day;
    }
}

}
