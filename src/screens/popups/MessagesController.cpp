/*
 * Decides which message the player sees next in their village. Game events and changes in the
 * containers call TryShowAnyMessage, and Tick does a pending check once the player is idle. It
 * goes through the attempts in order of priority until one returns true. What is still to be shown
 * comes from the session, from m_pending and from the saved MiscSettings, and the callbacks of the
 * boards' buttons usually record there that a message has been answered. Init and DeInit must be
 * called in pairs, because they add and remove the subscriptions.
 */
#include "screens/popups/MessagesController.h"

#include "app/device/BXInfoHelperCombo.h"
#include "app/launch/ZRApplication.h"
#include "app/loading/LoadingScreenView.h"
#include "app/profile/Profile.h"
#include "app/singletons/TickableManager.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "app/web/RequestFailure.h"
#include "async/TaskFunctions.h"
#include "base/Text.h"
#include "client/ITutorialFlow.h"
#include "client/connection/ApiGateway.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/NewsModel.h"
#include "client/village/PlayersVillage.h"
#include "client/village/SeasonControllerClient.h"
#include "client/village/VillageCompleteProcessClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageEvents.h"
#include "client/village/actions/RewardActions.h"
#include "client/village/actions/TaskActions.h"
#include "client/village/actions/TradeActions.h"
#include "engine/web/Links.h"
#include "game/balance/BalanceManager.h"
#include "game/data/kinds/RewardTypes.h"
#include "logging/AotLog.h"
#include "screens/popups/OfferBoards.h"
#include "screens/shared/HeaderPanel.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "screens/shared/rewards/EarnedRewards.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/BattleContainers.h"
#include "ui/screens/PanelType.h"
#include "ui/screens/UIVillageFrontend.h"
#include "village/rewards/RewardFacade.h"
#include "village/session/Calendar.h"
#include "village/session/GameTime.h"
#include "village/session/TutorialController.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"
#include "village/trade/PersonalOffersController.h"

using Aldermoor::Logging::AotLog;
using BX::Core::Engine::TickableManager;
using ZR_Client::Utils::StringUtils;
using ZR_Core::Managers::BalanceManager;
using Board = UIMessageBoardType;

// Without a destructor at the end of the program, the controller doesn't depend on the order in
// which other static objects are destroyed.
[[clang::no_destroy]] static const auto s_controller = base::Make<MessagesController>();

static UIMessageBoard& Boards() { return UIMessageBoard::Instance(); }
static MiscSettings& MessageSettings() { return Profile::Instance().MiscSettings; }
// Null without a village or while it has no current panel. The callers' dynamic_cast passes that
// null on.
static Panel* CurrentScreen() {
    const auto& screens = UIManager::UIVillageFrontend.Instance();
    return screens ? screens->CurrentPanel().Get() : nullptr;
}

/// Messages in order of priority. The start of a battle closes all boards, so a board counts as shown only when the
/// player has answered it. Otherwise, it appears again after the battle, except for personal offers and the request to
/// rate the game.
struct MessagesController::Attempts {
    // The order is more than a priority. TryShowBattleReward updates LeagueChanged even if it has
    // no result to show, so it must come before TryShowLeagueChanged. It also leads to the rewards
    // that TryShowLeagueReward offers in a later check. New lessons come before completed tasks,
    // and waiting lessons after them.
    static constexpr bool (MessagesController::*ByPriority[])() = {
        &MessagesController::TryShowLeagueReset,     &MessagesController::TryShowLeagueStart,
        &MessagesController::TryShowDailyRewards,    &MessagesController::TryShowLocalNews,
        &MessagesController::TryShowBattleReward,    &MessagesController::TryShowMaintenanceNews,
        &MessagesController::TryShowLeagueChanged,   &MessagesController::TryShowLeagueReward,
        &MessagesController::TryShowLevelUp,         &MessagesController::TryShowBlessingAction,
        &MessagesController::TryShowRateUsMessage,   &MessagesController::TryShowNews,
        &MessagesController::TryShowReceivedBonuses, &MessagesController::TryShowVIPStatusChange,
        &MessagesController::TryShowPersonalOffer,   &MessagesController::TryBeginNewLesson,
        &MessagesController::TryShowCompletedTask,   &MessagesController::TryBeginLesson,
    };
};

