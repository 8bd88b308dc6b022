#include "client/hud/menu/BattleSubpanels.h"

#include "app/texts/StringExt.h"
#include "app/utils/Assert.h"
#include "base/Describe.h"
#include "client/hud/frontend/UIFrontend.h"
#include "client/input/InputController.h"
#include "client/workflow/ClientWorkflow.h"
#include "client/workflow/IMainManagerClient.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/ChangeSoulController.h"
#include "game/characters/CharacterManager.h"
#include "game/data/balance/Battles.h"
#include "ui/manager/UIManager.h"
#include "ui/timers/TimerWaiter.h"

using BX::Core::Engine::Assert;

DESCRIBE(BattleSubpanels, Base<SubpanelContainer>, m_toggleButtonsDummy, m_toggles, m_holder,
         m_battleCharactersSubpanel, m_statisticsSubpanel, m_miniMapSubpanel, m_infoArea, m_surrenderButton,
         _surrenderButtonControl, m_surrenderLabel, _timeToSurrenderDummy, _timerToSurrender, m_leaveButton,
         m_returnToVillageButton, m_toBattleButton, m_appearDelayOnBattleEnd, m_appearDelayOnAllCharactersDead,
         OPERATION(OnToBattleButtonClick), OPERATION(OnSurrenderButtonClick), OPERATION(OnLeaveButtonClick),
         OPERATION(OnReturnToVillageButtonClick))

namespace {
BattleSessionBase& Session() { return *Main().Session(); }
SessionInfoPlayer& LocalInfo() { return Session().GetLocalPlayerSessionInfo(); }
UIFrontend* Frontend() { return UIManager::UIFrontend.As<UIFrontend>(); }
IBattleSessionClient& Client() { return *MainManager::Instance()->SessionClient(); }

bool IsAnyFinish() { return ::IsAnyFinish(Session().SessionState()); }
bool IsAllCharactersDead() {
    const auto drakkar = Session().BattleController->DrakarManager->GetCharacterDrakar(LocalInfo().AccountID);
    return drakkar && drakkar->IsAllCharactersDead();
}
ZR_Core::Team::TeamPlayerInfo& TeamPlayer() { return *Session().GetPlayerTeam().Players[LocalInfo().AccountID]; }
/// The one that plays a hero of that id.
base::Ptr<SessionInfoAI> CompanionOf(int32_t characterId) {
    for (const auto& companion : LocalInfo().AIs()) {
        const auto character =
            Session().BattleController->CharacterManager->TryGetCharacterHuman(companion->CharacterUID());
        if (companion->CharacterValid() && character && character->DBID == characterId) return companion.Get();
    }
    return nullptr;
}
}

// ---- How it comes and goes

/// Once in a battle it comes by itself, and lets the player see first what has happened.
void BattleSubpanels::CreateShowAsyncWaiters() {
    UIFrontend* frontend = Frontend();
    if (!frontend || frontend->BattleSubpanelsSubpanelShownWithDelay) return;
    const float delay = IsAnyFinish()           ? m_appearDelayOnBattleEnd
                        : IsAllCharactersDead() ? m_appearDelayOnAllCharactersDead
                                                : 0;
    if (delay <= 0) return;
    Waiters.Add(base::Make<TimerWaiter>(delay));
    frontend->ReleaseBlock();
    frontend->BattleSubpanelsSubpanelShownWithDelay = true;
}

void BattleSubpanels::Show() {
    SubpanelContainer::Show();
    if (const auto input = MainManager::Instance()->InputController()) input->SetBattleSubpanelsVisible(true);
    if (Frontend()) Frontend()->BattleSubpanelsSubpanelShown = true;
    if (m_toggleButtonsDummy) m_toggleButtonsDummy->SetActive(false); // buttons elsewhere lead to each tab
    FollowBattle();
    RefreshAll();
}

void BattleSubpanels::Hide() {
    if (const auto input = MainManager::Instance()->InputController()) input->SetBattleSubpanelsVisible(false);
    if (Frontend()) Frontend()->BattleSubpanelsSubpanelShown = false;
    m_battleSubscriptions.Clear();
    m_selectionSubscriptions.Clear();
    SubpanelContainer::Hide();
}

void BattleSubpanels::Tick() {
    SubpanelContainer::Tick();
    RefreshSurrenderButtonState();
}

