#pragma once

#include "app/effects/GraphicEffect.h"
#include "client/battle/ViewRegistrySubscriber.h"
#include "client/hud/health/HealthBars.h"
#include "client/hud/lineup/UIBattleAIChoiceBehaviour.h"
#include "client/hud/lineup/UIBattlePlayerAIModeSelector.h"
#include "core/events/ViewSubscriptions.h"

/// A slot of the player's lineup. Shows the hero in it. A tap switches to that hero, or lets the player send a hero
/// into an empty slot; a long press lets them choose how a companion fights, with further presses.
class BattleCharacterSlotBehaviour final : public UIBehaviourBase {
public:
    // The flag is true for the mode selector, and false for the list of heroes.
    ActionNative<BattleCharacterSlotBehaviour&, bool> EventCharacterChoiceListShowBegin;
    ActionNative<BattleCharacterSlotBehaviour&, bool> EventCharacterChoiceListHideEnded;
    ActionNative<BattleCharacterSlotBehaviour&> EventCharacterSet; ///< a hero was assigned

    bool CanUsePlayerAIModes = false;

    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    /// A living hero, or null.
    const base::Ptr<CharacterHuman>& Character() const noexcept { return m_character; }
    void SetCharacter(base::Ptr<CharacterHuman> character);
    int32_t Index() const noexcept { return m_respawnSlotIndex; }
    void SwapSlots(BattleCharacterSlotBehaviour& other);
    /// True from the choice of a hero for this slot until the respawn time after their death is over.
    bool IsReserved() const;
    /// True if a tap opens the list of waiting heroes.
    bool CanSendHero() const;

    // ---- Input

    void OnDown();
    void OnRelease();
    void SelectPlayerAIModeAggressive() { SelectPlayerAIMode(CompanionMode::Aggressive); }
    void SelectPlayerAIModePassive() { SelectPlayerAIMode(CompanionMode::Passive); }
    void SelectPlayerAIModeDefensive() { SelectPlayerAIMode(CompanionMode::Defensive); }

    // ---- The list of heroes and the mode selector

    bool ChoiceListShown() const { return m_aiChoiceBehaviour->ChoiceListShown(); }
    bool ModeSelectorShown() const { return m_aiModeSelector->IsSelectorShown(); }
    bool AnySelectorShown() const { return ChoiceListShown() || ModeSelectorShown(); }
    void ForceShowCharacterChoiceList();
    void ForceHideSelectors();
    /// Only closes the list if one of the player's heroes is fighting. Otherwise, the player has to choose.
    void OnBackButtonClick();
    void EnableRespawnControls() { m_aiChoiceBehaviour->EnableRespawnControls(); }

    // ---- Appearance

    void UpdatePlayerAIModeIcon();
    void UpdateAliveCharacterEffect();
    /// The effect shows that the player can use the slot now. The tutorial can disable it.
    bool IsEffectEnabledExternal() const noexcept { return m_isEffectEnabledExternal; }
    void SetIsEffectEnabledExternal(bool isEnabled);
    RECORD(BattleCharacterSlotBehaviour)

private:
    void SubscribeToEvents();
    void OnCharacterRegistered(CharacterHuman& character);
    void UpdateSlotCharacter();
    void OnCharacterLost();

    bool IsAnyWaiting() const;
    float RemainingRespawnTime() const;
    bool IsAvailable() const;
    void UpdatePlayerDummy(); // shows whether the player controls the hero
    void UpdateBackgroundIcon();
    void UpdateTimerState();
    void ShowCountdown(float seconds, float total);

    void SpawnOrSwitch();
    void SetPlayerAIMode(CompanionMode mode);
    void SelectPlayerAIMode(CompanionMode mode);
    void OnSelectorShowBegin(bool isModeSelector);
    void OnSelectorHideEnded(bool isModeSelector) {
        EventCharacterChoiceListHideEnded.SafeInvoke(*this, isModeSelector);
    }

    // Set by designers:
    int32_t m_respawnSlotIndex = 0;
    engine::Handle<CharacterHealthControllerBar> m_healthControllerBar;
    engine::Handle<UIBattleAIChoiceBehaviour> m_aiChoiceBehaviour;
    engine::Handle<UIBattlePlayerAIModeSelector> m_aiModeSelector;
    engine::Handle<engine::Image> m_currentCharacterAIModeIcon, m_backgroundIcon;
    // Shows the slot's keyboard key, except on the hero that the player controls: a short press does nothing there.
    engine::Handle<engine::SceneObject> m_key;
    engine::Handle<ZRText> m_timerLabel;
    engine::Handle<BX::Core::Engine::UILegacy::UIProgressBarBase> m_timerProgressBar;
    base::Ref<engine::Sprite> m_playerHealthBarSprite, m_aiHealthBarSprite;
    base::Ref<engine::Sprite> m_deadStateSprite, m_aliveStateSprite;
    engine::Handle<engine::Animation> m_animation;
    std::string m_playerAnim, m_aiAnim; // clips for the hero that the player controls, and for the others
    float m_longPressTime = 1;          // seconds
    GraphicEffect m_aliveCharactersAvailableEffect;
    BXList<UIBattlePlayerAIModeIconEntry> _playerAIModeIconEntries;

    base::Ptr<CharacterHuman> m_character;
    bool m_isActive = false; // the player has this slot
    bool m_isEffectEnabledExternal = true;
    bool m_aliveEffectUpdatedOnRespawnTimerExpiration = false;
    bool m_isDown = false;
    float m_longPressTimeLeft = 0;
    int32_t m_currentTimerValue = -1;
    ViewRegistrySubscriber<CharacterHuman> m_characters;
    ViewSubscriptions m_characterEvents;
};
