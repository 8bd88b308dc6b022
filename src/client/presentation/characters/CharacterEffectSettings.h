/*
 * Finds the names of the footstep and fall effects for an arena and falls back to a default,
 * separately for each of the two.
 */
#pragma once

#include "core/collections/BXList.h"
#include "engine/assets/Asset.h"
#include "game/data/kinds/Metagame.h"

/// The graphic effects of footsteps and falls in each arena. Made by designers.
class CharacterEffectSettings final : public engine::Asset {
public:
    struct ArenaEffectEntry {
        std::optional<std::string> Footstep, Fall; // not set: the default
        ::ArenaType ArenaType{};
        RECORD(ArenaEffectEntry)
    };
    // Names of effects.
    const std::string& FindFootstepEffect(ArenaType arena) const {
        return Find(arena, &ArenaEffectEntry::Footstep, _defaultFootstep);
    }
    const std::string& FindFallEffect(ArenaType arena) const {
        return Find(arena, &ArenaEffectEntry::Fall, _defaultFall);
    }
    RECORD(CharacterEffectSettings)

private:
    const std::string& Find(ArenaType arena, std::optional<std::string> ArenaEffectEntry::*effect,
                            const std::string& defaultEffect) const {
        // The first entry for an arena counts. If it sets Footstep but not Fall, the footstep is
        // its own and the fall is the default. The result refers to a string inside this asset, so
        // it mustn't outlive the asset.
        const auto entry = std::ranges::find(_specificArenaEffects, arena, &ArenaEffectEntry::ArenaType);
        return entry != _specificArenaEffects.end() && (*entry).*effect ? *((*entry).*effect) : defaultEffect;
    }

    std::string _defaultFootstep, _defaultFall;
    BXList<ArenaEffectEntry> _specificArenaEffects;
};
