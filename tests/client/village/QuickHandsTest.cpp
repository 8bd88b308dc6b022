/*
 * Plays the village client with random presses while the host answers late and web requests are
 * refused now and then, and compares the villages of client and host from time to time. The base
 * fixture starts the game, makes the player rich and only then slows the connection down. From
 * there on Step carries the game: it moves the delayed messages on and turns a logged error, a
 * quit or a refused message into an exception, so trouble ends the test in the frame where it
 * shows. The tests differ in how they wander: through every page of random villages, within chosen
 * rooms, or among other players.
 */
#include "client/village/QuickHands.h"

#include "client/village/SlowLine.h"
#include "services/adverts/IAdverts.h"
#include "ui/screens/PanelType.h"
#include "village/TestBattle.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/cards/CardsControllerBase.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/session/GameTime.h"

namespace {

using Duskel::Async::Task;

/// The host answers late, and the web services refuse some requests.
struct QuickHandsTest : QuickHands, private IAdverts {
    // The web handler given to the base reads members that are constructed after the base, so no
    // request may arrive before the constructor body runs.
    explicit QuickHandsTest(bool hasPeople = false, int hour = 14)
        : QuickHands(hour,
                     {.Content = "content",
                      .HasPeople = hasPeople,
                      .Sites = {{"/", [this](const base::HttpRequest& request) { return AnswerWeb(request); }}}}) {
        // These three run before the middleware is added and before refusals begin, so the first
        // login and the preparation are neither delayed nor refused.
        Begin();
        Come();
        Prosper();
        BX::Core::SingletonManual<IAdverts>::SetInstance(this);
        // Pings are neither recorded nor delayed. Of the other messages about one in four draws a
        // delay of 0 to 2.9 seconds, for example 1.7 when OneOf(30) gives 17. After the end token
        // is cancelled, messages go straight on, because m_line is destroyed before the base class
        // is.
        Servers->Village->Connection->UseMiddleware([this, end = m_end.Token()](const auto& message, const auto& next) {
            const std::string name(message->TypeInfo().Name());
            if (name == "PingRequest" || end.IsCancellationRequested()) return next(message);
            Hear(name);
            const auto delay = base::TimeSpan::FromSeconds(OneOf(4) ? 0 : OneOf(30) / 10.0);
            return Watch(this, end, m_line.Pass(message, next, delay));
        });
        m_isWebRefusing = true;
    }
    ~QuickHandsTest() override {
        BX::Core::SingletonManual<IAdverts>::SetInstance(nullptr);
        // Members are destroyed before the base, and messages may still be under way then. The
        // token tells the middleware and Watch to leave this object alone.
        m_end.Cancel();
    }
    using QuickHands::Step;
    // Frames calls this for each frame, so the checks also run in the middle of a press or a drag.
    // The line ticks first, so that messages that are due can move on before the game's own step.
    void Step(double seconds) override {
        m_line.Tick();
        QuickHands::Step(seconds);
        if (!Errors.empty()) throw base::Exception(Errors.front());
        if (engine::Application::IsQuitting()) throw base::Exception("The game has ended. He saw " + Seen());
        if (!m_goodbye.empty()) throw base::Exception("The host has thrown him out: " + m_goodbye);
    }

    // ---- Events

    int32_t Pay = 60'000; ///< silver for a battle

