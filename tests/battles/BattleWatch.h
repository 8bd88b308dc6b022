#pragma once

#include "Wish.h"
#include "core/math/Vector3f.h"
#include "game/battle/Forward.h"

#include <map>
#include <set>
#include <string>
#include <vector>

/// Looks at the heroes of the present battle in each of its steps.
class BattleWatch {
public:
    /// In seconds, at one place. REST in the environment asks for another one.
    const float LongestRest = float(Wish("REST", 30));

    /// `now` counts from the battle's beginning.
    void Look(float now);
    /// Team 1 fights as in the best leagues, and team 2 as beginners do.
    bool IsTeam1Stronger = false;

    std::vector<std::string> Complaints; ///< who has rested, or left the ground
    /// How many of those who meet stand in one another, as their figures are broad.
    double ShareOfOverlaps() const { return double(m_overlaps) / double(m_meetings); }
    /// Tells who has won and how, and what both teams did.
    static std::string Result(float seconds);
    /// What the program has now: bytes, components in the scene and threads.
    static std::string Leftovers();

private:
    void Teach(const CharacterHuman& hero);
    void CountOverlaps();

    struct Rest {
        Vector3f Place;
        float Since = 0;
    };
    std::map<uint32_t, Rest> m_rests; // by the hero's uid
    std::set<uint32_t> m_taught;
    int m_meetings = 0, m_overlaps = 0;
};
