/*
 * Maps account records to database tables and to the wire. DESCRIBE names the table, the kinds of
 * queries and the column of each stored field, while WIRE lists the fields that are sent; the two
 * lists may differ. AccountDesc writes and reads its wire format by hand because it cleans up some
 * values after reading. Records without a WIRE line, such as AccountEmailDesc and CountryDesc,
 * have only a description.
 */
#include "game/data/records/AccountRecords.h"

#include "base/Describe.h"
#include "base/Text.h"
#include "base/Wire.h"

namespace ZR_Core {

// The optional fields go through the private Internal properties, which turn an empty string or a
// 0 into null and back again. Expires has no column, so it isn't loaded from the table.
DESCRIBE(AccountDesc, Table("player_data.accounts", "SelectAllByKey"), Column(ID, "a_id Integer key serial"),
         Column(Secret(Token), "a_token Text"), Expires, Column(CreateDate, "a_create_date Timestamp"),
         Column(LastLogin, "a_last_login Timestamp"), Column(PROPERTY(InternalMail), "a_mail Text"),
         Column(Activated, "a_activated Boolean"), Column(PROPERTY(InternalFacebookID), "a_facebook_id Text"),
         Column(PROPERTY(InternalVKID), "a_vk_id Text"), Column(PROPERTY(InternalGameCenterID), "a_gamecenter_id Text"),
         Column(PROPERTY(InternalZelmoraUserID), "a_zelmora_user_id Bigint"),
         Column(LoginBanned, "a_login_banned Timestamp"), Column(IsCleared, "a_cleared Boolean"))

void AccountDesc::WriteTo(base::BinaryWriter& writer) const {
    // Sends the plain members rather than the Internal properties, so a missing value travels as
    // an empty string or 0, not as null. LoginBanned and IsCleared are left out, so a receiver
    // sees their defaults.
    base::wire::WriteFields(writer, this, ID, Token, Expires, CreateDate, LastLogin, Mail, Activated, FacebookID, VKID,
                            GameCenterID, ZelmoraUserID);
}
// The fields must stay in the same order as in WriteTo; swapping two in one place only would put
// values into the wrong members.
void AccountDesc::ReadFrom(base::BinaryReader& reader) {
    base::wire::ReadFields(reader, this, ID, Token, Expires, CreateDate, LastLogin, Mail, Activated, FacebookID, VKID,
                           GameCenterID, ZelmoraUserID);
    // Blank tokens and negative Zelmora IDs stand for missing ones.
    if (base::Trim(Token).empty()) Token.clear();
    // For example, -1 becomes 0 and 25 stays 25. As 0 is the value that InternalZelmoraUserID
    // stores as null, a missing ID looks the same whichever way it arrived.
    ZelmoraUserID = std::max<int64_t>(ZelmoraUserID, 0);
}

// Several records share the table player_data.accounts, each with a part of its columns, so the
// password hash and salt aren't part of AccountDesc. An update through this record concerns only
// the columns listed here. Further down, note that ResetPasswordDesc has its key on AccountID, not
// on ID, and that RateAccountDesc sends its type by name, so renaming a value of RateAccountType
// changes the format.
DESCRIBE(AccountPasswordDesc, Table("player_data.accounts", "SelectAllByKey, UpdateSingleByKey"),
         Column(ID, "a_id Integer key"), Column(Secret(PasswordHash), "a_password Text"),
         Column(Secret(Salt), "a_salt Text"), Column(HashIterations, "a_hash_iterations Integer"))
WIRE(AccountPasswordDesc, ID, PasswordHash, Salt, HashIterations)

DESCRIBE(AccountEmailDesc, Table("player_data.accounts", "SelectAllByKey, UpdateSingleByKey"),
         Column(ID, "a_id Integer key serial"), Column(Mail, "a_mail Text"),
         Column(Secret(ActivationCode), "a_activation_code Text"), Column(Activated, "a_activated Boolean"))

DESCRIBE(AccountResourcesDesc, Table("player_data.players", "SelectAllByKey, UpdateSingleByKey"),
         Column(AccountID, "p_id Integer key"), Column(Silver, "p_silver Integer"), Column(Gold, "p_gold Integer"))
WIRE(AccountResourcesDesc, AccountID, Silver, Gold)

DESCRIBE(ResetPasswordDesc,
         Table("player_data.reset_password", "DeleteByKey, Insert, SelectAllByKey, UpdateSingleByKey"),
         Column(Secret(ID), "rp_id Text"), Column(AccountID, "rp_account_id Integer key"),
         Column(Date, "rp_date Timestamp"), Column(Mail, "rp_mail Text"), Column(Name, "rp_name Text"),
         Column(Secret(Pass), "rp_password Text"), Column(Secret(Hash), "rp_hash Text"),
         Column(Secret(Salt), "rp_salt Text"), Column(HashIterationsCount, "rp_hash_iterations Integer"))
WIRE(ResetPasswordDesc, ID, AccountID, Date, Mail, Name, Pass, Hash, Salt, HashIterationsCount)

DESCRIBE(RegionAccountDesc, Table("player_data.region_accounts", "SelectAll, SelectAllByKey"),
         Column(RegionID, "ra_region_id Integer"), Column(AccountID, "ra_account_id Integer key"))
WIRE(RegionAccountDesc, RegionID, AccountID)

DESCRIBE(RegionDesc, Table("game_settings.regions", "DeleteAll, SelectAll, SelectAllByKey, MultipleInsert"),
         Column(ID, "r_id Integer key"), Column(Name, "r_name Text"))
WIRE(RegionDesc, ID, Name)

DESCRIBE(ChannelAccountDesc, Table("player_data.channel_accounts", "SelectAll"),
         Column(ChannelID, "ca_channel_id Integer"), Column(AccountID, "ca_account_id Integer"),
         Column(LastMessageID, "ca_last_message_id Integer"))
WIRE(ChannelAccountDesc, ChannelID, AccountID, LastMessageID)

DESCRIBE(RateAccountDesc, Table("player_data.rate_accounts", "DeleteByKey, Insert, SelectAllByKey, MultipleInsert"),
         Column(BattleID, "ra_battle_id Integer key"), Column(SenderAccountID, "ra_sender_account_id Integer"),
         Column(ReceiverAccountID, "ra_receiver_account_id Integer"), Column(Type, "ra_type Text"),
         Column(IsViewed, "ra_is_viewed Boolean"))
WIRE(RateAccountDesc, BattleID, SenderAccountID, ReceiverAccountID, AsName(Type), IsViewed)

DESCRIBE(CountryDesc, Table("game_settings.countries", "DeleteAll, SelectAll, MultipleInsert"),
         Column(Code, "c_code Text"), Column(IsoCode, "c_iso_code2 Text"), Column(IsoCodeAlt, "c_iso_code3 Text"),
         Column(IsoCountry, "c_iso_country Text"), Column(Country, "c_country Text"), Column(Name, "c_name Text"),
         Column(Latitude, "c_lat Double"), Column(Longitude, "c_lon Double"), Column(RegionId, "c_region_id Integer"),
         Column(RegionGroup, "c_region_group Text"))

DESCRIBE(CountryIpDesc, Table("game_settings.ip2country", "DeleteAll, SelectAll, MultipleInsert"),
         Column(Ip, "ic_ip Bigint"), Column(CountryCode, "ic_code Text"))

DESCRIBE(PremiumAccountPurchaseDesc, HoursCount, Cost, NotInJson(ID))

}