void BattleSubpanels::FollowBattle() {
    const auto on = [this](auto& event, auto handler) { m_battleSubscriptions.Add(event, std::move(handler)); };
    BattleController& battle = *Session().BattleController;
    on(Session().EventSessionStateChanged, Method<&BattleSubpanels::OnSessionStateChanged>(this));
    on(Session().SessionController->EventCharacterSurrenderChange,
       [this](Team&, int32_t, bool) { RefreshControlStates(false); });
    for (int32_t i = 0; i < m_toggles.Count(); i++)
        on(m_toggles[i]->EventChanged, [this, i](bool isOn) {
            if (isOn) OnTabSelected(i);
        });
    if (const auto characters = engine::As<IBattleCharactersSubpanel>(m_battleCharactersSubpanel))
        on(characters->EventCharacterSelected, Method<&BattleSubpanels::OnCharacterSelected>(this));
    on(Client().RespawnControllerClient().EventLocalRespawnTimerFinished, [this](int32_t) { RefreshRespawn(); });
    on(battle.ChangeSoulController->EventSoulChangeTimerFinished, [this](int32_t accountId) {
        if (accountId == LocalInfo().AccountID) RefreshRespawn();
    });
    on(battle.CharacterManager->EventCharacterDead, Method<&BattleSubpanels::OnCharacterDead>(this));
}

// ---- Tabs

void BattleSubpanels::SelectTab(int32_t index) {
    if (index < m_toggles.Count() && !m_toggles[index]->IsChecked())
        m_toggles[index]->SetChecked(true);
    else
        OnTabSelected(index);
}

void BattleSubpanels::OnTabSelected(int32_t index) {
    const engine::Handle<Subpanel>* const tabs[] = {&m_statisticsSubpanel, &m_battleCharactersSubpanel,
                                                    &m_miniMapSubpanel};
    if (index < 0 || size_t(index) >= std::size(tabs)) {
        Assert::Throw("Invalid index for tabs toggle.", this);
    } else if (const auto& tab = *tabs[index]) {
        m_tab = index;
        if (CurrentSubpanel(*m_holder) != tab) ShowSubPanel(*m_holder, *tab);
    }
    RefreshControlStates(true);
}

// ---- What it offers

void BattleSubpanels::RefreshAll() {
    RefreshControlStates(true);
    RefreshRespawn();
}
void BattleSubpanels::RefreshRespawn() {
    RefreshToBattleButtonState();
    RefreshInfoAreaState();
}

void BattleSubpanels::RefreshControlStates(bool showInfo) {
    const BattleSessionState state = Session().SessionState();
    const bool isFinished = state == BattleSessionState::BattleFinished;
    m_returnToVillageButton->SetActive(isFinished);
    RefreshSurrenderButtonState();
    m_leaveButton->SetActive(!isFinished && IsAllCharactersDead() && m_tab != MapTabIndex);
    if (showInfo && state == BattleSessionState::WaitStartBattle) m_infoArea->Show();
    m_surrenderLabel->SetText(
        StringExt::Translate(TeamPlayer().IsSurrendered ? "lbl_decline_surrender" : "lbl_accept_surrender"));
}

void BattleSubpanels::RefreshSurrenderButtonState() {
    const bool isShown = !IsAnyFinish() && !IsAllCharactersDead();
    if (m_surrenderButton->IsActive() != isShown) m_surrenderButton->SetActive(isShown);
    if (!isShown) return;
    const BattleController& battle = *Session().BattleController;
    _surrenderButtonControl->SetInteractable(battle.CanSurrender());
    const float seconds = battle.IsSurrenderDelayed() ? battle.TimeToAllowSurrender() : 0;
    if (_timeToSurrenderDummy->IsActive() != (seconds > 0)) _timeToSurrenderDummy->SetActive(seconds > 0);
    if (seconds <= 0) return;
    const auto whole = int32_t(std::nearbyint(seconds));
    _timerToSurrender->SetText(base::Format("{0:D2}:{1:D2}", whole / 60, whole % 60));
}

void BattleSubpanels::RefreshToBattleButtonState() {
    const bool isShown = !IsAnyFinish() && !IsAllCharactersDead();
    m_toBattleButton->GetObject().SetActive(isShown);
    if (isShown) m_toBattleButton->SetInteractable(CanGoToBattle());
}

