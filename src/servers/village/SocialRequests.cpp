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

// Friends, battle groups, chats and mails. The other players are notified of each action.

namespace GameServers {

ZR_Core::ExtendedPlayerInfo CardFor(const VillageRequest& at, ZR_Core::ExtendedPlayerInfo card) {
    card.CurrentPlayerBlacklisted = at.Village.PlayerDesc.BlackListedAccountIds.Contains(card.AccountId);
    card.IsInGroup = at.Realm.Groups->FindByMember(card.AccountId).has_value();
    card.CanBeInvited = card.CanBeInvited && card.AccountId != at.Account && !card.CurrentPlayerBlacklisted;
    if (const auto clan = at.Realm.Clans->FindByMember(card.AccountId)) {
        card.ClanName = clan->Info.Name;
        card.ClanEmblem = clan->Info.EmblemGuid;
        for (const auto& member : clan->Members)
            if (member.AccountId == card.AccountId) card.ClanRank = member.Rank;
    }
    return card;
}

namespace {

using namespace ChatRecords;
namespace Limits = base::Limits;
using base::Make;
using ZR_Core::Managers::BalanceManager;

// ---- Search

void FindByName(const VillageRequest& at, const CmdFindFriendsByNameDesc& wish) {
    const std::string wanted = base::ToLower(base::Trim(wish.FindSymbols));
    at.Answer<CmdFindFriendsByNameAnswerDesc>([&](auto& answer) {
        for (const PlayerCard& player : at.Realm.Players->All())
            if (!wanted.empty() && player.AccountId != at.Account &&
                answer.AccountsIDs.Count() < Rules().SearchFriendResultsCount &&
                base::ToLower(player.Name).find(wanted) != std::string::npos)
                answer.AccountsIDs.Add(player.AccountId);
    });
}
/// Finds the players of the last battle.
void FindByBattle(const VillageRequest& at, const CmdFindFriendsByBattleDesc&) {
    at.Answer<CmdFindFriendsByBattleAnswerDesc>([&](auto& answer) {
        for (const int32_t player : at.Village.ServerData.LastFighters)
            if (player != at.Account && at.Realm.Players->Find(player) &&
                answer.AccountsIDs.Count() < Rules().LastBattleFriendsCount)
                answer.AccountsIDs.Add(player);
    });
}

BXList<ZR_Core::ExtendedPlayerInfo> CardsFor(const VillageRequest& at, const BXList<int32_t>& accounts) {
    constexpr int32_t Most = 1000;
    at.Require(accounts.Count() <= Most, "too many");
    BXList<ZR_Core::ExtendedPlayerInfo> cards;
    for (const int32_t account : accounts)
        if (const auto player = at.Realm.Players->Find(account)) cards.Add(CardFor(at, *player));
    return cards;
}
void GetPlayers(const VillageRequest& at, const CmdGetAdditionalInfoFriendDesc& wish) {
    at.Answer<CmdGetAdditionalInfoFriendAnswerDesc>([&](auto& answer) {
        answer.ListType = wish.ListType;
        answer.Infos = CardsFor(at, wish.AccountIDs);
    });
}

// ---- Friendship

void AnswerFriend(const VillageRequest& at, FriendOperationType type, FriendOperationResult result, int32_t account) {
    at.Answer<CmdFriendOperationAnswerDesc>([&](auto& answer) {
        answer.OperationType = type;
        answer.OperationResult = result;
        answer.FriendId = account;
    });
}
void NotifyNewFriend(const VillageRequest& at, int32_t account) {
    at.Realm.OnlinePlayers->NotifyNewFriend(account, at.Account, at.Village.PlayerName());
}

void InviteFriend(const VillageRequest& at, const CmdInviteFriendDesc& wish) {
    const FriendOperationResult result = at.Realm.Friends->Invite(at.Account, wish.AccountID);
    const bool areFriends = at.Realm.Friends->Of(at.Account).Friends.FriendIds.Contains(wish.AccountID);
    AnswerFriend(at, areFriends ? FriendOperationType::Add : FriendOperationType::Invite, result, wish.AccountID);
    if (result != FriendOperationResult::Success) return;
    if (areFriends) return NotifyNewFriend(at, wish.AccountID); // both have invited each other
    at.Realm.OnlinePlayers->Notify<CmdInviteFriendSpecificAccountDesc>(wish.AccountID, [&](auto& message) {
        message.FriendshipInitiatorAccountID = at.Account;
        message.FriendAccountID = wish.AccountID;
        message.FriendshipInitiatorName = at.Village.PlayerName();
    });
}
void AddFriend(const VillageRequest& at, const CmdAddFriendDesc& wish) {
    const FriendOperationResult result = at.Realm.Friends->Accept(at.Account, wish.AccountID);
    AnswerFriend(at, FriendOperationType::Add, result, wish.AccountID);
    if (result == FriendOperationResult::Success) NotifyNewFriend(at, wish.AccountID);
}
void RejectFriend(const VillageRequest& at, const CmdRejectFriendDesc& wish) {
    at.Realm.Friends->Reject(at.Account, wish.AccountID);
    at.Realm.OnlinePlayers->Notify<CmdRejectFriendSpecificAccountDesc>(
        wish.AccountID, [&](auto& message) { message.FriendAccountID = at.Account; });
}
void RemoveFriend(const VillageRequest& at, const CmdRemoveFriendDesc& wish) {
    if (!at.Realm.Friends->Of(at.Account).Friends.FriendIds.Contains(wish.AccountID)) return; // already ended
    at.Realm.Friends->Remove(at.Account, wish.AccountID);
    at.Realm.OnlinePlayers->Notify<CmdRemoveFriendSpecificAccountDesc>(wish.AccountID, [&](auto& message) {
        message.FriendshipRemoveIniciatorAccountID = at.Account;
        message.FriendAccountID = wish.AccountID;
    });
}

void GetBlackList(const VillageRequest& at, const CmdGetBlackListDesc&) {
    at.Answer<CmdGetBlackListAnswerDesc>(
        [&](auto& answer) { answer.Entries = CardsFor(at, at.Village.PlayerDesc.BlackListedAccountIds); });
}
void AddToBlackList(const VillageRequest& at, const CmdAddToBlackListDesc& wish) {
    BXList<int32_t>& list = at.Village.PlayerDesc.BlackListedAccountIds;
    if (list.Contains(wish.AccountID) || !at.Realm.Players->Find(wish.AccountID)) return; // just deleted
    at.Require(at.Village.CanIgnore(wish.AccountID) && !at.Village.IsBlackListFull(), "no place on the list");
    list.Add(wish.AccountID);
}
void RemoveFromBlackList(const VillageRequest& at, const CmdRemoveFromBlackListDesc& wish) {
    at.Village.PlayerDesc.BlackListedAccountIds.Remove(wish.AccountID);
}

// ---- Battle groups

void RequireArenas(const VillageRequest& at, const BXList<ArenaType>& arenas, BattleMode mode) {
    const auto& known = ZR_Core::Managers::BalanceManager::Instance().BattleSettings;
    const auto isKnown = [&](ArenaType arena) { return known.Find(arena) != nullptr; };
    at.Require(arenas.size() <= base::EnumValues<ArenaType>().size() && std::ranges::all_of(arenas, isKnown) &&
                   !base::EnumName(mode).empty(),
               "no such arenas");
}

void CreateGroup(const VillageRequest& at, const CmdCreateBattleGroupDesc& wish) {
    RequireArenas(at, wish.ArenaTypes, wish.BattleMode);
    at.Realm.GroupActions->Leave(at.Account);
    const BattleGroup group = at.Realm.Groups->Create(at.Account, wish.ArenaTypes, wish.BattleMode);
    // First, since the client's screens look for the channel when they learn of the group.
    at.Realm.Channels->NotifyReaders(group.Desc.ChannelID, at.Account);
    at.Answer<CmdCreateBattleGroupAnswerDesc>([&](auto& answer) { answer.BattleGroup = group.Desc; });
}
void ChangeGroup(const VillageRequest& at, const CmdChangeSettingsBattleGroupDesc& wish) {
    RequireArenas(at, wish.ArenaTypes, wish.BattleMode);
    const auto before = at.Realm.Groups->FindByMember(at.Account);
    if (!at.Realm.Groups->ChangeSettings(at.Account, wish.ArenaTypes, wish.BattleMode)) return; // not the leader now
    const BattleGroup group = *at.Realm.Groups->FindByMember(at.Account);
    for (const int32_t member : group.Desc.Players.Keys())
        at.Realm.OnlinePlayers->Notify<CmdReceiveContainerDesc>(member, [&](auto& message) {
            auto settings = Make<ZR::MetagameService::ChangeBattleGroupSettingsContainer>();
            settings->AccountIDs = group.Desc.Players.Keys();
            settings->BattleGroupID = group.Desc.BattleGroupID;
            settings->BattleMode = wish.BattleMode;
            settings->ArenaTypes = wish.ArenaTypes;
            message.Container = std::move(settings);
        });
    if (before->Desc.ArenaTypes != wish.ArenaTypes || before->Desc.BattleMode != wish.BattleMode)
        at.Realm.GroupActions->RequireReadyAgain(at.Account);
}

void InviteToGroup(const VillageRequest& at, const CmdInviteInBattleGroupDesc& wish) {
    using enum BattleGroupInviteAnswerType;
    const auto player = at.Realm.Players->Find(wish.AccountID);
    const bool isHere =
        player &&
        (ZR_Core::IsBotAccount(wish.AccountID) ? player->IsOnline : at.Realm.OnlinePlayers->IsHere(wish.AccountID));
    const auto result = !isHere ? AccountsNotFound
                        : at.Realm.Players->HasBlocked(wish.AccountID, at.Account)
                            ? AccountsIncompatible
                            : at.Realm.Groups->Invite(at.Account, wish.AccountID);
    at.Answer<CmdInviteInBattleGroupAnswerDesc>([&](auto& answer) {
        answer.AnswerType = result;
        answer.InvitedAccountId = wish.AccountID;
        answer.InvitedPlayerName = player ? player->Name : wish.PlayerName;
    });
    if (result != Success) return at.Realm.GroupActions->DissolveIfAlone(at.Account);
    at.Realm.OnlinePlayers->Notify<CmdInviteInBattleGroupSpecificAccountDesc>(wish.AccountID, [&](auto& message) {
        message.InitiatorInviteAccountID = at.Account;
        message.BattleGroupID = at.Realm.Groups->FindByMember(at.Account)->Desc.BattleGroupID;
        message.InitiatorInviteName = at.Village.PlayerName();
    });
}

void JoinGroup(const VillageRequest& at, const CmdAcceptInviteInBattleGroupDesc& wish) {
    const auto result = at.Realm.GroupActions->Join(at.Account, wish.BattleGroupID);
    at.Answer<CmdAcceptInviteInGroupAnswerDesc>([&](auto& answer) {
        answer.AnswerType = result;
        if (result == AcceptInviteAnswerType::Success)
            answer.BattleGroup = at.Realm.Groups->FindByMember(at.Account)->Desc;
    });
}

/// Nobody can leave the group while it searches for a battle.
void LeaveGroup(const VillageRequest& at, const CmdLeaveBattleGroupDesc&) {
    using enum CmdLeaveBattleGroupAnswerDesc::LeaveBattleGroupAnswerType;
    const auto group = at.Realm.Groups->FindByMember(at.Account);
    const bool isReady = group && group->Desc.ReadyForBattle;
    if (!isReady) at.Realm.GroupActions->Leave(at.Account);
    at.Answer<CmdLeaveBattleGroupAnswerDesc>([&](auto& answer) {
        answer.AnswerType = isReady ? BattleGroupReady : Allow;
        answer.LeavingAccountId = at.Account;
    });
}

void SetReady(const VillageRequest& at, const CmdPlayerReadyForBattleInBattleGroupDesc& wish) {
    const auto group = at.Realm.Groups->FindByMember(at.Account);
    if (!group || group->Desc.BattleGroupID != wish.BattleGroupID) return; // the player has left it meanwhile
    if (group->IsLeftOut(at.Account)) return;
    at.Realm.GroupActions->SetReady({at.Account}, wish.IsReady, BattleGroupReadyState::SomeoneLeaveFindBattle);
}

// ---- Chats

ChatMessageDto MessageOf(const VillageRequest& at, int32_t channel, const std::string& text) {
    const PlayerDesc& player = at.Village.PlayerDesc;
    ChatMessageDto message;
    message.ChannelId = channel;
    message.Text = Limits::Truncate(text, Limits::ChatText);
    message.Sender.AccountId = at.Account;
    message.Sender.PlayerName = player.Name;
    message.Sender.RingType = player.CurrentRingType;
    message.Sender.MessageColor = player.ChatColor;
    if (player.IsModerator) message.Sender.MessageFlags = PlayerChatMessageFlags::Moderator;
    if (at.Village.Season->BattlePass->IsPremium())
        message.Sender.MessageFlags = message.Sender.MessageFlags | PlayerChatMessageFlags::PremiumBattlePass;
    return message;
}
/// Returns until when the player can't write, because a moderator has banned them or they have written too much at
/// once. A time in the past means that they may write, and counts as a message.
base::DateTime SilentUntil(const VillageRequest& at) {
    const base::DateTime banEnds = at.Village.ServerData.ChatBanned;
    return banEnds > GameTime() || at.Realm.Chats->AllowMessage(at.Account) ? banEnds
                                                                            : GameTime() + Limits::ChatInterval;
}
/// Notifies players if they can't write now.
bool CanWrite(const VillageRequest& at, int32_t channel) {
    const bool isGrown = channel != Chats::Region || at.Owner.Level() >= Rules().MinLevelForRegionalChat;
    if (!isGrown || !at.Realm.Channels->CanRead(at.Account, channel)) return false;
    const base::DateTime silentUntil = SilentUntil(at);
    if (silentUntil <= GameTime()) return true;
    at.Village.Send<CmdProcessVillageActionDesc>([&](auto& message) {
        auto ban = Make<VillageActionBanChatData>();
        ban->BanEndDate = silentUntil;
        message.Actions.Add({at.Account, std::move(ban)});
    });
    return false;
}

/// Clients don't send the channel of their battle group.
void LoadChat(const VillageRequest& at, const CmdLoadChannelChatDesc& wish) {
    const auto group = at.Realm.Groups->FindByMember(at.Account);
    const bool isOfGroup = group && wish.ChannelType == ChatRecords::ChannelType::BattleGroup;
    const int32_t channel = isOfGroup ? group->Desc.ChannelID : wish.ChannelID;
    at.Answer<CmdLoadChannelChatAnswerDesc>([&](auto& answer) {
        if (at.Realm.Channels->CanRead(at.Account, channel)) answer.Messages = at.Realm.Chats->Last(channel);
    });
}
/// Drops messages that aren't allowed without an error.
void Write(const VillageRequest& at, const CmdSendChannelChatMessageDesc& wish) {
    if (!base::Trim(wish.Text).empty() && CanWrite(at, wish.ChannelID))
        at.Realm.Chats->Write(MessageOf(at, wish.ChannelID, wish.Text));
}

/// Returns one of the player's own battles or, for moderators, of anybody's.
std::optional<ZR::MetagameService::BattleResult> FindBattle(const VillageRequest& at, int32_t battle) {
    using Battles = BXList<ZR::MetagameService::BattleResult>;
    const auto in = [=](const Battles& battles) {
        const auto* found = battles.Find([=](const auto& known) { return known.BattleId == battle; });
        return found ? std::optional(*found) : std::nullopt;
    };
    auto result = in(at.Village.ReplayDescs);
    if (!at.Village.PlayerDesc.IsModerator) return result;
    for (const Account& other : at.Realm.Accounts->All())
        if (!result && !other.Info.IsCleared) result = in(at.Realm.Villages->Load(other.Info.ID).ReplayDescs);
    return result;
}
/// Returns false if the battle was too long ago.
bool ShareBattle(const VillageRequest& at, int32_t battle, const std::string& text, int32_t channel) {
    const auto replay = FindBattle(at, battle);
    if (!replay) return false;
    ChatMessageDto message = MessageOf(at, channel, text);
    auto media = Make<BattleResultMedia>();
    media->Result = *replay;
    message.MediaContent = std::move(media);
    at.Realm.Chats->Write(std::move(message));
    return true;
}
void ShareReplay(const VillageRequest& at, const CmdShareReplayChannelChatDesc& wish) {
    at.Require(wish.ChannelID != Chats::Region, "there is a pause for these");
    if (CanWrite(at, wish.ChannelID)) ShareBattle(at, wish.BattleID, wish.Message, wish.ChannelID);
}
void ShareReplayWithAll(const VillageRequest& at, const CmdShareReplayRegionChatRequestDesc& wish) {
    const auto& replays = *BalanceManager::Instance().Replays;
    const base::DateTime now = GameTime();
    const bool isOver =
        at.Owner.ReplayRegionChatTimeout <= now.AddSeconds(replays.ReplayRegionChatTimeoutErrorThreshold);
    if (isOver && CanWrite(at, Chats::Region) && ShareBattle(at, wish.BattleID, wish.Message, Chats::Region))
        at.Village.UpdateReplayRegionChatTimeout(now.AddMinutes(replays.ReplayRegionChatTimeout));
    at.Answer<CmdShareReplayRegionChatAnswerDesc>(
        [&](auto& answer) { answer.ReplayRegionChatTimeout = at.Owner.ReplayRegionChatTimeout; });
}

void RequireModerator(const VillageRequest& at) {
    at.Require(at.Village.PlayerDesc.IsModerator, "only for moderators");
}
void BanMessage(const VillageRequest& at, const CmdBanMessageDesc& wish) {
    RequireModerator(at);
    at.Realm.Chats->Ban(wish.MessageId);
}
void BanPlayer(const VillageRequest& at, const CmdBanPlayerDesc& wish) {
    // Developers try it on themselves. Nobody ends their own ban.
    if (wish.AccountID == at.Account) {
        at.Village.ServerData.ChatBanned = std::max(at.Village.ServerData.ChatBanned, wish.BanEndDate);
        return;
    }
    RequireModerator(at);
    if (!at.Realm.Accounts->Find(wish.AccountID)) return; // a bot, or the account no longer exists
    at.Realm.Villages->Modify(wish.AccountID,
                              [&](HostVillage& village) { village.ServerData.ChatBanned = wish.BanEndDate; });
}
void Caution(const VillageRequest& at, const CmdCautionPlayerDesc& wish) {
    RequireModerator(at);
    ChatMessageDto message;
    message.ChannelId = message.Sender.Id = Chats::Region;
    message.Sender.Type = ChatMessageSenderDto::Kind::Region;
    auto caution = Make<ChatRecords::Caution>();
    caution->PlayerName = wish.PlayerName;
    caution->ModeratorName = at.Village.PlayerName();
    message.MediaContent = std::move(caution);
    at.Realm.Chats->Write(std::move(message));
}

// ---- Mails

void SendMail(const VillageRequest& at, const CmdSendMailDesc& wish) {
    ZR_MultiplayerCore::CheckMessageRate(wish, Limits::MailCost);
    at.Require(wish.Recipients.Count() <= Limits::MailRecipients &&
                   wish.Subject.size() + wish.Body.size() <= Limits::Mail,
               "too much");
    at.Realm.Mails->Send(at.Account, at.Village.PlayerName(), wish.Subject, wish.Body, wish.Recipients);
}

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

std::span<const VillageRequestHandler> SocialRequests() { return AllSocialRequests; }

std::vector<VillageRequestHandler> AllVillageRequests() {
    std::vector<VillageRequestHandler> rows;
    for (const auto part :
         {BuildingRequests(), HeroRequests(), TradeRequests(), RewardRequests(), ProfileRequests(), SocialRequests()})
        rows.insert(rows.end(), part.begin(), part.end());
    return rows;
}

}
