/*
 * Implements the arena cards: their texts and pictures, the locks that block them and the button
 * that starts or leaves a battle search. The base class does the drawing and asks the derived
 * cards for content through virtual methods. Lock reasons are bits of one mask that several
 * callers set and clear independently, and UpdateLockView() redraws the card from the mask, the
 * toggle and the group state. A card for a single arena needs its settings before SetBattleMode()
 * or UpdateInfo() of the base class runs, because the content methods read them.
 */
#include "screens/queue/ArenaViews.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "client/IMainManagerClient.h"
#include "client/connection/OnlineVillage.h"
#include "client/presentation/utils/PictureUtils.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "engine/routine/Time.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/BattleSessionSettings.h"
#include "game/data/kinds/States.h"
#include "protocol/lobby/IBattleSearch.h"
#include "screens/queue/ArenaSelectorUtils.h"
#include "ui/manager/UIManager.h"
#include "ui/toggles/TabBehaviour.h"
#include "village/session/TutorialController.h"
#include "village/session/WeeklyModeController.h"

using enum ArenaLockReason;
using ZR_Core::Managers::BalanceManager;

DESCRIBE(ArenaViewBase::WinConditionSettings, Condition, Icon)
DESCRIBE(ArenaViewBase, Base<UIBehaviourBase>, _arenaTitle, _durationLabel, _arenaWinConditionLabel,
         _arenaWinConditionIcon, _arenaWinConditionLabelSettings, _toggle, _arenaPreview, _materialDuplicator,
         _contextMenuOpener, _playButton, _lockButton, _lockImage, _lockDummy, _lockText, _lockHint, _lockHintText,
         _groupLeaderSelectionDummy, _groupLeaderSelectionHintDummy, _waitingForGroupDummy, _effectTag,
         OPERATION(OnGroupLeaderSelectionIconClick))
DESCRIBE(SingleArenaView, Base<ArenaViewBase>)
DESCRIBE(ArenaView, Base<SingleArenaView>, m_new)
DESCRIBE(WeeklyArenaView, Base<SingleArenaView>)
DESCRIBE(RandomArenaView, Base<ArenaViewBase>)

static bool IsInGroup() { return Village().IsInBattleGroup(); }
// The group check comes first, so the session is asked about readiness only while there is a
// battle group.
static bool IsReadyInGroup() {
    return IsInGroup() && PlayerSession().IsPlayerReadyForBattleInBattleGroup(PlayerSession().AccountID);
}

// ---- Life cycle

void ArenaViewBase::OnInit() {
    _materialDuplicator->Init();
    // The group markers depend on whether the card is selected, so a change of the toggle must
    // redraw them too.
    m_subscriptions.Add(_toggle->EventChanged, [this](bool) { UpdateLockView(); });
    // The card's own control is optional. Without it, the card is selected through its toggle
    // alone.
    if (Control()) m_subscriptions.Add(Control()->EventClick, Method<&ArenaViewBase::Choose>(this));
    m_subscriptions.Add(_lockButton->EventClick, Method<&ArenaViewBase::OnLockClick>(this));
    m_subscriptions.Add(_playButton->EventClick, Method<&ArenaViewBase::OnPlayClick>(this));
    m_subscriptions.Add(UIManager::Instance().ControlInput().EventControlDown, [this](const auto&) { HideHints(); });
    HideHints();
    UpdateLockView();
}

void ArenaViewBase::OnDeInit() { _materialDuplicator->DeInit(); }

// ---- Content

std::string ArenaViewBase::FormatMinutes(const std::string& minutes) {
    return minutes + " " + StringExt::Translate("lbl_min");
}

// Sets the parts that UpdateInfo() leaves out: the duration and the lock for the required level.
// It calls virtual methods that read the settings of a single arena, so those must be loaded
// first.
void ArenaViewBase::SetBattleMode(::BattleMode mode) {
    m_battleMode = mode;
    _durationLabel->SetText(Duration());
    UpdateLock(!IsAvailable(), NotAvailableForPlayer);
}

