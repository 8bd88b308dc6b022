#include "client/hud/menu/BattleSubpanels.h"

#include "app/texts/StringExt.h"
#include "app/utils/Assert.h"
#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/battle/session/IBattleHostConnection.h"
#include "client/battle/session/IBattleVillage.h"
#include "client/hud/frontend/UIFrontend.h"
#include "client/hud/result/StatisticsSubpanel.h"
#include "client/input/InputController.h"
#include "client/presentation/utils/PictureUtils.h"
#include "client/workflow/ClientWorkflow.h"
#include "engine/routine/Time.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/ChangeSoulController.h"
#include "game/characters/CharacterManager.h"
#include "game/data/balance/BattleBalance.h"
#include "ui/devices/CursorController.h"
#include "ui/manager/UIManager.h"
#include "ui/timers/TimerWaiter.h"

using BX::Core::Engine::Assert;

DESCRIBE(BattleSubpanels, Base<SubpanelContainer>, m_gamepad, m_toggleButtonsDummy, m_toggleGroup, m_holder,
         m_battleCharactersSubpanel, m_statisticsSubpanel, m_miniMapSubpanel, m_charactersSelectable,
         m_statisticsSelectable, m_minimapSelectable, m_infoArea, m_surrenderButton, _surrenderButtonControl,
         m_surrenderLabel, _surrenderLabel, _timeToSurrenderDummy, _timerToSurrender, m_leaveButton,
         m_returnToVillageButton, m_charactersButton, m_fightAgainButton, m_keyboardLayoutButton, m_toBattleButton,
         m_appearDelayOnBattleEnd, m_appearDelayOnAllCharactersDead, OPERATION(OnToBattleButtonClick),
         OPERATION(OnSurrenderButtonClick), OPERATION(OnLeaveButtonClick), OPERATION(OnReturnToVillageButtonClick),
         OPERATION(ShowBattleCharactersSubpanel), OPERATION(OnLBClick), OPERATION(OnRBClick))

namespace {
bool IsAnyFinish() { return ::IsAnyFinish(Session().SessionState()); }
bool IsAllCharactersDead() { return LocalHeroTracker::AreAllDead(LocalPlayerInfo().AccountID); }
ZR_Core::Team::TeamPlayerInfo& TeamPlayer() { return *Session().GetPlayerTeam().Players[LocalPlayerInfo().AccountID]; }
/// Returns the key that closes the menu or, on a touchscreen, "A tap on the score".
std::string CloseKeyLabel() {
    const CursorController& cursor = CursorController::Instance();
    if (!cursor.IsKeyboardGamepadPresent()) return StringExt::Translate("lbl_tap_on_score");
    return cursor.IsGamepadPresent() ? "B" : "Escape";
}
/// The companion that plays the hero with this ID.
base::Ptr<SessionInfoAI> CompanionOf(int32_t characterId) {
    for (const auto& companion : LocalPlayerInfo().AIs()) {
        const auto character =
            Session().BattleController->CharacterManager->TryGetCharacterHuman(companion->CharacterUID());
        if (companion->CharacterValid() && character && character->DBID == characterId) return companion.Get();
    }
    return nullptr;
}
}

// ---- Opening and closing

/// The menu opens by itself when all of the player's heroes are dead, and at the end of the battle. The first time, it
/// appears after a delay, so that the player sees what has happened.
void BattleSubpanels::CreateShowAsyncWaiters() {
    UIFrontend* frontend = Frontend();
    if (!frontend) return;
    frontend->ReleaseBlock(); // the button that has opened the menu can also close it
    if (frontend->BattleSubpanelsSubpanelShownWithDelay) return;
    const float delay = IsAnyFinish()           ? m_appearDelayOnBattleEnd
                        : IsAllCharactersDead() ? m_appearDelayOnAllCharactersDead
                                                : 0;
    if (delay <= 0) return;
    Waiters.Add(base::Make<TimerWaiter>(delay));
    frontend->BattleSubpanelsSubpanelShownWithDelay = true;
}

void BattleSubpanels::Show() {
    SubpanelContainer::Show();
    if (const auto input = MainManager::Instance()->InputController()) input->SetBattleSubpanelsVisible(true);
    m_toggleButtonsDummy->SetActive(false); // buttons elsewhere open each tab
    m_surrenderButtonRenderers = m_surrenderButton->GetAllInChildren<engine::Image>(engine::Inactive::Included);
    m_returnToVillageButton->SetActive(false);
    SubscribeToBattle();
    SelectOwnHero();
    RefreshAll();
}

