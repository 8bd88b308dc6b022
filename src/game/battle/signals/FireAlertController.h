#pragma once

#include "game/battle/session/ObjectManager.h"

#include <array>

namespace ZR_Core::Controllers {

/// Warns a team of torches. Twice a second it works out how near to its ships the torchbearers of the other one are.
class FireAlertController : public base::Object {
public:
    static constexpr uint8_t MaxFireAlarmLevel = 3; ///< outside every fire zone

    // A team, the zone that its torchbearers have reached, and how many they are.
    ActionNative<TeamType, uint8_t, uint8_t> EventChangeFireAlert; ///< at each update
    ActionNative<TeamType, uint8_t, uint8_t> EventChangeAlertZone; ///< when something has changed

    void Init(BattleController& battleController);
    void DeInit();
    void Tick();
    void UpdateFireAlert(TeamType teamType, uint8_t alertZone, uint8_t charactersCount);
    // Both are from the last update, so that they match.
    uint8_t GetZone(TeamType teamType) const { return Alert(teamType).Zone; }
    uint8_t GetCharactersCount(TeamType teamType) const { return Alert(teamType).Count; }

private:
    struct TeamFireAlert {
        uint8_t FindZone() const;

        BXList<base::Ptr<CharacterHuman>> Characters; // with a torch
        uint8_t Zone = 0, Count = 0;                  // at the last update
    };
    /// Throws for a neutral one.
    const TeamFireAlert& Alert(TeamType team) const { return m_alerts.at(ToIndex(team)); }
    TeamFireAlert& Alert(TeamType team) { return m_alerts.at(ToIndex(team)); }
    void AddCharacter(CharacterHuman& character);
    void RemoveCharacter(CharacterHuman& character);

    Followed<CharacterHuman> m_characters;
    std::array<TeamFireAlert, 2> m_alerts;
    float m_currentTime = 0;
};

}
