#pragma once

#include "base/Xml.h"
#include "game/characters/animation/CharacterArrows.h"
#include "game/data/kinds/CharacterKinds.h"

#include <map>

/// Converts the handwritten tables in content/config/characters to the long format that the game's classes read.
/// types.xml explains placeholders such as {Trail}.
class Sources {
public:
    explicit Sources(const std::string& folder);

    std::vector<CharacterViewType> Types() const;
    base::XmlElement AnimationsInfo() const;
    CharacterArrows Arrows() const;
    base::XmlElement AnimationSystem(CharacterViewType type) const;
    base::XmlElement Combo(CharacterViewType type) const;
    base::XmlElement AttacksInfo(CharacterViewType type) const;
    base::XmlElement PunchToHit() const;

private:
    using Row = std::map<std::string, std::string>;
    Row RowOf(CharacterViewType type) const;

    const base::XmlElement m_clips, m_types, m_tasks, m_combos, m_attacks, m_hits;
};
