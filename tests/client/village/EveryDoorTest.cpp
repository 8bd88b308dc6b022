/*
 * Plays through a village by pressing its buttons and checks that the client and the host agree on
 * what the player owns. In the first test, Step keeps a short history of the host's possessions
 * and saves the database whenever a message has come in. The servers are then restarted from some
 * of these copies, and what they load must match an entry of the history saved with that copy. The
 * methods for the buildings share the last known possessions, so each continues from where the
 * previous one left off. The second test lets time run on while a question is open, answers late,
 * and expects the player to remain in the village.
 */
#include "TempFolder.h"
#include "client/village/AtHome.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "game/data/kinds/PlayerLooks.h"
#include "screens/contests/ChallengeScrollItem.h"
#include "screens/trader/KnorrExchange.h"
#include "screens/trader/KnorrStores.h"
#include "ui/context/ContextMenuOpener.h"
#include "village/TestBattle.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/SmallBuildings.h"
#include "village/cards/VillageStoreCard.h"
#include "village/contests/ChallengeController.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"

namespace {

using StandIn::HostVillage;

// This is a base class rather than a member so that the folder exists before AtHome is
// constructed: Options() needs its path in the constructor's initializer list. Being the first
// base, it is also destroyed last, after AtHome.
struct OwnFolder {
    TempFolder Folder;
};

/// A new player who uses every building and spends some money there. The servers store everything in a file, which is
/// copied after each message that they receive: the copy is what a kill would leave behind.
struct EveryDoorTest : OwnFolder, AtHome {
    EveryDoorTest() : AtHome(14, Options()) {
        Begin();
        Come();
        // Possessions() looks the village up by this ID, so SetOut() may only be called once the
        // player has come in.
        m_player = PlayersSession().AccountID;
    }
    /// Starts copying the servers' file after each message.
    void SetOut() {
        // The name is noted before the message is handled, and Step() picks it up afterwards. If
        // several messages arrive within one step, only the last name is kept, and they share one
        // copy.
        Servers->Village->Connection->UseMiddleware([this](const auto& message, const auto& next) {
            const std::string_view name = message->TypeInfo().Name();
            if (name != "PingRequest" && name != "CmdLogEventDesc") m_lastWord = name;
            return next(message);
        });
        m_isOnTheRoad = true;
    }
    StandIn::Servers::Options Options() const { return {.Content = "content", .File = Folder / "servers.db"}; }

    using AtHome::Step;
    // Records the possessions first and copies the database second, so the newest entry of the
    // history describes the moment of the copy. Until SetOut() is called, this only forwards to
    // the base.
    void Step(double seconds) override {
        AtHome::Step(seconds);
        if (!m_isOnTheRoad) return;
        // Memory can be ahead of the disk, so a copy may hold a slightly older state than the host
        // has. The history covers that delay: with the 31st entry, the oldest one is dropped.
        constexpr size_t SaveSteps = 30; // for more than a second, after which everything is on the disk
        m_last.push_back(Possessions());
        if (m_last.size() > SaveSteps) m_last.pop_front();
        if (m_lastWord.empty()) return;
        // The size before the insertion is the index that the new entry gets, so "after 7" belongs
        // to Words[7].
        CopyDatabase(Folder / "servers.db", Left(int(Words.size())));
        // The exchange empties the name, so that the next step makes no copy unless another
        // message has arrived.
        Words.push_back({std::exchange(m_lastWord, {}), m_last});
    }

    // ---- The player's possessions, as the host knows them

    std::string Possessions() const {
        // The result is a text so that two states can be compared at once and a failure shows both
        // in readable form. Materials and runes are summed over their kinds, so swapping kinds
        // without changing the total would look like no change.
        return Servers->Realm->Villages->In(m_player, [](HostVillage& village) {
            const VillageController& owner = *village.VillageController;
            const InventoryJunk& goods = *owner.InventoryJunk;
            const Knorr& trader = owner.Knorr();
            int32_t materials = 0, runes = 0, contests = 0;
            for (const auto& one : goods.Materials()) materials += one->Count();
            for (const auto& one : goods.Runes()) runes += one->Count();
            for (const auto& [id, result] : village.ChallengeController->ChallengesResults())
                contests += 1 + result.RewardTaken();
            // A contest counts 1 once joined and 2 once its reward is taken, so both steps alter
            // the text.
            return base::Format("{0} silver, {1} gold, {2} materials in {3} sacks, {4} runes in {5}, {6} cards, ",
                                owner.Silver(), owner.Gold(), materials, trader.MaterialsSackCount(), runes,
                                trader.RunesSackCount(), village.CardsController().PlayerCards().Count()) +
                   base::Format("{0} items, {1} rings, {2} heads, ship {3}, contests {4}",
                                owner.InventoryEquip->Inventory().Count(), trader.OwnedRings().Count(),
                                trader.OwnedHeads().Count(), owner.Drakkar().Level(), contests);
        });
    }
    /// Checks that something has been added or removed, and that both sides know it.
    void ExpectChange() {
        // The text before the first call is empty, so that call only sets the starting point. The
        // new state is stored even if the expectation fails, which keeps one failure from
        // spreading to the next check.
        const std::string now = Possessions();
        EXPECT_NE(now, m_before);
        m_before = now;
        ExpectEqualVillages();
    }

