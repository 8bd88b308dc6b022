#pragma once

#include "game/characters/animation/CharacterArrows.h"
#include "game/data/kinds/CharacterKinds.h"

#include <map>
#include <string>

#include <pugixml.hpp>

/// The tables that people write, in the long forms that the game's classes read. Names in braces stand for attributes
/// of a fighter's row.
class Sources {
public:
    explicit Sources(const std::string& folder);

    std::vector<CharacterViewType> Types() const;
    pugi::xml_document AnimationsInfo() const;
    CharacterArrows Arrows() const;
    pugi::xml_document AnimationSystem(CharacterViewType type) const;
    pugi::xml_document Combo(CharacterViewType type) const;
    pugi::xml_document AttacksInfo(CharacterViewType type) const;
    pugi::xml_document PunchToHit() const;

private:
    using Row = std::map<std::string, std::string>;
    Row RowOf(CharacterViewType type) const;
    void AddMarkers(pugi::xml_node& animations, const std::string& name, const std::string& markers) const;

    pugi::xml_document m_clips, m_types, m_tasks, m_combos, m_attacks, m_hits;
};
