/*
 * Drives the panel where a player picks a mode and an arena, alone or in a group, along with its
 * raid page and its crew buttons. A test prepares the village, the stored choice or a group, then
 * calls Open, which keeps the panel for the helpers. Taps go in as finger input. Results come back
 * as text: the visible cards, the unlocked tabs, the lines in the shared call log and the messages
 * to the host. Reading the log or the messages also empties them, so tests discard old entries
 * before the step they want to observe.
 */
#include "app/profile/Profile.h"
#include "client/IClientWorkflow.h"
#include "client/connection/OnlineVillage.h"
#include "client/lobby/BattleSearch.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageSessionClient.h"
#include "game/data/kinds/Arenas.h"
#include "protocol/metagame/SocialHandlers.h"
#include "screens/TestBattleSearch.h"
#include "screens/VillageScreensTest.h"
#include "screens/queue/BattleSettingsPanel.h"
#include "ui/screens/PanelType.h"
#include "village/heroes/Arsenal.h"
#include "village/session/CommunicationController.h"
#include "village/session/RaidController.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using ZR_Core::Managers::BalanceManager;
using enum BattleMode;

/// Records which battle the player starts. The player's other heroes raid a village at the same time, so each battle
/// comes with the ID of a raid.
struct RecordingWorkflow final : base::Object, ZR_Client::IClientWorkflow {
    RecordingWorkflow() { BX::Core::SingletonManual<IClientWorkflow>::SetInstance(this); }
    ~RecordingWorkflow() override { BX::Core::SingletonManual<IClientWorkflow>::SetInstance(nullptr); }
    bool CanHiddenDisconnectFromHost() const override { return true; }
    Duskel::Async::FireAndForget BeginLoadVillage(bool) override { co_return; }
    // Logs the mode and the arenas, such as "Training Trollheim". A battle without a raid ID gets
    // a suffix, so the tests that compare the whole line fail if the ID is lost.
    void StartBattle(const BXList<ArenaType>& arenas, BattleMode mode, std::optional<int32_t> raid) override {
        engine::CallLog::Add(base::Format("{0} {1}", mode, base::Join(",", arenas)) +
                             (raid ? "" : " without a raid ID"));
    }
};

// The choice lives in the profile, outside the fixture, so it would leak from one test into the
// next if the fixture didn't reset it.
ZR_Client::UI::Common::SelectedStorage& GetStoredChoice() { return Profile::Instance().SelectedStorage; }