// ---- Triggers

void MessagesController::Init() {
    // Pending messages belong to one session. They survive DeInit and another Init in the same
    // session, but must not reach a different one. The comparison has to come before m_session is
    // replaced.
    if (m_session != &PlayerSession()) m_pending = {};
    m_session = base::Weak<OnlineVillage>(&PlayerSession());
    PanelContainerRegistrator::Instance().StartContainersCollection(
        Method<&MessagesController::OnContainerRegistered>(this),
        Method<&MessagesController::OnContainerDeregistered>(this));
    // The handler ignores the event's arguments, so the same lambda fits events with different
    // signatures.
    const auto subscribe = [this](auto& event) {
        m_subscriptions.Add(event, [this](const auto&...) { TryShowAnyMessage(); });
    };
    subscribe(PlayerEvents().EventProcessedBattleEndAction);
    subscribe(PlayerTasks().EventTaskCompleted);
    subscribe(PlayerTutorial().EventPackageFinished);
    subscribe(PlayerEvents().EventLeagueRewardAdded);
    subscribe(PlayerEvents().EventChestsStateChanged); // there may be new bonuses as well
    subscribe(PlayerNews().EventNewsUpdated);
    subscribe(Village().PersonalOffersController->EventOfferRegistered);
    // The flag lets TryShowVIPStatusChange confirm the new points even if they don't change the
    // status.
    m_subscriptions.Add(Village().EventVIPPointsChanged, [this](int32_t) {
        m_pending.NeedUpdateVIPPoints = true;
        TryShowAnyMessage();
    });
    // An advert claims the reward while its board is still open.
    m_subscriptions.Add(PlayerEvents().EventVictoryRewardClaimed, [this] {
        if (!m_pending.LeagueRewards.empty()) m_pending.LeagueRewards.pop_front();
    });
    TickableManager::Register(*this);
}

void MessagesController::DeInit() {
    TickableManager::Deregister(*this);
    m_subscriptions.Clear();
    // Takes the same two methods that Init passed when it started the collection.
    PanelContainerRegistrator::Instance().StopContainersCollection(
        Method<&MessagesController::OnContainerRegistered>(this),
        Method<&MessagesController::OnContainerDeregistered>(this));
}

// The debug container stays out of m_containers, so opening it neither starts a check nor blocks
// messages. Registering and deregistering use the same test to stay in balance.
static bool IsAllowContainer(const PanelContainerRegistrator::Container& container) {
    return !dynamic_cast<const UIDebug*>(container.Get());
}
void MessagesController::OnContainerRegistered(Container container) {
    if (!IsAllowContainer(container)) return;
    m_containers.Add(container);
    // When a panel closes, IsBusy may become false, so a change in activity is a reason to look
    // for messages again.
    container->EventOnActivityChanged += Method<&MessagesController::TryShowAnyMessage>(this);
}
void MessagesController::OnContainerDeregistered(Container container) {
    if (!IsAllowContainer(container)) return;
    m_containers.Remove(container);
    container->EventOnActivityChanged -= Method<&MessagesController::TryShowAnyMessage>(this);
}

/// True if a panel of this container is open that messages must not interrupt.
static bool IsBusy(const PanelContainerRegistrator::Container& container) {
    if (!container) return false; // destroyed with its scene
    if (const auto* screens = dynamic_cast<const PanelContainer*>(container.Get())) {
        // Counts as busy before looking at the current panel, which may still be the village while
        // the next one loads.
        if (screens->IsNextPanelLoading()) return true;
        const Panel* panel = screens->CurrentPanel().Get();
        // The village screen and the header are the places where messages may appear, so they
        // don't count as busy even though their container is active. Other panels, and containers
        // that aren't a PanelContainer, are decided by IsActive.
        if (!panel || dynamic_cast<const IMainVillagePanel*>(panel) || dynamic_cast<const HeaderPanel*>(panel))
            return false;
    }
    return container->IsActive();
}

