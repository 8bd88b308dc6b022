/*
 * Maps the player records to database columns and to wire messages. The two lists are separate, so
 * a field can be stored without being sent, and their orders may differ. PlayerDesc and
 * PlayerStatisticInfoDesc both draw on the players table, but the second one only selects from it;
 * GetPlayerDesc turns it into the larger type for code that expects a PlayerDesc.
 * ExtendedPlayerInfo has no table, and its optional fields are wrapped in PresentFlag in the
 * message. PlayerLevelDesc is the reverse case, with a table but no wire form.
 */
#include "game/data/records/PlayerRecords.h"

#include "base/DescribeWire.h"

namespace ZR_Core {

// Valor and IsHidden have columns but are missing from the wire list, so a receiver that reads
// into a new record sees 0 and false. The wire list also has its own order: IsModerator follows
// CurrentRingType, and ChatColor follows BattlePassDesc. Moving an entry there changes the message
// layout for both sides, whereas the columns are matched with names. The two input types are sent
// as names, and the time zone offset in minutes. Battle pass, league, daily rewards and ads each
// occupy one Jsonb column.
DESCRIBE(PlayerDesc, Table("player_data.players", "SelectAllByKey, UpdateSingleByKey"),
         Column(AccountID, "p_id Integer key"), Column(Name, "p_name Text"), Column(Valor, "p_valor Integer"),
         Column(BattlePoints, "p_battle_points Integer"), Column(Avatar, "p_avatar Integer"),
         Column(AvatarUrl, "p_avatar_url Text"), Column(IsDeveloper, "p_is_developer Boolean"),
         Column(IsModerator, "p_is_moderator Boolean"), Column(ChatColor, "p_chat_color Text"),
         Column(CameraInputType, "p_camera_input_type Text"), Column(InputType, "p_input_type Text"),
         Column(IsInputTypesValid, "p_is_input_types_valid Boolean"),
         Column(BattleGroupID, "p_battle_group_id Integer"), Column(CurrentRingType, "p_current_ring_type Text"),
         Column(BattleTournamentID, "p_battle_tournament_id Integer"), Column(Language, "p_language Text"),
         Column(TimeZoneOffset, "p_time_zone_offset Interval"), Column(BattlePassDesc, "p_battle_pass Jsonb"),
         Column(LeagueDesc, "p_league Jsonb"), Column(DailyRewardsDesc, "p_daily_rewards Jsonb"),
         Column(ExtraMetascore, "p_extra_metascore Integer"), Column(AdsDesc, "p_ads Jsonb"),
         Column(BlackListedAccountIds, "p_black_listed_account_ids Array Integer"),
         Column(IsHidden, "p_is_hidden Boolean"))
WIRE(PlayerDesc, AccountID, Name, BattlePoints, Avatar, AvatarUrl, IsDeveloper, AsName(CameraInputType),
     AsName(InputType), IsInputTypesValid, BattleGroupID, CurrentRingType, IsModerator, BattleTournamentID, Language,
     Minutes(TimeZoneOffset), BattlePassDesc, ChatColor, LeagueDesc, DailyRewardsDesc, ExtraMetascore, AdsDesc,
     BlackListedAccountIds)

PlayerDesc PlayerDesc::Copy() const {
    // Everything is copied first and the exceptions are reset afterwards, so a field added to
    // PlayerDesc reaches the copy without a change here. A field that battles must not get has to
    // be reset explicitly.
    PlayerDesc copy = *this;
    // Battles don't need these two.
    copy.Valor = 0;
    // These are the initial values of both fields, so a player with valor 120 who is hidden looks
    // like a visible one with valor 0. The copy is therefore no source for updating the players
    // table, as it would overwrite both columns.
    copy.IsHidden = false;
    return copy;
}

// Has no table of its own. JSON leaves out PlayerClanName, because it has no column.
DESCRIBE(PlayerInfoDesc, Table(""), Column(AccountID, "p_id Integer"), Column(PlayerName, "p_name Text"),
         PlayerClanName, Column(PlayerAvatarType, "p_avatar Integer"), Column(PlayerAvatarURL, "p_avatar_url Text"),
         Column(PlayerCurrentRingType, "p_current_ring_type Text"))
WIRE(PlayerInfoDesc, AccountID, PlayerName, PlayerClanName, PlayerAvatarType, PlayerAvatarURL, PlayerCurrentRingType)

DESCRIBE(ExtendedPlayerInfo, AccountId, Name, AvatarType, AvatarUrl, IsOnline, IsInBattle, IsInGroup, ArenaType,
         LastOnline, CanBeInvited, BattlePoints, Trophies, Metascore, CharactersCount, CurrentRingType,
         IsBattlePassPremium, ClanName, ClanEmblem, ClanRank, CurrentPlayerBlacklisted)
// The message contains IsOnline twice.
WIRE(ExtendedPlayerInfo, AccountId, Name, AvatarType, AvatarUrl, IsOnline, CanBeInvited, BattlePoints, Trophies,
     Metascore, CharactersCount, CurrentRingType, IsBattlePassPremium, PresentFlag(ClanName),
     PresentFlag(AsText(ClanEmblem)), PresentFlag(ClanRank), IsOnline, IsInBattle, IsInGroup, PresentFlag(ArenaType),
     LastOnline, CurrentPlayerBlacklisted)

DESCRIBE_WIRE(PlayerAvatarDesc, Type, Url)

DESCRIBE(PlayerBattleDesc, Table("player_data.player_battles", "DeleteByKey, SelectAllByKey, MultipleInsert"),
         Column(AccountID, "pb_account_id Integer key"), Column(BattleID, "pb_battle_id Integer"),
         Column(Secret(SecretKey), "pb_secret_key Text"), Column(Secret(ExitSecretKey), "pb_exit_secret_key Text"))
WIRE(PlayerBattleDesc, AccountID, BattleID, SecretKey, ExitSecretKey)

DESCRIBE(PlayerCharacterDesc,
         Table("player_data.player_characters",
               "DeleteByKey, Insert, SelectAllByKey, UpdateSingleByKey, MultipleInsert"),
         Column(CharacterID, "pc_character_id Integer"), Column(AccountID, "pc_account_id Integer key"))
WIRE(PlayerCharacterDesc, CharacterID, AccountID)

DESCRIBE(PlayerLevelDesc, Table("game_settings.player_levels", "DeleteAll, Insert, SelectAll"),
         Column(Level, "pl_level Integer key"), Column(NeededPoints, "pl_points Integer"))

DESCRIBE(PlayerStatisticInfoDesc, Table("player_data.players", "SelectAllByKey"), Column(AccountID, "p_id Integer key"),
         Column(Name, "p_name Text"), Column(Valor, "p_valor Integer"), Column(BattlePoints, "p_battle_points Integer"),
         Column(Avatar, "p_avatar Integer"), Column(AvatarUrl, "p_avatar_url Text"),
         Column(AdditionalCharacterSlotsCount, "p_additional_character_slots_count Integer"),
         Column(CurrentRingType, "p_current_ring_type Text"), Column(BattlePassDesc, "p_battle_pass Jsonb"),
         Column(LeagueDesc, "p_league Jsonb"))
WIRE(PlayerStatisticInfoDesc, AccountID, Name, BattlePoints, Avatar, AvatarUrl, AdditionalCharacterSlotsCount,
     CurrentRingType, BattlePassDesc, LeagueDesc)

PlayerDesc PlayerStatisticInfoDesc::GetPlayerDesc() const {
    // Starts from a default record, and what is not assigned below keeps its initial value:
    // BattleGroupID stays -1, IsInputTypesValid stays true and IsDeveloper stays false. The result
    // suits display, but it does not stand for the complete profile.
    PlayerDesc player;
    player.AccountID = AccountID;
    player.Name = Name;
    player.Avatar = Avatar;
    player.AvatarUrl = AvatarUrl;
    player.BattlePoints = BattlePoints;
    player.CurrentRingType = CurrentRingType;
    player.LeagueDesc = LeagueDesc;
    // AdditionalCharacterSlotsCount has no counterpart in PlayerDesc, so callers that need it must
    // keep the statistics record.
    return player;
}

}
