#pragma once

#include "base/Guid.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/kinds/States.h"
#include "game/data/records/Ads.h"
#include "game/data/records/Progress.h"

#include <string>

// A player as a person: what he is called, what he looks like, what others see of him.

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
    bool IsInputTypesValid = true;
    int32_t BattleGroupID = -1; // none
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

    /// A copy without what a battle doesn't need to know: valor, and whether he hides.
    PlayerDesc Copy() const;
};

struct PlayerInfoDesc {
    int32_t AccountID = 0;
    std::string PlayerName;
    std::string PlayerClanName;
    AvatarType PlayerAvatarType = FirstAvatar;
    std::string PlayerAvatarURL;
    VIPRingType PlayerCurrentRingType{};
    WIRE_RECORD(PlayerInfoDesc)
};

/// The card of a player that others see.
struct ExtendedPlayerInfo {
    int32_t AccountId = 0;
    std::string Name;
    ::AvatarType AvatarType{};
    std::string AvatarUrl; // empty for none
    bool IsOnline = false;
    bool IsInBattle = false;
    bool IsInGroup = false;
    std::optional<::ArenaType> ArenaType; // of the battle that he is in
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
    bool CurrentPlayerBlacklisted = false; // by him
    WIRE_RECORD(ExtendedPlayerInfo)
};

struct IPlayerClanInfo {
    std::optional<std::string> ClanName;
    std::optional<base::Guid> ClanEmblem;
    std::optional<ClanRankType> ClanRank;
};

/// A player as screens show him, from whatever record: an ExtendedPlayerInfo or a member of a clan.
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
    std::optional<IPlayerClanInfo> Clan; ///< when the record tells it
};

struct PlayerAvatarDesc {
    AvatarType Type = FirstAvatar;
    std::string Url;
    WIRE_RECORD(PlayerAvatarDesc)
};

struct PlayerBattleDesc {
    int32_t AccountID = 0;
    int32_t BattleID = 0;
    std::string SecretKey;
    std::string ExitSecretKey;
    WIRE_RECORD(PlayerBattleDesc)
};

struct PlayerCharacterDesc {
    int32_t CharacterID = -1;
    int32_t AccountID = 0;
    WIRE_RECORD(PlayerCharacterDesc)
};

/// The valor from which a player has a level. The balance keeps them in order, so the next level follows in its table.
struct PlayerLevelDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "player_levels";
    int32_t Level = 1;
    int32_t NeededPoints = 0;
    RECORD(PlayerLevelDesc)
};

/// What the statistics screen shows above the counters.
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