bool MessagesController::IsPlayerIdle() const {
    using ZR_Client::Shared::LoadingScreenView;
    if (LoadingScreenView::Inited() && LoadingScreenView::Instance().IsShown()) return false;
    const auto* const main = dynamic_cast<const IMainVillagePanel*>(CurrentScreen());
    // If another screen is current, there is no intro to wait for. Such a screen is left to
    // IsBusy.
    if (main && !main->IntroPlayed()) return false;
    const HeaderPanel* const header = HeaderPanel::Current();
    // Messages need the header, and wait while the player is in a building or on a shortcut to
    // another place.
    if (!header || header->CurrentBuilding() || header->IsShortcutNow()) return false;
    if (CallIfRegistered(&ZR_Client::ITutorialFlow::IsPackagePlaying)) return false;
    // A board that is still loading isn't visible yet, but a second message must not start in the
    // meantime.
    const auto* const boards = UIMessageBoard::TryInstance();
    return !(boards && boards->IsLoadingPanel()) && std::ranges::none_of(m_containers, IsBusy);
}

void MessagesController::Tick() {
    // The request is used up even if the player is busy. Another event or a change in a
    // container's activity then has to ask again.
    if (!std::exchange(m_isCheckPending, false) || !IsPlayerIdle()) return;
    for (const auto tryShow : Attempts::ByPriority) {
        // A failed attempt must not block the messages after it. If TryShowLeagueReset throws a
        // base::Exception, for example, the loop logs it and goes on with TryShowLeagueStart.
        try {
            if ((this->*tryShow)()) return;
        } catch (const base::Exception&) {
            AotLog::Error(std::current_exception(), "Failed to show the player a message in their village.");
        }
    }
}

// ---- Leagues

bool MessagesController::TryShowLeagueReset() {
    const auto& bonuses = PlayerSession().ReceivedBonuses;
    const auto found = std::ranges::find_if(
        bonuses, [](const auto& bonus) { return bonus.Value.Reason == ReasonType::CompensationTrophies; });
    if (found == bonuses.end()) return false;
    const BonusTransmitterDesc& bonus = found->Value;
    if (bonus.Type() != RewardType::ChangeResourceCount)
        throw base::Exception("CompensationTrophies can add only silver");
    UpdateLeagueChangeNotification(/*skip*/ true);
    // The bonus is accepted by the button and not when the board appears, so an unanswered board
    // finds it again. The callback keeps the ID, because the reference may no longer be valid at
    // the click.
    Boards().ShowMessage(Board::LeagueReset, {.FirstButtonCallback =
                                                  [id = bonus.ID] {
                                                      PlayerActions::AcceptBonus(id);
                                                      Boards().HidePanel();
                                                  },
                                              .Args = {bonus.RewardCount()}});
    return true;
}

bool MessagesController::TryShowLeagueStart() {
    const bool isKnown = PlayerBattlePass().SeasonID != 0; // the season is 0 without a connection to the servers
    // Players without a battle get no message about a new season. NewSeasonViewed isn't touched
    // here, so the message can still come after their first battle.
    if (!isKnown || PlayerSeason().NewSeasonViewed || PlayerLeague().TotalBattles() == 0) return false;
    UpdateLeagueChangeNotification(/*skip*/ true);
    Boards().ShowMessage(Board::LeagueStart, [] {
        PlayerSeason().ViewNewSeason(PlayerSession().CancellationTokenSource.Token());
        Boards().HidePanel();
    });
    return true;
}

