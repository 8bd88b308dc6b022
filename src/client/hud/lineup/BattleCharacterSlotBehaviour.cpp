#include "client/hud/lineup/BattleCharacterSlotBehaviour.h"

#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/hud/lineup/UIBattlePlayerAIModeHint.h"
#include "client/input/InputController.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/ChangeSoulController.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/respawn/RespawnControllerReplay.h"
#include "game/data/balance/BattleBalance.h"

DESCRIBE(BattleCharacterSlotBehaviour, Base<UIBehaviourBase>, m_respawnSlotIndex, m_healthControllerBar,
         m_aiChoiceBehaviour, m_aiModeSelector, m_currentCharacterAIModeIcon, m_backgroundIcon, m_key, m_timerLabel,
         m_timerProgressBar, m_playerHealthBarSprite, m_aiHealthBarSprite, m_deadStateSprite, m_aliveStateSprite,
         m_animation, m_playerAnim, m_aiAnim, m_longPressTime, m_aliveCharactersAvailableEffect,
         _playerAIModeIconEntries, OPERATION(OnDown), OPERATION(OnRelease), OPERATION(SelectPlayerAIModeAggressive),
         OPERATION(SelectPlayerAIModePassive), OPERATION(SelectPlayerAIModeDefensive), OPERATION(OnBackButtonClick))

namespace {

ChangeSoulController& Souls() { return *GameProgram().BattleController()->ChangeSoulController; }

}

// ---- Lifetime

void BattleCharacterSlotBehaviour::OnInit() {
    m_currentCharacterAIModeIcon->GetObject().SetActive(false);
    m_longPressTimeLeft = 0;
    m_isActive = m_respawnSlotIndex < LocalPlayerInfo().CharacterSlotCount();
    GetObject().SetActive(m_isActive);
    CanUsePlayerAIModes = !GameProgram().IsReplay() && UIBattlePlayerAIModeSelector::IsAvailable();
    if (m_isActive) SubscribeToEvents();
}

void BattleCharacterSlotBehaviour::SubscribeToEvents() {
    const auto subscribe = [this](auto& event, auto handler) { m_subscriptions.Add(event, std::move(handler)); };
    subscribe(Panel()->EventAppearFinish, Method<&BattleCharacterSlotBehaviour::UpdateSlotCharacter>(this));
    if (!GameProgram().IsReplay()) {
        subscribe(m_aiModeSelector->EventModeSelectorShowBegin,
                  Method<&BattleCharacterSlotBehaviour::OnSelectorShowBegin>(this));
        subscribe(m_aiModeSelector->EventModeSelectorHideEnded,
                  Method<&BattleCharacterSlotBehaviour::OnSelectorHideEnded>(this));
        subscribe(m_aiChoiceBehaviour->EventAIChoiceListShowBegin,
                  Method<&BattleCharacterSlotBehaviour::OnSelectorShowBegin>(this));
        subscribe(m_aiChoiceBehaviour->EventAIChoiceLisHideEnded, [this](bool isModeSelector) {
            UpdateAliveCharacterEffect();
            OnSelectorHideEnded(isModeSelector);
        });
        subscribe(m_aiChoiceBehaviour->EventCharacterSelected, [this](DrakarCharacter& character) {
            PlayerInput().SetNextPlayerToSpawn(LocalPlayerInfo(), character, m_respawnSlotIndex, /*fromBot*/ false,
                                               /*changeSoulIfNeeded*/ false);
            UpdateAliveCharacterEffect();
        });
    }
    m_aliveCharactersAvailableEffect.TryInit();
    SetIsEffectEnabledExternal(true);
    ViewSubscriptions::Add(m_subscriptions, Souls().EventSoulChanged,
                           [this](const base::Ptr<CharacterHuman>&, CharacterHuman& to) {
                               if (to.AccountID() != LocalPlayerInfo().AccountID) return;
                               m_aiModeSelector->HideSelection(/*isImmediate*/ true);
                               UpdatePlayerDummy();
                           });
    m_characters.Start(
        *GameProgram().BattleController()->CharacterManager,
        [this](CharacterHuman& character, ViewSubscriptions&) { OnCharacterRegistered(character); },
        [this](CharacterHuman&) { UpdateAliveCharacterEffect(); });
    ViewSubscriptions::Add(m_subscriptions, Session().EventLocalSessionInfoChanged, [this] {
        if (IsShow(Panel()->State())) UpdateSlotCharacter();
    });
    UpdateSlotCharacter(); // the slot can be visible before the panel has fully appeared
}

