/*
 * Answers questions about the local player's heroes and the enemies near them, and tells widgets
 * which hero to follow. LocalHeroTracker watches the human characters of the battle and offers
 * each one to SetHero when it appears and whenever its EventChangeSoul is raised. SetHero takes
 * those that meet the condition and ends the previous hero first, so m_events only holds
 * subscriptions for the current one. The functions read the running session or its battle
 * controller, so they need a battle.
 */
#include "client/battle/LocalHeroTracker.h"

#include "app/assets/AssetPathProvider.h"
#include "core/events/ViewSubscriptions.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/targeting/DistanceHelper.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterManager.h"
#include "game/effects/fatality/Fatality.h"

SessionInfoPlayer& LocalPlayerInfo() { return Session().GetLocalPlayerSessionInfo(); }
TeamType LocalTeam() { return LocalPlayerInfo().TeamUID; }

std::string HeroPortrait(int32_t accountId, int32_t heroId, CharacterViewType type) {
    const std::string face = AssetPathProvider::CharacterIcon(type);
    const auto* account = Session().PlayersGameplayInfo.Find(accountId);
    if (!account) return face;
    bool hasOtherPicture = false;
    for (const ZR_Core::CharacterDesc& hero : (*account)->Characters) {
        // The comparison comes before the switch, so a hero doesn't count itself. If a player's
        // heroes have the types A, B, A, A, the first A gets the plain picture, the second
        // \"_other\" and the third the plain one again.
        if (hero.DBID == heroId) return face + (hasOtherPicture ? "_other" : "");
        hasOtherPicture ^= hero.Type == type; // true for every second hero of this type
    }
    return face; // the player hasn't brought this hero to the battle
}

bool IsMakingFinishingMove(const CharacterHuman& hero) {
    return hero.Fatality && hero.Fatality->IsAnimatedAbilityAnimate();
}

bool IsNearEnemy(const CharacterHuman& hero, const Character& other) {
    return other.Alive && other.TeamUID() != hero.TeamUID() &&
           ZR_Core::Utils::DistanceHelper::Distance(hero, other) < Rules().FightModeDistanceEnter;
}
bool SeesNearbyEnemy(const CharacterHuman& hero) {
    return std::ranges::any_of(GameProgram().BattleController()->CharacterManager->Objects, [&](const auto& other) {
        // An enemy that the hero's team hasn't detected doesn't count, however near it is.
        return HasAnyFlag(other->Detected(), hero.TeamUID()) && IsNearEnemy(hero, *other);
    });
}

bool LocalHeroTracker::IsWatched(const CharacterHuman& hero) {
    return hero.IsLocalPlayer() ||
           (GameProgram().IsReplay() && hero.IsPlayer() && hero.AccountID() == GameProgram().Session()->AccountID());
}

bool LocalHeroTracker::AreAllDead(int32_t accountId) {
    const auto ship = GameProgram().BattleController()->DrakarManager->GetCharacterDrakar(accountId);
    return ship && ship->IsAllCharactersDead();
}

// This isn't the opposite of AreAllDead: for a player with neither a ship nor a character, both
// are false.
bool LocalHeroTracker::IsAnyFighting(int32_t accountId) {
    return GameProgram().BattleController()->CharacterManager->Humans().Exists(
        [accountId](const auto& human) { return human->AccountID() == accountId && !human->Dead(); });
}

void LocalHeroTracker::Start(std::function<void(CharacterHuman&, ViewSubscriptions&)> onHeroSet,
                             std::function<void(CharacterHuman&)> onHeroCleared, Condition condition) {
    // The callbacks are stored before m_characters starts, because SetHero needs them as soon as a
    // character is reported.
    m_onHeroSet = std::move(onHeroSet);
    m_onHeroCleared = std::move(onHeroCleared);
    m_condition = std::move(condition);
    m_characters.Start(
        *GameProgram().BattleController()->CharacterManager,
        [this](CharacterHuman& character, ViewSubscriptions& subscriptions) {
            // Every character is observed, even if it doesn't meet the condition now, because it
            // may do so after the event.
            subscriptions.Add(character.EventChangeSoul, [this, &character](Character&, bool) { SetHero(character); });
            SetHero(character);
        },
        [this](CharacterHuman& character) {
            if (m_hero == &character) ClearHero();
        });
}

void LocalHeroTracker::SetHero(CharacterHuman& character) {
    // A hero that no longer meets the condition isn't dropped here. It stays until another one is
    // taken or it is removed.
    if (!m_condition(character)) return;
    ClearHero();
    m_hero = &character;
    m_onHeroSet(character, m_events);
}

void LocalHeroTracker::ClearHero() {
    if (!m_hero) return;
    // Subscriptions end and m_hero becomes null before the callback runs. Get() therefore returns
    // null inside it, and the hero is passed as an argument.
    m_events.Clear();
    CharacterHuman& previous = *std::exchange(m_hero, nullptr);
    if (m_onHeroCleared) m_onHeroCleared(previous);
}
