#pragma once

#include "client/avatars/UIAvatar.h"
#include "client/battle/PlayersHero.h"
#include "ui/texts/ZRText.h"

/// Shows the battle from behind one of the player's team, or tells why it can't.
class SpectatorButton final : public UIBehaviourBase {
public:
    ActionNative<SpectatorButton&> EventClicked; ///< the camera follows him now

    void OnInit() override;
    void OnDeInit() override;

    /// Whose name it bears for the rest of the battle. None: nobody's yet.
    const base::Ptr<SessionInfoPlayer>& Player() const noexcept { return m_sessionInfoPlayer; }
    void SetPlayer(SessionInfoPlayer& player);
    void SetSelection(bool isSelected) { m_selectionDummy->SetActive(isSelected); }

    void OnClick() { Spectate(); }
    void Spectate();
    void RefreshSpectatingAvailability();
    void SetSpectatingAbility(bool canSpectate);
    /// The others hide. None: all do.
    void SetActiveStatusIcon(const engine::Handle<engine::SceneObject>& icon);
    RECORD(SpectatorButton)

private:
    void OnHeroDead();
    std::string GetSpectateLog() const;

    engine::Handle<UIAvatar> m_playerAvatar;
    engine::Handle<ZRText> m_playerName;
    engine::Handle<engine::SceneObject> m_selectionDummy;
    engine::Handle<engine::SceneObject> m_disconnectedIcon, m_surrenderedIcon, m_currentCharacterDeadIcon,
        m_allCharactersDeadIcon; // at most one is shown

    base::Ptr<SessionInfoPlayer> m_sessionInfoPlayer;
    bool m_canSpectate = false;
    PlayersHero m_player; // that one's
};

/// While the player has no hero in the fight: a button for each of his team.
class SpectatorControlsBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override;
    RECORD(SpectatorControlsBehaviour)

private:
    void OnPlayerAdded(SessionInfoPlayer& player);
    void OnPlayerRemoved(SessionInfoPlayer&) {} // his button tells that he has gone
    void OnSessionStateChanged(BattleSessionState state);
    void Select(const SpectatorButton* chosen);

    engine::Handle<engine::SceneObject> m_dummy; // has all of them
    BXList<engine::Handle<SpectatorButton>> m_spectateButtons;
    PlayersHero m_hero;
};
