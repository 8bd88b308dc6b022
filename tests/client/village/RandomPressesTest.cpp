#include "client/village/DelayedConnection.h"
#include "client/village/RandomUiTest.h"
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

/// A player who presses random widgets, while the host answers late and the web services refuse some requests.
struct RandomPressesTest : RandomUiTest, private IAdverts {
    explicit RandomPressesTest(bool hasSocialBots = false, int hour = 14)
        : RandomUiTest(
              hour,
              {.Content = "content",
               .HasSocialBots = hasSocialBots,
               .Sites = {{"/", [this](const base::HttpRequest& request) { return AnswerWebRequest(request); }}}}) {
        StartGame();
        WaitForVillage();
        MakeRich();
        BX::Core::SingletonManual<IAdverts>::SetInstance(this);
        Servers->Village->Connection->UseMiddleware(
            [this, end = m_cancellation.Token()](const auto& message, const auto& next) {
                const std::string name(message->TypeInfo().Name());
                if (name == "PingRequest" || end.IsCancellationRequested()) return next(message);
                RecordMessage(name);
                const auto delay = base::TimeSpan::FromSeconds(RandomIndex(4) ? 0 : RandomIndex(30) / 10.0);
                return RecordRefusal(this, end, m_connection.HandleMessage(message, next, delay));
            });
        m_isWebRefusing = true;
    }
    ~RandomPressesTest() override {
        BX::Core::SingletonManual<IAdverts>::SetInstance(nullptr);
        m_cancellation.Cancel();
    }
    using RandomUiTest::Step;
    void Step(double seconds) override {
        m_connection.Tick();
        RandomUiTest::Step(seconds);
        if (!Errors.empty()) throw base::Exception(Errors.front());
        if (engine::Application::IsQuitting())
            throw base::Exception("The game has ended. The screen was " + ShownScreen());
        if (!m_disconnectReason.empty())
            throw base::Exception("The host has disconnected the player: " + m_disconnectReason);
    }

    // ---- Events

    int32_t BattleSilver = 60'000; ///< silver for a battle