    // ---- Navigation

    /// Buttons only appear on the selected row.
    void PressOnRow(PanelSide side, const engine::SceneObject& row, const char* button) {
        Press(row, Half(side));
        Press(*row.Find(button), Half(side));
        Settle();
    }
    void PressOnBoard(const char* button) {
        Press("window/buttons/" + std::string(button));
        Settle();
    }
    // The menu must already be open. Its first button is clicked directly, without going through
    // Press().
    void ChooseFirst(const ContextMenuOpener& opener) {
        opener.CurrentContextMenu()->GetObject().GetBelow<ZR_Client::UI::ContextMenu::ContextButton>()->OnClick();
        Settle();
    }
    // No battle is fought: a finished result is booked for the player at the host, and PressAll()
    // deals with what the client then shows. WinContest() also relies on this result to earn its
    // reward.
    void WinBattle() {
        TestBattle battle(true);
        auto& reward = battle.Reward();
        reward.BattleReward = {.Silver = 90'000, .Gold = 3'000, .Trophies = 20, .BattlePoints = 9'000};
        reward.BattleReward.Valor = 90'000;
        reward.BattleStatistics.Kills = reward.BattleStatistics.BuildingsByOneCharacters = 1'000;
        Servers->Realm->Villages->Book({m_player, battle.End});
        PressAll();
    }

    // ---- Buildings

    void OpenChestAndSacks() {
        // A chest may not be ready or may bring no materials, so battles and visits are repeated
        // until a sack is there to open.
        while (Village().Knorr().MaterialsSackCount() == 0) { // the first sack has none
            GoHome();
            WinBattle();
            Visit("Videzevud");
            Press("ways/open"); // if one is ready
            PressAll();
        }
        ExpectChange();
        const auto header = UIManager::VillageHeader.Instance()->CurrentPanel();
        Switch([&] { Press(*header->GetObject().Find("canvas/header/money/materials"), *header); });
        Press("window/opening/open");
        // The sack is opened over several frames, so the possessions are compared only when the
        // window reports the end.
        RunUntil([] { return Front()->GetObject().Find("window/finished")->IsActiveInHierarchy(); });
        ExpectChange();
    }
    void ExchangeGoods() {
        Visit("Knorr", "exchange");
        const auto choose = [this](const char* list, int32_t row) {
            const auto rows = Front()->GetObject().Find(std::string("window/content/ready/") + list);
            Press(rows->GetAllBelow<KnorrExchangeScrollItem>()[row]->GetObject());
        };
        choose("sources", 0); // exchanges common runes for better ones
        choose("targets", 1);
        Press("window/content/ready/exchange");
        SayYes();
        ExpectChange();
    }
    /// Buys a card that can be used at the trader's, and waits for new ones until there is one.
    void BuyAndUseCard() {
        Visit("Knorr", "cards");
        const auto isUseful = [](const auto& card) { return card->Type() == CardType::Material; };
        // Reads the store anew on each call, because pressing "others" replaces the offers.
        const auto offers = [] { return PlayersCards().StoreCards().Values(); };
        while (!offers().Exists(isUseful)) PressOn(PanelSide::Right, "content/ready/others");
        // The position among the store's cards also selects the row on the screen, so both must
        // have the same order.
        const int32_t place = offers().IndexOf(*offers().Find(isUseful));
        Press(Half(PanelSide::Right).GetObject().GetAllBelow<KnorrCardOffer>()[place]->GetObject(),
              Half(PanelSide::Right));
        Settle();
        ASSERT_EQ(Seen(), "ShowCards");
        // Some cards have a plain buy button, while others first open a menu, of which the first
        // entry is taken.
        if (Front()->GetObject().Find("window/buttons/buy")->IsActive())
            PressOnBoard("buy");
        else {
            PressOnBoard("choose");
            ChooseFirst(*Front()->GetObject().GetBelow<ContextMenuOpener>());
        }
        ExpectChange();
        // The card may still be shown after the purchase, and would then cover the list that is
        // pressed next.
        if (Seen() == "ShowCards") PressOnBoard("close");
        PressRow(PanelSide::Left, "card(Clone)");
        PressOnBoard("use");
        PressOnBoard("take");
        PressOnBoard("close");
        ExpectChange();
    }
    void BuyWeapon() {
        Visit("Knorr", "ammunition");
        Press(*Half(PanelSide::Right).GetObject().FindBelow("equipment_offer(Clone)")->Find("buy"),
              Half(PanelSide::Right));
        SayYes();
        ExpectChange();
    }
    void PutOnRing() {
        const auto rise = [](VillageController& owner) { owner.AddVIPPoints(5'000); };
        rise(Village());
        // The points are added on both sides by hand, as no message carries them. With only one
        // side raised, ExpectEqualVillages() would find a difference.
        AtHost([&](HostVillage& village) { rise(*village.VillageController); });
        PressAll();
        Visit("Knorr", "rings");
        ExpectChange(); // the first one is free
        PressOnRow(PanelSide::Left, *Half(PanelSide::Left).GetObject().FindBelow("wearable(Clone)"), "put_on");
        // Possessions() counts rings but doesn't tell which one is worn, so this is checked
        // separately.
        EXPECT_NE(Village().Knorr().CurrentRingType(), VIPRingType::Default);
        ExpectEqualVillages();
    }
    void RaiseShipAndChangeHead() {
        Visit("Shipyard", "ship");
        PressOn(PanelSide::Right, "content/ready/upgrade/start");
        SayYes();
        // The upgrade would take time, so the player pays to finish it at once. Only then does the
        // ship's level rise.
        PressOn(PanelSide::Right, "content/ready/running/sooner");
        ChooseFirst(*Half(PanelSide::Right).GetObject().GetBelow<ContextMenuOpener>());
        SayYes();
        PressAll();
        ExpectChange();
        PressOn(PanelSide::Left, "content/ready/tabs/heads");
        PressOnRow(PanelSide::Right, Half(PanelSide::Right).GetObject().GetAllBelow<WearableItem>()[1]->GetObject(),
                   "buy");
        SayYes();
        ExpectChange();
        // The head just bought is expected at the end of the owned ones.
        PressOnRow(PanelSide::Left, Half(PanelSide::Left).GetObject().GetAllBelow<WearableItem>().Last()->GetObject(),
                   "put_on");
        EXPECT_NE(Village().Drakkar().CurrentHead()->Type, DrakkarHeadType::Default);
        ExpectEqualVillages();
    }
    void WinContest() {
        Visit("Ting", "challenges");
        Press("window/personal/info/join");
        Settle();
        ExpectChange();
        const auto& contests = *PlayersSession().ChallengeController;
        const int32_t joined = contests.ChallengesResults().begin()->Key;
        GoHome();
        WinBattle();
        // Shifts the ends by the time that is left, as a negative duration: a contest that
        // finishes in three days is moved by minus three days and so ends now.
        Servers->Realm->Contests->MoveEnds(Clock.UtcNow() - contests.Challenges()[joined].FinishDate);
        Visit("Ting", "challenges");
        for (const auto& row : Front()->GetObject().GetAllBelow<ChallengeScrollItem>())
            if (row->ChallengeID() == joined) Press(row->GetObject());
        Settle();
        ExpectChange();
        Press("window/personal/info/take");
        PressAll();
        ExpectChange();
    }

    /// Returns the folder with the servers' files after the given message.
    std::string Left(int word) const { return Folder / ("after " + base::ToText(word)); }
    // Recent changes may still be in SQLite's write-ahead log, so the database is copied together
    // with it. The log can be absent, and is then skipped. The "-shm" file isn't needed, as SQLite
    // rebuilds it from the log.
    static void CopyDatabase(const std::string& from, const std::string& to) {
        for (const char* part : {"", "-wal"})
            if (std::filesystem::exists(from + part))
                std::filesystem::copy_file(from + part, to + part, std::filesystem::copy_options::overwrite_existing);
    }

    /// Restarts the servers with the files that the given message left behind.
    void KillServers(int word) {
        // The servers must have stopped before their files are replaced. The old log and "-shm"
        // file are removed too, because they belong to the newer database and the copy may have no
        // log to overwrite them.
        End();
        ZRApplication::SetTickingRunModeEnabled(false); // nobody misses its frames
        StopServers();
        for (const char* part : {"servers.db", "servers.db-wal", "servers.db-shm"})
            std::filesystem::remove(Folder / part);
        CopyDatabase(Left(word), Folder / "servers.db");
        StartServers(Options());
    }

    struct Word {
        std::string Name;
        std::deque<std::string> Known; ///< the possessions shortly before, and now
    };
    std::vector<Word> Words; ///< messages that the host has received
    bool m_isOnTheRoad = false;

private:
    int32_t m_player = 0;
    std::string m_lastWord;
    std::deque<std::string> m_last;
    std::string m_before;
};

/// KILLS=1000 in the environment tests every message, which takes minutes.
TEST_F(EveryDoorTest, LeadsToGoodsAndNothingIsLostOrDoubled) {
    PressAll();
    SetOut();
    OpenChestAndSacks();
    ExchangeGoods();
    BuyAndUseCard();
    BuyWeapon();
    PutOnRing();
    RaiseShipAndChangeHead();
    WinContest();
    // Ends the recording, so that the restarts below add no entries to Words and overwrite no
    // copies.
    m_isOnTheRoad = false;

    // The cap keeps a message from being tested twice, and leaves nothing to do if none was
    // recorded.
    const int count = int(Words.size()), kills = std::min(Wish("KILLS", 2), count);
    for (int i = 0; i < kills; ++i) {
        // Takes the middle of equally long sections: with 100 messages and 2 kills, these are 25
        // and 75. If both numbers are equal, the result is i itself, so each message is tested
        // once.
        const int word = (2 * i + 1) * count / (2 * kills);
        SCOPED_TRACE("killed after " + Words[word].Name);
        KillServers(word);
        LetHimIn();
        Come();
        // A half-saved purchase, with the silver gone but the goods missing, would match no entry.
        // This comes before PressAll(), whose presses could change the possessions.
        EXPECT_THAT(Words[word].Known, testing::Contains(Possessions()));
        PressAll();
        ExpectEqualVillages();
    }
}

/// A player who thinks about a question for longer than its answer is valid.
struct LongThoughtsTest : EveryDoorTest {
    /// Afterwards, the player must still be in the village, with the same data as the host.
    template <class F, class Think> void SayYesLate(const char* to, F ask, Think think) {
        SCOPED_TRACE(to);
        PressAll();
        ask();
        Settle();
        // Kept for the failure messages, since the screen may show something else after the wait.
        const std::string question = Seen();
        ASSERT_TRUE(dynamic_cast<const ZRMessageBoardPanel*>(Front())) << question;
        think();
        // A card is bought with a button on its own board, so the late answer is given here.
        // PressAll() answers the other questions.
        if (Seen() == "ShowCards") PressOnBoard("buy");
        PressAll();
        ASSERT_TRUE(PlayedProgram::IsHome()) << question << " has led to " << Seen();
        ExpectEqualVillages();
    }
};

/// DAYS=1 in the environment also lets the player think about the trader's goods, the ship and a chest, which takes
/// minutes.
TEST_F(LongThoughtsTest, EndAtNoLogin) {
    PressAll();
    WinBattle();
    Visit("Ting", "challenges");
    // Moves the ends back by 60 days while the contests are already on the screen, so the client
    // still offers to join.
    Servers->Realm->Contests->MoveEnds(-std::chrono::hours(24 * 60));
    Press("window/personal/info/join"); // it asks nothing, but has ended
    PressAll();
    ASSERT_TRUE(PlayedProgram::IsHome());
    ExpectEqualVillages();
    if (Wish("DAYS", 0) == 0) return;

    const auto aDay = [this] { Pass(std::chrono::hours(25)); };
    // Like the other steps below, this stops with the question open, because SayYesLate() must let
    // the time pass before it answers.
    const auto chest = [this] {
        Visit("Videzevud");
        Press("ways/open");
    };
    const auto weapon = [this] {
        Visit("Knorr", "ammunition");
        Press(*Half(PanelSide::Right).GetObject().FindBelow("equipment_offer(Clone)")->Find("buy"),
              Half(PanelSide::Right));
    };
    const auto card = [this] {
        Visit("Knorr", "cards");
        Press(Half(PanelSide::Right).GetObject().GetAllBelow<KnorrCardOffer>()[0]->GetObject(), Half(PanelSide::Right));
    };
    const auto ship = [this] {
        Visit("Shipyard", "ship");
        PressOn(PanelSide::Right, "content/ready/upgrade/start");
        // The upgrade itself is confirmed in time. Only the question about finishing it sooner is
        // left open.
        SayYes();
        PressOn(PanelSide::Right, "content/ready/running/sooner");
        ChooseFirst(*Half(PanelSide::Right).GetObject().GetBelow<ContextMenuOpener>());
    };
    SayYesLate("a chest", chest, aDay);
    SayYesLate("a weapon", weapon, aDay);
    SayYesLate("a card", card, aDay);
    SayYesLate("a faster ship", ship, aDay);
}

}