/// Leagues count down: after league 0, which is for new players, come 10 to 1. Players are notified of each league once
/// per season, and not when they fall back. `skip`: they already get another message about the leagues, so the current
/// league counts as known.
void MessagesController::UpdateLeagueChangeNotification(bool skip) {
    const int32_t league = PlayerLeague().LeagueNumber();
    // A reference, so the assignment at the end changes the saved settings directly.
    int32_t& witnessed = MessageSettings().LeagueLastWitnessed;
    // The step from 0 to 10 is a rise although the number grows, so the comparison below can't
    // detect it.
    const bool isFirst = witnessed == 0 && league == 10;
    // From 7 to 6 is a rise. A negative value means that no league is known yet: the current one
    // is then recorded without a message.
    const bool hasRisen = isFirst || (witnessed >= 0 && witnessed > league);
    // From 6 to 7 is a fall. `witnessed` stays 6, so returning to 6 is no rise, but reaching 5 is.
    const bool hasFallen = witnessed > 0 && witnessed < league;
    m_pending.LeagueChanged = !skip && league != MessageSettings().LeagueChangeNotified && hasRisen;
    // Keep `witnessed`: the new league's board will update it, and after a fall it remains the better league.
    if (m_pending.LeagueChanged || (hasFallen && !skip)) return;
    // Happens if the league is recorded without a message although its number is higher. With
    // `skip`, 3 and league 8 make both settings 8, so reaching 7 later counts as a rise again.
    if (witnessed < league && !isFirst) MessageSettings().LeagueChangeNotified = league;
    witnessed = league;
}

bool MessagesController::TryShowLeagueChanged() {
    if (!m_pending.LeagueChanged) return false;
    // Keeps the league that the board announces. If it changes while the board is open, the new
    // one isn't recorded as seen.
    const auto close = [this, league = PlayerLeague().LeagueNumber()] {
        MessageSettings().LeagueChangeNotified = MessageSettings().LeagueLastWitnessed = league;
        m_pending.LeagueChanged = false;
        Boards().HidePanel();
    };
    Boards().ShowMessage(Board::LeagueChanged,
                         {.FirstButtonCallback = close, .SecondButtonCallback = [close] {
                              // Records the answer and hides the board before the overlay with the
                              // bonuses opens.
                              close();
                              VillageOverlayUpperContainer::OpenLeagueBonuses(PlayerLeague().League());
                          }});
    return true;
}

bool MessagesController::TryShowLeagueReward() {
    if (m_pending.LeagueRewards.empty()) return false;
    // The reward stays at the front of the queue until EventVictoryRewardClaimed removes it. So a
    // board closed by a battle returns with the same reward.
    Boards().ShowMessage(Board::LeagueReward, {.Args = {m_pending.LeagueRewards.front()}});
    return true;
}

// ---- Battles and tasks

bool MessagesController::TryShowBattleReward() {
    UpdateLeagueChangeNotification(/*skip*/ false); // for TryShowLeagueChanged, which is called later
    auto* const overlays = VillageOverlayUpperContainer::Current();
    // The overlays may not exist yet. The results then stay in the queue for a later check.
    if (PlayerBattleResults().empty() || !overlays) return false;
    overlays->ForceShowPanel(PanelType::BattleResultsPanel, [this](const engine::Handle<Panel>& panel) {
        auto* const results = dynamic_cast<IBattleResultsPanel*>(panel.Get());
        // Checks the queue again, because the panel may open later and the results may have
        // changed by then.
        if (results && !PlayerBattleResults().empty()) ShowBattleReward(*results);
    });
    return true;
}

/// Takes the result only now that the screen is open: if a battle starts before that, the result is shown afterwards.
void MessagesController::ShowBattleReward(IBattleResultsPanel& panel) {
    // Sums up the results before the first one is taken out, so it is included. With two results
    // of 30 and 12 trophies, 42 are hidden, and the screen can then count up from the value before
    // both battles.
    int32_t unseenTrophies = 0; // the screen will add those of this battle
    for (const auto& battleResult : PlayerBattleResults()) unseenTrophies += battleResult.TotalTrophies();
    PlayerLeague().HideTrophies(unseenTrophies);
    const ZR_Core::PlayerBattleRewardDesc result = std::move(PlayerBattleResults().front());
    PlayerBattleResults().pop_front();
    panel.SetBattleResultParams(result, Village().IsRaidAvalible());
    const ZR_Core::LeagueRewardDesc& reward = result.LeagueReward;
    // League 0 and empty rewards get no board. Others wait in m_pending, because the results
    // screen is open now.
    if (reward.LeagueNumber > 0 && !reward.IsEmpty()) m_pending.LeagueRewards.push_back(reward);
}