    /// Makes the player so advanced that nearly everything is unlocked.
    void Prosper() {
        const int32_t player = Profile::Instance().AuthenticationSettings.PlayerID;
        Servers->Realm->Villages->In(player, [](StandIn::HostVillage& village) {
            VillageController& owner = *village.VillageController;
            owner.AddBattlePoints(200'000);
            owner.AddVIPPoints(20'000);
            owner.ChangeResourceCount(ResourceType::Silver, 3'000'000, ResourceChangeReason::BattleReward);
            owner.ChangeResourceCount(ResourceType::Premium, 20'000, ResourceChangeReason::BattleReward);
            // A building that can't be upgraded yet is skipped and gets another chance in the next
            // round, when others may have met its conditions. One that is refused in the first two
            // rounds can still gain three upgrades.
            for (int32_t level = 1; level <= 5; ++level)
                for (const auto& [type, building] : owner.VillageBuildingsController->Buildings()) {
                    if (!building->IsUpgradeAvailable()) continue;
                    building->StartUpgrade();
                    building->FinishUpgradeProcess();
                }
            for (const RuneType rune : base::EnumValues<RuneType>()) owner.InventoryJunk->AddRunes(rune, 500);
            for (const MaterialType material : base::EnumValues<MaterialType>())
                for (const auto quality : {MaterialQuality::Trash, MaterialQuality::Ordinary})
                    owner.InventoryJunk->AddMaterials(material, quality, 500);
            const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
            // The count grows only when an item is added, so recipes that don't begin with metal
            // are passed over without using up one of the six places.
            for (int count = 0; const auto& [id, recipe] : balance.CraftingRecipes) {
                if (recipe->Materials[0].Type != MaterialType::Metal) continue;
                EquipmentItemDesc item;
                item.BalanceID = id;
                village.AddItem(item, false);
                if (++count == 6) break;
            }
            for (const auto& card : balance.CardsSettings)
                village.CardsController().AddCardToPlayer(card->ID, CardQuality::Ordinary, 1);
        });
        // The changes were made in the host's village, so the client has to start again to load
        // them.
        Restart();
    }
    /// Starts again as a new player at a random point of the game: random levels, resources, full stores, work in
    /// progress and time until midnight.
    void BecomeAnybody() {
        // The emptied account has to be saved before the restart, which then registers a new
        // player. The new village is drawn on the host only after that, since it doesn't exist
        // earlier.
        AuthenticationSettings& account = Profile::Instance().AuthenticationSettings;
        account.ResetAccountData();
        account.IsAutoRegistrationSkipped = false;
        Profile::Instance().SaveAuthenticationSettings();
        m_isWebRefusing = false; // or the player has to try again
        Restart();
        AtHost([this](StandIn::HostVillage& village) { DrawVillage(village); });
        // Half of the time the player returns five minutes before midnight UTC, so that the day
        // changes during play. At 14:00 that means an absence of 9 hours and 55 minutes.
        StayAway(OneOf(2) ? Clock.UtcNow().Date().AddDays(1) - Clock.UtcNow() - std::chrono::minutes(5)
                          : base::TimeSpan());
        m_isWebRefusing = true;
    }
    void DrawVillage(StandIn::HostVillage& village) {
        VillageController& owner = *village.VillageController;
        // ChangeResourceCount takes a difference, not a total. To leave 900 silver to an owner of
        // 5,000, it is called with -4,100.
        const auto setPurse = [&](int32_t silver, int32_t gold) {
            owner.ChangeResourceCount(ResourceType::Silver, silver - owner.Silver(), ResourceChangeReason::Tutorial);
            owner.ChangeResourceCount(ResourceType::Premium, gold - owner.Gold(), ResourceChangeReason::Tutorial);
        };
        // This silver is only for the work below. The last line of this method replaces it with
        // the purse the player really gets, so it has to stay last.
        setPurse(100'000'000, 0);
        // The product of two draws reaches 89,401 but favours beginners: about half of the results
        // are below 17,000.
        owner.AddBattlePoints(OneOf(300) * OneOf(300));
        for (const RuneType rune : base::EnumValues<RuneType>()) owner.InventoryJunk->AddRunes(rune, OneOf(30));
        for (const MaterialType material : base::EnumValues<MaterialType>())
            owner.InventoryJunk->AddMaterials(material, MaterialQuality::Trash, 20 + OneOf(200));

        Smithy& smithy = owner.Smithy();
        RecipeDesc recipe = *smithy.Recipes()[0];
        // Matches the quality of the materials handed out above.
        recipe.Materials[0].Quality = MaterialQuality::Trash;
        // The added one makes a full smithy possible: with three places, OneOf(4) gives 0 to 3
        // processes.
        for (int32_t smith = OneOf(smithy.MaxProcessesCount + 1); smith > 0; --smith)
            smithy.StartProductionProcess(recipe, GameTime(), 0);
        EquipmentItemDesc item;
        item.BalanceID = recipe.ID;
        // The store is filled before a process is finished below, so a finished item may find no
        // room. The loop ends because each added item takes a slot.
        if (OneOf(2))
            while (owner.InventoryEquip->HasAvailableSlot()) village.AddItem(item, false);
        if (!smithy.Processes().empty() && OneOf(2)) smithy.TryGetProcessByIndex(0)->FinishInstantly(false);

        if (OneOf(2))
            while (owner.Arsenal().HasEmptySlot()) village.AddHero({.Type = CharacterType::Swordsman});
        const auto buildings = owner.VillageBuildingsController->Buildings().Values();
        // Between 2 and 61 rounds. A building that can't be upgraded uses up its round, so fewer
        // than two upgrades may be left running. With 2 rounds none is finished.
        for (int work = 2 + OneOf(60); work > 0; --work) { // the last two may still be under way
            VillageBuilding& building = *buildings[OneOf(int(buildings.size()))];
            if (!building.IsUpgradeAvailable()) continue;
            building.StartUpgrade();
            if (work > 2) building.FinishUpgradeProcess();
        }
        Pay = Any(std::vector{0, 300, 60'000});
        setPurse(Any(std::vector{0, 900, 20'000, 3'000'000}), Any(std::vector{0, 120, 20'000}));
    }
    /// Its results are shown as soon as the player has time.
    void BringBattle() {
        TestBattle battle(OneOf(2));
        // The gold follows the silver: 60,000 silver brings 400 gold, 300 brings 2, and 0 brings
        // none.
        battle.Reward().BattleReward = {.Silver = Pay, .Gold = Pay / 150, .Trophies = 60, .BattlePoints = 900};
        battle.Reward().BattleReward.Medals = OneOf(3); // so that there are levels to buy
        battle.Reward().LeagueReward = {.LeagueNumber = 10, .Silver = 70};
        for (const auto& [id, hero] : Village().Arsenal().DrakkarCharacters())
            battle.Reward().CharactersValor.Add(id, {5000, 0});
        Servers->Realm->Villages->Book({Profile::Instance().AuthenticationSettings.PlayerID, battle.End});
    }
    /// Returns the ways to each building, each page and each possible action, in random order.
    std::vector<std::function<void()>> AllWays() {
        std::vector<std::function<void()>> ways;
        for (const auto building : base::EnumValues<VillageBuildingType>())
            ways.push_back([=] { BX::Core::Ask(&IVillageHeader::ShowBuilding, building, nullptr); });
        // Only the page number is captured. The container is looked up when the way is taken,
        // since the game may have been restarted in between.
        for (int page = 0; page < SubpanelsContainer::Current()->PanelGetters().Count(); ++page)
            ways.push_back([=] {
                auto& pages = *SubpanelsContainer::Current();
                pages.ShowPanel(pages.PanelGetters()[page]);
            });
        for (const Errand& errand : Errands) ways.push_back([&] { Run(errand); });
        // Shuffles from the end, swapping each place with a random one at or before it. Using
        // OneOf makes the order depend on SEED, like the presses.
        for (int i = int(ways.size()); i > 1; --i) std::swap(ways[i - 1], ways[OneOf(i)]);
        return ways;
    }
    /// A player whose login was refused must try again.
    void BeginAnew() {
        m_isWebRefusing = false;
        Restart();
        m_isWebRefusing = true;
    }

    // ---- Results

    void ExpectAllDone() {
        // Words also arrive from the network thread. An errand counts as done when its Word was
        // heard, either as the name of a message to the host or as the last part of a web address.
        const std::scoped_lock lock(m_hearing);
        for (const Errand& errand : Errands)
            EXPECT_TRUE(m_heard.contains(std::string(errand.Word))) << errand.Word << " was never done.";
    }
    void ExpectEqualVillages() {
        GoHome();
        // Playing on and settling can put new messages on the line, so its emptiness is checked
        // again before the villages are compared.
        do { // the last messages are still on their way to the connection
            RunUntil([this] { return m_line.IsEmpty(); });
            Play(1);
            Settle();
        } while (!m_line.IsEmpty());
        AtHome::ExpectEqualVillages();
    }

private:
    Task<bool> ShowAdAsync() override { return true; }
    void SetApplicationMuted(bool) override {}

    void Hear(std::string word) {
        const std::scoped_lock lock(m_hearing);
        m_heard.insert(std::move(word));
    }
    /// If the host refuses a message, it sends the player back to the login.
    static Task<SlowLine::Result> Watch(QuickHandsTest* test, base::CancellationToken end,
                                        Task<SlowLine::Result> deed) {
        // The test may have ended during this wait, so the token is checked before the test is
        // touched. The result is handed on unchanged, and the game sees the failure too; Step
        // throws when it finds m_goodbye filled.
        SlowLine::Result result = co_await std::move(deed);
        if (result.IsFailed() && !end.IsCancellationRequested())
            test->m_goodbye = base::ErrorText(result.Exceptions().front());
        co_return result;
    }
    /// Called on the network thread.
    Task<base::HttpResponse> AnswerWeb(const base::HttpRequest& request) {
        // Requests are counted even while none are refused, because the count comes first in the
        // condition. If two were counted during a restart, the very next one is the third and is
        // refused.
        if (++m_questions % 3 == 0 && m_isWebRefusing) return base::HttpResponse{.Code = StandIn::Forbidden};
        // From "/shop/Buy?id=7" this leaves "/shop/Buy", and the next line passes on "Buy".
        // Without a question mark the whole address is kept.
        const std::string page = request.Url.substr(0, request.Url.find('?'));
        return Listen(this, page.substr(page.rfind('/') + 1), Servers->Web(request));
    }
    static Task<base::HttpResponse> Listen(QuickHandsTest* test, std::string deed, Task<base::HttpResponse> work) {
        base::HttpResponse answer = co_await std::move(work);
        // A request that reached the services but wasn't answered with "Ok" doesn't count as a
        // deed.
        if (answer.Text().find("\"Ok\"") != std::string_view::npos) test->Hear(std::move(deed));
        co_return answer;
    }

    std::string m_goodbye;
    std::mutex m_hearing;
    std::set<std::string> m_heard; // by the host and by the services
    // Set by the test and read on the network thread.
    std::atomic<bool> m_isWebRefusing = false;
    std::atomic<int> m_questions = 0;
    SlowLine m_line{Clock};
    base::CancellationSource m_end;
};

/// Presses everything on each page once, in a random village. SEED=2 in the environment chooses another village, and
/// PRESSES=5000 continues with further villages until every possible action is covered.
TEST_F(QuickHandsTest, EndNothingAndLoseNothing) {
    const int presses = Wish("PRESSES", 1000);
    std::vector<std::function<void()>> ways;
    bool hasFoundNews = true; // since the last way was taken
    for (int press = 0; press < presses; ++press) {
        // True at the start as well, so the first village is drawn here. Pressed is cleared
        // because the pages of a new village deserve to be pressed again.
        if (ways.empty()) {
            BecomeAnybody();
            ways = AllWays();
            Pressed.clear();
        }
        if (press % 100 == 50) BringBattle();
        if (PressNew())
            hasFoundNews = true;
        else if (!UIManager::ComicsContainer.Instance()) { // stories allow no navigation
            GoHome();
            // A way is taken again and again until it leads to nothing new, and only then dropped.
            // The flag starts as true, so the first way isn't dropped before it was tried. When
            // the last one goes, the next round draws a new village.
            if (!std::exchange(hasFoundNews, false)) ways.pop_back();
            if (!ways.empty()) ways.back()();
            Settle();
        } else
            Press();
        if (!PlayedProgram::IsHome()) BeginAnew(); // the player is in a battle, or has changed the language
        if (press % 50 == 49) ExpectEqualVillages();
        // A fatal assertion inside a helper leaves only that helper, so the loop has to stop by
        // itself.
        if (HasFatalFailure()) return;
    }
    if (presses >= 5000) ExpectAllDone();
}

/// A player who only leaves certain screens for battles. PRESSES=10000 in the environment makes it a long visit.
struct HandsInRoomsTest : QuickHandsTest {
    using QuickHandsTest::QuickHandsTest;
    using Way = void (*)();
    void StayIn(const std::vector<Way>& rooms) {
        std::vector<const Errand*> errands;
        // Keeps the errands that start in one of the rooms, by comparing function pointers. At
        // least one must match, because Any can't choose from an empty list.
        for (const Errand& errand : Errands)
            if (std::ranges::find(rooms, errand.Go) != rooms.end()) errands.push_back(&errand);
        for (int press = 0; press < Wish("PRESSES", 50); ++press) {
            if (press % 50 == 0) BringBattle();
            // At presses 5, 15, 25 and so on the player returns to one of the rooms, half of the
            // time to run an errand there. The random presses in between may lead elsewhere.
            if (press % 10 == 5 && !UIManager::ComicsContainer.Instance()) OneOf(2) ? Run(*Any(errands)) : Any(rooms)();
            Press();
            if (!PlayedProgram::IsHome()) BeginAnew();
            if (press % 50 == 49) ExpectEqualVillages();
            if (HasFatalFailure()) return;
        }
    }
};
using enum VillageBuildingType;

/// Forging, enchanting, hiring, equipping heroes and throwing their dice.
TEST_F(HandsInRoomsTest, LoseNothingAtWork) {
    StayIn({GoInto<Smithy>, GoInto<Shrine>, GoToSmith, GoToReforge, GoToHeroes, GoToArmoury, GoToHero, GoToHire});
}

/// Buying, exchanging, opening sacks and chests, upgrading the ship and joining challenges.
TEST_F(HandsInRoomsTest, LoseNothingWhereHePays) {
    StayIn({GoInto<Knorr>, GoInto<Videzevud>, GoInto<Ting>, GoInto<Shipyard>, GoInto<Drakkar>,
            GoToTrader<KnorrPanelState::Materials>, GoToTrader<KnorrPanelState::Runes>,
            GoToTrader<KnorrPanelState::Rings>, GoToTrader<KnorrPanelState::Cards>,
            GoToTrader<KnorrPanelState::Ammunition>, GoToShipwright<ShipyardPanelState::Drakkar>,
            GoToShipwright<ShipyardPanelState::Heads>, GoTo<PanelType::KnorrPackagesSubpanel>,
            GoTo<PanelType::KnorrExchangePanel>, GoTo<PanelType::ChallengesPanel>, GoTo<PanelType::PremiumStorePanel>});
}

/// The player has little money and a full store, finished items wait for space, and it is ten minutes to midnight.
struct HandsInNeedTest : HandsInRoomsTest {
    HandsInNeedTest() : HandsInRoomsTest(false, 23) {
        // Small pay keeps the player poor: each battle brings only 300 silver and 2 gold.
        Pay = 300;
        AtHost([](StandIn::HostVillage& village) {
            VillageController& owner = *village.VillageController;
            auto& smithy = owner.Smithy();
            RecipeDesc recipe = *smithy.Recipes()[0];
            recipe.Materials[0].Quality = MaterialQuality::Trash;
            for (int32_t smith = 0; smith < smithy.MaxProcessesCount; ++smith)
                smithy.StartProductionProcess(recipe, GameTime(), 0);
            EquipmentItemDesc item;
            item.BalanceID = recipe.ID;
            while (owner.InventoryEquip->HasAvailableSlot()) village.AddItem(item, false);
            // Finished after the store was filled, so this item has to wait for space.
            smithy.TryGetProcessByIndex(0)->FinishInstantly(false);
            owner.ChangeResourceCount(ResourceType::Silver, 900 - owner.Silver(), ResourceChangeReason::Tutorial);
            owner.ChangeResourceCount(ResourceType::Premium, 120 - owner.Gold(), ResourceChangeReason::Tutorial);
        });
        // The client loads what was just changed on the host.
        BeginAnew();
    }
};

TEST_F(HandsInNeedTest, HearWhatIsMissing) {
    StayIn({GoInto<Smithy>, GoInto<GreatHall>, GoToSmith, GoToReforge, GoToHeroes, GoToHire,
            GoToTrader<KnorrPanelState::Rings>, GoToTrader<KnorrPanelState::Cards>,
            GoToTrader<KnorrPanelState::Ammunition>, GoTo<PanelType::DailyTasksPanel>});
}

// ---- Screens with other players

ENUM(Role, int32_t, Stranger, Member, Leader, Moderator)

/// The same test on the screens with other players, who also send messages.
struct HandsAmongOthersTest : QuickHandsTest, testing::WithParamInterface<Role> {
    HandsAmongOthersTest() : QuickHandsTest(true) {}

    void Become(Role role) {
        const int32_t me = PlayersSession().AccountID;
        // The promotion is booked with the host like any other event, so the client hears of it
        // from there.
        if (role == Role::Moderator) {
            const auto promotion = base::Make<ZR_Core::VillageActionSetModeratorData>();
            promotion->IsModerator = true;
            Servers->Realm->Villages->Book({me, promotion});
        }
        if (role != Role::Member && role != Role::Leader) return;
        StandIn::Clans& clans = *Servers->Clans;
        const auto all = clans.All();
        // A clan that is open and asks for no trophies, so that the player can join whatever their
        // level.
        const auto open = std::ranges::find_if(all, [](const StandIn::Clan& clan) {
            return clan.Info.InvitePolicy == StandIn::ClanRecords::ClanInvitePolicyDto::Open &&
                   clan.Info.MinTrophies == 0;
        });
        ASSERT_NE(open, all.end());
        const auto isLeader = [](const auto& member) { return member.Rank == ClanRankType::Leader; };
        // Found before joining, because the present leader is the one who has to grant the ranks.
        // The player first becomes co-leader and then takes over.
        const int32_t leader = open->Members.Find(isLeader)->AccountId;
        clans.Join(me, {.ClanId = open->Info.Id});
        if (role == Role::Member) return;
        clans.ChangeRank(leader, me, ClanRankType::CoLeader);
        clans.ChangeLeader(leader, me);
    }
    void GoAmongOthers() {
        using enum PanelType;
        // The messages are listed twice and so come up in half of the draws.
        SubpanelsContainer::Current()->ShowPanel(
            Any(std::vector{CommunicationsPanel, CommunicationsPanel, ClanInfoPanel, LeaderboardsPanel}));
    }
    /// Another player sends a message to everybody.
    void HearOfOthers() {
        const auto people = Servers->Players->All();
        const auto& somebody = people[OneOf(int(people.size()))];
        // The list can contain the player too. Drawing them means that nobody writes this time.
        if (somebody.AccountId == PlayersSession().AccountID) return;
        ZR::MetagameService::Chats::ChatMessageDto message;
        message.ChannelId = StandIn::Chats::Region;
        message.Sender.AccountId = somebody.AccountId;
        message.Sender.PlayerName = somebody.Name;
        // Looks like a placeholder and markup, as a player might type it. An error while showing
        // it would end the test in Step.
        message.Text = "{1} ^CFF0000FF <b>";
        Servers->Realm->Chats->Write(message);
    }
};

TEST_P(HandsAmongOthersTest, AreNeverSentAway) {
    Become(GetParam());
    // Opens a page with others at presses 0, 12, 24 and 36, while a message may come in at every
    // fifth press, whatever is open then.
    for (int press = 0; press < Wish("PRESSES", 40); ++press) {
        if (press % 12 == 0) GoAmongOthers();
        if (press % 5 == 0) HearOfOthers();
        Press();
        if (!PlayedProgram::IsHome()) BeginAnew();
    }
    ExpectEqualVillages();
}
// Runs the test once for each Role and names it after the role, so a failure tells which one was
// played.
INSTANTIATE_TEST_SUITE_P(Of, HandsAmongOthersTest, testing::ValuesIn(base::EnumValues<Role>()),
                         [](const auto& role) { return base::EnumText(role.param); });

}
