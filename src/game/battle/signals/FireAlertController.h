#pragma once

#include "game/battle/session/ObjectManager.h"

#include <array>

namespace ZR_Core::Controllers {

/// Warns each team about enemy torches. Twice per second, it calculates how close each team's torchbearers are to the
/// other team's ships.
class FireAlertController : public base::Object {
public:
    static constexpr uint8_t MaxFireAlarmLevel = 3; ///< outside all fire zones

    // The team, the zone that its torchbearers have reached, and the number of torchbearers. Without torchbearers, the
    // zone is 0, the same as for torchbearers next to the ships.
    ActionNative<TeamType, uint8_t, uint8_t> EventChangeFireAlert; ///< on every update
    ActionNative<TeamType, uint8_t, uint8_t> EventChangeAlertZone; ///< for a new zone, or when the last torch is gone

    void Init(BattleController& battleController);
    void DeInit();
    void Tick();
    void UpdateFireAlert(TeamType teamType, uint8_t alertZone, uint8_t charactersCount);
    // Values from the last update, so that they are consistent with each other.
    uint8_t GetZone(TeamType teamType) const { return Alert(teamType).Zone; }
    uint8_t GetCharactersCount(TeamType teamType) const { return Alert(teamType).Count; }

private:
    struct TeamFireAlert {
        uint8_t FindZone() const;

        BXList<base::Ptr<CharacterHuman>> Characters; // those with a torch
        uint8_t Zone = 0, Count = 0;                  // from the last update
    };
    /// Throws for the neutral team.
    const TeamFireAlert& Alert(TeamType team) const { return m_alerts.at(ToIndex(team)); }
    TeamFireAlert& Alert(TeamType team) { return m_alerts.at(ToIndex(team)); }
    void AddCharacter(CharacterHuman& character);
    void RemoveCharacter(CharacterHuman& character);

    RegistrySubscriber<CharacterHuman> m_characters;
    std::array<TeamFireAlert, 2> m_alerts;
    float m_currentTime = 0; // seconds until the next update
};

}
