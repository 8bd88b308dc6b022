#pragma once

#include "client/avatars/UIAvatar.h"
#include "client/battle/LocalHeroTracker.h"
#include "ui/texts/ZRText.h"

/// Switches the camera to a teammate, or shows why that isn't possible.
class SpectatorButton final : public UIBehaviourBase {
public:
    ActionNative<SpectatorButton&> EventClicked; ///< the camera now follows this player

    void OnInit() override;
    void OnDeInit() override;

    /// Set once for the whole battle. Null while the button isn't used.
    const base::Ptr<SessionInfoPlayer>& Player() const noexcept { return m_sessionInfoPlayer; }
    void SetPlayer(SessionInfoPlayer& player);
    void SetSelection(bool isSelected) { m_selectionDummy->SetActive(isSelected); }

    void OnClick() { Spectate(); }
    void Spectate();
    void RefreshSpectatingAvailability();
    void SetSpectatingAbility(bool canSpectate);
    /// Shows this icon and hides all others. Null hides all.
    void SetActiveStatusIcon(const engine::Handle<engine::SceneObject>& icon);
    RECORD(SpectatorButton)

private:
    std::string GetSpectateLog() const;

    engine::Handle<UIAvatar> m_playerAvatar;
    engine::Handle<ZRText> m_playerName;
    engine::Handle<engine::SceneObject> m_selectionDummy;
    engine::Handle<engine::SceneObject> m_disconnectedIcon, m_surrenderedIcon, m_currentCharacterDeadIcon,
        m_allCharactersDeadIcon; // at most one is visible

    base::Ptr<SessionInfoPlayer> m_sessionInfoPlayer;
    bool m_canSpectate = false;
    LocalHeroTracker m_hero; // tracks the hero of Player(), not the local player's
};

/// Shown while the local player has no character in the battle. Has one button for each teammate.
class SpectatorControlsBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override;
    RECORD(SpectatorControlsBehaviour)

private:
    void OnPlayerAdded(SessionInfoPlayer& player);
    void OnPlayerRemoved(SessionInfoPlayer&) {} // the button stays, and shows that the player has left
    void OnSessionStateChanged(BattleSessionState state);
    void Select(const SpectatorButton* chosen);

    engine::Handle<engine::SceneObject> m_dummy; // parent of all buttons
    BXList<engine::Handle<SpectatorButton>> m_spectateButtons;
    LocalHeroTracker m_hero;
};