struct BattleSettingsTest : VillageScreensTest {
    // Runs before the test's own set-up, so a test can still store a choice of its own before it
    // opens the panel.
    BattleSettingsTest() {
        GetStoredChoice().Reset();
        engine::CallLog::PopLines();
    }
    // The panel has to be gone before the reset, or a choice that it stores while closing would
    // reach the next test. Battles is destroyed after this body, so the workflow stays registered
    // until then.
    ~BattleSettingsTest() override {
        Subpanels().HideAllPanels();
        WaitForScreens();
        GetStoredChoice().Reset();
    }
    // Adds to the player's total, so a second call would count on top of the first. The tests call
    // it once, before Open; 60 battles are enough to unlock all five tabs.
    void SetBattleCount(int32_t battles) {
        Village().PlayerStatisticDesc.IncreaseStatisticValue(StatisticsActionType::TotalBattles, battles);
    }
    /// Forms a group with one other player, and returns that player's account.
    int32_t LeadGroup(BattleMode mode) {
        const int32_t me = Village().AccountID;
        // Naming the local player as the admin is what makes them the leader.
        ZR_Core::BattleGroupDesc group{.BattleMode = mode, .AdminPlayerID = me};
        // The village and the group have to carry the same ID, so both are set before the session
        // receives the group.
        group.BattleGroupID = Village().BattleGroupID = 5;
        for (const int32_t account : {me, me + 1}) group.Players.Add(account, {.AccountID = account});
        PlayerSession().SetBattleGroup(group);
        return me + 1;
    }
    // Stores the new panel before returning it. The other helpers work on Panel, so they need a
    // call of Open first, and after a second call they use the reopened panel.
    BattleSettingsPanel& Open() {
        return Panel = ShowSubpanel<BattleSettingsPanel>(PanelType::BattleSettingsPanel), *Panel;
    }
    // Inactive objects are included because the selector is hidden while the raid tab is chosen.
    ArenaSelector& Arenas() const {
        return *Panel->GetObject().GetInChildren<ArenaSelector>(engine::Inactive::Included);
    }
    void Press(const std::string& path) {
        Tap(*Panel, path);
        WaitForScreens();
    }
    /// Returns "Any arena, Breendalen*, (Nemeton)": * means selected, () means locked.
    std::string DescribeArenaCards() const {
        std::vector<std::string> cards;
        for (const auto& card : Arenas().AllArenaViews) {
            if (!card->GetObject().IsActive()) continue;
            // Any reason other than the default value counts as a lock.
            const bool isLocked = card->LockReason() != ArenaLockReason{};
            // The star goes inside the parentheses: a card that is both locked and selected would
            // read "(Nemeton*)".
            cards.push_back((isLocked ? "(" : "") + card->Title() + (card->IsSelected() ? "*" : "") +
                            (isLocked ? ")" : ""));
        }
        return base::Join(", ", cards);
    }
    std::string DescribeUnlockedTabs() const {
        std::vector<std::string> tabs;
        // The order is fixed, and locked tabs are left out even if they are checked. A new player
        // with the first tab chosen gives "battle* raid".
        for (const char* tab : {"battle", "rated", "week", "training", "raid"}) {
            const auto toggle = Panel->GetObject().Find(std::string("choice/tabs/") + tab)->Get<engine::Toggle>();
            if (toggle->IsInteractable()) tabs.push_back(tab + std::string(toggle->IsChecked() ? "*" : ""));
        }
        return base::Join(" ", tabs);
    }
    /// Presses the button on the card with this title.
    void PressPlay(const char* title) {
        RunFrames(3);
        // A title that no card has taps nothing and reports no error. A test that expects no
        // battle therefore also needs to know that the card is there, as the first test does by
        // listing the cards before it presses "Nemeton".
        for (const auto& card : Arenas().AllArenaViews)
            if (card->Title() == title) TapOn(*card->GetObject().Find("play"));
        WaitForScreens();
    }
    void SaveSettledPicture(const char* name) {
        RunFrames(20);
        SavePicture(name);
    }
    // Sends a finger press and release at the object's place on the screen instead of calling its
    // handler. Frames run after both, so the interface handles them separately. A caller can pass
    // 1 to make two taps follow each other quickly.
    void TapOn(const engine::SceneObject& object, int32_t frames = 3) {
        const Vector3f at = Panel->Camera()->WorldToScreen(object.Position());
        engine::Input::Current().Report(engine::FingerDown{1, {at.X, at.Y}});
        RunFrames(frames);
        engine::Input::Current().Report(engine::FingerUp{1});
        RunFrames(frames);
    }

    // Declared as a member so that the workflow is registered before the test opens the panel and
    // starts a battle.
    const base::Ref<RecordingWorkflow> Battles = base::Make<RecordingWorkflow>();
    engine::Handle<BattleSettingsPanel> Panel;
};

TEST_F(BattleSettingsTest, ANewPlayerFindsTheirFirstBattle) {
    GetStoredChoice().SelectedBattleMode = Rating; // from another account on this device
    Open();
    // The stored rated mode is still locked for this player, so the panel falls back to the normal
    // battle.
    EXPECT_EQ(DescribeUnlockedTabs(), "battle* raid");
    EXPECT_FALSE(Panel->GetObject().Find("choice/rated")->IsActive());
    EXPECT_EQ(DescribeArenaCards(), "Any arena, Breendalen, (Nemeton), Trollheim, (Lindisfarne), (Paris)");
    const auto arrow = Panel->GetObject().FindInChildren("pointer");
    EXPECT_TRUE(arrow->IsActiveInHierarchy());
    const auto reason = Panel->GetObject().Find("choice/locked");
    Press("choice/tabs/training");
    // Pressing a locked tab explains the lock but must not store its mode, or the player could
    // start a battle that isn't open to them yet.
    EXPECT_EQ(GetStoredChoice().SelectedBattleMode, RealtimeMultiplayer);
    EXPECT_TRUE(reason->IsActive());
    EXPECT_EQ(reason->Find("text")->Get<ZRText>()->Text(), "This opens with your first league. Battles until then: 2");
    SaveSettledPicture("SettingsLocked");
    Press("choice/tabs/battle");
    EXPECT_FALSE(reason->IsActive());
    PressPlay("Nemeton");
    // The card is listed above as locked, so its button must not start a battle.
    EXPECT_THAT(engine::CallLog::PopLines(), IsEmpty());
    PressPlay("Breendalen");
    EXPECT_THAT(engine::CallLog::PopLines(), ElementsAre("RealtimeMultiplayer Breendalen"));
    EXPECT_FALSE(Subpanels().CurrentPanel()) << "the village shows the progress of the search";
}

