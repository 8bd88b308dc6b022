/*
 * Makes the cards that others see, from stored accounts and from a fixed list of bots. Accounts
 * pass through CardOf, which brings trophies up to the current season with the help of LastSeason
 * and TrophiesBefore; bots pass through CurrentCardOf, which derives their presence from the
 * clock. Cards are computed at each call, and the stored data stays unchanged. Cleared accounts
 * get no card.
 */
#include "servers/accounts/Players.h"

#include "base/Clock.h"
#include "base/Describe.h"
#include "game/balance/BalanceManager.h"
#include "village/session/SeasonControllers.h"

namespace GameServers {

DESCRIBE(PlayerCard, Base<ExtendedPlayerInfo>, CountryCode, VillageLevel, LastTrophies, InactiveTime)

PlayerCard Players::CardOf(const Account& account) const {
    const ZR_Core::PlayerDesc& player = account.Player;
    PlayerCard card;
    card.AccountId = account.Info.ID;
    card.Name = player.Name;
    card.AvatarType = player.Avatar;
    card.AvatarUrl = player.AvatarUrl;
    const auto battle = m_accounts->PlayersInBattle.find(account.Info.ID);
    card.IsInBattle = battle != m_accounts->PlayersInBattle.end();
    if (card.IsInBattle) card.ArenaType = battle->second;
    // A player in battle counts as online even without an entry in Online.
    card.IsOnline = card.IsInBattle || m_accounts->Online.contains(account.Info.ID);
    card.LastOnline = account.Info.LastLogin;
    card.BattlePoints = player.BattlePoints;
    card.Metascore = account.Metascore;
    card.CharactersCount = account.CharactersCount;
    card.CurrentRingType = player.CurrentRingType;
    card.IsBattlePassPremium = player.BattlePassDesc.IsPremium;
    card.CountryCode = account.CountryCode;
    card.VillageLevel = account.VillageLevel;
    card.InactiveTime = account.InactiveTime;
    const int32_t trophies = player.LeagueDesc.Trophies, season = m_accounts->Season;
    // A player who hasn't been here this season still has the trophies of an earlier one stored,
    // so the season change is applied to the card.
    card.Trophies =
        account.LastSeason(season) == season ? trophies : LeagueControllerBase::TrophiesAfterSeason(trophies);
    card.LastTrophies = account.TrophiesBefore(season);
    return card;
}

int32_t Account::LastSeason(int32_t currentSeason) const {
    const int32_t pass = Player.BattlePassDesc.SeasonID; // 0 before the first visit
    if (Season != 0 || pass == 0) return Season;
    const int32_t passes = ZR_Core::Managers::BalanceManager::Instance().BattlePass->Seasons.Count();
    // Without a stored season, finds the latest season that matches the pass, as passes repeat in
    // a cycle. With season 12, 5 passes and pass 4, this is 12 - (12 + 5 - 4) % 5 = 9.
    return currentSeason - (currentSeason + passes - pass) % passes;
}

int32_t Account::TrophiesBefore(int32_t season) const {
    const int32_t lastSeason = LastSeason(season);
    if (lastSeason == season || lastSeason == 0) return LastTrophies;
    const int32_t trophies = Player.LeagueDesc.Trophies;
    // In season 12, a player last here in season 11 with 900 trophies ended it with 900. One last
    // here in season 9 had already gone through a season change, which is applied once, however
    // many seasons were missed.
    return lastSeason == season - 1 ? trophies : LeagueControllerBase::TrophiesAfterSeason(trophies);
}

/// Returns what players see of a bot now.
///
/// Each bot is online for an hour and offline for the next. They switch at different times, so that about half of each
/// clan is online.
static PlayerCard CurrentCardOf(PlayerCard bot) {
    bot.LastTrophies = bot.Trophies;
    constexpr int64_t Minute = base::TimeSpan(std::chrono::minutes(1)).Ticks(), Hour = 60 * Minute;
    const base::DateTime now = base::Clock::Device().UtcNow();
    // Bot 5 gets 5 * 37 % 120 = 65 minutes and so switches at 55 minutes past each hour. As 37 and
    // 120 share no factor, 120 consecutive IDs get 120 different offsets.
    const int64_t offset = bot.AccountId * 37 % 120 * Minute; // each bot's offset to the clock
    const int64_t hour = (now.Ticks() + offset) / Hour;
    bot.IsOnline = hour % 2 == 0;
    // An offline bot was last seen when its current hour began, converted back to real time: for
    // bot 5 at 10:20, the shifted clock shows 11:25, so that was 11:00 minus 65 minutes, or 9:55.
    bot.LastOnline = bot.IsOnline ? now : base::DateTime(hour * Hour - offset, base::DateTimeKind::Utc);
    return bot;
}

std::optional<PlayerCard> Players::Find(int32_t id) const {
    // Bots are searched first, so a bot hides an account with the same ID.
    const auto bot = std::ranges::find(m_bots, id, &PlayerCard::AccountId);
    if (bot != m_bots.end()) return CurrentCardOf(*bot);
    const std::optional<Account> account = m_accounts->Find(id);
    return account && !account->Info.IsCleared ? std::optional(CardOf(*account)) : std::nullopt;
}

bool Players::HasBlocked(int32_t player, int32_t other) const {
    const std::optional<Account> account = m_accounts->Find(player); // not set for bots
    return account && account->Player.BlackListedAccountIds.Contains(other);
}

std::vector<PlayerCard> Players::Bots() const {
    std::vector<PlayerCard> bots;
    std::ranges::transform(m_bots, std::back_inserter(bots), CurrentCardOf);
    return bots;
}

std::vector<PlayerCard> Players::All() const {
    std::vector<PlayerCard> all = Bots();
    for (const Account& account : m_accounts->All())
        if (!account.Info.IsCleared) all.push_back(CardOf(account));
    return all;
}

}