/// Selects the hero that the player controls.
void BattleSubpanels::SelectOwnHero() {
    const auto player = Session().GetLocalPlayer();
    const auto ship = Session().BattleController->DrakarManager->GetCharacterDrakar(LocalPlayerInfo().AccountID);
    if (player && ship) return OnCharacterSelected(ship->GetCharacter(player->DBID));
    m_selectionSubscriptions.Clear();
    m_selectedCharacter = nullptr;
    RefreshRespawn();
}

void BattleSubpanels::Hide() {
    if (const auto input = MainManager::Instance()->InputController()) input->SetBattleSubpanelsVisible(false);
    m_battleSubscriptions.Clear();
    m_selectionSubscriptions.Clear();
    m_surrenderButtonRenderers.Clear();
    SubpanelContainer::Hide();
}

void BattleSubpanels::OnTick() { RefreshSurrenderButtonState(); }

void BattleSubpanels::SubscribeToBattle() {
    const auto subscribe = [this](auto& event, auto handler) { m_battleSubscriptions.Add(event, std::move(handler)); };
    BattleController& battle = *Session().BattleController;
    subscribe(Session().EventSessionStateChanged, Method<&BattleSubpanels::OnSessionStateChanged>(this));
    subscribe(Session().SessionController->EventCharacterSurrenderChange, [this](Team&, int32_t, bool) {
        RefreshControlStates(/*showInfo*/ false);
        RefreshInfoAreaState();
    });
    subscribe(Session().SessionController->EventChangeWaitSurrender,
              [this](TeamType, bool) { RefreshInfoAreaState(); });
    subscribe(m_toggleGroup->EventSelectedToggleChange,
              [this](UIToggleBehaviour&) { OnTabSelected(m_toggleGroup->SelectedIndex()); });
    if (const auto characters = engine::As<IBattleCharactersSubpanel>(m_battleCharactersSubpanel))
        subscribe(characters->EventCharacterSelected, Method<&BattleSubpanels::OnCharacterSelected>(this));
    if (const auto input = MainManager::Instance()->InputController())
        subscribe(input->EventPlayerChanged, [this](base::Ptr<CharacterHuman>) {
            // In the heroes tab, the player chooses.
            CurrentSubpanel(*m_holder) == m_battleCharactersSubpanel ? RefreshRespawn() : SelectOwnHero();
        });
    subscribe(BattleClient().RespawnControllerClient().EventLocalRespawnTimerFinished,
              [this](int32_t) { RefreshRespawn(); });
    subscribe(battle.ChangeSoulController->EventSoulChangeTimerFinished, [this](int32_t accountId) {
        if (accountId == LocalPlayerInfo().AccountID) RefreshRespawn();
    });
    subscribe(battle.CharacterManager->EventCharacterDead, Method<&BattleSubpanels::OnCharacterDead>(this));
}

// ---- Tabs

void BattleSubpanels::SelectTab(int32_t index, const engine::Handle<SelectableItem>& focus) {
    m_toggleGroup->SetSelectedIndex(index);
    if (m_gamepad && focus) m_gamepad->SelectItem(focus);
}

void BattleSubpanels::OnTabSelected(int32_t index) {
    const engine::Handle<Subpanel>* const tabs[] = {&m_statisticsSubpanel, &m_battleCharactersSubpanel,
                                                    &m_miniMapSubpanel};
    if (index < 0 || size_t(index) >= std::size(tabs))
        Assert::Throw("Invalid index for tabs toggle.", this);
    else if (const auto& tab = *tabs[index]; tab && CurrentSubpanel(*m_holder) != tab)
        ShowSubPanel(*m_holder, *tab);
    RefreshControlStates(/*showInfo*/ true);
}

/// Lets gamepads select the items of the tabs, see GamepadFrames.
void BattleSubpanels::InitSubpanel(Subpanel& subpanel) {
    SubpanelContainer::InitSubpanel(subpanel);
    m_frames.AddSubpanel(subpanel);
}
void BattleSubpanels::DeInitSubpanel(Subpanel& subpanel) {
    m_frames.RemoveSubpanel(subpanel);
    SubpanelContainer::DeInitSubpanel(subpanel);
}

// ---- State of the buttons

void BattleSubpanels::RefreshAll() {
    RefreshControlStates(/*showInfo*/ true);
    RefreshRespawn();
}
void BattleSubpanels::RefreshRespawn() {
    RefreshToBattleButtonState();
    RefreshInfoAreaState();
}

