#pragma once

#include "client/battle/LocalHeroTracker.h"
#include "client/hud/counters/BattleCounters.h"
#include "client/hud/feed/HUDMessageVariants.h"
#include "client/hud/lineup/UIBattlePlayerAIModeHint.h"
#include "ui/places/ScenePlaces.h"
#include "ui/screens/ZRPanel.h"

/// The player's controls in a battle. Shows what the player is waiting for, and lets them choose a hero if they have
/// none.
class JoystickPanel final : public ZRPanel, public IKeyIconReceiver {
public:
    /// If true, the panel can open a list of heroes by itself. The tutorial disables this.
    bool EnableForceShowCharacterChoiceList = true;

    /// Null while the battle's menu is shown.
    static JoystickPanel* Current();

    void OnInit() override;
    void OnDeInit() override;
    void OnTick() override;
    void Show() override;
    void Hide() override;

    void RefreshControlsState();
    void ApplyControlType(InputType controlType);
    void EnableRespawnControls();
    void HideCharactersChoiceList();
    /// Closes a list of heroes or modes that the player has opened during a fight. Returns false if there is none.
    bool CloseLineupList();
    void EnableKeyIcon(engine::SceneObject& flyingIcon) override;
    void OnMiniMapClick();
    RECORD(JoystickPanel)

private:
    // The floating stick.
    void OnJoystickDown();
    void OnJoystickRelease();

    // The player's hero.
    void SubscribeToHero(CharacterHuman& hero, ViewSubscriptions& subscriptions);
    void OnHeroLost(CharacterHuman& hero);
    bool CanControlHero() const;
    void OnKeyIconArrived(engine::Handle<engine::SceneObject> icon);

    // Messages.
    void ShowWaiting(BattleSessionState state);
    void ShowWithoutHero();
    void ShowHeroChoiceHint();
    void ShowTimeToStart(float milliseconds);
    void ShowDomination();

    // The lists of heroes.
    void OpenHeroList();
    bool IsChoiceListShown() const;

    engine::Handle<engine::SceneObject> m_go; // the floating stick; JoystickThumbDragBehaviour shows it
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_joystickRect;
    engine::Handle<engine::SceneObject> m_hudDisableDummy; // the controls that need a hero
    engine::Handle<engine::SceneObject> m_joystickDummy;   // the controls that only exist for some control types
    engine::Handle<ZRText> m_infoLabelDomination, m_infoLabelLarge, m_infoLabelSmall;
    engine::Color m_deadLabelColor{1, 0, 0, 1};
    float m_timeBeforeBattleStartToShowCharacterChoiceList = 10;           // seconds
    BXList<engine::Handle<BattleCharacterSlotBehaviour>> m_characterSlots; // in their order on the screen
    engine::Handle<UIBattlePlayerAIModeHint> m_characterAISelectorHint;
    engine::Handle<KeyBehaviour> m_keyBehaviour; // shows that the player has a key for a gate
    engine::Handle<ZR_Client::UI::SmoothObjectMover> m_keyIconMover;

    LocalHeroTracker m_player;
    int32_t m_fingerId = -1;
    bool m_playerSpawnedAtLeastOnce = false;
    bool m_lastPlayerIsDead = false; // the player's previous hero has died
    bool m_isHeroHintShown = false;  // the small label explains how to get a hero
    engine::Color m_largeLabelColor;
    Subscriptions m_shownEvents;
    std::optional<BX::Core::Registered<IKeyIconReceiver>> m_registered; // while the panel is shown
};
