#include "TempFolder.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/VillageUiTest.h"
#include "game/data/kinds/PlayerLooks.h"
#include "screens/challenges/ChallengeScrollItem.h"
#include "screens/shared/rewards/UIRewardItem.h"
#include "screens/trader/KnorrExchange.h"
#include "screens/trader/KnorrStores.h"
#include "ui/context/ContextMenuOpener.h"
#include "village/TestBattle.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/SmallBuildings.h"
#include "village/cards/VillageStoreCard.h"
#include "village/challenges/ChallengeController.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"

namespace {

using GameServers::HostVillage;

struct TestFolder {
    TempFolder Folder; // created before the servers
};

/// A new player who opens the gods' chests, spends money at the trader's and in the shipyard, and wins a contest.
/// PaymentsTest covers the other buildings. The servers store everything in a file, which is copied after each message
/// that they receive: the copy is what a kill would leave behind.
struct EveryBuildingTest : TestFolder, VillageUiTest {
    EveryBuildingTest() : VillageUiTest(/*hour*/ 14, Options()) {
        StartGame();
        WaitForVillage();
        m_player = PlayerSession().AccountID;
    }
    /// Starts copying the servers' file after each message.
    void StartRecording() {
        Servers->Village->Connection->UseMiddleware([this](const auto& message, const auto& next) {
            const std::string_view name = message->TypeInfo().Name();
            if (name != "PingRequest" && name != "CmdLogEventDesc") m_lastMessage = name;
            return next(message);
        });
        m_isRecording = true;
    }
    GameServers::Servers::Options Options() const { return {.Content = "content", .File = Folder / "servers.db"}; }

    using VillageUiTest::Step;
    void Step(double seconds) override {
        VillageUiTest::Step(seconds);
        if (!m_isRecording) return;
        constexpr size_t SaveSteps = 30; // 1.5 seconds, after which everything is on the disk
        m_recentPossessions.push_back(DescribePossessions());
        if (m_recentPossessions.size() > SaveSteps) m_recentPossessions.pop_front();
        if (m_lastMessage.empty()) return;
        CopyDatabase(Folder / "servers.db", GetSnapshotPath(int(HostMessages.size())));
        HostMessages.push_back({std::exchange(m_lastMessage, {}), m_recentPossessions});
    }

    // ---- The player's possessions, as the host knows them

    std::string DescribePossessions() const {
        return Servers->Realm->Villages->Modify(m_player, [](HostVillage& village) {
            const VillageController& owner = *village.VillageController;
            const InventoryJunk& goods = *owner.InventoryJunk;
            const Knorr& trader = owner.Knorr();
            int32_t materials = 0, runes = 0, challenges = 0;
            for (const auto& material : goods.Materials()) materials += material->Count();
            for (const auto& rune : goods.Runes()) runes += rune->Count();
            for (const auto& [id, result] : village.ChallengeController->ChallengesResults())
                challenges += 1 + result.RewardTaken();
            return base::Format("{0} silver, {1} gold, {2} materials + {3} sacks, {4} runes + {5} sacks, {6} cards, ",
                                owner.Silver(), owner.Gold(), materials, trader.MaterialsSackCount(), runes,
                                trader.RunesSackCount(), village.CardsController().PlayerCards().Count()) +
                   base::Format("{0} items, {1} rings, {2} heads, ship {3}, contests {4}",
                                owner.InventoryEquip->Inventory().Count(), trader.OwnedRings().Count(),
                                trader.OwnedHeads().Count(), owner.Drakkar().Level(), challenges);
        });
    }
    /// Checks that the player's possessions have changed, and that client and host agree.
    void ExpectChange() {
        const std::string possessions = DescribePossessions();
        EXPECT_NE(possessions, m_previousPossessions);
        m_previousPossessions = possessions;
        ExpectEqualVillages();
    }

    // ---- Navigation