void BattleSubpanels::RefreshControlStates(bool showInfo) {
    const BattleSessionState state = Session().SessionState();
    const bool isFinished = state == BattleSessionState::BattleFinished;
    constexpr float TimeToSee = 0.8f; // in seconds; the player may still be pressing buttons for the battle
    if (isFinished && !m_returnToVillageButton->IsActive()) m_minReturnTime = engine::Time::SinceStart() + TimeToSee;
    m_returnToVillageButton->SetActive(isFinished);
    m_charactersButton->SetActive(!isFinished && m_toggleGroup->SelectedIndex() != CharactersTabIndex);
    for (const auto& unused : {m_fightAgainButton, m_keyboardLayoutButton})
        if (unused) unused->SetActive(false);
    RefreshSurrenderButtonState();
    if (m_gamepad) m_gamepad->SetStartItem(GamepadStartItem()->Get<ISelectableItem>());
    m_leaveButton->SetActive(!isFinished && IsAllCharactersDead() && m_toggleGroup->SelectedIndex() != MapTabIndex);
    if (showInfo && state == BattleSessionState::WaitStartBattle) m_infoArea->Show();
    m_surrenderLabel->SetText(
        StringExt::Translate(TeamPlayer().IsSurrendered ? "lbl_decline_surrender" : "lbl_accept_surrender"));
}

/// The item that is selected first. During the battle, an accidental press must neither surrender nor leave.
engine::Handle<engine::SceneObject> BattleSubpanels::GamepadStartItem() const {
    if (Session().SessionState() == BattleSessionState::BattleFinished) return m_returnToVillageButton;
    return IsAllCharactersDead() ? m_charactersButton : engine::Handle(m_toBattleButton->GetObject());
}

void BattleSubpanels::RefreshSurrenderButtonState() {
    m_surrenderButton->SetActive(!IsAnyFinish() && !IsAllCharactersDead());
    if (!m_surrenderButton->IsActive()) return;
    const BattleController& battle = *Session().BattleController;
    const bool canSurrender = battle.CanSurrender();
    if (_surrenderButtonControl->GetObject().IsActive() != canSurrender) {
        _surrenderButtonControl->GetObject().SetActive(canSurrender);
        for (const auto& image : m_surrenderButtonRenderers) ImageUtils::EnabledDesaturation(*image, !canSurrender);
        const auto& colors = UIManager::Instance().ColorSettings();
        _surrenderLabel->SetStyleColor(canSurrender ? colors.GetContextMenuButtonActive()
                                                    : colors.GetContextMenuButtonInactive());
    }
    const float seconds = battle.IsSurrenderDelayed() ? battle.TimeToAllowSurrender() : 0;
    _timeToSurrenderDummy->SetActive(seconds > 0);
    if (seconds <= 0) return;
    const auto wholeSeconds = int32_t(std::nearbyint(seconds));
    _timerToSurrender->SetText(base::Format("{0:D2}:{1:D2}", wholeSeconds / 60, wholeSeconds % 60));
}

void BattleSubpanels::RefreshToBattleButtonState() {
    const bool isShown = !IsAnyFinish() && !IsAllCharactersDead();
    m_toBattleButton->GetObject().SetActive(isShown);
    if (isShown) m_toBattleButton->SetActive(CanGoToBattle());
}

/// True if the selected hero can join the fight, or if the player controls it or can take it over from a companion.
bool BattleSubpanels::CanGoToBattle() const {
    if (!m_selectedCharacter) return false;
    const auto player = Session().GetLocalPlayer();
    const bool canChangeSoul = Session().BattleController->ChangeSoulController->CanChangeSoul(LocalPlayerInfo());
    const int32_t chosen = m_selectedCharacter->DBID();
    if (player && player->DBID == chosen) return true;
    switch (m_selectedCharacter->State()) {
    case DrakarCharacterState::Wait:
        return BattleClient().RespawnControllerClient().IsAnyRespawnSlotAvailable(LocalPlayerInfo().AccountID) &&
               (!player || canChangeSoul);
    case DrakarCharacterState::InBattle: return canChangeSoul && CompanionOf(chosen);
    default: return false;
    }
}