void ArenaViewBase::UpdateInfo() {
    _arenaTitle->SetText(Title());
    SetSprite(_arenaPreview, PreviewPath());
    _contextMenuOpener->Text() = Description();
    UpdateWinCondition();
}

static ArenaViewBase::WinConditionType GetWinCondition(ArenaType arena) {
    using enum ArenaViewBase::WinConditionType;
    const auto condition = BalanceManager::Instance().BattleSettings[arena]->WinCondition;
    // This flag is tested first and wins: an arena that has it and also has control points is
    // shown as Drakkars.
    if (HasAnyFlag(condition, ZR_Core::WinCondition::AllDrakkarsDead)) return Drakkars;
    return ZR::MetagameService::HasControlPoints(arena) ? ControlPoints : Combat;
}

void ArenaViewBase::UpdateWinCondition() {
    const BXList<ArenaType> arenas = ArenaTypes();
    // A win condition can be shown only if the card stands for exactly one arena. The random card
    // therefore shows none with three arenas or with zero, but shows that arena's condition when a
    // single one is left.
    _arenaWinConditionIcon->SetOn(arenas.Count() == 1);
    if (arenas.Count() != 1) return _arenaWinConditionLabel->SetText("");
    const WinConditionType condition = GetWinCondition(arenas[0]);
    const auto* const labelSettings = _arenaWinConditionLabelSettings.Find(
        [&](const WinConditionSettings& settings) { return settings.Condition == condition; });
    // If no entry matches, the icon keeps its previous sprite while the label still changes.
    if (labelSettings) _arenaWinConditionIcon->Sprite = labelSettings->Icon;
    _arenaWinConditionLabel->SetText(StringExt::Translate(base::Format("lbl_win_condition_{0}", condition)));
}

// ---- Selection and locks

void ArenaViewBase::Choose() {
    // The click comes from the card's control and not from the toggle, so the lock has to be
    // checked here. UpdateLockView() makes the toggle of a locked card not interactable.
    if (_toggle->IsInteractable()) _toggle->SetChecked(true);
}

void ArenaViewBase::ForceSelection() {
    // Unlike Choose(), this ignores the locks, so a locked card can be selected from code.
    _toggle->SetChecked(true);
    if (const auto toggleHelper = _toggle->GetObject().Get<ToggleHelper>()) toggleHelper->ForceToggleOn();
}

void ArenaViewBase::UpdateLock(bool isLocked, ArenaLockReason reason) {
    // Reasons are independent bits. If NotAvailableForPlayer and ArenaDisabled are set (1 | 4 =
    // 5), clearing ArenaDisabled leaves 1 and the card stays locked. Clearing the other one as
    // well gives 0 and unlocks it. Setting a reason twice has no further effect, so one call
    // clears it.
    m_lockReason = isLocked ? m_lockReason | reason : m_lockReason & ~reason;
    UpdateLockView();
}

void ArenaViewBase::UpdateLockView() {
    const bool isLocked = m_lockReason != ArenaLockReason{};
    // The lock button still has the state of the previous call here, so this detects the change
    // from locked to unlocked. It must stay above the line that switches the button.
    if (!isLocked && _lockButton->GetObject().IsActive()) HideHints(); // they explained the lock
    ImageUtils::EnabledDesaturation(*_arenaPreview, isLocked);
    _toggle->SetInteractable(!isLocked);
    _playButton->GetObject().SetActive(!isLocked);
    _lockButton->GetObject().SetActive(isLocked);
    _lockImage->GetObject().SetActive(IsLockedBy(NotAvailableForPlayer | ArenaDisabled));
    // When both reasons apply, the dummy for the level stays hidden, because reaching the level
    // alone wouldn't unlock the arena.
    _lockDummy->SetActive(IsLockedBy(NotAvailableForPlayer) && !IsLockedBy(ArenaDisabled));
    _lockText->SetText(IsLockedBy(NotAvailableForPlayer) ? LockMessage() : "");
    for (const Part& part : {_groupLeaderSelectionDummy, _waitingForGroupDummy})
        part->SetActive(IsSelected() && IsReadyInGroup());
}

// ---- Hints