/// Each notification task is a new level of the player.
bool MessagesController::ShowLevelUp() {
    const auto& tasks = PlayerTasks().NotificationTask();
    // Takes the first completed task whose reward is still open. If several levels were gained,
    // each check shows one, and the reward taken by the button makes way for the next.
    const auto found = std::ranges::find_if(
        tasks, [](const auto& task) { return task.Value->IsCompleted() && !task.Value->IsRewardTaken(); });
    if (found == tasks.end()) return false;
    Boards().ShowMessage(Board::AccountLevelUp, {.FirstButtonCallback =
                                                     [id = found->Value->ID()] {
                                                         PlayerActions::TakeTaskReward(id);
                                                         Boards().HidePanel();
                                                     },
                                                 .Args = {found->Value}});
    return true;
}

bool MessagesController::TryShowCompletedTask() {
    // The village screen displays the completed task itself, without a board. On another screen,
    // the attempt fails and the next one has its turn.
    auto* const main = dynamic_cast<IMainVillagePanel*>(CurrentScreen());
    return main && main->TryShowTaskLine();
}

/// Lessons don't start while a reward is offered.
static bool CanStartLesson() {
    const auto* const main = dynamic_cast<const IMainVillagePanel*>(CurrentScreen());
    return main && !main->IsOfferingReward();
}
/// Lessons that a reward has unlocked come before the next reward.
bool MessagesController::TryBeginNewLesson() {
    // The condition must come first, because the call after it may already begin a lesson.
    return CanStartLesson() && CallIfRegistered(&ZR_Client::ITutorialFlow::TryBeginNewLesson);
}
bool MessagesController::TryBeginLesson() {
    return CanStartLesson() && CallIfRegistered(&ZR_Client::ITutorialFlow::TryBeginWaitingLesson);
}

// ---- Daily rewards

bool MessagesController::TryShowDailyRewards() {
    const ZR_Core::DailyRewardsDesc& daily = PlayerSession().PlayerDesc.DailyRewardsDesc;
    // While a claim is running, the reward may still seem available, so m_isClaiming keeps the
    // board from opening again. The calendar ends with its last reward: with 7 rewards, day 7
    // still passes and day 8 doesn't.
    if (m_isClaiming || !PlayerTutorial().IsGreatHallCompleted() ||
        daily.DaysPassed > BalanceManager::Instance().DailyRewards->Rewards.Count() ||
        !PlayerSession().CanClaimDailyReward())
        return false;
    Boards().ShowMessage(Board::DailyRewards, [this] { ClaimDailyReward(); });
    return true;
}

Duskel::Async::FireAndForget MessagesController::ClaimDailyReward() {
    // A second click while the request is running ends here, so one board can't send two claims.
    if (std::exchange(m_isClaiming, true)) co_return;
    // Keeps an exception until the end, because the flag must be reset and the board hidden after
    // a failure too. Otherwise, no daily reward could be claimed any more.
    std::exception_ptr failure;
    BXList<ZR_Core::RewardDesc> rewards;
    try {
        // Read before the request, which may change RewardsTaken. With 3 rewards taken, this is
        // day 4.
        const int32_t day = PlayerSession().PlayerDesc.DailyRewardsDesc.RewardsTaken + 1;
        BXList<ZR_Core::RewardDesc> offered;
        if (PlayerSession().CanClaimDailyReward())
            offered.Add(BalanceManager::Instance().GetDailyRewardDesc(day)->Desc);
        Duskel::Async::Ignore(EarnedRewards::ShowRandomCards(offered));
        const bool isTaken = co_await PlayerActions::ClaimDailyReward();
        // Without a confirmed claim, `rewards` stays empty, so no chests are passed on below.
        if (isTaken) rewards = offered;
        // Looks for the board after the wait, because a battle may have closed it or another board
        // may have taken its place.
        auto* const board = dynamic_cast<IDailyRewardsBoard*>(Boards().CurrentMessage().Get());
        if (isTaken && board) board->ProcessResourceAnimations();
    } catch (...) {
        failure = std::current_exception();
    }
    m_isClaiming = false;
    // The boards and the village may have disappeared during the request, so both are checked
    // before they are used.
    if (UIMessageBoard::TryInstance()) Boards().HidePanel(Board::DailyRewards);
    if (UIMessageBoard::TryInstance() && HasVillage()) EarnedRewards::ShowChests(rewards);
    // A failed request ends quietly, and the reward can be offered again. Other exceptions
    // continue once everything is reset.
    if (failure && !ZR_Client::IsRequestFailure(failure)) std::rethrow_exception(failure);
}

