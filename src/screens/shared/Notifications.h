#pragma once

#include "game/data/kinds/Metagame.h"
#include "ui/panels/UIBehaviour.h"

ENUM(OneTimeNotificationType, int32_t, Options, OptionsButtons, ChangeWarrior, PartyLeaderSelection)

namespace ZR_Client::UI {

/// A badge that marks something new until the player has seen it.
class Notification : public UIBehaviourBase {
public:
    void OnInit() override;
    virtual bool IsActive() const = 0;
    /// Updates the badge's visibility.
    void TryShow() { GetObject().SetActive(IsActive()); }
    RECORD(Notification)

protected:
    /// Marks the badge as seen.
    virtual void View() {}

private:
    void OnClick();
    void OnAnyControlDown(engine::Handle<BX::Core::Engine::UILegacy::Control>) { OnClick(); }

    engine::Handle<BX::Core::Engine::UILegacy::Control> _control; // a click on it marks the badge as seen; optional
    bool _affectByAnyClick = false;                               // pressing any control does so, too
};

/// A badge that is shown only once. The profile stores that the player has seen it.
class OneTimeNotification : public Notification {
public:
    virtual std::string Id() const { return base::EnumText(_type); }
    bool IsActive() const override;
    RECORD(OneTimeNotification)

protected:
    void View() override;

    OneTimeNotificationType _type{};
};

/// Marks something that is new in a certain version of the game.
class UpdateNotification : public OneTimeNotification {
public:
    std::string Id() const override { return OneTimeNotification::Id() + "_" + _version; }
    bool IsActive() const override;
    void UpdateSettings(OneTimeNotificationType type, std::string version);
    RECORD(UpdateNotification)

private:
    std::string _version; // "1.16.2" also matches "1.16.25"
};

/// Whether a building that a lesson has unlocked is still new to the player.
struct NewBuilding {
    /// True until the player visits the building.
    static bool IsNew(VillageBuildingType building);
    static void MarkVisited(VillageBuildingType building);
};

/// Marks an arena where the player hasn't fought yet.
class PlayArenaNotification : public Notification {
public:
    void SetArena(ArenaType arena) {
        _arenaType = arena;
        TryShow();
    }
    bool IsActive() const override;
    RECORD(PlayArenaNotification)

private:
    ArenaType _arenaType{};
};

/// Marks league rewards that the player can claim. Shown until they are claimed.
class LeagueRewardsNotification final : public Notification {
public:
    static constexpr int32_t AnyLeague = -1;

    void SetLeague(int32_t number) { m_league = number; }
    bool IsActive() const override;
    void Tick() override;
    RECORD(LeagueRewardsNotification)

private:
    int32_t m_league = AnyLeague;
    float m_updateDelay = 0; // in seconds, until the next update
};

}

using ZR_Client::UI::NewBuilding;
using ZR_Client::UI::UpdateNotification;