TEST_F(BattleSettingsTest, EachModeHasItsArenas) {
    SetBattleCount(60);
    Open();
    EXPECT_EQ(DescribeUnlockedTabs(), "battle* rated week training raid");
    EXPECT_FALSE(Panel->GetObject().FindInChildren("pointer")->IsActiveInHierarchy());
    Press("choice/tabs/rated");
    SaveSettledPicture("SettingsRated");
    EXPECT_EQ(DescribeArenaCards(), "Any arena");
    Press("choice/tabs/week");
    SaveSettledPicture("SettingsWeek");
    // Counts the active cards instead of comparing titles, so the test doesn't depend on which
    // arena the week has.
    EXPECT_EQ(Arenas().AllArenaViews.FindAll([](const auto& card) { return card->GetObject().IsActive(); }).Count(), 1);
    Press("choice/tabs/raid");
    EXPECT_FALSE(Arenas().GetObject().IsActiveInHierarchy());
    // Closing and opening again shows that the raid tab is restored from the stored choice, not
    // from the old panel.
    Press("choice/close");
    Open();
    EXPECT_EQ(DescribeUnlockedTabs(), "battle rated week training raid*") << "the settings are kept";
    // The raid page has its own button that leads back to the normal battle, so the checked tab
    // has to follow.
    Press("choice/raid/buttons/battle");
    EXPECT_EQ(DescribeUnlockedTabs(), "battle* rated week training raid");
    Press("choice/tabs/raid");
    Press("choice/tabs/training");
    // Training has no "Any arena" card: the player has to pick one arena.
    EXPECT_EQ(DescribeArenaCards(), "Breendalen, (Nemeton), Trollheim, (Lindisfarne), (Paris)");
    PressPlay("Trollheim");
    EXPECT_THAT(engine::CallLog::PopLines(), ElementsAre("Training Trollheim"));
}

TEST_F(BattleSettingsTest, ABattleNeedsHeroes) {
    // MinCharactersCountToFire is how many heroes a player has to keep, and also how many a battle needs.
    Environment->ChangeBalance(&BalanceManager::GeneralSettings,
                               [](auto& rules) { rules.MinCharactersCountToFire = 99; });
    Open();
    PressPlay("Breendalen");
    StepUntil([] { return GetShownType() == UIMessageBoardType::NoCharactersForStartBattle; });
    EXPECT_THAT(engine::CallLog::PopLines(), IsEmpty());
    // The panel closes although no battle has started, so that the message is not left behind it.
    EXPECT_FALSE(Subpanels().CurrentPanel());
    Hide();
}

// Follows one rule through several changes: a friend who is online and not ready locks the cards,
// and one who is offline doesn't. Each change arrives while the panel is open, so the cards have
// to update without being reopened.
TEST_F(BattleSettingsTest, PlayersCanPlayWithoutAbsentFriends) {
    SetBattleCount(60);
    const int32_t other = LeadGroup(Rating);
    // Reports a new state for the friend's account through the session, as the panel has to react
    // to the change itself.
    const auto notify = [&](ZR::MetagameService::SessionState state) {
        ZR::MetagameService::SessionStateContainer container;
        container.AccountId = other;
        container.State = state;
        Session->ChangeSpecificAccountSessionState(container);
    };
    Open();
    EXPECT_EQ(DescribeArenaCards(), "(Any arena)");
    notify(ZR::MetagameService::SessionState::Offline);
    EXPECT_EQ(DescribeArenaCards(), "Any arena");
    // Adds a third account. If the local player is 7, the friend is 8 and the new one is 9. The
    // cards lock again although 8 is still offline.
    Host->SendToClient<ZR_MultiplayerCore::CmdAcceptInviteInBattleGroupSpecificAccountDesc>(
        [=](auto& message) { message.InvitePlayerDesc.AccountID = other + 1; });
    EXPECT_EQ(DescribeArenaCards(), "(Any arena)") << "another friend has joined the group";
    // Takes the third player out again, so that the friend's state alone decides in the training
    // checks below.
    Session->LeaveBattleGroup(other + 1);
    Press("choice/tabs/training");
    EXPECT_EQ(DescribeArenaCards(), "Breendalen, (Nemeton), Trollheim, (Lindisfarne), (Paris)");
    notify(ZR::MetagameService::SessionState::Online);
    EXPECT_EQ(DescribeArenaCards(), "(Breendalen), (Nemeton), (Trollheim), (Lindisfarne), (Paris)");
    notify(ZR::MetagameService::SessionState::Offline);
    // Drops the messages that the set-up and the tabs have caused, so the last check covers just
    // the press on the card.
    Host->PopMessages();
    PressPlay("Trollheim");
    EXPECT_THAT(engine::CallLog::PopLines(), ElementsAre("Training Trollheim"));
    EXPECT_THAT(Host->PopMessages(), IsEmpty()) << "the group has chosen another battle, so it isn't notified";
}