// ---- Bonuses

namespace {

/// A board for some of the bonuses that the player has received.
struct BonusBoard {
    UIMessageBoardType Type;
    MessageBoardArgs Args;
};

/// Returns the boards in reverse order.
std::vector<BonusBoard> GetBonusBoards(const OnlineVillage& session) {
    std::vector<BonusBoard> boards;
    std::vector<std::pair<ReasonType, BXList<BonusTransmitterDesc>>> groups;
    std::vector<BonusTransmitterDesc> ungrouped;
    // Bonuses with the same reason share a board, while episodes and dice attempts get their own.
    // ShowBonuses starts at the back: two reasons X and Y and a dice attempt give X, Y, dice here,
    // and the player sees dice, Y, X.
    for (const BonusTransmitterDesc& bonus : session.ReceivedBonuses.Values()) {
        const bool isEpisode = bonus.Type() == RewardType::ComicsEpisode;
        // What can't be applied gets no board, and neither does an episode if the player already
        // has them all.
        if (!RewardFacade::IsCanApply(session, bonus)) continue;
        if (isEpisode && session.TaskController->HasEveryComicEpisode()) continue;
        if (isEpisode || bonus.Type() == RewardType::ThrowDicesAttempt) {
            ungrouped.push_back(bonus);
            continue;
        }
        auto group = std::ranges::find(groups, bonus.Reason, [](const auto& entry) { return entry.first; });
        // `group` is the end here, so reasons keep the order in which they first occur. The
        // returned iterator replaces the old one, which the insertion has invalidated.
        if (group == groups.end()) group = groups.insert(group, {bonus.Reason, {}});
        group->second.Add(bonus);
    }
    for (const auto& [reason, bonuses] : groups) boards.push_back({Board::BonusRewards, {reason, bonuses}});
    for (const BonusTransmitterDesc& bonus : ungrouped) boards.push_back({Board::UniqueBonusRewardReceived, {bonus}});
    return boards;
}

void AcceptBonuses() {
    BXList<ZR_Core::RewardDesc> rewards;
    // Collects the rewards before they are accepted, because that may empty ReceivedBonuses. A
    // bonus with a Count of 3 gives three entries, as long as it can be applied.
    for (const BonusTransmitterDesc& bonus : PlayerSession().ReceivedBonuses.Values())
        for (int32_t i = 0; i < bonus.Count && RewardFacade::IsCanApply(PlayerSession(), bonus); ++i)
            rewards.Add({bonus.Type(), bonus.BalanceDesc});
    PlayerActions::AcceptBonuses();
    EarnedRewards::ShowChests(rewards);
    Duskel::Async::Ignore(EarnedRewards::ShowRandomCards(rewards));
}

/// Shows one board after the other. After the last one, the player receives all bonuses.
void ShowBonuses(std::vector<BonusBoard> boards) {
    // `boards` must not be empty. The callback gets a copy of the remaining boards, since this
    // vector ends with the call.
    const BonusBoard board = std::move(boards.back());
    boards.pop_back();
    Boards().ShowMessage(board.Type, {.FirstButtonCallback =
                                          [boards] {
                                              Boards().HidePanel();
                                              // Nothing is accepted before the last click. If a
                                              // battle closes the second of three boards, all
                                              // bonuses are still there, and the next check starts
                                              // again with the first board.
                                              if (boards.empty()) AcceptBonuses();
                                              if (!boards.empty()) ShowBonuses(boards);
                                          },
                                      .Args = board.Args});
}

}

