#pragma once

#include "game/data/metagame/BattleResults.h"
#include "game/data/metagame/ClanRecords.h"

namespace ZR::MetagameService::Chats {

ENUM(ChannelType, int32_t, General, BattleGroup, Clan)

struct ChannelDesc {
    int32_t ID = -1;
    bool IsOpen = false; ///< for everybody, not only for members
    Chats::ChannelType ChannelType{};
    WIRE_RECORD(ChannelDesc)
};

struct ChannelExtDesc : ChannelDesc {
    static constexpr int32_t StillMember = std::numeric_limits<int32_t>::max();
    int32_t LastMessageID = StillMember; // the last message when the player left the channel
    WIRE_RECORD(ChannelExtDesc)
};

FLAGS(PlayerChatMessageFlags, uint32_t, Moderator = 1, Banned = 2, PremiumBattlePass = 4)

/// The sender of a message.
struct ChatMessageSenderDto {
    INNER_ENUM(Kind, int32_t, Player = 1, Region, ClanMember)

    Kind Type = Kind::Player;
    int32_t Id = 0;   // of a region or clan
    std::string Name; // of a region or clan

    // Player data, also used for members of a clan.
    int32_t AccountId = 0;
    std::string PlayerName;
    VIPRingType RingType{};
    PlayerChatMessageFlags MessageFlags{};
    std::string MessageColor;
    MetagameService::AccountExtra AccountExtra;
    WIRE_RECORD(ChatMessageSenderDto)
};

/// Content that a message shows in addition to its text. The class name is sent along.
struct ChatMediaContentDto : ZR_Core::SharedRecord {
    RECORD(ChatMediaContentDto)

protected:
    ChatMediaContentDto() = default;
};

struct ChatMessageDto {
    int32_t Id = 0;
    int32_t ChannelId = 0;
    ChatMessageSenderDto Sender;
    base::DateTime Timestamp{0, base::DateTimeKind::Utc};
    std::optional<std::string> Text;
    base::Ref<ChatMediaContentDto> MediaContent;
    WIRE_RECORD(ChatMessageDto)
};

struct BattleResultMedia : ChatMediaContentDto {
    BattleResult Result;
    RECORD(BattleResultMedia)
};

/// A moderator's warning to a player.
struct Caution : ChatMediaContentDto {
    std::string PlayerName;
    std::string ModeratorName;
    RECORD(Caution)
};

// Events in clans.

struct ClanEvent : ChatMediaContentDto {
    RECORD(ClanEvent)
};

/// One player did something to another.
struct BaseClanEvent : ClanEvent {
    int32_t TargetId = 0;
    int32_t ActorId = 0;
    std::string TargetName;
    std::string ActorName;
    RECORD(BaseClanEvent)
};
struct ClanInvite : BaseClanEvent {
    RECORD(ClanInvite)
};
struct ClanInviteRequestDeclined : BaseClanEvent {
    RECORD(ClanInviteRequestDeclined)
};
struct ClanJoinRequestAccepted : BaseClanEvent {
    RECORD(ClanJoinRequestAccepted)
};
struct ClanJoinRequestDeclined : BaseClanEvent {
    RECORD(ClanJoinRequestDeclined)
};
/// A member has deleted their account. Nothing sends this at the moment.
struct ClanMemberWasDeleted : BaseClanEvent {
    RECORD(ClanMemberWasDeleted)
};
struct ClanMemberWasExpelled : BaseClanEvent {
    RECORD(ClanMemberWasExpelled)
};
struct ClanMemberRankWasChanged : BaseClanEvent {
    ClanRankType OldRank{};
    ClanRankType NewRank{};
    RECORD(ClanMemberRankWasChanged)
};

struct MemberClanEvent : ClanEvent {
    int32_t MemberId = 0;
    std::string MemberName;
    RECORD(MemberClanEvent)
};
struct ClanMemberJoined : MemberClanEvent {
    RECORD(ClanMemberJoined)
};
struct ClanMemberLeft : MemberClanEvent {
    RECORD(ClanMemberLeft)
};
struct ClanWasChanged : MemberClanEvent {
    std::optional<Clans::ClanModifyEventDto> Old;
    std::optional<Clans::ClanModifyEventDto> New;
    RECORD(ClanWasChanged)
};

struct PlayerClanEvent : ClanEvent {
    int32_t PlayerId = 0;
    std::string PlayerName;
    RECORD(PlayerClanEvent)
};
struct ClanJoinRequest : PlayerClanEvent {
    int64_t JoinRequestId = 0;
    std::string Message;
    RECORD(ClanJoinRequest)
};

struct ClanLeaderWasChangedBase : ClanEvent {
    int32_t ToId = 0;
    std::string ToName;
    RECORD(ClanLeaderWasChangedBase)
};
struct ClanLeaderWasChanged : ClanLeaderWasChangedBase {
    RECORD(ClanLeaderWasChanged)
};
struct ClanLeaderWasChangedAfterInactivity : ClanLeaderWasChangedBase {
    int32_t FromId = 0;
    std::string FromName;
    int32_t DaysLeaderOfflineTransfer = 0; // the absence after which the clan gets another leader
    RECORD(ClanLeaderWasChangedAfterInactivity)
};
struct ClanLeaderWasNotActive : ClanEvent {
    int32_t LeaderId = 0;
    std::string LeaderName;
    int32_t DaysLeaderOfflineWarning = 0;  // the absence after which this message is sent
    int32_t DaysLeaderOfflineTransfer = 0; // the absence after which the clan gets another leader
    RECORD(ClanLeaderWasNotActive)
};

}
