/*
 * Finds out how the player's heroes are doing, and hands the hero he steers to widgets, one after
 * another. PlayersHero hears of human characters through m_characters and passes them to Take,
 * both when they appear and on EventChangeSoul. Take checks m_isHis, lets go of the former hero
 * through Leave and then calls m_follow. Nearly everything here reads the session or the battle
 * controller, so it must be called during a battle.
 */
#include "client/battle/PlayersHero.h"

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

SessionInfoPlayer& LocalInfo() { return Session().GetLocalPlayerSessionInfo(); }
TeamType LocalTeam() { return LocalInfo().TeamUID; }

// Walks through the heroes in the order of the account's list and flips isSecond at each one of
// this type. With two of a type, the first has the plain face and the second the one with
// \"_other\"; a third would be plain again.
std::string FaceOf(int32_t accountId, int32_t heroId, CharacterViewType type) {
    const std::string face = AssetPathProvider::CharacterIcon(type);
    const auto* account = Session().PlayersGameplayInfo.Find(accountId);
    if (!account) return face;
    bool isSecond = false;
    for (const ZR_Core::CharacterDesc& hero : (*account)->Characters) {
        if (hero.DBID == heroId) return face + (isSecond ? "_other" : "");
        isSecond ^= hero.Type == type;
    }
    return face; // the player hasn't brought this one
}

bool IsMakingFinishingMove(const CharacterHuman& hero) {
    // A hero without a Fatality object isn't making such a move.
    return hero.Fatality && hero.Fatality->IsAnimatedAbilityAnimate();
}

bool IsNearFoe(const CharacterHuman& hero, const Character& other) {
    // The dead and those of his own team don't count, and the distance must be below the limit,
    // not equal to it.
    return other.Alive && other.TeamUID() != hero.TeamUID() &&
           ZR_Core::Utils::DistanceHelper::Distance(hero, other) < Rules().FightModeDistanceEnter;
}
bool SeesFoeNear(const CharacterHuman& hero) {
    return std::ranges::any_of(Main().BattleController()->CharacterManager->Objects, [&](const auto& other) {
        return HasAnyFlag(other->Detected(), hero.TeamUID()) && IsNearFoe(hero, *other);
    });
}

bool PlayersHero::IsWatched(const CharacterHuman& hero) {
    // The second part lets a replay follow the account of the session, though its hero may not be
    // the local player.
    return hero.IsLocalPlayer() ||
           (Main().IsReplay() && hero.IsPlayer() && hero.AccountID() == Main().Session()->AccountID());
}

bool PlayersHero::AreAllDead(int32_t accountId) {
    const auto ship = Main().BattleController()->DrakarManager->GetCharacterDrakar(accountId);
    return ship && ship->IsAllCharactersDead();
}

bool PlayersHero::IsAnyFighting(int32_t accountId) {
    return Main().BattleController()->CharacterManager->Humans().Exists(
        [accountId](const auto& human) { return human->AccountID() == accountId && !human->Dead(); });
}

void PlayersHero::Start(std::function<void(CharacterHuman&, ViewSubscriptions&)> follow,
                        std::function<void(CharacterHuman&)> leave, Condition isHis) {
    // These must be in place before m_characters starts, since Take calls m_isHis and m_follow.
    m_follow = std::move(follow);
    m_leave = std::move(leave);
    m_isHis = std::move(isHis);
    m_characters.Start(
        *Main().BattleController()->CharacterManager,
        [this](CharacterHuman& character, ViewSubscriptions& to) {
            to.Add(character.EventChangeSoul, [this, &character](Character&, bool) { Take(character); });
            Take(character);
        },
        [this](CharacterHuman& character) {
            // Other characters are removed too, and they must not end the current hero.
            if (m_hero == &character) Leave();
        });
}

void PlayersHero::Take(CharacterHuman& character) {
    if (!m_isHis(character)) return;
    // This also runs if he is the current hero already: he is then left and followed anew, so his
    // subscriptions aren't doubled.
    Leave();
    m_hero = &character;
    m_follow(character, m_events);
}

void PlayersHero::Leave() {
    if (!m_hero) return;
    // His subscriptions end first, so none of them can reach a widget that m_leave has already
    // cleaned up.
    m_events.Clear();
    // m_hero is emptied before m_leave is called, so the callback must use its argument and not
    // Get().
    CharacterHuman& former = *std::exchange(m_hero, nullptr);
    if (m_leave) m_leave(former);
}