    /// Selects a row, because its buttons only appear then, and presses one of them.
    void PressOnRow(PanelSide side, const engine::SceneObject& row, const char* button) {
        Press(row, GetHalf(side));
        Press(*row.Find(button), GetHalf(side));
        WaitUntilStable();
    }
    void PressOnBoard(const char* button) {
        Press("window/buttons/" + std::string(button));
        WaitUntilStable();
    }
    void ChooseFirstOption(const ContextMenuOpener& opener) {
        opener.CurrentContextMenu()->GetObject().GetInChildren<ZR_Client::UI::ContextMenu::ContextButton>()->OnClick();
        WaitUntilStable();
    }
    void WinBattle() {
        TestBattle battle(/*isWon*/ true);
        auto& reward = battle.Reward();
        reward.BattleReward = {.Silver = 90'000, .Gold = 3'000, .Trophies = 20, .BattlePoints = 9'000};
        reward.BattleReward.Valor = 90'000;
        reward.BattleStatistics.Kills = reward.BattleStatistics.BuildingsByOneCharacters = 1'000;
        Servers->Realm->Villages->ApplyAction({m_player, battle.End});
        AnswerAllBoards();
    }

    // ---- Buildings

    void OpenChestAndSacks() {
        while (Village().Knorr().MaterialsSackCount() == 0) { // not every chest contains a sack
            ReturnToMainScreen();
            WinBattle();
            EnterBuilding("Videzevud");
            Press("ways/open"); // if a chest is ready
            AnswerAllBoards();
        }
        ExpectChange();
        const auto header = UIManager::VillageHeader.Instance()->CurrentPanel();
        PressAndWaitForScreen([&] { Press(*header->GetObject().Find("canvas/header/money/materials"), *header); });
        Press("window/opening/open");
        RunUntil([] { return GetFrontPanel()->GetObject().Find("window/finished")->IsActiveInHierarchy(); });
        ExpectChange();
    }
    void ExchangeGoods() {
        EnterBuilding("Knorr", "exchange");
        const auto choose = [this](const char* list, int32_t row) {
            const auto rows = GetFrontPanel()->GetObject().Find(std::string("window/content/ready/") + list);
            Press(rows->GetAllInChildren<KnorrExchangeScrollItem>()[row]->GetObject());
        };
        choose("sources", 0); // exchanges common runes for better ones
        choose("targets", 1);
        Press("window/content/ready/exchange");
        ConfirmBoard();
        ExpectChange();
    }
    /// Buys a card that can be used at the trader's. Until there is one, pays for new offers.
    void BuyAndUseCard() {
        EnterBuilding("Knorr", "cards");
        const auto isUseful = [](const auto& card) { return card->Type() == CardType::Material; };
        const auto offers = [] { return PlayerCardList().StoreCards().Values(); };
        while (!offers().Exists(isUseful)) PressInHalf(PanelSide::Right, "content/ready/others");
        const int32_t index = offers().IndexOf(*offers().Find(isUseful));
        Press(GetHalf(PanelSide::Right).GetObject().GetAllInChildren<KnorrCardOffer>()[index]->GetObject(),
              GetHalf(PanelSide::Right));
        WaitUntilStable();
        ASSERT_EQ(ShownScreen(), "ShowCards");
        if (GetFrontPanel()->GetObject().Find("window/buttons/buy")->IsActive())
            PressOnBoard("buy");
        else {
            PressOnBoard("choose");
            ChooseFirstOption(*GetFrontPanel()->GetObject().GetInChildren<ContextMenuOpener>());
        }
        ExpectChange();
        if (ShownScreen() == "ShowCards") PressOnBoard("close");
        PressFirstInHalf(PanelSide::Left, "card(Clone)");
        PressOnBoard("use");
        PressOnBoard("take");
        PressOnBoard("close");
        ExpectChange();
    }
    void BuyWeapon() {
        EnterBuilding("Knorr", "ammunition");
        Press(*GetHalf(PanelSide::Right).GetObject().FindInChildren("equipment_offer(Clone)")->Find("buy"),
              GetHalf(PanelSide::Right));
        ConfirmBoard();
        ExpectChange();
    }
    void EquipRing() {
        const auto addVIPPoints = [](VillageController& owner) { owner.AddVIPPoints(5'000); };
        addVIPPoints(Village());
        AccessHostVillage([&](HostVillage& village) { addVIPPoints(*village.VillageController); });
        AnswerAllBoards();
        EnterBuilding("Knorr", "rings");
        ExpectChange(); // the player gets the ring of their new title for free
        PressOnRow(PanelSide::Left, *GetHalf(PanelSide::Left).GetObject().FindInChildren("wearable(Clone)"), "put_on");
        EXPECT_NE(Village().Knorr().CurrentRingType(), VIPRingType::Default);
        ExpectEqualVillages();
    }
    void UpgradeShipAndChangeFigurehead() {
        EnterBuilding("Shipyard", "ship");
        PressInHalf(PanelSide::Right, "content/ready/upgrade/start");
        ConfirmBoard();
        PressInHalf(PanelSide::Right, "content/ready/running/sooner");
        ChooseFirstOption(*GetHalf(PanelSide::Right).GetObject().GetInChildren<ContextMenuOpener>());
        ConfirmBoard();
        AnswerAllBoards();
        ExpectChange();
        PressInHalf(PanelSide::Left, "content/ready/tabs/heads");
        PressOnRow(PanelSide::Right,
                   GetHalf(PanelSide::Right).GetObject().GetAllInChildren<WearableItem>()[1]->GetObject(), "buy");
        ConfirmBoard();
        ExpectChange();
        PressOnRow(PanelSide::Left,
                   GetHalf(PanelSide::Left).GetObject().GetAllInChildren<WearableItem>().Last()->GetObject(), "put_on");
        EXPECT_NE(Village().Drakkar().CurrentHead()->Type, DrakkarHeadType::Default);
        ExpectEqualVillages();
    }
    void WinChallenge() {
        EnterBuilding("Ting", "challenges");
        Press("window/personal/info/join");
        WaitUntilStable();
        ExpectChange();
        const auto& challenges = *PlayerSession().ChallengeController;
        const int32_t joined = challenges.ChallengesResults().begin()->Key;
        ReturnToMainScreen();
        WinBattle();
        constexpr int32_t OrdinaryCard = 13, LegendaryCard = 27; // IDs in the balance
        auto result = challenges.ChallengesResults()[joined];
        result.GuaranteedReward = {OrdinaryCard, LegendaryCard};
        Servers->Realm->Challenges->Put(result);
        Servers->Realm->Challenges->ShiftEndTimes(Clock.UtcNow() - challenges.Challenges()[joined].FinishDate);
        EnterBuilding("Ting", "challenges");
        for (const auto& row : GetFrontPanel()->GetObject().GetAllInChildren<ChallengeScrollItem>())
            if (row->ChallengeID() == joined) Press(row->GetObject());
        WaitUntilStable();
        ExpectChange();
        UIMessageBoard::Instance().UnloadInactivePanels(); // so the host answers before the board has loaded
        const int32_t rewardCount = challenges.ChallengesResults()[joined].GetReward().Count();
        Press("window/personal/info/take");
        WaitUntilStable();
        EXPECT_EQ(GetFrontPanel()->GetObject().GetAllInChildren<UIRewardItem>().Count(), rewardCount);
        AnswerAllBoards();
        ExpectChange();
    }

    /// Returns the path of the copy that was made after the given message.
    std::string GetSnapshotPath(int index) const { return Folder / ("after " + base::ToText(index)); }
    static void CopyDatabase(const std::string& from, const std::string& to) {
        for (const char* part : {"", "-wal"})
            if (std::filesystem::exists(from + part))
                std::filesystem::copy_file(from + part, to + part, std::filesystem::copy_options::overwrite_existing);
    }

    /// Restarts the servers with the copy that was made after the given message.
    void RestoreSnapshot(int index) {
        CloseGame();                                 // it starts again with the next frames
        ZRApplication::SetHangReportsEnabled(false); // otherwise, the pause would be reported as a hang
        StopServers();
        for (const char* part : {"servers.db", "servers.db-wal", "servers.db-shm"})
            std::filesystem::remove(Folder / part);
        CopyDatabase(GetSnapshotPath(index), Folder / "servers.db");
        StartServers(Options());
    }

    struct HostMessage {
        std::string Name;
        std::deque<std::string> RecentPossessions; ///< at the time of the copy, and shortly before
    };
    std::vector<HostMessage> HostMessages; ///< messages that the host has received
    bool m_isRecording = false;

private:
    int32_t m_player = 0;
    std::string m_lastMessage;
    std::deque<std::string> m_recentPossessions;
    std::string m_previousPossessions;
};

/// KILLS=1000 in the environment tests every message, which takes minutes.
TEST_F(EveryBuildingTest, NothingIsLostOrDuplicatedWhenTheServersAreKilled) {
    AnswerAllBoards();
    StartRecording();
    OpenChestAndSacks();
    ExchangeGoods();
    BuyAndUseCard();
    BuyWeapon();
    EquipRing();
    UpgradeShipAndChangeFigurehead();
    WinChallenge();
    m_isRecording = false;

    const int count = int(HostMessages.size()), kills = std::min(EnvironmentNumber("KILLS", 2), count);
    for (int i = 0; i < kills; ++i) {
        const int index = (2 * i + 1) * count / (2 * kills); // evenly distributed
        SCOPED_TRACE("killed after " + HostMessages[index].Name);
        RestoreSnapshot(index);
        RestoreServerKey(); // waits until the game has restarted, which replaces the servers' key
        WaitForVillage();
        EXPECT_THAT(HostMessages[index].RecentPossessions, testing::Contains(DescribePossessions()));
        AnswerAllBoards();
        ExpectEqualVillages();
    }
}

/// A player who thinks about a question for longer than its answer is valid.
struct LateAnswersTest : EveryBuildingTest {
    /// Opens a question with `ask`, and confirms it after `wait`. The player must stay in the village, with the same
    /// data as the host.
    template <class F, class G> void ConfirmLate(const char* purchase, F ask, G wait) {
        SCOPED_TRACE(purchase);
        AnswerAllBoards();
        ask();
        WaitUntilStable();
        const std::string question = ShownScreen();
        ASSERT_TRUE(dynamic_cast<const ZRMessageBoardPanel*>(GetFrontPanel())) << question;
        wait();
        if (ShownScreen() == "ShowCards") PressOnBoard("buy");
        AnswerAllBoards();
        ASSERT_TRUE(ClientProgram::IsVillageShown()) << question << " opened " << ShownScreen();
        ExpectEqualVillages();
    }
};

/// DAYS=1 in the environment also lets the player think about the trader's goods, the ship and a chest, which takes
/// minutes.
TEST_F(LateAnswersTest, DoNotDisconnectThePlayer) {
    AnswerAllBoards();
    WinBattle(); // raises the player's level, because beginners can't join contests
    EnterBuilding("Ting", "challenges");
    Servers->Realm->Challenges->ShiftEndTimes(-std::chrono::hours(24 * 60));
    Press("window/personal/info/join"); // joining needs no confirmation, but the challenge has ended
    AnswerAllBoards();
    ASSERT_TRUE(ClientProgram::IsVillageShown());
    ExpectEqualVillages();
    if (EnvironmentNumber("DAYS", 0) == 0) return;

    const auto waitForADay = [this] { AdvanceTime(std::chrono::hours(25)); };
    const auto openChest = [this] {
        EnterBuilding("Videzevud");
        Press("ways/open");
    };
    const auto buyWeapon = [this] {
        EnterBuilding("Knorr", "ammunition");
        Press(*GetHalf(PanelSide::Right).GetObject().FindInChildren("equipment_offer(Clone)")->Find("buy"),
              GetHalf(PanelSide::Right));
    };
    const auto buyCard = [this] {
        EnterBuilding("Knorr", "cards");
        Press(GetHalf(PanelSide::Right).GetObject().GetAllInChildren<KnorrCardOffer>()[0]->GetObject(),
              GetHalf(PanelSide::Right));
    };
    const auto finishShip = [this] {
        EnterBuilding("Shipyard", "ship");
        PressInHalf(PanelSide::Right, "content/ready/upgrade/start");
        ConfirmBoard();
        PressInHalf(PanelSide::Right, "content/ready/running/sooner");
        ChooseFirstOption(*GetHalf(PanelSide::Right).GetObject().GetInChildren<ContextMenuOpener>());
    };
    ConfirmLate("a chest", openChest, waitForADay);
    ConfirmLate("a weapon", buyWeapon, waitForADay);
    ConfirmLate("a card", buyCard, waitForADay);
    ConfirmLate("a faster upgrade of the ship", finishShip, waitForADay);
}

}