void BattleCharacterSlotBehaviour::OnDeInit() {
    if (!m_isActive) return;
    m_characters.Stop();
    m_characterEvents.Clear();
    m_character = nullptr;
    m_aliveCharactersAvailableEffect.TryDeInit();
}

void BattleCharacterSlotBehaviour::Tick() {
    if (!m_isActive) return;
    UpdateTimerState();
    if (GameProgram().IsReplay() || !m_isDown || m_longPressTimeLeft <= 0) return;
    m_longPressTimeLeft -= ZR_Core::Managers::TimeManager::DeltaTime;
    if (m_longPressTimeLeft <= 0) OnRelease();
}

// ---- The hero in the slot

void BattleCharacterSlotBehaviour::OnCharacterRegistered(CharacterHuman& character) {
    if (character.AccountID() != LocalPlayerInfo().AccountID) return;
    if (Session().RespawnController()->FindCharacterRespawnSlot(character) != m_respawnSlotIndex)
        return UpdateAliveCharacterEffect();
    SetCharacter(character.Dead() ? nullptr : &character);
}

void BattleCharacterSlotBehaviour::UpdateSlotCharacter() {
    const auto character =
        Session().RespawnController()->GetCharacterTry(LocalPlayerInfo().AccountID, m_respawnSlotIndex);
    SetCharacter(character && !character->Dead() ? character : nullptr);
}

void BattleCharacterSlotBehaviour::SwapSlots(BattleCharacterSlotBehaviour& other) {
    std::swap(m_respawnSlotIndex, other.m_respawnSlotIndex);
    for (auto* const slot : {this, &other}) slot->UpdateSlotCharacter();
}

void BattleCharacterSlotBehaviour::SetCharacter(base::Ptr<CharacterHuman> character) {
    m_characterEvents.Clear();
    m_character = character;
    m_currentCharacterAIModeIcon->GetObject().SetActive(character && UIBattlePlayerAIModeSelector::IsAvailable());
    m_healthControllerBar->SetHealthController(character ? character->HealthController.Get() : nullptr);
    if (character) {
        m_characterEvents.Add(character->EventDead, [this](::Character&, const PunchInfo&) { OnCharacterLost(); });
        m_characterEvents.Add(character->EventCharacterDeInit, [this](::Character&) { OnCharacterLost(); });
    }
    UpdatePlayerDummy();
    UpdatePlayerAIModeIcon();
    if (character) EventCharacterSet.SafeInvoke(*this);
}

void BattleCharacterSlotBehaviour::OnCharacterLost() {
    m_aiModeSelector->HideSelection(/*isImmediate*/ true);
    SetCharacter(nullptr);
    UpdateBackgroundIcon();
}

// ---- State

float BattleCharacterSlotBehaviour::RemainingRespawnTime() const {
    return Session().RespawnController()->GetRemainingRespawnTime(LocalPlayerInfo().AccountID, m_respawnSlotIndex);
}

bool BattleCharacterSlotBehaviour::IsAnyWaiting() const {
    const auto ship = GameProgram().BattleController()->DrakarManager->GetCharacterDrakar(LocalPlayerInfo().AccountID);
    return ship && std::ranges::any_of(ship->Characters, [](const auto& character) {
               return character->State() == DrakarCharacterState::Wait;
           });
}

bool BattleCharacterSlotBehaviour::CanSendHero() const {
    return m_isActive && !m_character && RemainingRespawnTime() <= 0 && !ChoiceListShown() && IsAnyWaiting();
}