void ArenaViewBase::ShowHint(const std::string& text) {
    _lockHintText->SetText(text);
    _lockHint->SetActive(true);
}

void ArenaViewBase::HideHints() {
    _lockHint->SetActive(false);
    _groupLeaderSelectionHintDummy->SetActive(false);
}

// ---- Buttons

void ArenaViewBase::OnLockClick() {
    // One click gives at most one hint. The reasons below are tried in the order of the list, so
    // with NotPartyLeader and RatedOnlySolo both set, the player reads about the party leader.
    if (IsLockedBy(NotAvailableForPlayer | ArenaDisabled)) return; // the card says why
    // InvalidBattleMode isn't in the list, because the panel shows a warning about it.
    for (const auto reason :
         {NotPartyLeader, InvalidPartyMembersCount, NoviceLeagueLocked, RatedOnlySolo, PenaltyIsActive})
        if (IsLockedBy(reason)) return ShowHint(StringExt::Translate(base::Format("ArenaLockReason_{0}", reason)));
}

void ArenaViewBase::OnPlayClick() {
    const double now = engine::Time::SinceStart();
    // Clicks have no effect while a battle is loading. The manager is checked first because it may
    // not be set up yet.
    if (MainManager::Inited() && IsBattleLoading(MainManager::Instance()->CurrentGameState())) return;
    // The double click filter applies only while a search is running or the player is ready in a
    // group. Otherwise, a click is confirmed at once.
    if (CallIfRegistered(&IBattleSearch::IsAnyControllerInProcess) || IsReadyInGroup()) {
        // Ignores the second click of a double click. Each press and release takes up a frame, which may be long.
        constexpr double DoubleClick = 1;
        constexpr int32_t FramesOfDoubleClick = 5;
        // Either limit is enough to ignore the click. After a confirmation at 10.0 s in frame 600,
        // a click at 10.3 s is ignored as too early. A click at 11.5 s in frame 603 is ignored
        // too, because just 3 long frames have passed. One at 11.5 s in frame 690 counts.
        if (now - m_confirmationTime < DoubleClick || engine::Time::Frame() - m_confirmationFrame < FramesOfDoubleClick)
            return;
        // On the selected card, the button of a ready player takes back the readiness. On another
        // card, a group member gets past both returns and confirms that arena instead.
        if (IsSelected() && IsReadyInGroup()) return CallIfRegistered(&IBattleSearch::LeaveAnyBattleQueue);
        if (!IsInGroup()) return; // the player is already searching
    }
    // Stored before the event is raised, so the filter above measures from the last confirmation.
    // Leaving the queue doesn't renew these values.
    m_confirmationTime = now;
    m_confirmationFrame = engine::Time::Frame();
    EventOnConfirmed.SafeInvoke(*this);
}

// ---- Single arena

std::string SingleArenaView::Title() const { return StringExt::Translate(base::EnumText(m_settings->ArenaType)); }
std::string SingleArenaView::PreviewPath() const {
    return AssetPathProvider::GetArenaPreviewPath(m_settings->ArenaType);
}
std::string SingleArenaView::Description() const {
    return StringExt::Translate("lbl_" + base::ToLower(base::EnumText(m_settings->ArenaType)) + "_desc");
}
std::string SingleArenaView::Duration() const {
    return FormatMinutes(ArenaSelectorUtils::MinutesText(m_settings->BattleTime / 60));
}
std::string SingleArenaView::LockMessage() const {
    return StringExt::SetMessageArgs(StringExt::Translate("lbl_level_required"), m_settings->LevelRequired);
}
bool SingleArenaView::IsAvailable() const {
    return PlayerTutorial().IsArenaTypeAvailable(m_settings->ArenaType, Village().Level());
}
BXList<::ArenaType> SingleArenaView::ArenaTypes() const {
    // Handles missing settings with an empty list, while the other content methods of this class
    // dereference them.
    return m_settings ? BXList{m_settings->ArenaType} : BXList<::ArenaType>();
}

