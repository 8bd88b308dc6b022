#pragma once

#include "base/Guid.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/kinds/States.h"
#include "game/data/records/Ads.h"
#include "game/data/records/Progress.h"

#include <string>

// A player's profile: name, appearance, and what others can see.

namespace ZR_Core {

struct PlayerDesc {
    int32_t AccountID = 0;
    std::string Name;
    int32_t Valor = 0;
    int32_t BattlePoints = 0;
    AvatarType Avatar = FirstAvatar;
    std::string AvatarUrl;
    bool IsDeveloper = false;
    bool IsModerator = false;
    std::string ChatColor;
    ::CameraInputType CameraInputType = ::CameraInputType::First;
    ::InputType InputType = ::InputType::Third;
    bool IsInputTypesValid = true; // if false, the client sends the two types above after the login
    int32_t BattleGroupID = -1;    // -1 if there is none
    VIPRingType CurrentRingType{};
    int32_t BattleTournamentID = 0;
    std::string Language;
    base::TimeSpan TimeZoneOffset;
    ZR_Core::BattlePassDesc BattlePassDesc;
    ZR_Core::LeagueDesc LeagueDesc;
    ZR_Core::DailyRewardsDesc DailyRewardsDesc;
    int32_t ExtraMetascore = 0;
    ZR_Core::AdsDesc AdsDesc;
    BXList<int32_t> BlackListedAccountIds;
    bool IsHidden = false;
    WIRE_RECORD(PlayerDesc)

    /// Returns a copy without the data that battles don't need: valor, and whether the player is hidden.
    PlayerDesc Copy() const;
};

/// A short form of the profile that other players see. Not used at the moment.
struct PlayerInfoDesc {
    int32_t AccountID = 0;
    std::string PlayerName;
    std::string PlayerClanName;
    AvatarType PlayerAvatarType = FirstAvatar;
    std::string PlayerAvatarURL;
    VIPRingType PlayerCurrentRingType{};
    WIRE_RECORD(PlayerInfoDesc)
};

/// The profile that other players see.
struct ExtendedPlayerInfo {
    int32_t AccountId = 0;
    std::string Name;
    ::AvatarType AvatarType{};
    std::string AvatarUrl; // empty if there is none
    bool IsOnline = false;
    bool IsInBattle = false;
    bool IsInGroup = false;
    std::optional<::ArenaType> ArenaType; // arena of the player's current battle
    base::DateTime LastOnline;
    bool CanBeInvited = false;
    int32_t BattlePoints = 0;
    int32_t Trophies = 0;
    int32_t Metascore = 0;
    int32_t CharactersCount = 0;
    VIPRingType CurrentRingType{};
    bool IsBattlePassPremium = false;
    std::optional<std::string> ClanName;
    std::optional<base::Guid> ClanEmblem;
    std::optional<ClanRankType> ClanRank;
    bool CurrentPlayerBlacklisted = false; // the viewer of the profile has blacklisted this player
    WIRE_RECORD(ExtendedPlayerInfo)
};

struct IPlayerClanInfo {
    std::optional<std::string> ClanName;
    std::optional<base::Guid> ClanEmblem;
    std::optional<ClanRankType> ClanRank;
};

/// A player as displayed on screens, no matter which record the data comes from: an ExtendedPlayerInfo or a clan
/// member.
struct IPlayerInfo {
    template <class T>
    IPlayerInfo(const T& player)
        : AccountId(player.AccountId), Name(player.Name), AvatarType(player.AvatarType), AvatarUrl(player.AvatarUrl),
          BattlePoints(player.BattlePoints), Trophies(player.Trophies), Metascore(player.Metascore),
          CharactersCount(player.CharactersCount), CurrentRingType(player.CurrentRingType),
          IsBattlePassPremium(player.IsBattlePassPremium), IsOnline(player.IsOnline) {
        if constexpr (requires { player.ClanEmblem; }) Clan = {player.ClanName, player.ClanEmblem, player.ClanRank};
    }

    int32_t AccountId;
    std::string Name;
    ::AvatarType AvatarType;
    std::string AvatarUrl;
    int32_t BattlePoints;
    int32_t Trophies;
    int32_t Metascore;
    int32_t CharactersCount;
    VIPRingType CurrentRingType;
    bool IsBattlePassPremium;
    bool IsOnline;
    std::optional<IPlayerClanInfo> Clan; ///< set if the record includes it
};

struct PlayerAvatarDesc {
    AvatarType Type = FirstAvatar;
    std::string Url;
    WIRE_RECORD(PlayerAvatarDesc)
};

/// The keys with which a player connects to a battle, and later proves to have left it. Not used at the moment.
struct PlayerBattleDesc {
    int32_t AccountID = 0;
    int32_t BattleID = 0;
    std::string SecretKey;
    std::string ExitSecretKey;
    WIRE_RECORD(PlayerBattleDesc)
};

/// The player to whom a character belongs. Not used at the moment.
struct PlayerCharacterDesc {
    int32_t CharacterID = -1;
    int32_t AccountID = 0;
    WIRE_RECORD(PlayerCharacterDesc)
};

/// The battle points that a player level requires. The balance keeps the levels in order, so the next level is the next
/// entry in its table.
struct PlayerLevelDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "player_levels";
    int32_t Level = 1;
    int32_t NeededPoints = 0;
    RECORD(PlayerLevelDesc)
};

/// The data above the counters on the statistics screen.
struct PlayerStatisticInfoDesc {
    int32_t AccountID = 0;
    std::string Name;
    int32_t Valor = 0;
    int32_t BattlePoints = 0;
    AvatarType Avatar = FirstAvatar;
    std::string AvatarUrl;
    int32_t AdditionalCharacterSlotsCount = 0;
    VIPRingType CurrentRingType{};
    ZR_Core::BattlePassDesc BattlePassDesc;
    ZR_Core::LeagueDesc LeagueDesc;
    WIRE_RECORD(PlayerStatisticInfoDesc)

    PlayerDesc GetPlayerDesc() const;
};

}
