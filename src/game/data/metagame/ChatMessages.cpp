/*
 * Converts chat channels, messages and their media content to and from the wire. A message writes
 * its own fields, then its sender, whose layout depends on the kind, and finally the media content
 * as a class name with a JSON text. A table connects the class names with record types and
 * factories, and both directions use it. Each ReadFrom has to read the fields in the order in
 * which its WriteTo writes them, since nothing in the data marks where a field starts.
 */
#include "game/data/metagame/ChatMessages.h"

#include "base/Describe.h"
#include "base/Errors.h"
#include "base/Format.h"
#include "base/RecordJson.h"
#include "base/Text.h"
#include "base/Wire.h"

namespace ZR::MetagameService::Chats {

namespace {
// Returns the base type for every T, so that the factories of all classes fit the same function
// pointer in MediaTypeInfo.
template <class T> base::Ref<ChatMediaContentDto> New() { return base::Make<T>(); }

// A row connects the name in messages with the C++ class. Type is a function rather than a
// reference, so the table can be constexpr while the record type is looked up when needed.
struct MediaTypeInfo {
    std::string_view Path;
    const base::RecordType& (*Type)();
    base::Ref<ChatMediaContentDto> (*Make)();
};
template <class T> constexpr MediaTypeInfo MediaTypeInfoOf(std::string_view path) {
    return {path, base::RecordTypeOf<T>, New<T>};
}

/// Messages name the types as if they were nested classes.
constexpr std::string_view PathRoot = "ZR.MetagameService.Chats.ChatMediaContentDto+";
// The paths are part of the message format: renaming one makes ReadMedia reject messages that use
// the old name. A class without a row can be neither sent nor received, as both functions throw.
constexpr MediaTypeInfo MediaTypeInfos[] = {
    MediaTypeInfoOf<BattleResultMedia>("BattleResult"),
    MediaTypeInfoOf<Caution>("Caution"),
    MediaTypeInfoOf<ClanEvent>("ClanEvent"),
    MediaTypeInfoOf<BaseClanEvent>("ClanEvent+BaseClanEvent"),
    MediaTypeInfoOf<ClanInvite>("ClanEvent+ClanInvite"),
    MediaTypeInfoOf<ClanInviteRequestDeclined>("ClanEvent+ClanInviteRequestDeclined"),
    MediaTypeInfoOf<ClanJoinRequestAccepted>("ClanEvent+ClanJoinRequestAccepted"),
    MediaTypeInfoOf<ClanJoinRequestDeclined>("ClanEvent+ClanJoinRequestDeclined"),
    MediaTypeInfoOf<ClanMemberWasDeleted>("ClanEvent+ClanMemberWasDeleted"),
    MediaTypeInfoOf<ClanMemberWasExpelled>("ClanEvent+ClanMemberWasExpelled"),
    MediaTypeInfoOf<ClanMemberRankWasChanged>("ClanEvent+ClanMemberRankWasChanged"),
    MediaTypeInfoOf<MemberClanEvent>("ClanEvent+MemberClanEvent"),
    MediaTypeInfoOf<ClanMemberJoined>("ClanEvent+ClanMemberJoined"),
    MediaTypeInfoOf<ClanMemberLeft>("ClanEvent+ClanMemberLeft"),
    MediaTypeInfoOf<ClanWasChanged>("ClanEvent+ClanWasChanged"),
    MediaTypeInfoOf<PlayerClanEvent>("ClanEvent+PlayerClanEvent"),
    MediaTypeInfoOf<ClanJoinRequest>("ClanEvent+ClanJoinRequest"),
    MediaTypeInfoOf<ClanLeaderWasChangedBase>("ClanEvent+ClanLeaderWasChangedBase"),
    MediaTypeInfoOf<ClanLeaderWasChanged>("ClanEvent+ClanLeaderWasChanged"),
    MediaTypeInfoOf<ClanLeaderWasChangedAfterInactivity>("ClanEvent+ClanLeaderWasChangedAfterInactivity"),
    MediaTypeInfoOf<ClanLeaderWasNotActive>("ClanEvent+ClanLeaderWasNotActive"),
};

/// Other programs read these texts with a regular JSON library.
constexpr base::JsonStyle PlainJson{
    .Layout = base::JsonWriter::Layout::OneLine, .HasEnumNames = false, .HasDateTicks = false};

void WriteMedia(base::BinaryWriter& writer, const base::Ref<ChatMediaContentDto>& media) {
    // Missing content still takes up two strings, because ReadMedia reads two in any case.
    if (!media) {
        writer.Write(std::string_view());
        writer.Write(std::string_view());
        return;
    }
    const base::AnyRecord record = media->AsRecord();
    // Compares the addresses of the record types, so only the exact class matches: a
    // ClanMemberJoined doesn't end up in the row of its base MemberClanEvent.
    const auto* info = std::ranges::find_if(
        MediaTypeInfos, [&record](const MediaTypeInfo& row) { return &row.Type() == &record.Type; });
    if (info == std::end(MediaTypeInfos))
        throw base::InvalidOperationException(base::Format("{0} is not handled.", record.Type.Name()));
    // A ClanInvite, for example, is named
    // "ZR.MetagameService.Chats.ChatMediaContentDto+ClanEvent+ClanInvite".
    writer.Write(std::string(PathRoot).append(info->Path));
    writer.Write(base::ToJson(record, PlainJson));
}

base::Ref<ChatMediaContentDto> ReadMedia(base::BinaryReader& reader) {
    const auto name = reader.Read<std::string>();
    const auto json = reader.Read<std::string>();
    // Both strings have been read by now, so the reader is past the content even if there is none.
    // The JSON text is ignored in this case.
    if (base::Trim(name).empty() || name == "null") return nullptr;
    // A name without the root gets a path that no row has, so it fails with the same exception as
    // an unknown class.
    const std::string_view path = name.starts_with(PathRoot) ? std::string_view(name).substr(PathRoot.size()) : "";
    const auto* info = std::ranges::find(MediaTypeInfos, path, &MediaTypeInfo::Path);
    if (info == std::end(MediaTypeInfos)) throw base::FormatException("Unknown media content " + name);
    auto media = info->Make();
    base::Populate(media->AsRecord(), json, PlainJson);
    return media;
}
}

DESCRIBE(ChannelDesc, Required(ID), Required(IsOpen), Required(ChannelType))
WIRE(ChannelDesc, ID, IsOpen, ChannelType)

DESCRIBE(ChannelExtDesc, Base<ChannelDesc>, Required(LastMessageID))
WIRE(ChannelExtDesc, Base<ChannelDesc>, LastMessageID)

DESCRIBE(ChatMessageSenderDto, Type, Id, Name, AccountId, PlayerName, RingType, MessageFlags, MessageColor,
         AccountExtra)
void ChatMessageSenderDto::WriteTo(base::BinaryWriter& writer) const {
    writer.Write(static_cast<int32_t>(Type));
    // A player is sent without Id and Name, a region with nothing else, and a clan member with
    // these two followed by the player data.
    if (Type != Kind::Player) {
        writer.Write(Id);
        writer.Write(Name);
    }
    if (Type == Kind::Region) return;
    writer.Write(AccountId);
    writer.Write(PlayerName);
    writer.Write(static_cast<int32_t>(RingType));
    writer.Write(static_cast<uint32_t>(MessageFlags));
    writer.Write(MessageColor);
    writer.Write(AccountExtra);
}
void ChatMessageSenderDto::ReadFrom(base::BinaryReader& reader) {
    const auto kind = reader.Read<int32_t>();
    Type = static_cast<Kind>(kind);
    // The kind decides which fields follow, so an unknown one, such as 4, has to stop the reading
    // here. Fields that a kind doesn't include keep the values they had before the call.
    if (base::EnumName(Type).empty()) throw base::FormatException(base::Format("Case id {0} is not known.", kind));
    if (Type != Kind::Player) {
        reader.Read(Id);
        reader.Read(Name);
    }
    if (Type == Kind::Region) return;
    reader.Read(AccountId);
    reader.Read(PlayerName);
    RingType = static_cast<VIPRingType>(reader.Read<int32_t>());
    MessageFlags = static_cast<PlayerChatMessageFlags>(reader.Read<uint32_t>());
    reader.Read(MessageColor);
    reader.Read(AccountExtra);
}

DESCRIBE(ChatMessageDto, Id, ChannelId, Sender, Timestamp, Text, MediaContent)
void ChatMessageDto::WriteTo(base::BinaryWriter& writer) const {
    // Only the ticks are sent, not the kind of time, and ReadFrom takes them as UTC. A local time
    // would arrive shifted by its offset. The check comes first, so that a rejected message leaves
    // nothing in the writer.
    if (Timestamp.Kind() != base::DateTimeKind::Utc)
        throw base::ArgumentException("Timestamp is not UTC.", "timestamp");
    writer.Write(Id);
    writer.Write(ChannelId);
    writer.Write(Sender);
    writer.Write(Timestamp.Ticks());
    writer.WriteNullable(Text);
    WriteMedia(writer, MediaContent);
}
void ChatMessageDto::ReadFrom(base::BinaryReader& reader) {
    reader.Read(Id);
    reader.Read(ChannelId);
    reader.Read(Sender);
    Timestamp = base::DateTime(reader.Read<int64_t>(), base::DateTimeKind::Utc);
    reader.ReadNullable(Text);
    MediaContent = ReadMedia(reader);
}

// Media classes have no WIRE list, since WriteMedia sends them as JSON. A new class needs an entry
// here and a row in MediaTypeInfos.
DESCRIBE(ChatMediaContentDto)
DESCRIBE(BattleResultMedia, Base<ChatMediaContentDto>, Result)
DESCRIBE(Caution, Base<ChatMediaContentDto>, PlayerName, ModeratorName)
DESCRIBE(ClanEvent, Base<ChatMediaContentDto>)
DESCRIBE(BaseClanEvent, Base<ClanEvent>, TargetId, ActorId, TargetName, ActorName)
DESCRIBE(ClanInvite, Base<BaseClanEvent>)
DESCRIBE(ClanInviteRequestDeclined, Base<BaseClanEvent>)
DESCRIBE(ClanJoinRequestAccepted, Base<BaseClanEvent>)
DESCRIBE(ClanJoinRequestDeclined, Base<BaseClanEvent>)
DESCRIBE(ClanMemberWasDeleted, Base<BaseClanEvent>)
DESCRIBE(ClanMemberWasExpelled, Base<BaseClanEvent>)
DESCRIBE(ClanMemberRankWasChanged, Base<BaseClanEvent>, OldRank, NewRank)
DESCRIBE(MemberClanEvent, Base<ClanEvent>, MemberId, MemberName)
DESCRIBE(ClanMemberJoined, Base<MemberClanEvent>)
DESCRIBE(ClanMemberLeft, Base<MemberClanEvent>)
DESCRIBE(ClanWasChanged, Base<MemberClanEvent>, Old, New)
DESCRIBE(PlayerClanEvent, Base<ClanEvent>, PlayerId, PlayerName)
DESCRIBE(ClanJoinRequest, Base<PlayerClanEvent>, JoinRequestId, Message)
DESCRIBE(ClanLeaderWasChangedBase, Base<ClanEvent>, ToId, ToName)
DESCRIBE(ClanLeaderWasChanged, Base<ClanLeaderWasChangedBase>)
DESCRIBE(ClanLeaderWasChangedAfterInactivity, Base<ClanLeaderWasChangedBase>, FromId, FromName,
         DaysLeaderOfflineTransfer)
DESCRIBE(ClanLeaderWasNotActive, Base<ClanEvent>, LeaderId, LeaderName, DaysLeaderOfflineWarning,
         DaysLeaderOfflineTransfer)

}