// The settings must be replaced first, since UpdateInfo() reads them. The duration and the level
// lock aren't refreshed here, so call SetBattleMode() afterwards.
void ArenaView::SetArenaType(::ArenaType arena) {
    m_settings = BalanceManager::Instance().BattleSettings[arena];
    UpdateLock(ZR::MetagameService::IsDisabled(arena), ArenaDisabled);
    UpdateInfo();
    if (!ZR::MetagameService::IsDisabled(arena)) m_new->SetArena(arena);
}

std::string ArenaView::Duration() const {
    // A disabled arena shows a notice in place of its length.
    return ZR::MetagameService::IsDisabled(ArenaType()) ? StringExt::Translate("lbl_coming_soon")
                                                        : SingleArenaView::Duration();
}

// ---- Arena of the week

void WeeklyArenaView::OnInit() {
    SingleArenaView::OnInit();
    UpdateInfo();
}

void WeeklyArenaView::UpdateInfo() {
    const auto& week = PlayerSession().WeeklyModeController->BattleSettings();
    m_settings = week ? week->Modded : nullptr;
    // In a week without an arena, the card keeps its old texts, and SetBattleMode() hides it.
    if (!m_settings) return;
    UpdateLock(ZR::MetagameService::IsDisabled(m_settings->ArenaType), ArenaDisabled);
    SingleArenaView::UpdateInfo();
}

void WeeklyArenaView::SetBattleMode(::BattleMode mode) {
    // Reads the week's settings again before they decide on the visibility below. This way the
    // card follows a new week when the mode is set again.
    if (mode == ::BattleMode::WeeklyMod) UpdateInfo();
    GetObject().SetActive(mode == ::BattleMode::WeeklyMod && m_settings);
    if (!m_settings) return;
    // The base class still applies the level lock, so the weekly mode lifts just the lock of a
    // disabled arena.
    SingleArenaView::SetBattleMode(mode);
    if (mode != ::BattleMode::WeeklyMod) return;
    // UpdateInfo has locked the card if its arena is disabled. In the weekly mode, the arena can be played anyway.
    UpdateLock(/*isLocked*/ false, ArenaDisabled);
    UpdateLock(ArenaSelectorUtils::IsNovice(), NoviceLeagueLocked);
}

// ---- Random arena

void RandomArenaView::OnInit() {
    ArenaViewBase::OnInit();
    UpdateInfo();
}

std::string RandomArenaView::Title() const { return StringExt::Translate("Random"); }
std::string RandomArenaView::PreviewPath() const { return AssetPathProvider::GetRandomArenaPreviewPath(); }
std::string RandomArenaView::Description() const { return StringExt::Translate("lbl_random_desc"); }

std::string RandomArenaView::Duration() const {
    const auto [shortest, longest] = ArenaSelectorUtils::CalculateBattleTimes();
    // The shortest time is 0 if the player can't select any arena.
    if (shortest <= 0) return FormatMinutes("-");
    const std::string from = ArenaSelectorUtils::MinutesText(shortest), to = ArenaSelectorUtils::MinutesText(longest);
    // Compares the rounded texts and not the numbers: 7.5 and 7.501 minutes both become "7.5", so
    // the card shows one value instead of a range from 7.5 to 7.5.
    return FormatMinutes(from == to ? from : from + "-" + to);
}

BXList<ArenaType> RandomArenaView::ArenaTypes() const {
    // In development mode, the selectable arenas can include those for development, so they are
    // removed here.
    return ArenaSelectorUtils::SelectableArenas().FindAll(
        [](ArenaType arena) { return !ZR::MetagameService::IsDevelopmentOnly(arena); });
}

void RandomArenaView::SetBattleMode(::BattleMode mode) {
    ArenaViewBase::SetBattleMode(mode);
    // Both locks below are set or cleared on each call, so a reason from the previous mode doesn't
    // linger. With a single selectable arena, the card is locked in the other modes but stays open
    // in the rated one.
    const bool isRated = mode == ::BattleMode::Rating;
    // In rated battles, players can't choose an arena, so this card is the only one.
    UpdateLock(!ArenaSelectorUtils::HasMultipleSelections() && !isRated, ArenaDisabled);
    UpdateLock(isRated && ArenaSelectorUtils::IsNovice(), NoviceLeagueLocked);
}
