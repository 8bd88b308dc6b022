#pragma once

#include "client/battle/ViewFollowed.h"
#include "game/battle/session/ObjectManager.h"
#include "game/characters/CharacterHuman.h"

/// What the present battle knows of the player.
SessionInfoPlayer& LocalInfo();
TeamType LocalTeam();
inline bool IsLocalTeam(TeamType team) { return team == LocalTeam(); }

/// The picture of one of a player's heroes. Of those of one class, every second has another one.
std::string FaceOf(int32_t accountId, int32_t heroId, CharacterViewType type);

/// For a moment, while he makes his finishing move, nothing else counts on the screen.
bool IsMakingFinishingMove(const CharacterHuman& hero);

/// An enemy who may strike him any moment.
bool IsNearFoe(const CharacterHuman& hero, const Character& other);
/// He sees such a one: the player has no time to read.
bool SeesFoeNear(const CharacterHuman& hero);

/// The hero whom the player steers, and after him the next one: for widgets that show something of him.
class PlayersHero {
public:
    using Condition = std::function<bool(const CharacterHuman&)>;
    static bool IsSteered(const CharacterHuman& hero) { return hero.IsLocalPlayer(); }
    /// In a replay nobody steers. There it is the hero of the player who is watched.
    static bool IsWatched(const CharacterHuman& hero);

    /// Nobody is left in a player's ship. False while he has none.
    static bool AreAllDead(int32_t accountId);
    /// One of the player's, whoever steers him.
    static bool IsAnyFighting(int32_t accountId);

    /// `follow` begins with each one, and subscribes to what ends with him. `leave` ends with him, still initialised.
    void Start(std::function<void(CharacterHuman&, ViewSubscriptions&)> follow,
               std::function<void(CharacterHuman&)> leave = {}, Condition isHis = IsSteered);
    void Stop() { m_characters.Stop(); }
    /// None while he has no hero.
    base::Ptr<CharacterHuman> Get() const noexcept { return m_hero; }

private:
    void Take(CharacterHuman& character);
    void Leave();

    std::function<void(CharacterHuman&, ViewSubscriptions&)> m_follow;
    std::function<void(CharacterHuman&)> m_leave;
    Condition m_isHis = IsSteered;
    base::Ptr<CharacterHuman> m_hero;
    ViewFollowed<CharacterHuman> m_characters;
    ViewSubscriptions m_events;
};