bool BattleCharacterSlotBehaviour::IsReserved() const {
    const auto respawn = Session().RespawnController();
    if (const auto* recorded = dynamic_cast<RespawnControllerReplay*>(respawn.Get()))
        return recorded->IsSlotReserved(m_respawnSlotIndex);
    return dynamic_cast<RespawnControllerClient&>(*respawn).IsSlotReserved(m_respawnSlotIndex);
}

void BattleCharacterSlotBehaviour::UpdatePlayerDummy() {
    const bool isPlayer = m_character && m_character->IsLocalPlayer();
    m_animation->Play(isPlayer ? m_playerAnim : m_aiAnim);
    m_healthControllerBar->SetProgressBarSprite(isPlayer ? m_playerHealthBarSprite : m_aiHealthBarSprite);
    UpdateAliveCharacterEffect();
}

void BattleCharacterSlotBehaviour::UpdatePlayerAIModeIcon() {
    if (!m_character || !m_currentCharacterAIModeIcon->GetObject().IsActive()) return;
    const auto* entry = _playerAIModeIconEntries.Find(
        [mode = m_character->CompanionMode](const auto& each) { return each._mode == mode; });
    if (entry) m_currentCharacterAIModeIcon->Sprite = entry->_sprite;
}

void BattleCharacterSlotBehaviour::UpdateBackgroundIcon() {
    const bool hasHeroes = IsReserved() || IsAnyWaiting();
    const bool isDead = (!m_character && RemainingRespawnTime() > 0) || !hasHeroes;
    m_backgroundIcon->Sprite = isDead ? m_deadStateSprite : m_aliveStateSprite;
    m_key->SetActive(m_character ? !m_character->IsLocalPlayer() : hasHeroes);
}

void BattleCharacterSlotBehaviour::SetIsEffectEnabledExternal(bool isEnabled) {
    if (std::exchange(m_isEffectEnabledExternal, isEnabled) != isEnabled) UpdateAliveCharacterEffect();
}

void BattleCharacterSlotBehaviour::UpdateAliveCharacterEffect() {
    UpdateBackgroundIcon();
    GraphicEffect& effect = m_aliveCharactersAvailableEffect;
    if (!std::ranges::all_of(effect.EffectTags(), [](const auto& tag) { return tag->IsActiveInHierarchy(); })) return;
    if (!IsAvailable())
        effect.StopEffects();
    else if (!effect.IsPlaying())
        effect.TryPlayEffect();
}

/// True if a tap would help the player now.
bool BattleCharacterSlotBehaviour::IsAvailable() const {
    if (!m_isEffectEnabledExternal || GameProgram().IsReplay()) return false;
    if (!m_character) return CanSendHero();
    const auto player = Session().GetLocalPlayer();
    return !m_character->Dead() && (!player || player->Dead()) && Souls().CanChangeSoul(LocalPlayerInfo());
}

void BattleCharacterSlotBehaviour::UpdateTimerState() {
    const int32_t accountId = LocalPlayerInfo().AccountID;
    if (m_character && !Souls().CanChangeSoul(LocalPlayerInfo()))
        return ShowCountdown(Souls().GetRemainingChangeSoulTime(accountId),
                             GameProgram().BattleSettings()->ChangeSoulTime);
    if (const float seconds = m_character ? 0 : RemainingRespawnTime(); seconds > 0 && IsAnyWaiting()) {
        m_aiChoiceBehaviour->ForceHideList(); // if the ship has burned meanwhile, the next hero needs longer
        ShowCountdown(seconds, Session().RespawnController()->GetTotalRespawnTime(accountId));
        return UpdateBackgroundIcon();
    }
    // After each countdown, the effect is updated once. ShowCountdown resets the flag, so it has to be set again.
    const bool isUpdated = m_aliveEffectUpdatedOnRespawnTimerExpiration;
    ShowCountdown(0, 1);
    m_aliveEffectUpdatedOnRespawnTimerExpiration = true;
    if (!isUpdated) UpdateAliveCharacterEffect();
}

