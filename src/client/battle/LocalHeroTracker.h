#pragma once

#include "client/battle/ViewRegistrySubscriber.h"
#include "game/battle/session/ObjectManager.h"
#include "game/characters/CharacterHuman.h"

/// The local player in the current battle.
SessionInfoPlayer& LocalPlayerInfo();
TeamType LocalTeam();
inline bool IsLocalTeam(TeamType team) { return team == LocalTeam(); }

/// The picture of one of a player's heroes. Among heroes of the same type, every second one has another picture.
std::string HeroPortrait(int32_t accountId, int32_t heroId, CharacterViewType type);

/// True during a finishing move, when nothing else on the screen matters.
bool IsMakingFinishingMove(const CharacterHuman& hero);

/// True for an enemy who can attack the hero at any moment.
bool IsNearEnemy(const CharacterHuman& hero, const Character& other);
/// True if the hero sees such an enemy, so the player has no time to read.
bool SeesNearbyEnemy(const CharacterHuman& hero);

/// Tracks the hero that the player currently controls, for widgets that show something about it.
class LocalHeroTracker {
public:
    using Condition = std::function<bool(const CharacterHuman&)>;
    static bool IsControlled(const CharacterHuman& hero) { return hero.IsLocalPlayer(); }
    /// Like IsControlled. In a replay, also true for the hero of the watched player.
    static bool IsWatched(const CharacterHuman& hero);

    /// True if all heroes of the player's ship are dead. False while the player has no ship.
    static bool AreAllDead(int32_t accountId);
    /// True if one of the player's heroes is alive in the arena, whoever controls it.
    static bool IsAnyFighting(int32_t accountId);

    /// Calls `onHeroSet` for each new hero, with subscriptions that end with the hero. Calls `onHeroCleared` when the
    /// hero is removed or replaced, while it is still initialised.
    void Start(std::function<void(CharacterHuman&, ViewSubscriptions&)> onHeroSet,
               std::function<void(CharacterHuman&)> onHeroCleared = {}, Condition condition = IsControlled);
    void Stop() { m_characters.Stop(); }
    /// Null while the player has no hero.
    base::Ptr<CharacterHuman> Get() const noexcept { return m_hero; }

private:
    void SetHero(CharacterHuman& character);
    void ClearHero();

    std::function<void(CharacterHuman&, ViewSubscriptions&)> m_onHeroSet;
    std::function<void(CharacterHuman&)> m_onHeroCleared;
    Condition m_condition = IsControlled;
    base::Ptr<CharacterHuman> m_hero;
    ViewRegistrySubscriber<CharacterHuman> m_characters;
    ViewSubscriptions m_events;
};
