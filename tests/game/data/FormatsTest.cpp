/*
 * Compares records with the exact bytes and JSON text that other programs expect, so a member that
 * is moved, added or resized fails here. Hex and Json produce the two forms, and expected bytes
 * are split into lines by member. Many records are checked with default values, which shows how
 * unset members are sent. The rest covers formats that depend on a type: rewards, hosts and
 * containers, where a stored type or a factory decides which class is created.
 */
#include "base/Hex.h"
#include "base/RecordJson.h"
#include "base/Wire.h"
#include "game/battle/queue/BattleDesc.h"
#include "game/data/Serialize.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/data/kinds/RewardTypes.h"
#include "game/data/metagame/Containers.h"
#include "game/data/records/AccountRecords.h"
#include "game/data/records/BattleHostRecords.h"
#include "game/data/records/PlayerRecords.h"
#include "game/data/records/RewardGrants.h"
#include "game/data/records/SocialRecords.h"
#include "game/data/records/VillageRecords.h"
#include "net/masterserver/MasterServerCommands.h"

#include <gtest/gtest.h>

// Servers and stored files depend on every byte of these formats.

namespace ZR_Core {
namespace {

// Two digits for each byte, so four-byte numbers appear as eight digits with the lowest byte
// first.
template <class T> std::string Hex(const T& record) { return base::ToHex(Serialize(record)); }
template <class T> std::string Json(const T& record) { return base::ToJson(record, base::CompactJson); }

TEST(Formats, TheTypeOfARewardDecidesItsContents) {
    const std::string text = R"({"Type":"Cards","ApplyDesc":{"SettingsID":3,"Quality":"Special","Count":5}})";
    // ApplyDesc has no type of its own; the outer Type selects its class, and the cast below
    // throws if it was another one.
    const auto cards = base::FromJson<RewardApplyDesc>(text);
    EXPECT_EQ(dynamic_cast<CardsRewardApplyDesc&>(*cards.ApplyDesc).Count, 5);
    EXPECT_EQ(Json(cards), text);

    RewardActivateDesc reward(RewardType::Choice);
    // Sets the reason, the source and its details, but only where the contents accept them, as the
    // hero reward below shows.
    reward.ActivateDesc->SetIfNeed(ResourceChangeReason::Task, "7", "");
    EXPECT_EQ(Json(reward), R"({"Type":"Choice","ActivateDesc":{"RewardIndex":0,)"
                            R"("RewardActivateDesc":{"Type":"ChangeResourceCount","ActivateDesc":null},)"
                            R"("Reason":"Task","SourceID":"7","SourceDetails":""}})");
    // Replaces the contents, so the Task reason and the source set above are gone.
    reward.SetType(RewardType::Character);
    reward.ActivateDesc->SetIfNeed(ResourceChangeReason::BonusTransmitter, "", "");
    reward.ActivateDesc->SetIfNeed(ResourceChangeReason::Task, "7", ""); // ignored: hero rewards have no such reason
    EXPECT_EQ(Json(reward),
              R"({"Type":"Character","ActivateDesc":{"Reason":"BonusTransmitter","Currency":null,"Cost":null}})");
    // A streak has no contents for activation, which already the constructor reports.
    EXPECT_THROW(RewardActivateDesc{RewardType::Streak}, base::Exception);
}

TEST(Formats, PortsHaveTheirOwnJsonFormat) {
    NetworkPort ports;
    ports.Ports.Add(NetworkTransportType::ReliableUdp, 7000);
    // The map is written without a member name around it, with the transport's name as the key.
    EXPECT_EQ(Json(ports), R"({"ReliableUdp":7000})");
    EXPECT_EQ(base::FromJson<NetworkPort>(Json(ports)).Ports[NetworkTransportType::ReliableUdp], 7000);
}

TEST(Formats, MatchTheFormatOfTheServersExactly) {
    // Each of the three slots takes four bytes, and an empty one is -1.
    EXPECT_EQ(Hex(LocketDesc()), "ffffffffffffffffffffffff");
    // An account ID that isn't set is -1, and an empty list is just its length of 0.
    EXPECT_EQ(Hex(FriendsDesc()), "ffffffff00000000");
    InviteFriendDesc invitations{.AccountID = 5};
    invitations.Invites.Add(7, {.FriendAccountID = 7});
    // The account, the number of entries, then the key and the record of each entry. The friend's
    // ID appears twice because it is both the key and a member.
    EXPECT_EQ(Hex(invitations), "05000000"
                                "01000000"
                                "07000000"
                                "07000000"
                                "00000000");
    // The type is sent as text here: its length, 0x0b = 11, and then the letters of LikeSupport.
    // The two IDs before it aren't set.
    EXPECT_EQ(Hex(RateAccountDesc{.BattleID = 1, .Type = RateAccountType::LikeSupport}), "01000000"
                                                                                         "ffffffff"
                                                                                         "ffffffff"
                                                                                         "0b"
                                                                                         "4c696b65537570706f7274"
                                                                                         "00");
    // The quality takes a single byte, whereas the numbers after it take four.
    EXPECT_EQ(Hex(MaterialBalanceDesc{.Quality = MaterialQuality::Brilliant, .MaxCount = 3}), "02"
                                                                                              "00000000"
                                                                                              "03000000");
    // Only the first ten bytes are compared, that is, 20 digits.
    EXPECT_EQ(Hex(VillageDesc()).substr(0, 20), "ffffffff"
                                                "01"
                                                "01000000"
                                                "00");

    PlayerDesc player{.AccountID = 2, .Valor = 500};
    // Three hours are 180 minutes, sent as a double of eight bytes: the final 0000000000806640
    // below.
    player.TimeZoneOffset = base::TimeSpan::FromHours(3);
    // The members from AccountID to TimeZoneOffset, in the order of the format. The two input types are sent as names
    // ("First" and "Third"), and the time zone in minutes. The valor isn't part of this format.
    EXPECT_TRUE(Hex(player).starts_with("02000000"
                                        "00"
                                        "00000000"
                                        "01000000"
                                        "00"
                                        "00"
                                        "054669727374"
                                        "055468697264"
                                        "01"
                                        "ffffffff"
                                        "00000000"
                                        "00"
                                        "00000000"
                                        "00"
                                        "0000000000806640"));
}

TEST(Formats, HostsAreReadAsTheGamesOwnClass) {
    using BX::MasterServer::HostInfo;
    // The factory is static and shared by the whole program, so its old value is kept for
    // restoring.
    const auto previousType =
        std::exchange(HostInfo::HostInfoType, []() -> base::Ref<HostInfo> { return base::Make<ZRBattleHostInfo>(); });
    // Both commands create their host while the factory makes ZRBattleHostInfo. They keep these
    // objects after the factory is restored, and reading fills the existing one.
    BX::MasterServer::CmdRegisterHostDesc sent, received;
    HostInfo::HostInfoType = previousType;
    dynamic_cast<ZRBattleHostInfo&>(*sent.HostInfo).SecretKey = "key";
    const base::Bytes bytes = Serialize(sent);
    base::BinaryReader(bytes).Read(received);
    EXPECT_EQ(dynamic_cast<ZRBattleHostInfo&>(*received.HostInfo).SecretKey, "key");
    // HostInfoType has its previous value again, which creates another class.
    EXPECT_THROW(HostInfo::GetHostInfo<ZRBattleHostInfo>(), base::InvalidCastException);
}

TEST(Formats, AccountsMarkMissingValues) {
    AccountDesc account, read;
    account.Token = " ";
    account.Mail = " ";
    // A negative ID counts as missing and arrives as 0.
    account.ZelmoraUserID = -5;
    const base::Bytes bytes = Serialize(account);
    base::BinaryReader(bytes).Read(read);
    EXPECT_EQ(read.Token, ""); // blank tokens stand for missing ones; blank e-mail addresses don't
    EXPECT_EQ(read.ZelmoraUserID, 0);
    const std::string json = Json(read);
    // The blank address is kept, while a missing ID is written as null and not left out.
    EXPECT_NE(json.find(R"("InternalMail":" ","Activated":false,"InternalFacebookID":null)"), std::string::npos)
        << json;
    EXPECT_NE(json.find(R"("InternalZelmoraUserID":null)"), std::string::npos) << json;
    EXPECT_EQ(base::FromJson<AccountDesc>(json).Mail, " ");
}

TEST(Formats, LocketsRememberTheirSlots) {
    // A locket remembers its list of slots, but a copy of the locket doesn't.
    LocketDesc locket;
    // The first call builds the list from the slot members and stores it; later calls return the
    // stored one.
    EXPECT_EQ(locket.Slots().Count(), 3);
    locket.Slot1Type = CharacterEffectType::Life01;
    EXPECT_EQ(locket.Slots()[0], NoEffect); // the values from the first call
    // The copy has no stored list yet, so it builds one from the current members.
    EXPECT_EQ(LocketDesc(locket).Slots()[0], CharacterEffectType::Life01);
}

TEST(Formats, HaveTheSizesThatTheServersExpect) {
    EXPECT_EQ(Serialize(UpgradeProcessDesc()).size(), 21u);
    EXPECT_EQ(Serialize(ShrineDesc()).size(), 6u);
    ShrineDesc upgrading;
    upgrading.IsUpgrading = true;
    // The process is sent only during an upgrade: 6 + 21 = 27 bytes.
    EXPECT_EQ(Serialize(upgrading).size(), 27u);
    EXPECT_EQ(Serialize(VidezevudChest()).size(), 26u);
    EXPECT_EQ(Serialize(RaidCharacterDesc()).size(), 28u);
    EXPECT_EQ(Serialize(ZR::MetagameService::BattleResult()).size(), 71u);
    EXPECT_EQ(Serialize(BreakableInfo{.BusyBreakableTargetPoints = {{}, {}}}).size(), 52u);
    CharacterLogInfo log;
    EXPECT_EQ(Serialize(log).size(), 9u);
    for (uint32_t target = 1; target <= 3; ++target) log.HitTargetsUID.Add(target, 0.5f);
    // Each target adds a key and a float of four bytes each: 9 + 3 * 8 = 33.
    EXPECT_EQ(Serialize(log).size(), 33u);
}

TEST(Formats, ContainersBeginWithTheirTypeNumber) {
    using namespace ZR::MetagameService;
    base::BinaryWriter writer;
    // The number, 2 here and 0x1e = 30 for the next one, is followed directly by the container's
    // members, without a length.
    WriteContainer(writer, *base::Make<AddFriendContainer>());
    WriteContainer(writer, *base::Make<SessionStateContainer>());
    EXPECT_EQ(base::ToHex(writer.Written()), "02000000"
                                             "ffffffff"
                                             "ffffffff"
                                             "00"
                                             "1e000000"
                                             "00000000"
                                             "00000000");
    base::BinaryReader reader(writer.Written());
    // Since there is no length, the second container is found only if reading the first consumes
    // exactly its own bytes.
    EXPECT_TRUE(dynamic_cast<AddFriendContainer*>(ReadContainer(reader).Get()));
    EXPECT_TRUE(dynamic_cast<SessionStateContainer*>(ReadContainer(reader).Get()));
    const base::Bytes abstract = {11, 0, 0, 0}; // the number of a class that is never sent
    base::BinaryReader unknown(abstract);
    EXPECT_THROW(ReadContainer(unknown), base::FormatException);
}

TEST(Formats, JsonHasTheMembersInOrder) {
    // Enums are written by name, and an optional value that isn't set is written as null.
    EXPECT_EQ(Json(RuneDesc{.Count = 5}), R"({"Type":"Ordinary","Count":5,"ExtraCount":null})");
    EXPECT_EQ(Json(GlyphSlot()), R"({"GlyphType":"None","Level":1})");
    // This record is a row of the database, which has no column for the clan's name.
    EXPECT_EQ(Json(PlayerInfoDesc{.PlayerName = "Olaf", .PlayerClanName = "Ravens"}),
              R"({"AccountID":0,"PlayerName":"Olaf","PlayerAvatarType":"Default1","PlayerAvatarURL":"",)"
              R"("PlayerCurrentRingType":"Default"})");
    // A class's own members come before the inherited ones.
    EXPECT_TRUE(Json(ArsenalDesc())
                    .starts_with(R"({"AdditionalThrowDicesAttempts":0,"TotalPaidThrowDicesAttempts":0,"Level":1,)"));
    const auto reward = base::FromJson<RewardDesc>(
        R"({"ID":5,"Type":"Runes","BalanceDesc":{"RuneDesc":{"Type":"Special","Count":3,"ExtraCount":null}}})");
    // The count comes from the runes inside, whose class follows from the type of the reward.
    EXPECT_EQ(reward.RewardCount(), 3);
}

}
}