void BattleSubpanels::RefreshInfoAreaState() {
    const auto show = [this](const char* key) { m_infoArea->ShowMessage(StringExt::Translate(key)); };
    const auto showIfAllDead = [&] {
        if (IsAllCharactersDead())
            m_infoArea->ShowMessage(
                StringExt::SetMessageArgs(StringExt::Translate("lbl_all_characters_dead"), CloseKeyLabel()));
        else
            m_infoArea->Hide();
    };
    if (TeamPlayer().IsSurrendered && !IsAnyFinish())
        return show(Session().SessionController->TeamToSurrender == &Session().GetPlayerTeam() ? "lbl_team_surrenders"
                                                                                               : "lbl_you_surrender");
    const BattleSessionState state = Session().SessionState();
    const int32_t accountId = LocalPlayerInfo().AccountID;
    if (m_selectedCharacter && state != BattleSessionState::BattleFinished) {
        if (state == BattleSessionState::WaitStartBattle)
            return m_infoArea->ShowMessage(StringExt::Translate("lbl_battle_starts_in"),
                                           float(Session().BattleSettings().TimeToStartBattle) / 1000 -
                                               Session().BattleController->CurrBattleTime());
        if (m_selectedCharacter->State() != DrakarCharacterState::Wait) return showIfAllDead();
        if (!BattleClient().RespawnControllerClient().IsAnyRespawnSlotAvailable(accountId) ||
            Session().GetLocalPlayer())
            return m_infoArea->Hide();
        return show("lbl_choose_character_to_play");
    }
    if (!m_selectedCharacter && !IsAnyFinish()) return showIfAllDead();
    const auto village = BX::Core::SingletonManual<IBattleVillage>::Instance();
    if (Session().BattleMode() == BattleMode::Training && !(village && village->IsBattleWithRewardsPlaying()))
        show("lbl_traning_battle_attention");
    else
        m_infoArea->Hide();
}

// ---- Events

void BattleSubpanels::OnSessionStateChanged(BattleSessionState state) {
    if (state == BattleSessionState::BattleFinished && CurrentSubpanel(*m_holder) != m_statisticsSubpanel)
        ShowStatisticsSubpanel();
    RefreshAll();
}

void BattleSubpanels::OnCharacterSelected(DrakarCharacter& character) {
    m_selectionSubscriptions.Clear();
    m_selectedCharacter = &character;
    m_selectionSubscriptions.Add(character.EventStateChanged,
                                 [this](DrakarCharacterState) { RefreshToBattleButtonState(); });
    RefreshRespawn();
}

void BattleSubpanels::OnCharacterDead(Character& character, const PunchInfo&) {
    if (!IsAnyFinish() && character.AccountID() == LocalPlayerInfo().AccountID && IsAllCharactersDead()) RefreshAll();
}

// ---- Buttons

void BattleSubpanels::OnToBattleButtonClick() {
    if (!m_toBattleButton->Active() || !m_selectedCharacter || !IsBattle(GameProgram().CurrentGameState())) return;
    const auto player = Session().GetLocalPlayer();
    const int32_t characterId = m_selectedCharacter->DBID();
    if (player && player->DBID == characterId) return Frontend()->ShowMainHUD();
    InputController& input = PlayerInput();
    switch (m_selectedCharacter->State()) {
    case DrakarCharacterState::InBattle:
        if (const auto companion = CompanionOf(characterId)) {
            Frontend()->ShowMainHUD();
            input.ChangeSoul(LocalPlayerInfo(), *companion);
        } else {
            Assert::Throw("Selected character has InBattle state, buy neither of player AI's have corresponding DBID",
                          this);
        }
        return;
    case DrakarCharacterState::Wait: {
        const auto& respawn = BattleClient().RespawnControllerClient();
        if (!respawn.IsAnyRespawnSlotAvailable(LocalPlayerInfo().AccountID)) return;
        input.SetNextPlayerToSpawn(LocalPlayerInfo(), *m_selectedCharacter,
                                   respawn.GetFreeRespawnSlot(LocalPlayerInfo().AccountID),
                                   /*fromBot*/ false, /*changeSoulIfNeeded*/ false);
        return Frontend()->ShowMainHUD();
    }
    default: Assert::Throw("ToBattleButton should be hidden, check m_toBattleButton.SetActive() conditions", this);
    }
}

void BattleSubpanels::OnSurrenderButtonClick() {
    BattleClient().SetCharacterSurrender(LocalPlayerInfo(), !TeamPlayer().IsSurrendered);
    RefreshSurrenderButtonState();
}

/// LoadVillageAfterTutorial is for all local battles: it waits only if the tutorial isn't ready for the village yet.
void BattleSubpanels::OnLeaveButtonClick() {
    if (!IsBattle(GameProgram().CurrentGameState())) return;
    BattleClient().LeaveBattle(LocalPlayerInfo());
    if (GameProgram().IsLocalBattleLogic()) MainManager::Instance()->Workflow().LoadVillageAfterTutorial();
}

void BattleSubpanels::OnReturnToVillageButtonClick() {
    if (!IsBattle(GameProgram().CurrentGameState()) || engine::Time::SinceStart() < m_minReturnTime) return;
    if (GameProgram().IsLocalBattleLogic()) return MainManager::Instance()->Workflow().LoadVillageAfterTutorial();
    if (const auto host = BX::Core::SingletonManual<IBattleHostConnection>::Instance()) host->StopBattle();
}