    /// Makes the player so advanced that nearly everything is unlocked.
    void MakeRich() {
        AccessHostVillage([](GameServers::HostVillage& village) {
            VillageController& owner = *village.VillageController;
            owner.AddBattlePoints(200'000);
            owner.AddVIPPoints(20'000);
            owner.ChangeResourceCount(ResourceType::Silver, 3'000'000, ResourceChangeReason::BattleReward);
            owner.ChangeResourceCount(ResourceType::Premium, 20'000, ResourceChangeReason::BattleReward);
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
            for (int count = 0; const auto& [id, recipe] : balance.CraftingRecipes) {
                if (recipe->Materials[0].Type != MaterialType::Metal) continue;
                EquipmentItemDesc item;
                item.BalanceID = id;
                village.AddItem(item, /*usesReservedSlot*/ false);
                if (++count == 6) break;
            }
            for (const auto& card : balance.CardsSettings)
                village.CardsController().AddCardToPlayer(card->ID, CardQuality::Ordinary, 1);
        });
        Restart();
    }
    /// Starts again as a new player at a random point of the game: random levels and resources, perhaps a full
    /// inventory, work in progress, or the last minutes before midnight.
    void StartAsRandomPlayer() {
        AuthenticationSettings& account = Profile::Instance().AuthenticationSettings;
        account.ResetAccountData();
        account.IsAutoRegistrationSkipped = false;
        Profile::Instance().SaveAuthenticationSettings();
        m_isWebRefusing = false; // otherwise, the player might have to try again
        Restart();
        AccessHostVillage([this](GameServers::HostVillage& village) { RandomizeVillage(village); });
        SkipOfflineTime(RandomIndex(2) ? Clock.UtcNow().Date().AddDays(1) - Clock.UtcNow() - std::chrono::minutes(5)
                                       : base::TimeSpan());
        m_isWebRefusing = true;
    }
    static void SetMoney(VillageController& owner, int32_t silver, int32_t gold) {
        owner.ChangeResourceCount(ResourceType::Silver, silver - owner.Silver(), ResourceChangeReason::Tutorial);
        owner.ChangeResourceCount(ResourceType::Premium, gold - owner.Gold(), ResourceChangeReason::Tutorial);
    }
    /// Gives work to `smiths` smiths. With `fillInventory`, there is no space for the items that they make.
    static void StartForging(GameServers::HostVillage& village, int32_t smiths, bool fillInventory) {
        const VillageController& owner = *village.VillageController;
        RecipeDesc recipe = *owner.Smithy().Recipes()[0];
        recipe.Materials[0].Quality = MaterialQuality::Trash;
        while (smiths-- > 0) owner.Smithy().StartProductionProcess(recipe, GameTime(), /*discount*/ 0);
        EquipmentItemDesc item;
        item.BalanceID = recipe.ID;
        while (fillInventory && owner.InventoryEquip->HasAvailableSlot())
            village.AddItem(item, /*usesReservedSlot*/ false);
    }
    void RandomizeVillage(GameServers::HostVillage& village) {
        VillageController& owner = *village.VillageController;
        SetMoney(owner, 100'000'000, 0);
        owner.AddBattlePoints(RandomIndex(300) * RandomIndex(300));
        for (const RuneType rune : base::EnumValues<RuneType>()) owner.InventoryJunk->AddRunes(rune, RandomIndex(30));
        for (const MaterialType material : base::EnumValues<MaterialType>())
            owner.InventoryJunk->AddMaterials(material, MaterialQuality::Trash, 20 + RandomIndex(200));

        Smithy& smithy = owner.Smithy();
        const int32_t smiths = RandomIndex(smithy.MaxProcessesCount + 1);
        StartForging(village, smiths, /*fillInventory*/ RandomIndex(2));
        if (!smithy.Processes().empty() && RandomIndex(2))
            smithy.TryGetProcessByIndex(0)->FinishInstantly(/*changeMoney*/ false);

        if (RandomIndex(2))
            while (owner.Arsenal().HasEmptySlot()) village.AddHero({.Type = CharacterType::Swordsman});
        const auto buildings = owner.VillageBuildingsController->Buildings().Values();
        for (int upgrades = 2 + RandomIndex(60); upgrades > 0; --upgrades) { // the last two may still be under way
            VillageBuilding& building = *buildings[RandomIndex(int(buildings.size()))];
            if (!building.IsUpgradeAvailable()) continue;
            building.StartUpgrade();
            if (upgrades > 2) building.FinishUpgradeProcess();
        }
        BattleSilver = PickRandom(std::vector{0, 300, 60'000});
        SetMoney(owner, PickRandom(std::vector{0, 900, 20'000, 3'000'000}), PickRandom(std::vector{0, 120, 20'000}));
    }
    /// Adds a battle. Its results are shown as soon as the player has time.
    void AddBattleResult() {
        TestBattle battle(RandomIndex(2));
        battle.Reward().BattleReward = {
            .Silver = BattleSilver, .Gold = BattleSilver / 150, .Trophies = 60, .BattlePoints = 900};
        battle.Reward().BattleReward.Medals = RandomIndex(3); // few, so that the season pass has levels to buy
        battle.Reward().LeagueReward = {.LeagueNumber = 10, .Silver = 70};
        for (const auto& [id, hero] : Village().Arsenal().DrakkarCharacters())
            battle.Reward().CharactersValor.Add(id, {5000, 0});
        Servers->Realm->Villages->ApplyAction({Profile::Instance().AuthenticationSettings.PlayerID, battle.End});
    }
    /// Returns functions that lead to each building, each page and each possible action, in random order.
    std::vector<std::function<void()>> GetScreenOpeners() {
        std::vector<std::function<void()>> openers;
        for (const auto building : base::EnumValues<VillageBuildingType>())
            openers.push_back(
                [=] { BX::Core::CallIfRegistered(&IVillageHeader::ShowBuilding, building, /*callback*/ nullptr); });
        for (int page = 0; page < SubpanelsContainer::Current()->PanelGetters().Count(); ++page)
            openers.push_back([=] {
                auto& pages = *SubpanelsContainer::Current();
                pages.ShowPanel(pages.PanelGetters()[page]);
            });
        for (const ScreenAction& action : ScreenActions) openers.push_back([&] { DoAction(action); });
        for (int i = int(openers.size()); i > 1; --i) std::swap(openers[i - 1], openers[RandomIndex(i)]);
        return openers;
    }
    /// Restarts without refused web requests, since the player would otherwise have to log in again.
    void RestartGame() {
        m_isWebRefusing = false;
        Restart();
        m_isWebRefusing = true;
    }

    // ---- Results

    void ExpectAllActionsDone() {
        const std::scoped_lock lock(m_receivedMutex);
        for (const ScreenAction& action : ScreenActions)
            EXPECT_TRUE(m_receivedMessages.contains(std::string(action.MessageName)))
                << action.MessageName << " was never done.";
    }
    void ExpectEqualVillages() {
        ReturnToMainScreen();
        do { // m_connection can be empty while the last messages are still on their way to it
            RunUntil([this] { return m_connection.IsEmpty(); });
            RunFor(1);
            WaitUntilStable();
        } while (!m_connection.IsEmpty());
        VillageUiTest::ExpectEqualVillages();
    }

private:
    Task<bool> ShowAdAsync() override { return true; }
    void SetApplicationMuted(bool) override {}

    void RecordMessage(std::string message) {
        const std::scoped_lock lock(m_receivedMutex);
        m_receivedMessages.insert(std::move(message));
    }
    /// Records the error if the host refuses a message and so disconnects the player.
    static Task<DelayedConnection::Result> RecordRefusal(RandomPressesTest* test, base::CancellationToken token,
                                                         Task<DelayedConnection::Result> task) {
        DelayedConnection::Result result = co_await std::move(task);
        if (result.IsFailed() && !token.IsCancellationRequested())
            test->m_disconnectReason = base::ErrorText(result.Exceptions().front());
        co_return result;
    }
    /// Called on the network thread.
    Task<base::HttpResponse> AnswerWebRequest(const base::HttpRequest& request) {
        if (++m_webRequestCount % 3 == 0 && m_isWebRefusing) return base::HttpResponse{.Code = GameServers::Forbidden};
        const std::string page = request.Url.substr(0, request.Url.find('?'));
        return RecordWhenDone(this, page.substr(page.rfind('/') + 1), Servers->Web(request));
    }
    static Task<base::HttpResponse> RecordWhenDone(RandomPressesTest* test, std::string name,
                                                   Task<base::HttpResponse> work) {
        base::HttpResponse answer = co_await std::move(work);
        if (answer.Text().find("\"Ok\"") != std::string_view::npos) test->RecordMessage(std::move(name));
        co_return answer;
    }

    std::string m_disconnectReason;
    std::mutex m_receivedMutex;
    std::set<std::string> m_receivedMessages; // by the host and by the services
    std::atomic<bool> m_isWebRefusing = false;
    std::atomic<int> m_webRequestCount = 0;
    DelayedConnection m_connection{Clock};
    base::CancellationSource m_cancellation;
};

/// Presses everything on each page once, in one random village after another. SEED=2 in the environment chooses other
/// villages. With PRESSES=5000, every possible action has to be covered. With AddressSanitizer, which is seven times
/// slower, there are fewer presses.
TEST_F(RandomPressesTest, CauseNoErrorsAndLoseNothing) {
#if __has_feature(address_sanitizer)
    constexpr int DefaultCount = 300;
#else
    constexpr int DefaultCount = 1000;
#endif
    const int presses = EnvironmentNumber("PRESSES", DefaultCount);
    std::vector<std::function<void()>> openers;
    bool hasPressedAnything = true; // since the last screen was opened
    for (int press = 0; press < presses; ++press) {
        if (openers.empty()) {
            StartAsRandomPlayer();
            openers = GetScreenOpeners();
            PressedWidgets.clear();
        }
        if (press % 100 == 50) AddBattleResult();
        if (PressNew())
            hasPressedAnything = true;
        else if (!UIManager::ComicsContainer.Instance()) { // stories allow no navigation
            ReturnToMainScreen();
            if (!std::exchange(hasPressedAnything, false)) openers.pop_back();
            if (!openers.empty()) openers.back()();
            WaitUntilStable();
        } else
            Press();
        if (!ClientProgram::IsVillageShown()) RestartGame(); // the player is in a battle, or has changed the language
        if (press % 50 == 49) ExpectEqualVillages();
        if (HasFatalFailure()) return;
    }
    if (presses >= 5000) ExpectAllActionsDone();
}

/// A player who only uses certain screens, and leaves them only for battles. PRESSES=10000 in the environment makes the
/// tests longer.
struct SelectedScreensTest : RandomPressesTest {
    using RandomPressesTest::RandomPressesTest;
    using ScreenOpener = void (*)();
    void PlayInScreens(const std::vector<ScreenOpener>& screens) {
        std::vector<const ScreenAction*> actions;
        for (const ScreenAction& action : ScreenActions)
            if (std::ranges::find(screens, action.OpenScreen) != screens.end()) actions.push_back(&action);
        for (int press = 0; press < EnvironmentNumber("PRESSES", 50); ++press) {
            if (press % 50 == 0) AddBattleResult();
            if (press % 10 == 5 && !UIManager::ComicsContainer.Instance())
                RandomIndex(2) ? DoAction(*PickRandom(actions)) : PickRandom(screens)();
            Press();
            if (!ClientProgram::IsVillageShown()) RestartGame();
            if (press % 50 == 49) ExpectEqualVillages();
            if (HasFatalFailure()) return;
        }
    }
};
using enum VillageBuildingType;

/// Forging, enchanting, hiring, equipping heroes and throwing their dice.
TEST_F(SelectedScreensTest, NothingIsLostByCrafting) {
    PlayInScreens({OpenBuilding<Smithy>, OpenBuilding<Shrine>, OpenSmithy, OpenReforging, OpenHeroes, OpenArmoury,
                   OpenHero, OpenHiring});
}

/// Buying, exchanging, opening sacks and chests, upgrading the ship and joining challenges.
TEST_F(SelectedScreensTest, NothingIsLostByBuying) {
    PlayInScreens({OpenBuilding<Knorr>, OpenBuilding<Videzevud>, OpenBuilding<Ting>, OpenBuilding<Shipyard>,
                   OpenBuilding<Drakkar>, OpenTrader<KnorrPanelState::Materials>, OpenTrader<KnorrPanelState::Runes>,
                   OpenTrader<KnorrPanelState::Rings>, OpenTrader<KnorrPanelState::Cards>,
                   OpenTrader<KnorrPanelState::Ammunition>, OpenShipwright<ShipyardPanelState::Drakkar>,
                   OpenShipwright<ShipyardPanelState::Heads>, OpenPanel<PanelType::KnorrPackagesSubpanel>,
                   OpenPanel<PanelType::KnorrExchangePanel>, OpenPanel<PanelType::ChallengesPanel>,
                   OpenPanel<PanelType::PremiumStorePanel>});
}

/// The player has little money, a full inventory and a finished item that waits for space, ten minutes before midnight.
struct PoorPlayerTest : SelectedScreensTest {
    PoorPlayerTest() : SelectedScreensTest(/*hasSocialBots*/ false, /*hour*/ 23) { // starts at 23:50
        BattleSilver = 300;
        AccessHostVillage([](GameServers::HostVillage& village) {
            auto& smithy = village.VillageController->Smithy();
            StartForging(village, smithy.MaxProcessesCount, /*fillInventory*/ true);
            smithy.TryGetProcessByIndex(0)->FinishInstantly(/*changeMoney*/ false);
            SetMoney(*village.VillageController, 900, 120);
        });
        RestartGame();
    }
};

TEST_F(PoorPlayerTest, NothingIsLostWithoutMoneyAndSpace) {
    PlayInScreens({OpenBuilding<Smithy>, OpenBuilding<GreatHall>, OpenSmithy, OpenReforging, OpenHeroes, OpenHiring,
                   OpenTrader<KnorrPanelState::Rings>, OpenTrader<KnorrPanelState::Cards>,
                   OpenTrader<KnorrPanelState::Ammunition>, OpenPanel<PanelType::DailyTasksPanel>});
}

// ---- Screens with other players

ENUM(Role, int32_t, Stranger, Member, Leader, Moderator)

/// A player who presses random widgets on the screens of the chats, the clan and the rankings, while other players send
/// messages.
struct SocialScreensTest : RandomPressesTest, testing::WithParamInterface<Role> {
    SocialScreensTest() : RandomPressesTest(/*hasSocialBots*/ true) {}

    void SetRole(Role role) {
        const int32_t me = PlayerSession().AccountID;
        if (role == Role::Moderator) {
            const auto promotion = base::Make<ZR_Core::VillageActionSetModeratorData>();
            promotion->IsModerator = true;
            Servers->Realm->Villages->ApplyAction({me, promotion});
        }
        if (role != Role::Member && role != Role::Leader) return;
        GameServers::Clans& clans = *Servers->Clans;
        const auto allClans = clans.All();
        const auto openClan = std::ranges::find_if(allClans, [](const GameServers::Clan& clan) {
            return clan.Info.InvitePolicy == GameServers::ClanRecords::ClanInvitePolicyDto::Open &&
                   clan.Info.MinTrophies == 0;
        });
        ASSERT_NE(openClan, allClans.end());
        const auto isLeader = [](const auto& member) { return member.Rank == ClanRankType::Leader; };
        const int32_t leader = openClan->Members.Find(isLeader)->AccountId;
        clans.Join(me, {.ClanId = openClan->Info.Id});
        if (role == Role::Member) return;
        clans.ChangeRank(leader, me, ClanRankType::CoLeader);
        clans.ChangeLeader(leader, me);
    }
    /// Opens the chats in half of the cases.
    void OpenSocialScreen() {
        using enum PanelType;
        SubpanelsContainer::Current()->ShowPanel(
            PickRandom(std::vector{CommunicationsPanel, CommunicationsPanel, ClanInfoPanel, LeaderboardsPanel}));
    }
    /// Another player sends a message to everybody.
    void ReceiveMessages() {
        const auto players = Servers->Players->All();
        const auto& sender = players[RandomIndex(int(players.size()))];
        if (sender.AccountId == PlayerSession().AccountID) return;
        ZR::MetagameService::Chats::ChatMessageDto message;
        message.ChannelId = GameServers::Chats::Region;
        message.Sender.AccountId = sender.AccountId;
        message.Sender.PlayerName = sender.Name;
        message.Text = "{1} ^CFF0000FF <b>"; // looks like a placeholder, a colour and a tag
        Servers->Realm->Chats->Write(message);
    }
};

TEST_P(SocialScreensTest, NeverDisconnectThePlayer) {
    SetRole(GetParam());
    for (int press = 0; press < EnvironmentNumber("PRESSES", 40); ++press) {
        if (press % 12 == 0) OpenSocialScreen();
        if (press % 5 == 0) ReceiveMessages();
        Press();
        if (!ClientProgram::IsVillageShown()) RestartGame();
    }
    ExpectEqualVillages();
}
INSTANTIATE_TEST_SUITE_P(Roles, SocialScreensTest, testing::ValuesIn(base::EnumValues<Role>()),
                         [](const auto& role) { return base::EnumText(role.param); });

}
