#pragma once

#include "Wish.h"
#include "core/math/Vector3f.h"
#include "game/battle/Forward.h"

#include <map>
#include <set>
#include <string>
#include <vector>

/// Observes the heroes of the current battle in each of its steps.
class BattleWatch {
public:
    /// The longest time that a hero may stay in one place, in seconds. REST in the environment overrides it.
    const float LongestRest = float(Wish("REST", 30));

    /// `now` is the time since the start of the battle.
    void Look(float now);
    /// If true, team 1 fights like bots of the best leagues, and team 2 like beginners.
    bool IsTeam1Stronger = false;

    std::vector<std::string> Complaints; ///< heroes that stood idle, or left the ground
    /// The fraction of nearby hero pairs whose bodies overlap.
    double ShareOfOverlaps() const { return double(m_overlaps) / double(m_meetings); }
    /// Describes which team has won, how, and what both teams did.
    static std::string Result(float seconds);
    /// Describes what the program currently uses: bytes, components in the scene, and threads.
    static std::string Leftovers();

private:
    void Teach(const CharacterHuman& hero);
    void CountOverlaps();

    struct Rest {
        Vector3f Place;
        float Since = 0;
    };
    std::map<uint32_t, Rest> m_rests; // by the hero's UID
    std::set<uint32_t> m_taught;
    int m_meetings = 0, m_overlaps = 0;
};
