#pragma once

#include "game/data/kinds/Metagame.h"
#include "ui/panels/UIBehaviour.h"

ENUM(OneTimeNotificationType, int32_t, Options, OptionsButtons, ChangeWarrior, PartyLeaderSelection)

namespace ZR_Client::UI {

/// A badge that something is new, until the player has looked at it.
class Notification : public UIBehaviourBase {
public:
    void OnInit() override;
    virtual bool IsActive() const = 0;
    /// Shows it, or hides it, as things are now.
    void TryShow() { GetObject().SetActive(IsActive()); }
    RECORD(Notification)

protected:
    /// The player has seen it.
    virtual void View() {}

private:
    void OnClick();
    void OnAnyControlDown(engine::Handle<BX::Core::Engine::UILegacy::Control>) { OnClick(); }

    engine::Handle<BX::Core::Engine::UILegacy::Control> _control; // whose click means that; none: only any press
    bool _affectByAnyClick = false;
};

/// The profile remembers that he has seen it.
class OneTimeNotification : public Notification {
public:
    virtual std::string Id() const { return base::EnumText(_type); }
    bool IsActive() const override;
    RECORD(OneTimeNotification)

protected:
    void View() override;

    OneTimeNotificationType _type{};
};

/// Something that came with a version of the game.
class UpdateNotification : public OneTimeNotification {
public:
    std::string Id() const override { return OneTimeNotification::Id() + "_" + _version; }
    bool IsActive() const override;
    void UpdateSettings(OneTimeNotificationType type, std::string version);
    RECORD(UpdateNotification)

private:
    std::string _version; // "1.16.2", for "1.16.25" too
};

/// A building that a lesson opens, and in which the player hasn't been yet.
struct NewBuilding {
    static bool Is(VillageBuildingType building);
    static void View(VillageBuildingType building);
};

/// An arena in which the player hasn't fought yet.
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

/// Rewards of a league that the player can take. It stays until he has.
class LeagueRewardsNotification final : public Notification {
public:
    static constexpr int32_t AnyLeague = -1;

    void SetLeague(int32_t number) { m_league = number; }
    bool IsActive() const override;
    void Tick() override;
    RECORD(LeagueRewardsNotification)

private:
    int32_t m_league = AnyLeague;
    float m_timeToLook = 0; // seconds
};

}

using ZR_Client::UI::NewBuilding;
using ZR_Client::UI::UpdateNotification;