/// The screen covers the chat, where the group reports why it can't start. So it shows these messages itself.
TEST_F(BattleSettingsTest, TheLeaderSeesWhyTheGroupCannotFight) {
    SetBattleCount(60);
    LeadGroup(RealtimeMultiplayer);
    ZR::MetagameService::Chats::ChannelDesc channel;
    // The panel can only tell that a message concerns the group if the group, the channel and the
    // message share this ID.
    channel.ID = PlayerSession().BattleGroup.ChannelID = 50;
    channel.ChannelType = ZR::MetagameService::Chats::ChannelType::BattleGroup;
    Session->CommunicationController->OnReceiveChannelCreated(channel, {Village().AccountID});
    Open();
    const auto reason = Panel->GetObject().Find("choice/locked");
    ZR::MetagameService::Chats::ChatMessageDto message;
    message.ChannelId = channel.ID;
    message.Sender.PlayerName = "Bob";
    message.Text = "can't fight in this arena yet.";
    using enum ZR::MetagameService::Chats::ChatMessageSenderDto::Kind;
    // The group's news have the type of a clan's news: ClanMember.
    for (const auto sender : {Player, ClanMember}) {
        // Gives the second message an ID of its own, so it can't be taken for a repeat of the
        // first.
        ++message.Id;
        message.Sender.Type = sender;
        Session->CommunicationController->OnReceiveChannelMessage(message);
        EXPECT_EQ(reason->IsActive(), sender == ClanMember)
            << "messages that players have written are only shown in the chat";
    }
    // The panel puts the sender's name in front of the text, as the news itself doesn't say who
    // can't fight.
    EXPECT_EQ(reason->Find("text")->Get<ZRText>()->Text(), "Bob: can't fight in this arena yet.");
    SaveSettledPicture("SettingsGroupStays");
}