bool MessagesController::TryShowReceivedBonuses() {
    auto boards = GetBonusBoards(PlayerSession());
    // Also ensures that ShowBonuses gets at least one board.
    if (boards.empty()) return false;
    ShowBonuses(std::move(boards));
    return true;
}

// ---- News

static void ShowNews(bool focusOnReleaseNotes) {
    SubpanelsContainer::Open<ICommunicationsPanel>(PanelType::CommunicationsPanel,
                                                   [=](auto& screen) { screen.OpenNewsSubpanel(focusOnReleaseNotes); });
}

bool MessagesController::TryShowLocalNews() {
    const std::string& version = BXInfoHelperCombo::BundleVersion();
    const auto& settings = UIManager::Instance().NewsAnnouncerSettings();
    // Appears once per version of the app. The version is saved by either button, so an unanswered
    // board returns.
    if (!settings || !settings->ShowMessageBoard() || MessageSettings().LastViewedApplicationVersion == version)
        return false;
    const auto close = [version] {
        MessageSettings().LastViewedApplicationVersion = version;
        Boards().HidePanel();
    };
    Boards().ShowMessage(Board::LocalNews, {.FirstButtonCallback =
                                                [close] {
                                                    close();
                                                    ShowNews(/*focusOnReleaseNotes*/ true);
                                                },
                                            .SecondButtonCallback = close});
    return true;
}

/// Returns the first item that the player hasn't seen.
static const ZR_Core::NewsLocalizedDesc* FindUnseen(const NewsModel::NewsList& news,
                                                    std::optional<ZR_Core::NewsType> type) {
    // Without a type, any unseen item matches. The result points into `news`, so the list must
    // outlive it.
    return news.Find([&](const ZR_Core::NewsLocalizedDesc& item) {
        return (!type || item.NewsType() == type) && !MessageSettings().ViewedNews.Contains(item.ID);
    });
}

bool MessagesController::TryShowMaintenanceNews() {
    if (SubpanelsContainer::IsOpen(PanelType::CommunicationsPanel)) return false;
    const auto* const unseen = FindUnseen(PlayerNews().News(), ZR_Core::NewsType::Maintenance);
    if (!unseen) return false;
    // This message opens a screen instead of a board, so there is no answer to wait for, and the
    // item counts as seen immediately.
    MessageSettings().ViewedNews.Add(unseen->ID);
    ShowNews(/*focusOnReleaseNotes*/ false);
    return true;
}

bool MessagesController::TryShowNews() {
    // Stays in a local variable because `unseen` points into it. The callback and the board's
    // arguments take copies.
    const auto news = PlayerNews().MessageBoardNews();
    const auto* const unseen = FindUnseen(news, /*type*/ {});
    if (!unseen) return false;
    const auto close = [id = unseen->ID] {
        MessageSettings().ViewedNews.Add(id);
        Boards().HidePanel();
    };
    // The news screen doesn't list this item, so the first button leads to the release notes.
    Boards().ShowMessage(Board::NewsShow, {.FirstButtonCallback =
                                               [close] {
                                                   close();
                                                   ShowNews(/*focusOnReleaseNotes*/ true);
                                               },
                                           .SecondButtonCallback = close,
                                           .Args = {*unseen}});
    return true;
}

// ---- Other messages

/// Offers a discount on a character. It applies only after the player has seen this message.
bool MessagesController::TryShowPersonalOffer() {
    if (!PlayerTutorial().IsGreatHallCompleted()) return false;
    // An offer that ends at this very moment is already too late.
    const auto* const unseen = Village().PersonalOffersController->CurrentOffers().Find([](const auto& offer) {
        return IsPremiumCharacter(offer->OfferType) && !offer->IsViewedByPlayer && offer->FinishTime > GameTime();
    });
    if (unseen) ShowOfferMessage({*unseen}, /*onHide*/ nullptr);
    return unseen;
}

