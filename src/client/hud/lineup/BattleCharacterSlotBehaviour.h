#pragma once

#include "app/effects/GraphicEffect.h"
#include "client/battle/ViewFollowed.h"
#include "client/hud/health/HealthBars.h"
#include "client/hud/lineup/UIBattleAIChoiceBehaviour.h"
#include "client/hud/lineup/UIBattlePlayerAIModeSelector.h"
#include "core/events/ViewSubscriptions.h"

/// A place in the player's lineup. It shows the hero who holds it. A tap makes the player that hero, or lets him send
/// somebody into an empty place; a long press lets him say how his companion fights.
class BattleCharacterSlotBehaviour final : public UIBehaviourBase {
public:
    // True for the selector of modes, and not for the list of heroes.
    ActionNative<BattleCharacterSlotBehaviour&, bool> EventCharacterChoiceListShowBegin;
    ActionNative<BattleCharacterSlotBehaviour&, bool> EventCharacterChoiceListHideEnded;
    ActionNative<BattleCharacterSlotBehaviour&> EventCharacterSet; ///< somebody

    bool CanUsePlayerAIModes = false;

    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    /// Alive, or none.
    const base::Ptr<CharacterHuman>& Character() const noexcept { return m_character; }
    void SetCharacter(base::Ptr<CharacterHuman> character);
    int32_t Index() const noexcept { return m_respawnSlotIndex; }
    void ChangePlaces(BattleCharacterSlotBehaviour& other);
    /// Somebody is on his way.
    bool IsReserved() const;
    /// A tap opens the list of those who wait.
    bool CanSendHero() const;

    // ---- Fingers

    void OnDown();
    void OnRelease();
    void SelectPlayerAIModeAggressive() { SelectPlayerAIMode(CompanionMode::Aggressive); }
    void SelectPlayerAIModePassive() { SelectPlayerAIMode(CompanionMode::Passive); }
    void SelectPlayerAIModeDefensive() { SelectPlayerAIMode(CompanionMode::Defensive); }

    // ---- What opens over it

    bool ChoiceListShown() const { return m_aiChoiceBehaviour->ChoiceListShown(); }
    bool ModeSelectorShown() const { return m_aiModeSelector->IsSelectorShown(); }
    bool AnySelectorShown() const { return ChoiceListShown() || ModeSelectorShown(); }
    void ForceShowCharacterChoiceList();
    void ForceHideSelectors();
    void EnableRespawnControls() { m_aiChoiceBehaviour->EnableRespawnControls(); }

    // ---- Looks

    void UpdatePlayerAIModeIcon();
    void UpdateAliveCharacterEffect();
    /// The tutorial switches it off. It tells that the player can use the place now.
    bool IsEffectEnabledExternal() const noexcept { return m_isEffectEnabledExternal; }
    void SetIsEffectEnabledExternal(bool isEnabled);
    RECORD(BattleCharacterSlotBehaviour)

private:
    void Follow();
    void OnCharacterRegistered(CharacterHuman& character);
    void TakeCharacterOfSlot();
    void OnCharacterLost();

    bool IsAnyWaiting() const;
    float RemainingRespawnTime() const;
    bool IsAvailable() const;
    void UpdatePlayerDummy();
    void UpdateBackgroundIcon();
    void UpdateTimerState();
    void ShowCountdown(float seconds, float total);

    void SpawnOrSwitch();
    void SelectPlayerAIMode(CompanionMode mode);
    void OnSelectorShowBegin(bool isModeSelector);
    void OnSelectorHideEnded(bool isModeSelector) {
        EventCharacterChoiceListHideEnded.SafeInvoke(*this, isModeSelector);
    }

    // By designers:
    int32_t m_respawnSlotIndex = 0;
    engine::Handle<CharacterHealthControllerBar> m_healthControllerBar;
    engine::Handle<UIBattleAIChoiceBehaviour> m_aiChoiceBehaviour;
    engine::Handle<UIBattlePlayerAIModeSelector> m_aiModeSelector;
    engine::Handle<engine::Image> m_currentCharacterAIModeIcon, m_backgroundIcon;
    engine::Handle<engine::SceneObject> m_key; // a press on the player's own hero does nothing, so he shows none
    engine::Handle<ZRText> m_timerLabel;
    engine::Handle<BX::Core::Engine::UILegacy::UIProgressBarBase> m_timerProgressBar;
    base::Ref<engine::Sprite> m_playerHealthBarSprite, m_aiHealthBarSprite;
    base::Ref<engine::Sprite> m_deadStateSprite, m_aliveStateSprite;
    engine::Handle<engine::Animation> m_animation;
    std::string m_playerAnim, m_aiAnim; // clips: the player is this hero, or not
    float m_longPressTime = 1;          // seconds
    GraphicEffect m_aliveCharactersAvailableEffect;
    BXList<UIBattlePlayerAIModeIconEntry> _playerAIModeIconEntries;

    base::Ptr<CharacterHuman> m_character;
    bool m_isActive = false; // the player has that many places
    bool m_isEffectEnabledExternal = true;
    bool m_aliveEffectUpdatedOnRespawnTimerExpiration = false;
    bool m_isDown = false;
    float m_longPressTimeLeft = 0;
    int32_t m_currentTimerValue = -1;
    ViewFollowed<CharacterHuman> m_characters;
    ViewSubscriptions m_characterEvents;
};