TEST_F(BattleSettingsTest, TheLeaderChoosesTheGroupsBattle) {
    SetBattleCount(60);
    const int32_t other = LeadGroup(WeeklyMod), me = Village().AccountID;
    GetStoredChoice().SelectedRaidMode = true; // chosen before the player joined the group
    Open();
    // The group's weekly mode wins over the stored raid choice.
    EXPECT_EQ(DescribeUnlockedTabs(), "battle rated week* training raid");
    Host->PopMessages();
    Press("choice/tabs/training");
    EXPECT_EQ(DescribeArenaCards(), "(Breendalen), (Nemeton), (Trollheim), (Lindisfarne), (Paris)");
    // Looking at the training tab isn't a choice for the group, so the host hears nothing. The
    // battle tab below does change the group's settings and sends them.
    EXPECT_THAT(Host->PopMessages(), IsEmpty());
    Press("choice/tabs/battle");
    EXPECT_THAT(Host->PopMessages(), ElementsAre(testing::HasSubstr("CmdChangeSettingsBattleGroupDesc")));
    EXPECT_EQ(PlayerSession().BattleGroup.BattleMode, RealtimeMultiplayer);

    // From here on the local player is a member, not the leader. Apart from raids, just the tab of
    // the group's mode stays unlocked, and the cards show what the leader has chosen.
    PlayerSession().UpdateAdminPlayer(other);
    EXPECT_EQ(DescribeUnlockedTabs(), "battle* raid");
    EXPECT_EQ(DescribeArenaCards(), "(Any arena), (Breendalen), (Nemeton), (Trollheim), (Lindisfarne), (Paris)");
    // Once the leader is ready, the chosen card unlocks so that members can join. The other cards
    // stay locked.
    PlayerSession().BattleGroup.Players[other].ReadyForBattle = true;
    Session->ChangeBattleGroupSettings({ArenaType::Trollheim}, RealtimeMultiplayer);
    EXPECT_EQ(DescribeArenaCards(), "(Any arena), (Breendalen), (Nemeton), Trollheim*, (Lindisfarne), (Paris)");
    // An arena that this client doesn't know must not break the panel. The mode still switches to
    // rated, and its single card stays locked and unselected.
    Session->ChangeBattleGroupSettings({ArenaType(77)}, Rating); // from a newer version
    EXPECT_EQ(DescribeUnlockedTabs(), "rated* raid");
    EXPECT_EQ(DescribeArenaCards(), "(Any arena)");
    const auto& week = Arenas().WeeklyArenaView();
    Session->ChangeBattleGroupSettings(week.ArenaTypes(), WeeklyMod);
    // Checks just the lock that belongs to members, so another reason for a lock wouldn't fail
    // this line.
    EXPECT_TRUE(week.IsSelected() && !week.IsLockedBy(ArenaLockReason::NotPartyLeader));
    // A list of two arenas has no card of its own, so it is shown as "Any arena".
    Session->ChangeBattleGroupSettings({ArenaType::Trollheim, ArenaType::Breendalen}, RealtimeMultiplayer);
    EXPECT_EQ(DescribeArenaCards(), "Any arena*, (Breendalen), (Nemeton), (Trollheim), (Lindisfarne), (Paris)");
    SaveSettledPicture("SettingsGroup");
    using enum ZR::MetagameService::BattleGroupPlayerReadyState;
    // The first view is the "Any arena" card, which the leader's two arenas have selected above.
    const engine::SceneObject& play = *Arenas().AllArenaViews[0]->GetObject().Find("play");
    TapOn(play, 1);
    // The player becomes ready between the two taps, which turns the next press into a withdrawal.
    // The second tap belongs to the same double click, so it must neither withdraw nor start
    // again: one line is logged.
    PlayerSession().ReadyForBattleInBattleGroup(me, Ready);
    Environment->Clock.Advance(base::TimeSpan::FromSeconds(2));
    TapOn(play, 1); // a double click on a slow machine, which draws few frames in 2 seconds
    WaitForScreens();
    EXPECT_EQ(engine::CallLog::PopLines().size(), 1);
    EXPECT_TRUE(Subpanels().CurrentPanel()) << "the screen shows who has joined";

    // The leader withdraws while the local player is still ready. The card has to stay unlocked,
    // or the player would be stuck in the queue.
    PlayerSession().ReadyForBattleInBattleGroup(other, Leave);
    EXPECT_EQ(DescribeArenaCards(), "Any arena*, (Breendalen), (Nemeton), (Trollheim), (Lindisfarne), (Paris)");
    // On the play button, a double click is over after a second and 5 frames.
    Environment->Clock.Advance(base::TimeSpan::FromSeconds(2));
    // Also runs 20 frames, which is more than the 5 that have to pass before the button accepts a
    // new press.
    SaveSettledPicture("SettingsWaiting");
    const TestBattleSearch search;
    PressPlay("Any arena");
    EXPECT_THAT(engine::CallLog::PopLines(), ElementsAre("stops"))
        << "the player must be able to withdraw after the leader has withdrawn";
}

TEST_F(BattleSettingsTest, PenalizedPlayersSeeWhyTheyHaveToWait) {
    Open();
    // Applied while the panel is already open, so the lock has to appear without a new visit.
    MultiPlayerManager::Instance().BattleSearch().Queue.ApplyPenalty();
    const auto& card = *Arenas().ArenaViews()[0];
    TapOn(*card.GetObject().Find("lock"));
    EXPECT_TRUE(card.GetObject().Find("hint")->IsActive());
    // Choosing a tab, even the current one, has to put the hint away.
    Press("choice/tabs/battle");
    EXPECT_FALSE(card.GetObject().Find("hint")->IsActive());
    // The time passes first, and then Tick lets the queue notice it. A day is longer than this
    // penalty, so the press below starts a battle.
    Environment->Clock.Advance(std::chrono::hours(24));
    MultiPlayerManager::Instance().BattleSearch().Queue.Tick();
    PressPlay("Breendalen");
    EXPECT_EQ(engine::CallLog::PopLines().size(), 1);
}