void BattleCharacterSlotBehaviour::ShowCountdown(float seconds, float total) {
    m_aliveEffectUpdatedOnRespawnTimerExpiration = false;
    m_timerProgressBar->SetValue(total > 0 ? seconds / total : 0);
    m_timerLabel->GetObject().SetActive(seconds > 0);
    const auto wholeSeconds = int32_t(std::nearbyint(seconds));
    if (seconds > 0 && std::exchange(m_currentTimerValue, wholeSeconds) != wholeSeconds)
        m_timerLabel->SetText(base::ToText(wholeSeconds));
}

// ---- Input

/// In replays, no heroes can be sent.
void BattleCharacterSlotBehaviour::OnDown() {
    if (ModeSelectorShown()) {
        const int32_t next = (int32_t(m_character->CompanionMode) + 1) % int32_t(CompanionMode::Undefined);
        return SetPlayerAIMode(CompanionMode(next));
    }
    m_isDown = !GameProgram().IsReplay();
    m_longPressTimeLeft = m_longPressTime;
}

/// Called when the finger is lifted, or as soon as it has been pressed for a long time.
void BattleCharacterSlotBehaviour::OnRelease() {
    if (!std::exchange(m_isDown, false)) return;
    const bool isLong = std::exchange(m_longPressTimeLeft, 0.0f) <= 0;
    if (ChoiceListShown())
        OnBackButtonClick();
    else if (isLong && CanUsePlayerAIModes && m_character && !m_character->IsLocalPlayer())
        m_aiModeSelector->ShowSelection(m_character->CompanionMode);
    else
        SpawnOrSwitch();
}

void BattleCharacterSlotBehaviour::SpawnOrSwitch() {
    if (!m_character) {
        if (GameProgram().BattleSettings()->SpawningAllowed && CanSendHero()) m_aiChoiceBehaviour->ShowChoiceList();
        return;
    }
    auto* const companion = dynamic_cast<SessionInfoAI*>(m_character->SessionInfo.Get());
    if (m_character->UID() != LocalPlayerInfo().CharacterUID() && companion && Souls().CanChangeSoul(*companion) &&
        Souls().IsCharacterValidToChangeSoul(*m_character))
        PlayerInput().ChangeSoul(LocalPlayerInfo(), *companion);
}

void BattleCharacterSlotBehaviour::SetPlayerAIMode(CompanionMode mode) {
    PlayerInput().ModifyPlayerAIMode(LocalPlayerInfo(), m_respawnSlotIndex, mode);
    UpdatePlayerAIModeIcon();
    m_aiModeSelector->UpdateCurrentSelection(mode);
}

void BattleCharacterSlotBehaviour::SelectPlayerAIMode(CompanionMode mode) {
    SetPlayerAIMode(mode);
    m_aiModeSelector->HideSelection(/*isImmediate*/ false);
}

// ---- The list of heroes and the mode selector

void BattleCharacterSlotBehaviour::ForceShowCharacterChoiceList() { m_aiChoiceBehaviour->ShowChoiceList(); }
void BattleCharacterSlotBehaviour::ForceHideSelectors() {
    m_aiChoiceBehaviour->ForceHideList();
    m_aiModeSelector->HideSelection(/*isImmediate*/ true);
}
void BattleCharacterSlotBehaviour::OnBackButtonClick() {
    if (LocalHeroTracker::IsAnyFighting(LocalPlayerInfo().AccountID)) ForceHideSelectors();
}
void BattleCharacterSlotBehaviour::OnSelectorShowBegin(bool isModeSelector) {
    if (!isModeSelector) m_aiModeSelector->HideSelection(/*isImmediate*/ true); // both pop-ups use the same area
    UpdateAliveCharacterEffect();
    EventCharacterChoiceListShowBegin.SafeInvoke(*this, isModeSelector);
    if (isModeSelector) UIBattlePlayerAIModeHint::ConfirmHint();
}
