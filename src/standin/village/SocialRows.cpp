/*
 * Carries out what a player's client asks for when it concerns other players. Each handler gets a
 * Visit, which leads to the player's own village and to the Realm shared by everybody, and the
 * client's wish. It changes the shared state through the classes of the Realm, answers the player
 * with at.Answer and tells others through Clients, Companions or Chats. Wishes that break a rule
 * fail at at.Require, while those that merely come too late mostly end quietly. AllSocialRows
 * lists the handlers and VillageRows joins them with those of the other subjects, so a new handler
 * has to be added to the table.
 */
#include "base/Limits.h"
#include "base/Text.h"
#include "game/balance/BalanceManager.h"
#include "protocol/core/Allowance.h"
#include "protocol/metagame/BattleGroupCommands.h"
#include "protocol/metagame/ChatCommands.h"
#include "protocol/metagame/ContainerCommands.h"
#include "protocol/metagame/FriendCommands.h"
#include "protocol/metagame/MailCommands.h"
#include "protocol/metagame/VillageActionCommands.h"
#include "standin/village/VillageRows.h"
#include "village/session/GameTime.h"

// Friends, battle groups, chats and mails. The other players are notified of each action.

namespace StandIn {

// Completes a copy of a player's card with what depends on the viewer, such as the black list, and
// with the group and clan of the moment. Without a clan, the clan fields stay as they came.
ZR_Core::ExtendedPlayerInfo CardFor(const Visit& at, ZR_Core::ExtendedPlayerInfo card) {
    card.CurrentPlayerBlacklisted = at.Village.PlayerDesc.BlackListedAccountIds.Contains(card.AccountId);
    card.IsInGroup = at.Realm.Groups->FindOf(card.AccountId).has_value();
    // This can only withdraw the permission that the card came with. It needs the black list entry
    // from above, so the order matters.
    card.CanBeInvited = card.CanBeInvited && card.AccountId != at.Account && !card.CurrentPlayerBlacklisted;
    if (const auto clan = at.Realm.Clans->FindOf(card.AccountId)) {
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

void FindByName(const Visit& at, const CmdFindFriendsByNameDesc& wish) {
    // Both sides are compared in lower case and anywhere in the name: " AnN " becomes "ann" and
    // finds "Joanna". A blank wish has to be excluded below, since an empty text is contained in
    // every name.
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
void FindByBattle(const Visit& at, const CmdFindFriendsByBattleDesc&) {
    at.Answer<CmdFindFriendsByBattleAnswerDesc>([&](auto& answer) {
        // The fighters were noted after the battle, so some accounts may no longer exist. These
        // don't count towards the limit.
        for (const int32_t player : at.Village.Notes.LastFighters)
            if (player != at.Account && at.Realm.Players->Find(player) &&
                answer.AccountsIDs.Count() < Rules().LastBattleFriendsCount)
                answer.AccountsIDs.Add(player);
    });
}

// Accounts that no longer exist are left out, so the result can be shorter than the list and must
// be matched by account ID, not by position.
BXList<ZR_Core::ExtendedPlayerInfo> CardsFor(const Visit& at, const BXList<int32_t>& accounts) {
    constexpr int32_t Most = 1000;
    // The list may come straight from a client, and each card costs several searches.
    at.Require(accounts.Count() <= Most, "too many");
    BXList<ZR_Core::ExtendedPlayerInfo> cards;
    for (const int32_t account : accounts)
        if (const auto player = at.Realm.Players->Find(account)) cards.Add(CardFor(at, *player));
    return cards;
}
void ShowPlayers(const Visit& at, const CmdGetAdditionalInfoFriendDesc& wish) {
    at.Answer<CmdGetAdditionalInfoFriendAnswerDesc>([&](auto& answer) {
        answer.ListType = wish.ListType;
        answer.Infos = CardsFor(at, wish.AccountIDs);
    });
}

// ---- Friendship

void AnswerFriend(const Visit& at, FriendOperationType type, FriendOperationResult result, int32_t account) {
    at.Answer<CmdFriendOperationAnswerDesc>([&](auto& answer) {
        answer.OperationType = type;
        answer.OperationResult = result;
        answer.FriendId = account;
    });
}
void TellNewFriend(const Visit& at, int32_t account) {
    at.Realm.Clients->TellNewFriend(account, at.Account, at.Village.PlayerName());
}

void InviteFriend(const Visit& at, const CmdInviteFriendDesc& wish) {
    const FriendOperationResult result = at.Realm.Friends->Invite(at.Account, wish.AccountID);
    // Has to be read after the invitation, which makes the two friends at once if the other player
    // had already invited this one. The client is then told of an added friend instead of an
    // invitation.
    const bool areFriends = at.Realm.Friends->Of(at.Account).Friends.FriendIds.Contains(wish.AccountID);
    AnswerFriend(at, areFriends ? FriendOperationType::Add : FriendOperationType::Invite, result, wish.AccountID);
    // A failure concerns only the player who asked, and the answer has already told them.
    if (result != FriendOperationResult::Success) return;
    if (areFriends) return TellNewFriend(at, wish.AccountID); // both have invited each other
    at.Realm.Clients->Tell<CmdInviteFriendSpecificAccountDesc>(wish.AccountID, [&](auto& message) {
        message.FriendshipInitiatorAccountID = at.Account;
        message.FriendAccountID = wish.AccountID;
        message.FriendshipInitiatorName = at.Village.PlayerName();
    });
}
void AddFriend(const Visit& at, const CmdAddFriendDesc& wish) {
    const FriendOperationResult result = at.Realm.Friends->Accept(at.Account, wish.AccountID);
    AnswerFriend(at, FriendOperationType::Add, result, wish.AccountID);
    if (result == FriendOperationResult::Success) TellNewFriend(at, wish.AccountID);
}
void RejectFriend(const Visit& at, const CmdRejectFriendDesc& wish) {
    at.Realm.Friends->Reject(at.Account, wish.AccountID);
    // Here FriendAccountID is the player who rejects. In the messages about inviting and removing
    // it is the one who receives the message.
    at.Realm.Clients->Tell<CmdRejectFriendSpecificAccountDesc>(
        wish.AccountID, [&](auto& message) { message.FriendAccountID = at.Account; });
}
void RemoveFriend(const Visit& at, const CmdRemoveFriendDesc& wish) {
    // If both end the friendship at about the same time, the second wish stops here and the first
    // player isn't notified of an end that they caused themselves.
    if (!at.Realm.Friends->Of(at.Account).Friends.FriendIds.Contains(wish.AccountID)) return; // already ended
    at.Realm.Friends->Remove(at.Account, wish.AccountID);
    at.Realm.Clients->Tell<CmdRemoveFriendSpecificAccountDesc>(wish.AccountID, [&](auto& message) {
        message.FriendshipRemoveIniciatorAccountID = at.Account;
        message.FriendAccountID = wish.AccountID;
    });
}

void ShowBlackList(const Visit& at, const CmdGetBlackListDesc&) {
    at.Answer<CmdGetBlackListAnswerDesc>(
        [&](auto& answer) { answer.Entries = CardsFor(at, at.Village.PlayerDesc.BlackListedAccountIds); });
}
void AddToBlackList(const Visit& at, const CmdAddToBlackListDesc& wish) {
    BXList<int32_t>& list = at.Village.PlayerDesc.BlackListedAccountIds;
    // Comes before the check for space, so that repeating a wish does no harm when the list is
    // full.
    if (list.Contains(wish.AccountID) || !at.Realm.Players->Find(wish.AccountID)) return; // just deleted
    at.Require(at.Village.CanIgnore(wish.AccountID) && !at.Village.IsBlackListFull(), "no place on the list");
    list.Add(wish.AccountID);
}
void RemoveFromBlackList(const Visit& at, const CmdRemoveFromBlackListDesc& wish) {
    at.Village.PlayerDesc.BlackListedAccountIds.Remove(wish.AccountID);
}

// ---- Battle groups

void RequireArenas(const Visit& at, const BXList<ArenaType>& arenas, BattleMode mode) {
    const auto& known = ZR_Core::Managers::BalanceManager::Instance().BattleSettings;
    const auto isKnown = [&](ArenaType arena) { return known.Find(arena) != nullptr; };
    // Limits the length to the number of arena types, so that a client can't send endless
    // repetitions. Single duplicates pass, and so does an empty list. A mode without a name isn't
    // one of the enum's values.
    at.Require(arenas.size() <= base::EnumValues<ArenaType>().size() && std::ranges::all_of(arenas, isKnown) &&
                   !base::EnumName(mode).empty(),
               "no such arenas");
}

void FoundGroup(const Visit& at, const CmdCreateBattleGroupDesc& wish) {
    // Checked before the player leaves their present group, so that a wish that is refused doesn't
    // cost them that group.
    RequireArenas(at, wish.ArenaTypes, wish.BattleMode);
    at.Realm.Companions->Leave(at.Account);
    const BattleGroup group = at.Realm.Groups->Create(at.Account, wish.ArenaTypes, wish.BattleMode);
    // First, since the client's screens look for the channel when they learn of the group.
    at.Realm.Channels->TellReaders(group.Desc.ChannelID, at.Account);
    at.Answer<CmdCreateBattleGroupAnswerDesc>([&](auto& answer) { answer.BattleGroup = group.Desc; });
}
void ChangeGroup(const Visit& at, const CmdChangeSettingsBattleGroupDesc& wish) {
    RequireArenas(at, wish.ArenaTypes, wish.BattleMode);
    // Kept for the comparison at the end, as the settings are overwritten in the next step. It has
    // a value there, since only the leader of a group gets past that step.
    const auto before = at.Realm.Groups->FindOf(at.Account);
    if (!at.Realm.Groups->ChangeSettings(at.Account, wish.ArenaTypes, wish.BattleMode)) return; // not the leader now
    const BattleGroup group = *at.Realm.Groups->FindOf(at.Account);
    for (const int32_t member : group.Desc.Players.Keys())
        at.Realm.Clients->Tell<CmdReceiveContainerDesc>(member, [&](auto& message) {
            // Made anew for each member, since the message takes it over. The leader gets one too.
            auto settings = Make<ZR::MetagameService::ChangeBattleGroupSettingsContainer>();
            settings->AccountIDs = group.Desc.Players.Keys();
            settings->BattleGroupID = group.Desc.BattleGroupID;
            settings->BattleMode = wish.BattleMode;
            settings->ArenaTypes = wish.ArenaTypes;
            message.Container = std::move(settings);
        });
    // Sending the same settings again doesn't trouble the members with another question.
    if (before->Desc.ArenaTypes != wish.ArenaTypes || before->Desc.BattleMode != wish.BattleMode)
        at.Realm.Companions->AskAgain(at.Account);
}

void InviteToGroup(const Visit& at, const CmdInviteInBattleGroupDesc& wish) {
    using enum BattleGroupInviteAnswerType;
    const auto player = at.Realm.Players->Find(wish.AccountID);
    // Bots have no client, so their card tells whether they are online. For people, only a
    // connected client counts, since the invitation couldn't be delivered otherwise.
    const bool isHere =
        player && (ZR_Core::IsBotAccount(wish.AccountID) ? player->IsOnline : at.Realm.Clients->IsHere(wish.AccountID));
    // The order decides which reason the player sees. The group is only asked when the other
    // player is here and hasn't blocked the inviter, so a refusal for these reasons leaves no
    // invitation behind.
    const auto result = !isHere ? AccountsNotFound
                        : at.Realm.Players->HasBlocked(wish.AccountID, at.Account)
                            ? AccountsIncompatible
                            : at.Realm.Groups->Invite(at.Account, wish.AccountID);
    at.Answer<CmdInviteInBattleGroupAnswerDesc>([&](auto& answer) {
        answer.AnswerType = result;
        answer.InvitedAccountId = wish.AccountID;
        // Falls back on the name that the client sent if the account isn't found.
        answer.InvitedPlayerName = player ? player->Name : wish.PlayerName;
    });
    if (result != Success) return at.Realm.Companions->EndIfAlone(at.Account);
    at.Realm.Clients->Tell<CmdInviteInBattleGroupSpecificAccountDesc>(wish.AccountID, [&](auto& message) {
        message.InitiatorInviteAccountID = at.Account;
        // After a successful invitation the inviter is in a group, so there is one to find.
        message.BattleGroupID = at.Realm.Groups->FindOf(at.Account)->Desc.BattleGroupID;
        message.InitiatorInviteName = at.Village.PlayerName();
    });
}

void JoinGroup(const Visit& at, const CmdAcceptInviteInBattleGroupDesc& wish) {
    const auto result = at.Realm.Companions->Join(at.Account, wish.BattleGroupID);
    at.Answer<CmdAcceptInviteInGroupAnswerDesc>([&](auto& answer) {
        answer.AnswerType = result;
        // Looked up after joining, so the group already contains this player. After a failure they
        // may have no group at all, and the answer goes without one.
        if (result == AcceptInviteAnswerType::Success) answer.BattleGroup = at.Realm.Groups->FindOf(at.Account)->Desc;
    });
}

/// Nobody can leave the group while it searches for a battle.
void LeaveGroup(const Visit& at, const CmdLeaveBattleGroupDesc&) {
    using enum CmdLeaveBattleGroupAnswerDesc::LeaveBattleGroupAnswerType;
    const auto group = at.Realm.Groups->FindOf(at.Account);
    // Read before leaving, because the answer depends on it. A player without a group counts as
    // not ready and is allowed to leave.
    const bool isReady = group && group->Desc.ReadyForBattle;
    if (!isReady) at.Realm.Companions->Leave(at.Account);
    at.Answer<CmdLeaveBattleGroupAnswerDesc>([&](auto& answer) {
        answer.AnswerType = isReady ? BattleGroupReady : Allow;
        answer.LeavingAccountId = at.Account;
    });
}

void GetReady(const Visit& at, const CmdPlayerReadyForBattleInBattleGroupDesc& wish) {
    const auto group = at.Realm.Groups->FindOf(at.Account);
    // The ID also catches a wish meant for an earlier group, which would otherwise change the
    // readiness in the present one.
    if (!group || group->Desc.BattleGroupID != wish.BattleGroupID) return; // the player has left it meanwhile
    if (group->IsLeftOut(at.Account)) return;
    at.Realm.Companions->SetReady({at.Account}, wish.IsReady, BattleGroupReadyState::SomeoneLeaveFindBattle);
}

// ---- Chats

ChatMessageDto MessageOf(const Visit& at, int32_t channel, const std::string& text) {
    // Everything about the sender comes from the village and not from the client, so nobody can
    // write under another name or claim to be a moderator.
    const PlayerDesc& player = at.Village.PlayerDesc;
    ChatMessageDto message;
    message.ChannelId = channel;
    // Text that is too long is cut, not refused.
    message.Text = Limits::Shortened(text, Limits::ChatText);
    message.Sender.AccountId = at.Account;
    message.Sender.PlayerName = player.Name;
    message.Sender.RingType = player.CurrentRingType;
    message.Sender.MessageColor = player.ChatColor;
    if (player.IsModerator) message.Sender.MessageFlags = PlayerChatMessageFlags::Moderator;
    // Added to the flags, so a moderator with a premium pass has both. The assignment above has to
    // come first, as it would erase this one.
    if (at.Village.Season->BattlePass->IsPremium())
        message.Sender.MessageFlags = message.Sender.MessageFlags | PlayerChatMessageFlags::PremiumBattlePass;
    return message;
}
/// Returns until when the player can't write, because a moderator has banned them or they have written too much at
/// once. A time in the past means that they may write, and counts as a message.
base::DateTime SilentUntil(const Visit& at) {
    const base::DateTime banEnds = at.Village.Notes.ChatBanned;
    // During a ban the right side isn't evaluated, so no turn is used up. Take a ban that ended at
    // 12:00 and a player who writes at 12:05: with a turn left, the result is 12:00 and they may
    // write. Without one, it is 12:05 plus the pause.
    return banEnds > GameTime() || at.Realm.Chats->TakeTurn(at.Account) ? banEnds : GameTime() + Limits::ChatPause;
}
/// Notifies players if they can't write now.
bool MayWrite(const Visit& at, int32_t channel) {
    const bool isGrown = channel != Chats::Region || at.Owner.Level() >= Rules().MinLevelForRegionalChat;
    // These cases are dropped without notice. They come before SilentUntil, which counts a
    // message.
    if (!isGrown || !at.Realm.Channels->CanRead(at.Account, channel)) return false;
    // Call this function once for each message and as the last check, because it uses up a turn
    // when it succeeds.
    const base::DateTime silentUntil = SilentUntil(at);
    if (silentUntil <= GameTime()) return true;
    // A short pause is shown in the same way as a ban by a moderator, only with an earlier end.
    at.Village.Tell<CmdProcessVillageActionDesc>([&](auto& message) {
        auto ban = Make<VillageActionBanChatData>();
        ban->BanEndDate = silentUntil;
        message.Actions.Add({at.Account, std::move(ban)});
    });
    return false;
}

/// Clients don't send the channel of their battle group.
void LoadChat(const Visit& at, const CmdLoadChannelChatDesc& wish) {
    const auto group = at.Realm.Groups->FindOf(at.Account);
    const bool isOfGroup = group && wish.ChannelType == ChatRecords::ChannelType::BattleGroup;
    const int32_t channel = isOfGroup ? group->Desc.ChannelID : wish.ChannelID;
    at.Answer<CmdLoadChannelChatAnswerDesc>([&](auto& answer) {
        // A channel that the player can't read still gets an answer, just without messages.
        if (at.Realm.Channels->CanRead(at.Account, channel)) answer.Messages = at.Realm.Chats->Last(channel);
    });
}
/// Drops messages that aren't allowed without an error.
void Write(const Visit& at, const CmdSendChannelChatMessageDesc& wish) {
    // Blank text is sorted out first, so that it doesn't use up a turn.
    if (!base::Trim(wish.Text).empty() && MayWrite(at, wish.ChannelID))
        at.Realm.Chats->Write(MessageOf(at, wish.ChannelID, wish.Text));
}

/// Returns one of the player's own battles or, for moderators, of anybody's.
std::optional<ZR::MetagameService::BattleResult> FindBattle(const Visit& at, int32_t battle) {
    using Battles = BXList<ZR::MetagameService::BattleResult>;
    // Returns a copy, since the list may belong to a village that was loaded just for this search.
    const auto in = [=](const Battles& battles) {
        const auto* found = battles.Find([=](const auto& known) { return known.BattleId == battle; });
        return found ? std::optional(*found) : std::nullopt;
    };
    auto result = in(at.Village.ReplayDescs);
    if (!at.Village.PlayerDesc.IsModerator) return result;
    // Loads one village after another until the battle is found, which makes this far slower than
    // looking through the player's own. Cleared accounts are passed over.
    for (const Account& other : at.Realm.Accounts->All())
        if (!result && !other.Info.IsCleared) result = in(at.Realm.Villages->Load(other.Info.ID).ReplayDescs);
    return result;
}
/// Returns false if the battle was too long ago.
bool ShareBattle(const Visit& at, int32_t battle, const std::string& text, int32_t channel) {
    // Doesn't check whether the player may write there. Callers ask MayWrite first.
    const auto replay = FindBattle(at, battle);
    if (!replay) return false;
    ChatMessageDto message = MessageOf(at, channel, text);
    auto media = Make<BattleResultMedia>();
    // The message carries the whole result, so readers don't depend on the sender's list of
    // battles.
    media->Result = *replay;
    message.MediaContent = std::move(media);
    at.Realm.Chats->Write(std::move(message));
    return true;
}
void ShareReplay(const Visit& at, const CmdShareReplayChannelChatDesc& wish) {
    // Otherwise this command would be a way around the timeout that ShareReplayWithAll keeps.
    at.Require(wish.ChannelID != Chats::Region, "there is a pause for these");
    if (MayWrite(at, wish.ChannelID)) ShareBattle(at, wish.BattleID, wish.Message, wish.ChannelID);
}
void ShareReplayWithAll(const Visit& at, const CmdShareReplayRegionChatRequestDesc& wish) {
    const auto& replays = *BalanceManager::Instance().Replays;
    const base::DateTime now = GameTime();
    // Allows for clocks that differ a little. With a threshold of 5 seconds and a timeout that
    // ends at 12:00:00, a wish at 11:59:56 is accepted, since 12:00:01 is already past it.
    const bool isOver =
        at.Owner.ReplayRegionChatTimeout <= now.AddSeconds(replays.ReplayRegionChatTimeoutErrorThreshold);
    // The order keeps a wish that comes too early from using up a turn in the chat. The timeout
    // starts anew only if the battle was really shared.
    if (isOver && MayWrite(at, Chats::Region) && ShareBattle(at, wish.BattleID, wish.Message, Chats::Region))
        at.Village.UpdateReplayRegionChatTimeout(now.AddMinutes(replays.ReplayRegionChatTimeout));
    // Sent even if nothing was shared, so that the client knows how long to wait.
    at.Answer<CmdShareReplayRegionChatAnswerDesc>(
        [&](auto& answer) { answer.ReplayRegionChatTimeout = at.Owner.ReplayRegionChatTimeout; });
}

void RequireModerator(const Visit& at) { at.Require(at.Village.PlayerDesc.IsModerator, "only for moderators"); }
void BanMessage(const Visit& at, const CmdBanMessageDesc& wish) {
    RequireModerator(at);
    at.Realm.Chats->Ban(wish.MessageId);
}
void BanPlayer(const Visit& at, const CmdBanPlayerDesc& wish) {
    // Developers try it on themselves. Nobody ends their own ban.
    if (wish.AccountID == at.Account) {
        // A wish can only prolong the ban: if it lasts until 18:00, asking for 17:00 changes
        // nothing. This also holds for moderators, who don't get as far as the assignment below.
        at.Village.Notes.ChatBanned = std::max(at.Village.Notes.ChatBanned, wish.BanEndDate);
        return;
    }
    RequireModerator(at);
    if (!at.Realm.Accounts->Find(wish.AccountID)) return; // a bot, or the account no longer exists
    // Replaces the old date, so a moderator can also shorten or lift a ban with an earlier one.
    // The player sees the date when they next try to write and MayWrite refuses.
    at.Realm.Villages->In(wish.AccountID, [&](HostVillage& village) { village.Notes.ChatBanned = wish.BanEndDate; });
}
void Caution(const Visit& at, const CmdCautionPlayerDesc& wish) {
    RequireModerator(at);
    ChatMessageDto message;
    // The region itself appears as the sender, and the moderator is named only in the caution. It
    // doesn't pass through MayWrite and so uses up no turn.
    message.ChannelId = message.Sender.Id = Chats::Region;
    message.Sender.Type = ChatMessageSenderDto::Kind::Region;
    auto caution = Make<ChatRecords::Caution>();
    caution->PlayerName = wish.PlayerName;
    caution->ModeratorName = at.Village.PlayerName();
    message.MediaContent = std::move(caution);
    at.Realm.Chats->Write(std::move(message));
}

// ---- Mails

void SendMail(const Visit& at, const CmdSendMailDesc& wish) {
    ZR_MultiplayerCore::RequireAllowance(wish, Limits::MailCost);
    // Subject and body share one limit, so a long subject leaves less room for the body. Unlike
    // chat messages, mails that are too long are refused as a whole and not cut.
    at.Require(wish.Recipients.Count() <= Limits::MailReaders && wish.Subject.size() + wish.Body.size() <= Limits::Mail,
               "too much");
    at.Realm.Mails->Send(at.Account, at.Village.PlayerName(), wish.Subject, wish.Body, wish.Recipients);
}

constexpr VillageRow AllSocialRows[] = {
    Row<FindByName>,   Row<FindByBattle>, Row<ShowPlayers>,   Row<InviteFriend>,   Row<AddFriend>,
    Row<RejectFriend>, Row<RemoveFriend>, Row<ShowBlackList>, Row<AddToBlackList>, Row<RemoveFromBlackList>,
    Row<FoundGroup>,   Row<ChangeGroup>,  Row<InviteToGroup>, Row<JoinGroup>,      Row<LeaveGroup>,
    Row<GetReady>,     Row<LoadChat>,     Row<Write>,         Row<ShareReplay>,    Row<ShareReplayWithAll>,
    Row<BanMessage>,   Row<BanPlayer>,    Row<Caution>,       Row<SendMail>,
};

}

// The table is constant and lasts as long as the program, so the view of it stays valid.
std::span<const VillageRow> SocialRows() { return AllSocialRows; }

std::vector<VillageRow> VillageRows() {
    std::vector<VillageRow> rows;
    // Copies the rows of all subjects in this order into a list that belongs to the caller.
    for (const auto part : {BuildingRows(), HeroRows(), TradeRows(), RewardRows(), ProfileRows(), SocialRows()})
        rows.insert(rows.end(), part.begin(), part.end());
    return rows;
}

}