bool MessagesController::TryShowBlessingAction() {
    // The flag is cleared by the button, so the message returns until the player has answered it.
    if (!Village().BlessingStarted) return false;
    const auto days = std::chrono::days(Rules().FreeBlessingCountDays);
    const auto close = [] {
        Village().BlessingStarted = false;
        Boards().HidePanel();
    };
    Boards().ShowMessage(Board::BlessingAction, {.FirstButtonCallback = close, .Args = {StringUtils::Duration(days)}});
    return true;
}

/// MinWinsTotalToShowRateUs counts all battles, in spite of its name.
static bool IsTimeToRate() {
    // Either answer ends the requests for good. Otherwise, the player needs a row of wins, enough
    // battles and a pause since the last request. With a minimum of 10 and 3 wins in a row, for
    // example, 13 battles are needed.
    return ZRApplication::IsRateUsEnabled() && !MessageSettings().DidPlayerAlreadyRateUs &&
           !MessageSettings().DidPlayerChooseNoThanks &&
           !IsRecent(MessageSettings().LastRateUsMessageShowTime, std::chrono::hours(Rules().NextRateUsWaitingPeriod),
                     GameTime()) &&
           MessageSettings().WinsInRowCount >= Rules().WinsInRowToShowRateUs &&
           PlayerLeague().TotalBattles() >= Rules().MinWinsTotalToShowRateUs + Rules().WinsInRowToShowRateUs;
}

bool MessagesController::TryShowRateUsMessage() {
    if (!IsTimeToRate()) return false;
    // Both values change when the board appears, not with the answer. If a battle closes it, the
    // waiting period and the row of wins start again.
    MessageSettings().LastRateUsMessageShowTime = GameTime();
    MessageSettings().WinsInRowCount = 0;
    // Takes a reference to the setting that belongs to the button, and saves at once.
    const auto saveAnswer = [](bool& answer) {
        answer = true;
        Profile::Instance().SaveMiscSettings();
        Boards().HidePanel();
    };
    Boards().ShowMessage(Board::RateUs,
                         {.FirstButtonCallback =
                              [=] {
                                  // Stored before the link opens, so the answer counts even if the
                                  // player doesn't come back to the game.
                                  saveAnswer(MessageSettings().DidPlayerAlreadyRateUs);
                                  engine::OpenLink(ApiGateway::Url("support/rate"));
                              },
                          .SecondButtonCallback = [=] { saveAnswer(MessageSettings().DidPlayerChooseNoThanks); }});
    return true;
}

bool MessagesController::TryShowVIPStatusChange() {
    const auto getStatus = [](int32_t points) { return BalanceManager::Instance().GetVIPStatusByVIPPoints(points); };
    const auto status = getStatus(Village().VIPPoints());
    const auto previous = getStatus(Village().PrevVIPPoints());
    // Compares the statuses and not the points. New points within the same status need no board,
    // so they are confirmed here, once for each time the flag was set.
    if (previous == status) {
        if (std::exchange(m_pending.NeedUpdateVIPPoints, false)) PlayerActions::ConfirmChangeVIPStatus();
        return false;
    }
    PlayerActions::ClaimTitleRings();
    // The new status is confirmed with the answer. Until then, the two statuses differ and a later
    // check shows the board again.
    const auto close = [] {
        Boards().HidePanel();
        PlayerActions::ConfirmChangeVIPStatus();
    };
    Boards().ShowMessage(Board::VIPStatusChanged, {.FirstButtonCallback = close,
                                                   .SecondButtonCallback =
                                                       [close] {
                                                           close();
                                                           SubpanelsContainer::Open(PanelType::PlayerTitlePanel);
                                                       },
                                                   .Args = {TextProvider::GetVIPStatusTitle(status)}});
    return true;
}