// Opens the raid page twice: with no opponents at all, and with two opponents while the stored
// index is too high.
TEST_F(BattleSettingsTest, RaidsWorkWithAnyListOfOpponents) {
    SetBattleCount(60);
    GetStoredChoice().SelectedRaidMode = true;
    GetStoredChoice().SelectedRaidProgress = 7; // an index that the list no longer has
    // This refers to the session's own list, so clearing and filling it changes what the panel
    // reads.
    auto& opponents = PlayerSession().RaidController->ProgressDesc.RaidProgressDescs;
    opponents.Clear();
    Open();
    Press("choice/close");
    auto& arsenal = Village().Arsenal();
    // Heroes who leave the ship become raiders.
    for (const auto& hero : BXDictionary(arsenal.DrakkarCharacters())) arsenal.MoveCharacters({}, {hero.Key});
    // Two entries, with ID 11 at index 0 and ID 12 at index 1. The stored 7 fits neither, and the
    // panel is expected to show 12.
    for (const int32_t id : {11, 12}) opponents.Add({.DescID = id, .RaidCharacters = {{}}, .Reward = {.Silver = 5}});
    const auto& view = *Open().GetObject().GetInChildren<RaidSettingsView>();
    EXPECT_EQ(view.CurrentRaidProgressId(), 12);
    SaveSettledPicture("SettingsRaid");
    view.GetObject().CallInChildren("OnNextOpponentBtnClick");
    // The next opponent after index 1 wraps around to index 0, which is ID 11. The profile stores
    // the index, not the ID.
    EXPECT_EQ(view.CurrentRaidProgressId(), 11);
    EXPECT_EQ(GetStoredChoice().SelectedRaidProgress, 0);
}

/// Records which buildings the player wants to open, without opening them.
struct RecordingVillageHeader final : IVillageHeader {
    RecordingVillageHeader() { BX::Core::SingletonManual<IVillageHeader>::SetInstance(this); }
    ~RecordingVillageHeader() override { BX::Core::SingletonManual<IVillageHeader>::SetInstance(nullptr); }
    // The callback is dropped because no building is shown here.
    void ShowBuilding(VillageBuildingType type, PanelContainer::OnShown) override {
        engine::CallLog::Add(base::EnumText(type));
    }
};

TEST_F(BattleSettingsTest, TheCrewLeadsToTheScreensThatChangeIt) {
    const RecordingVillageHeader header;
    Open();
    // Reads the label anew on each call, so the values before and after the move can be compared.
    const auto might = [this] { return Panel->GetObject().Find("party/might")->Get<ZRText>()->Text(); };
    const std::string initialMight = might();
    auto& arsenal = Village().Arsenal();
    // Takes one hero off the ship while the panel is open. The might shown has to change without
    // reopening it.
    arsenal.MoveCharacters({}, {arsenal.DrakkarCharacters().Keys()[0]});
    EXPECT_NE(might(), initialMight);
    // No building opens in this test, so the buttons have to keep working: "glyphs" is pressed twice.
    for (const char* part : {"heroes", "head", "glyphs", "glyphs"}) Press(std::string("party/") + part + "/touch");
    EXPECT_THAT(engine::CallLog::PopLines(), ElementsAre("GreatHall", "Shipyard", "Shrine", "Shrine"));
}

TEST_F(BattleSettingsTest, GamepadsAndKeysReachEachButton) {
    SetBattleCount(60);
    Open();
    // Collects names instead of counting, so a failure tells which control can't be reached.
    std::vector<std::string> missing;
    // The shade isn't a button, and arena cards contain their own buttons.
    for (const auto& control : Panel->GetObject().GetAllInChildren<BX::Core::Engine::UILegacy::Control>())
        if (control->GetObject().Name() != "shade" && !control->GetObject().Get<ArenaViewBase>() &&
            !control->GetObject().Get<SelectableItem>())
            missing.push_back(control->GetObject().Name());
    EXPECT_THAT(missing, IsEmpty());
    // The fixture's own Press, which takes a path, hides the inherited one for keys, so the base
    // class has to be named.
    BoardTest::Press(engine::Key::Escape);
    WaitForScreens();
    EXPECT_FALSE(Subpanels().CurrentPanel());
}

}
