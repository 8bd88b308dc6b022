#pragma once

#include "EnvironmentNumber.h"
#include "core/math/Vector3f.h"
#include "game/battle/Forward.h"

#include <map>
#include <set>
#include <string>
#include <vector>

/// Observes the heroes of the current battle in each of its steps.
class BattleMonitor {
public:
    /// The longest time that a hero may stay in one place, in seconds. REST in the environment overrides it.
    const float MaxIdleTime = float(EnvironmentNumber("REST", 30));

    /// `now` is the time since the start of the battle.
    void Update(float now);
    /// If true, team 1 fights like bots of the best leagues, and team 2 like those of the lowest.
    bool IsTeam1Stronger = false;

    std::vector<std::string> Problems; ///< heroes that stood idle, or left the ground
    /// The fraction of nearby pairs of characters, including NPCs, whose bodies overlap.
    double OverlapShare() const { return double(m_overlaps) / double(m_meetings); }
    /// Describes which team has won, how, and what both teams did.
    static std::string DescribeResult(float seconds);
    /// Describes what the program currently uses: bytes, components in the scene, and threads.
    static std::string DescribeResourceUse();

private:
    void ApplyBotDesign(const CharacterHuman& hero);
    void CountOverlaps();

    struct IdlePeriod {
        Vector3f Position;
        float StartTime = 0;
    };
    std::map<uint32_t, IdlePeriod> m_idlePeriods; // by the hero's UID
    std::set<uint32_t> m_configuredHeroes;
    int m_meetings = 0, m_overlaps = 0;
};
