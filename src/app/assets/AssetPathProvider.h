#pragma once

#include "game/data/kinds/CharacterKinds.h"
#include "game/data/kinds/Effects.h"
#include "game/data/kinds/Robbery.h"
#include "game/data/kinds/Metagame.h"

#include <string>

/// Where the pictures lie that stand for the game's values: the resource paths of their sprites.
struct AssetPathProvider {
    // ---- Fighters and what they can do

    static std::string CharacterIcon(CharacterViewType type) { return "gui/hud/characters/character_" + Lower(type); }
    static std::string CharacterEffect(CharacterEffectType type) {
        return "gui/hud/character_effects/" + Underscored(type);
    }
    static std::string CharacterEffectTimeFinishedTry(CharacterEffectType type) {
        return "gui/hud/character_effects/time_finished/" + Underscored(type);
    }
    static std::string CharacterStealthEffectIcon() { return "gui/hud/character_effects/stealth_icon"; }
    static std::string AbilityProgressMask() { return "gui/hud/character_effects/cooldown_mask"; }

    // ---- Players

    /// The small one is for the feed of a battle.
    static std::string DefaultAvatar(AvatarType type, bool halfResolution) {
        return (halfResolution ? "gui/hud/battle_icons/log_default_avatars/log_avatar_"
                               : "gui/village/default_avatars/avatar_") +
               (type == AvatarType::Unknown ? "question" : Underscored(type));
    }
    static std::string DefaultFacebookAvatar(bool halfResolution) { return SocialAvatar(halfResolution, "facebook"); }
    static std::string DefaultVKAvatar(bool halfResolution) { return SocialAvatar(halfResolution, "vk"); }

    // ---- The feed of a battle

    static std::string BattleIcon(const std::string& name) { return "gui/hud/battle_icons/" + name; }
    // Names of battle icons:
    static std::string TeamIcon(bool friendly) { return friendly ? "blue_team" : "red_team"; }
    static std::string CharacterLogIcon(CharacterViewType type);

    /// Empty for nothing.
    static std::string RobbedGoodIcon(RobbedGoodType type);

private:
    template <class E> static std::string Lower(E value) { return LowerName(base::EnumText(value)); }
    template <class E> static std::string Underscored(E value) { return UnderscoredName(base::EnumText(value)); }
    static std::string LowerName(std::string_view name);
    static std::string UnderscoredName(std::string_view name);
    static std::string SocialAvatar(bool halfResolution, const std::string& network) {
        return (halfResolution ? "gui/hud/battle_icons/log_default_avatars/log_avatar_default_"
                               : "gui/village/default_avatars/avatar_default_") +
               network;
    }
};