/// Who has chosen nobody goes on with the hero that he has.
bool BattleSubpanels::CanGoToBattle() const {
    const int32_t accountId = LocalInfo().AccountID;
    const auto player = Session().GetLocalPlayer();
    if (!m_selectedCharacter) return bool(player);
    const bool canChangeSoul = Session().BattleController->ChangeSoulController->CanChangeSoul(LocalInfo());
    const bool isControlled = player && player->DBID == m_selectedCharacter->DBID();
    if (m_selectedCharacter->State() == DrakarCharacterState::Wait &&
        Client().RespawnControllerClient().IsAnyRespawnSlotAvailable(accountId) && (!player || canChangeSoul))
        return true;
    if (m_selectedCharacter->State() == DrakarCharacterState::InBattle && canChangeSoul && !isControlled &&
        CompanionOf(m_selectedCharacter->DBID()))
        return true;
    return isControlled;
}

void BattleSubpanels::RefreshInfoAreaState() {
    const auto show = [this](const char* key) { m_infoArea->ShowMessage(StringExt::Translate(key)); };
    const auto showIfAllDead = [&] {
        if (IsAllCharactersDead())
            show("lbl_all_characters_dead");
        else
            m_infoArea->Hide();
    };
    const BattleSessionState state = Session().SessionState();
    const int32_t accountId = LocalInfo().AccountID;
    if (m_selectedCharacter && state != BattleSessionState::BattleFinished) {
        if (state == BattleSessionState::WaitStartBattle)
            return m_infoArea->ShowMessage(StringExt::Translate("lbl_battle_starts_in"),
                                           float(Session().BattleSettings().TimeToStartBattle) / 1000 -
                                               Session().BattleController->CurrBattleTime());
        if (m_selectedCharacter->State() != DrakarCharacterState::Wait) return showIfAllDead();
        if (!Client().RespawnControllerClient().IsAnyRespawnSlotAvailable(accountId) || Session().GetLocalPlayer())
            return m_infoArea->Hide();
        return show("lbl_choose_character_to_play");
    }
    if (!m_selectedCharacter && !IsAnyFinish()) return showIfAllDead();
    if (Session().BattleMode() == BattleMode::Training)
        show("lbl_traning_battle_attention");
    else
        m_infoArea->Hide();
}

// ---- What happens meanwhile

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
    if (!IsAnyFinish() && character.AccountID() == LocalInfo().AccountID && IsAllCharactersDead()) RefreshAll();
}

// ---- Buttons

void BattleSubpanels::OnToBattleButtonClick() {
    if (!m_toBattleButton->Interactable()) return;
    const auto player = Session().GetLocalPlayer();
    if (!m_selectedCharacter) return Frontend()->ShowMainHUD();
    const int32_t characterId = m_selectedCharacter->DBID();
    if (player && player->DBID == characterId) return Frontend()->ShowMainHUD();
    InputController& input = *MainManager::Instance()->InputController();
    switch (m_selectedCharacter->State()) {
    case DrakarCharacterState::InBattle:
        if (const auto companion = CompanionOf(characterId)) {
            Frontend()->ShowMainHUD();
            input.ChangeSoul(LocalInfo(), *companion);
        } else {
            Assert::Throw("Selected character has InBattle state, buy neither of player AI's have corresponding DBID",
                          this);
        }
        return;
    case DrakarCharacterState::Wait: {
        const auto& respawn = Client().RespawnControllerClient();
        if (!respawn.IsAnyRespawnSlotAvailable(LocalInfo().AccountID)) return;
        input.SetNextPlayerToSpawn(LocalInfo(), *m_selectedCharacter, respawn.GetFreeRespawnSlot(LocalInfo().AccountID),
                                   false, false);
        return Frontend()->ShowMainHUD();
    }
    default: Assert::Throw("ToBattleButton should be hidden, check m_toBattleButton.SetActive() conditions", this);
    }
}

void BattleSubpanels::OnSurrenderButtonClick() {
    Client().SetCharacterSurrender(LocalInfo(), !TeamPlayer().IsSurrendered);
    RefreshSurrenderButtonState();
}

void BattleSubpanels::OnLeaveButtonClick() {
    if (!Main().Session()) return;
    Client().LeaveBattle(LocalInfo());
    ReturnToVillage();
}
void BattleSubpanels::OnReturnToVillageButtonClick() {
    if (Main().Session()) ReturnToVillage();
}
void BattleSubpanels::ReturnToVillage() {
    if (Main().IsLocalBattleLogic())
        MainManager::Instance()->Workflow().LoadVillageAfterTutorial();
    else
        Client().SendAccountRates();
}
