/*
 * Handles what players ask of each other in the village: friendships, battle groups, chats and
 * mails. A handler gets the context of the player who sent the request and the request itself,
 * checks it, changes the shared realm or the player's village, and answers or notifies through the
 * context. Require is for requests that break a rule, whereas requests that have merely been
 * overtaken by events are mostly dropped or answered with a result. Chat handlers go through
 * CanWrite before they write, which also counts towards the limit on messages. The table at the
 * end makes the handlers available, and AllVillageRequests joins it with those of the other areas.
 */
#include "base/Limits.h"
#include "base/Text.h"
#include "game/balance/BalanceManager.h"
#include "protocol/core/MessageRateLimit.h"
#include "protocol/metagame/BattleGroupCommands.h"
#include "protocol/metagame/ChatCommands.h"
#include "protocol/metagame/ContainerCommands.h"
#include "protocol/metagame/FriendCommands.h"
#include "protocol/metagame/MailCommands.h"
#include "protocol/metagame/VillageActionCommands.h"
#include "servers/village/AllVillageRequests.h"
#include "village/session/GameTime.h"

// Friends, battle groups, chats and mails. Most requests also notify the other players that they concern.

namespace GameServers {

// Completes a copy of the player's card from the point of view of the player who asks: the same
// card gives different flags for different askers. CanBeInvited relies on
// CurrentPlayerBlacklisted, so it must be set after it. The clan fields keep their previous values
// if the player has no clan.
ZR_Core::ExtendedPlayerInfo PlayerInfoFor(const VillageRequest& context, ZR_Core::ExtendedPlayerInfo player) {
    player.CurrentPlayerBlacklisted = context.Village.PlayerDesc.BlackListedAccountIds.Contains(player.AccountId);
    player.IsInGroup = context.Realm.Groups->FindByMember(player.AccountId).has_value();
    player.CanBeInvited = player.AccountId != context.Account && !player.CurrentPlayerBlacklisted;
    if (const auto clan = context.Realm.Clans->FindByMember(player.AccountId)) {
        player.ClanName = clan->Info.Name;
        player.ClanEmblem = clan->Info.EmblemGuid;
        for (const auto& member : clan->Members)
            if (member.AccountId == player.AccountId) player.ClanRank = member.Rank;
    }
    return player;
}

namespace {

using namespace ChatRecords;
namespace Limits = base::Limits;
using base::Make;
using ZR_Core::Managers::BalanceManager;

// ---- Search

void FindByName(const VillageRequest& context, const CmdFindFriendsByNameDesc& request) {
    // Spaces around the text and its case don't matter, and it may occur anywhere in a name: " ANN
    // " finds "Joanna". A text that is empty after trimming finds nobody, rather than everybody.
    const std::string searchText = base::ToLower(base::Trim(request.FindSymbols));
    context.Answer<CmdFindFriendsByNameAnswerDesc>([&](auto& answer) {
        // Once the limit is reached, the remaining players are passed over, so the order of All
        // decides who is shown.
        for (const PlayerCard& player : context.Realm.Players->All())
            if (!searchText.empty() && player.AccountId != context.Account &&
                answer.AccountsIDs.Count() < Rules().SearchFriendResultsCount &&
                base::ToLower(player.Name).find(searchText) != std::string::npos)
                answer.AccountsIDs.Add(player.AccountId);
    });
}
/// Finds the players of the last battle.
void FindByBattle(const VillageRequest& context, const CmdFindFriendsByBattleDesc&) {
    context.Answer<CmdFindFriendsByBattleAnswerDesc>([&](auto& answer) {
        // The list may still hold fighters who have no card, for example because their account was
        // deleted; they are left out and don't count towards the limit.
        for (const int32_t player : context.Village.ServerData.LastFighters)
            if (player != context.Account && context.Realm.Players->Find(player) &&
                answer.AccountsIDs.Count() < Rules().LastBattleFriendsCount)
                answer.AccountsIDs.Add(player);
    });
}

// Unknown accounts are skipped, so the result can be shorter than `accounts`, and its positions
// don't correspond. Readers must go by the account ID in each entry.
BXList<ZR_Core::ExtendedPlayerInfo> PlayerInfosFor(const VillageRequest& context, const BXList<int32_t>& accounts) {
    constexpr int32_t MaxAccounts = 1000;
    // The client chooses the length of the list, and each entry costs searches in the players,
    // groups and clans.
    context.Require(accounts.Count() <= MaxAccounts, "too many accounts");
    BXList<ZR_Core::ExtendedPlayerInfo> infos;
    for (const int32_t account : accounts)
        if (const auto player = context.Realm.Players->Find(account)) infos.Add(PlayerInfoFor(context, *player));
    return infos;
}
void GetPlayers(const VillageRequest& context, const CmdGetAdditionalInfoFriendDesc& request) {
    context.Answer<CmdGetAdditionalInfoFriendAnswerDesc>([&](auto& answer) {
        // The list type isn't used here; it goes back unchanged so that the client knows which
        // list the answer belongs to.
        answer.ListType = request.ListType;
        answer.Infos = PlayerInfosFor(context, request.AccountIDs);
    });
}

// ---- Friendship

void AnswerFriend(const VillageRequest& context, FriendOperationType type, FriendOperationResult result,
                  int32_t account) {
    // Shared by InviteFriend and AddFriend, so that the client can handle both results in the same
    // way.
    context.Answer<CmdFriendOperationAnswerDesc>([&](auto& answer) {
        answer.OperationType = type;
        answer.OperationResult = result;
        answer.FriendId = account;
    });
}

void InviteFriend(const VillageRequest& context, const CmdInviteFriendDesc& request) {
    const FriendOperationResult result = context.Realm.Friends->Invite(context.Account, request.AccountID);
    // Must be read after Invite, to see the state that it leaves. If the two are friends by then,
    // the answer says Add instead of Invite, and the client can show a friend rather than a
    // pending invitation.
    const bool areFriends =
        context.Realm.Friends->GetFriendships(context.Account).Friends.FriendIds.Contains(request.AccountID);
    AnswerFriend(context, areFriends ? FriendOperationType::Add : FriendOperationType::Invite, result,
                 request.AccountID);
    // The answer above goes out whatever the result, but the other player only hears of a success.
    if (result == FriendOperationResult::Success) context.Realm.AnnounceFriends(request.AccountID);
}
/// Accepts an invitation.
void AddFriend(const VillageRequest& context, const CmdAddFriendDesc& request) {
    // The player who accepts comes first and the one who invited them second, as in
    // SocialBots::AnswerFriendRequests.
    const FriendOperationResult result = context.Realm.Friends->Accept(context.Account, request.AccountID);
    AnswerFriend(context, FriendOperationType::Add, result, request.AccountID);
    if (result == FriendOperationResult::Success) context.Realm.AnnounceFriends(request.AccountID);
}
// The message names the player who rejects, not the one who receives it. The sender of this
// request gets no answer.
void RejectFriend(const VillageRequest& context, const CmdRejectFriendDesc& request) {
    context.Realm.Friends->Reject(context.Account, request.AccountID);
    context.Realm.OnlinePlayers->Notify<CmdRejectFriendSpecificAccountDesc>(
        request.AccountID, [&](auto& message) { message.FriendAccountID = context.Account; });
}
void RemoveFriend(const VillageRequest& context, const CmdRemoveFriendDesc& request) {
    // If both players end the friendship at about the same time, the second request stops here and
    // causes no second notification.
    if (!context.Realm.Friends->GetFriendships(context.Account).Friends.FriendIds.Contains(request.AccountID))
        return; // the friendship has already ended
    context.Realm.Friends->Remove(context.Account, request.AccountID);
    context.Realm.OnlinePlayers->Notify<CmdRemoveFriendSpecificAccountDesc>(request.AccountID, [&](auto& message) {
        // The message names both sides, so the receiver can tell who ended the friendship.
        message.FriendshipRemoveIniciatorAccountID = context.Account;
        message.FriendAccountID = request.AccountID;
    });
}

void GetBlackList(const VillageRequest& context, const CmdGetBlackListDesc&) {
    context.Answer<CmdGetBlackListAnswerDesc>([&](auto& answer) {
        // Players who have deleted their account are missing from the answer, although their IDs
        // may still be on the list.
        answer.Entries = PlayerInfosFor(context, context.Village.PlayerDesc.BlackListedAccountIds);
    });
}
void AddToBlackList(const VillageRequest& context, const CmdAddToBlackListDesc& request) {
    // A reference to the village's own list, so Add below changes what PlayerInfoFor reads
    // afterwards.
    BXList<int32_t>& list = context.Village.PlayerDesc.BlackListedAccountIds;
    // The player is already on the list, or has just deleted their account.
    if (list.Contains(request.AccountID) || !context.Realm.Players->Find(request.AccountID)) return;
    // Comes after the check for duplicates: repeating a request for a player who is already listed
    // does no harm, even when the list is full.
    context.Require(context.Village.CanIgnore(request.AccountID) && !context.Village.IsBlackListFull(),
                    "the list is full, or the player can't be ignored");
    list.Add(request.AccountID);
}
void RemoveFromBlackList(const VillageRequest& context, const CmdRemoveFromBlackListDesc& request) {
    context.Village.PlayerDesc.BlackListedAccountIds.Remove(request.AccountID);
}

// ---- Battle groups

void RequireArenas(const VillageRequest& context, const BXList<ArenaType>& arenas, BattleMode mode) {
    // The arenas and the mode come from the client and may hold numbers that the enumerations
    // don't have. The limit on the length keeps repeated arenas from making the list longer than
    // the number of arena types. An empty list passes.
    const auto& arenaSettings = ZR_Core::Managers::BalanceManager::Instance().BattleSettings;
    const auto isKnown = [&](ArenaType arena) { return arenaSettings.Find(arena) != nullptr; };
    context.Require(arenas.size() <= base::EnumValues<ArenaType>().size() && std::ranges::all_of(arenas, isKnown) &&
                        !base::EnumName(mode).empty(),
                    "unknown arena or battle mode");
}

// The settings are checked before the player leaves their old group, so a faulty request doesn't
// cost them that group. Leaving must come before Create, since a player is looked up as a member
// of a single group.
void CreateGroup(const VillageRequest& context, const CmdCreateBattleGroupDesc& request) {
    RequireArenas(context, request.ArenaTypes, request.BattleMode);
    context.Realm.GroupActions->Leave(context.Account);
    const BattleGroup group = context.Realm.Groups->Create(context.Account, request.ArenaTypes, request.BattleMode);
    // This comes first, since the client's screens look for the channel when they learn of the group.
    context.Realm.Channels->NotifyReaders(group.Desc.ChannelID, context.Account);
    context.Answer<CmdCreateBattleGroupAnswerDesc>([&](auto& answer) { answer.BattleGroup = group.Desc; });
}
void ChangeGroup(const VillageRequest& context, const CmdChangeSettingsBattleGroupDesc& request) {
    RequireArenas(context, request.ArenaTypes, request.BattleMode);
    // A copy from before the change, which is compared with the request at the end.
    const auto previousGroup = context.Realm.Groups->FindByMember(context.Account);
    if (!context.Realm.Groups->ChangeSettings(context.Account, request.ArenaTypes, request.BattleMode))
        return; // the player isn't the leader any more
    // Read again to get the group as it is after the change. It exists, since ChangeSettings has
    // just succeeded for this member.
    const BattleGroup group = *context.Realm.Groups->FindByMember(context.Account);
    for (const int32_t member : group.Desc.Players.Keys())
        context.Realm.OnlinePlayers->Notify<CmdReceiveContainerDesc>(member, [&](auto& message) {
            // Made anew for each member, because the message takes ownership of it.
            auto settings = Make<ZR::MetagameService::ChangeBattleGroupSettingsContainer>();
            settings->AccountIDs = group.Desc.Players.Keys();
            settings->BattleGroupID = group.Desc.BattleGroupID;
            settings->BattleMode = request.BattleMode;
            settings->ArenaTypes = request.ArenaTypes;
            message.Container = std::move(settings);
        });
    // Members agreed to the earlier settings, so they must confirm again if the arenas or the mode
    // differ. Sending the same settings again leaves their readiness alone.
    if (previousGroup->Desc.ArenaTypes != request.ArenaTypes || previousGroup->Desc.BattleMode != request.BattleMode)
        context.Realm.GroupActions->RequireReadyAgain(context.Account);
}

void InviteToGroup(const VillageRequest& context, const CmdInviteInBattleGroupDesc& request) {
    using enum BattleGroupInviteAnswerType;
    // Empty for an unknown account, which then counts as not online and gives AccountsNotFound.
    const auto player = context.Realm.Players->Find(request.AccountID);
    // For bots, the card says whether they are online; for players, it is their presence in the
    // village that counts.
    const bool isOnline = player && (ZR_Core::IsBotAccount(request.AccountID)
                                         ? player->IsOnline
                                         : context.Realm.OnlinePlayers->IsInVillage(request.AccountID));
    // The first obstacle decides the result. Invite comes last, so no invitation is stored for
    // someone who is offline or has blocked the sender.
    const auto result = !isOnline ? AccountsNotFound
                        : context.Realm.Players->HasBlocked(request.AccountID, context.Account)
                            ? AccountsIncompatible
                            : context.Realm.Groups->Invite(context.Account, request.AccountID);
    context.Answer<CmdInviteInBattleGroupAnswerDesc>([&](auto& answer) {
        answer.AnswerType = result;
        answer.InvitedAccountId = request.AccountID;
        // If the account is unknown, the name that the client sent is returned, so it can still
        // tell the player whom it means.
        answer.InvitedPlayerName = player ? player->Name : request.PlayerName;
    });
    // Clients create a group before the first invitation. If the invitation fails, the group isn't needed.
    if (result != Success) return context.Realm.GroupActions->DissolveIfAlone(context.Account);
    // Only reached after a success, so the sender is in a group and the lookup below finds it.
    // Bots don't depend on this message: SocialBots::AnswerGroupInvitations reads the invitations
    // from the group.
    context.Realm.OnlinePlayers->Notify<CmdInviteInBattleGroupSpecificAccountDesc>(
        request.AccountID, [&](auto& message) {
            message.InitiatorInviteAccountID = context.Account;
            message.BattleGroupID = context.Realm.Groups->FindByMember(context.Account)->Desc.BattleGroupID;
            message.InitiatorInviteName = context.Village.PlayerName();
        });
}

void JoinGroup(const VillageRequest& context, const CmdAcceptInviteInBattleGroupDesc& request) {
    // After a success, the group is looked up again for the answer, so it already includes the new
    // member. Otherwise, the answer carries only the reason.
    const auto result = context.Realm.GroupActions->Join(context.Account, request.BattleGroupID);
    context.Answer<CmdAcceptInviteInGroupAnswerDesc>([&](auto& answer) {
        answer.AnswerType = result;
        if (result == AcceptInviteAnswerType::Success)
            answer.BattleGroup = context.Realm.Groups->FindByMember(context.Account)->Desc;
    });
}

/// Players can't leave the group while it searches for a battle.
void LeaveGroup(const VillageRequest& context, const CmdLeaveBattleGroupDesc&) {
    using enum CmdLeaveBattleGroupAnswerDesc::LeaveBattleGroupAnswerType;
    // A player without a group also gets Allow, so a repeated request to leave ends well for the
    // client.
    const auto group = context.Realm.Groups->FindByMember(context.Account);
    const bool isReady = group && group->Desc.ReadyForBattle;
    if (!isReady) context.Realm.GroupActions->Leave(context.Account);
    context.Answer<CmdLeaveBattleGroupAnswerDesc>([&](auto& answer) {
        answer.AnswerType = isReady ? BattleGroupReady : Allow;
        answer.LeavingAccountId = context.Account;
    });
}

void SetReady(const VillageRequest& context, const CmdPlayerReadyForBattleInBattleGroupDesc& request) {
    // The ID is compared because the player may have moved to another group in the meantime, and a
    // late request must not make them ready there.
    const auto group = context.Realm.Groups->FindByMember(context.Account);
    if (!group || group->Desc.BattleGroupID != request.BattleGroupID) return; // the player has since left it
    // Such a member has no say in whether the group is ready, so the request is ignored without an
    // answer.
    if (group->IsLeftOutOfBattle(context.Account)) return;
    // SomeoneLeaveFindBattle is only sent if this ends the group's search for a battle.
    context.Realm.GroupActions->SetReady({context.Account}, request.IsReady,
                                         BattleGroupReadyState::SomeoneLeaveFindBattle);
}

// ---- Chats

ChatMessageDto MessageOf(const VillageRequest& context, int32_t channel, const std::string& text) {
    // Takes the sender from the village and not from the request, so clients can't write under
    // another name or give themselves a moderator's flag.
    const PlayerDesc& player = context.Village.PlayerDesc;
    ChatMessageDto message;
    message.ChannelId = channel;
    // A text that is too long is cut, not refused.
    message.Text = Limits::Truncate(text, Limits::ChatText);
    message.Sender.AccountId = context.Account;
    message.Sender.PlayerName = player.Name;
    message.Sender.RingType = player.CurrentRingType;
    message.Sender.MessageColor = player.ChatColor;
    // This assignment replaces the flags, while the one for the battle pass adds to them. In the
    // opposite order, a moderator with a premium pass would lose the premium flag.
    if (player.IsModerator) message.Sender.MessageFlags = PlayerChatMessageFlags::Moderator;
    if (context.Village.Season->BattlePass->IsPremium())
        message.Sender.MessageFlags = message.Sender.MessageFlags | PlayerChatMessageFlags::PremiumBattlePass;
    return message;
}
/// Returns until when the player can't write, because a moderator has banned them or they have written too much at
/// once. A time in the past means that they may write; the call then counts as a message.
base::DateTime SilentUntil(const VillageRequest& context) {
    const base::DateTime banEnds = context.Village.ServerData.ChatBanned;
    // During a ban, AllowMessage isn't called, so attempts don't count as messages. If the ban
    // ended at 12:00 and it is 12:05, an allowed message returns 12:00, which is in the past; one
    // too many returns 12:05 plus the chat interval.
    return banEnds > GameTime() || context.Realm.Chats->AllowMessage(context.Account)
               ? banEnds
               : GameTime() + Limits::ChatInterval;
}
/// Notifies players who are banned or have written too much.
bool CanWrite(const VillageRequest& context, int32_t channel) {
    // Level and access are checked before SilentUntil, so an attempt that fails here doesn't count
    // towards the limit. It also fails without a notice. Callers should call this once per
    // message, and only when they are about to write.
    const bool hasRequiredLevel = channel != Chats::Region || context.Owner.Level() >= Rules().MinLevelForRegionalChat;
    if (!hasRequiredLevel || !context.Realm.Channels->CanRead(context.Account, channel)) return false;
    const base::DateTime silentUntil = SilentUntil(context);
    if (silentUntil <= GameTime()) return true;
    // Writing too much is reported in the same way as a ban, just with a nearer end, so the client
    // needs only one kind of notice.
    context.Village.Send<CmdProcessVillageActionDesc>([&](auto& message) {
        auto ban = Make<VillageActionBanChatData>();
        ban->BanEndDate = silentUntil;
        message.Actions.Add({context.Account, std::move(ban)});
    });
    return false;
}

/// Clients don't send the channel of their battle group.
void LoadChat(const VillageRequest& context, const CmdLoadChannelChatDesc& request) {
    const auto group = context.Realm.Groups->FindByMember(context.Account);
    const bool isOfGroup = group && request.ChannelType == ChatRecords::ChannelType::BattleGroup;
    // For the battle group, the ID in the request is ignored in favor of the group's own. If the
    // player has no group, the request's ID is used and has to pass CanRead like any other.
    const int32_t channel = isOfGroup ? group->Desc.ChannelID : request.ChannelID;
    // The answer is sent in any case; without access, its list of messages is empty.
    context.Answer<CmdLoadChannelChatAnswerDesc>([&](auto& answer) {
        if (context.Realm.Channels->CanRead(context.Account, channel))
            answer.Messages = context.Realm.Chats->GetMessages(channel);
    });
}
void Write(const VillageRequest& context, const CmdSendChannelChatMessageDesc& request) {
    // A text of spaces is dropped before CanWrite is called, so it doesn't count as a message.
    if (!base::Trim(request.Text).empty() && CanWrite(context, request.ChannelID))
        context.Realm.Chats->Write(MessageOf(context, request.ChannelID, request.Text));
}

/// Searches the player's own battles and, for moderators, those of all players.
std::optional<ZR::MetagameService::BattleResult> FindBattle(const VillageRequest& context, int32_t battle) {
    using Battles = BXList<ZR::MetagameService::BattleResult>;
    // Returns a copy, so the result outlives the list it was found in. This matters below, where
    // the other villages are loaded just for the search.
    const auto findIn = [=](const Battles& battles) {
        const auto* found = battles.Find([=](const auto& candidate) { return candidate.BattleId == battle; });
        return found ? std::optional(*found) : std::nullopt;
    };
    auto result = findIn(context.Village.ReplayDescs);
    if (!context.Village.PlayerDesc.IsModerator) return result;
    // Villages are loaded one at a time and only until the battle is found; after that, the rest
    // of the loop does nothing. Cleared accounts are skipped.
    for (const Account& other : context.Realm.Accounts->All())
        if (!result && !other.Info.IsCleared) result = findIn(context.Realm.Villages->Load(other.Info.ID).ReplayDescs);
    return result;
}
/// Returns false if the battle was too long ago.
bool ShareBattle(const VillageRequest& context, int32_t battle, const std::string& text, int32_t channel) {
    // Searched before the message is built, so nothing is written if the battle isn't found. The
    // caller must have called CanWrite already.
    const auto replay = FindBattle(context, battle);
    if (!replay) return false;
    ChatMessageDto message = MessageOf(context, channel, text);
    auto media = Make<BattleResultMedia>();
    // The message holds its own copy of the result, so it stays complete when the battle later
    // drops out of the player's list.
    media->Result = *replay;
    message.MediaContent = std::move(media);
    context.Realm.Chats->Write(std::move(message));
    return true;
}
void ShareReplay(const VillageRequest& context, const CmdShareReplayChannelChatDesc& request) {
    context.Require(request.ChannelID != Chats::Region, "the region's chat has a separate request, with a cooldown");
    // Whether the battle was found makes no difference here, as no cooldown depends on it.
    if (CanWrite(context, request.ChannelID))
        ShareBattle(context, request.BattleID, request.Message, request.ChannelID);
}
void ShareReplayWithAll(const VillageRequest& context, const CmdShareReplayRegionChatRequestDesc& request) {
    const auto& replays = *BalanceManager::Instance().Replays;
    const base::DateTime now = GameTime();
    // A request may come slightly early. With a threshold of 5 seconds and a timeout at 12:00:00,
    // it is accepted from 11:59:55.
    const bool isCooldownOver =
        context.Owner.ReplayRegionChatTimeout <= now.AddSeconds(replays.ReplayRegionChatTimeoutErrorThreshold);
    // The order of the conditions matters: a request during the cooldown doesn't count as a chat
    // message, and the new cooldown only starts once the battle has really been shared.
    if (isCooldownOver && CanWrite(context, Chats::Region) &&
        ShareBattle(context, request.BattleID, request.Message, Chats::Region))
        context.Village.UpdateReplayRegionChatTimeout(now.AddMinutes(replays.ReplayRegionChatTimeout));
    // Answers in every case and after the update, so a client whose request was refused learns the
    // current timeout too.
    context.Answer<CmdShareReplayRegionChatAnswerDesc>(
        [&](auto& answer) { answer.ReplayRegionChatTimeout = context.Owner.ReplayRegionChatTimeout; });
}

void RequireModerator(const VillageRequest& context) {
    context.Require(context.Village.PlayerDesc.IsModerator, "only for moderators");
}
void BanMessage(const VillageRequest& context, const CmdBanMessageDesc& request) {
    RequireModerator(context);
    // The chat announces a hidden message again with the Banned flag, which SocialBots::OnWritten
    // checks.
    context.Realm.Chats->Ban(request.MessageId);
}
void BanPlayer(const VillageRequest& context, const CmdBanPlayerDesc& request) {
    // All players may ban themselves, since developers test bans this way. This can extend a ban, but not lift it.
    if (request.AccountID == context.Account) {
        // Keeps the later date: with a ban until 14:00, a request for 13:00 changes nothing, and
        // one for 15:00 extends it.
        context.Village.ServerData.ChatBanned = std::max(context.Village.ServerData.ChatBanned, request.BanEndDate);
        return;
    }
    RequireModerator(context);
    if (!context.Realm.Accounts->Find(request.AccountID)) return; // a bot, or the account no longer exists
    // Unlike above, the date is set as it is, so a moderator can also shorten a ban, or lift it
    // with a date in the past. Modify is needed because this village belongs to another account
    // than the one in the context.
    context.Realm.Villages->Modify(request.AccountID,
                                   [&](HostVillage& village) { village.ServerData.ChatBanned = request.BanEndDate; });
}
void Caution(const VillageRequest& context, const CmdCautionPlayerDesc& request) {
    RequireModerator(context);
    ChatMessageDto message;
    // The region is both the channel and the sender.
    message.ChannelId = message.Sender.Id = Chats::Region;
    // As the sender isn't a player, the bots don't answer the caution.
    message.Sender.Type = ChatMessageSenderDto::Kind::Region;
    auto caution = Make<ChatRecords::Caution>();
    caution->PlayerName = request.PlayerName;
    // The moderator's name comes from their village, whereas the name of the cautioned player is
    // taken from the request as it is.
    caution->ModeratorName = context.Village.PlayerName();
    message.MediaContent = std::move(caution);
    context.Realm.Chats->Write(std::move(message));
}

// ---- Mails

void SendMail(const VillageRequest& context, const CmdSendMailDesc& request) {
    // Comes first, so a mail that is refused for its size still counts towards the rate. Mails
    // have a cost of their own, since one request can reach many recipients.
    ZR_MultiplayerCore::CheckMessageRate(request, Limits::MailCost);
    // Subject and body share one limit, so a long subject leaves less room for the body. Sizes are
    // in bytes, and letters outside ASCII take more than one in UTF-8.
    context.Require(request.Recipients.Count() <= Limits::MailRecipients &&
                        request.Subject.size() + request.Body.size() <= Limits::Mail,
                    "too many recipients, or too long");
    context.Realm.Mails->Send(context.Account, context.Village.PlayerName(), request.Subject, request.Body,
                              request.Recipients);
}

// A new handler must be added here, or it won't be among the requests that AllVillageRequests
// returns. Helpers such as CanWrite and ShareBattle don't belong in the table.
constexpr VillageRequestHandler AllSocialRequests[] = {
    HandlerFor<FindByName>,     HandlerFor<FindByBattle>,
    HandlerFor<GetPlayers>,     HandlerFor<InviteFriend>,
    HandlerFor<AddFriend>,      HandlerFor<RejectFriend>,
    HandlerFor<RemoveFriend>,   HandlerFor<GetBlackList>,
    HandlerFor<AddToBlackList>, HandlerFor<RemoveFromBlackList>,
    HandlerFor<CreateGroup>,    HandlerFor<ChangeGroup>,
    HandlerFor<InviteToGroup>,  HandlerFor<JoinGroup>,
    HandlerFor<LeaveGroup>,     HandlerFor<SetReady>,
    HandlerFor<LoadChat>,       HandlerFor<Write>,
    HandlerFor<ShareReplay>,    HandlerFor<ShareReplayWithAll>,
    HandlerFor<BanMessage>,     HandlerFor<BanPlayer>,
    HandlerFor<Caution>,        HandlerFor<SendMail>,
};

}

// The span refers to a constant table with static lifetime, so it stays valid after the return.
std::span<const VillageRequestHandler> SocialRequests() { return AllSocialRequests; }

// Copies the tables of the areas into one list, in the order in which they are named here. The
// caller owns the result. An area that isn't named in the loop contributes no handlers.
std::vector<VillageRequestHandler> AllVillageRequests() {
    std::vector<VillageRequestHandler> rows;
    for (const auto part :
         {BuildingRequests(), HeroRequests(), TradeRequests(), RewardRequests(), ProfileRequests(), SocialRequests()})
        rows.insert(rows.end(), part.begin(), part.end());
    return rows;
}

}
