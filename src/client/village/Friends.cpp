/*
 * Implements what the player's session does about other people: search, friendship, chats and the
 * black list. Requests go to the host with Tell, or with TellAndWait, which locks input until one
 * of the answer handlers here unlocks it. A friendship or an invitation that the player asks for
 * is entered when the answer reports success, whereas removing a friend, rejecting an invitation
 * and editing the black list take effect at once. Messages that come from the host's side use the
 * same lists and events.
 */
#include "app/utils/Assert.h"
#include "client/village/CommunicationControllerClient.h"
#include "client/village/VillageCompleteProcessClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/ChatCommands.h"
#include "protocol/metagame/InvitationCommands.h"
#include "ui/boards/UIMessageBoard.h"
#include "village/session/GameTime.h"

using namespace ZR_MultiplayerCore;
using BX::Core::Engine::Assert;
using Duskel::Async::Task;

// ---- Search

void VillageSessionClient::GetFriendsByName(std::string symbols) {
    // The lambda refers to the parameter and moves the text out of it, so Tell has to run it
    // before returning, and just once.
    Tell<CmdFindFriendsByNameDesc>([&](auto& message) { message.FindSymbols = std::move(symbols); });
}
void VillageSessionClient::GetFriendsByLastBattle() { Tell<CmdFindFriendsByBattleDesc>(); }
void VillageSessionClient::GetFriendInfoByIDs(BXList<int32_t> accountIDs, FriendListType listType) {
    Tell<CmdGetAdditionalInfoFriendDesc>([&](auto& message) {
        message.ListType = listType;
        message.AccountIDs = std::move(accountIDs);
    });
}

// ---- Friendship

void VillageSessionClient::InviteFriend(int32_t accountID) {
    // If the other player has already sent an invitation, inviting him means accepting it: a
    // friendship is requested instead, and the pop-up with his invitation is taken away.
    if (Invites.Invites.ContainsKey(accountID)) {
        AddFriendFromClient(accountID);
        return VillageCompleteProcessClient->RemoveMessageByValue(accountID, 1, CompleteProcessPopupType::FriendInvite);
    }
    TellAndWait<CmdInviteFriendDesc>(Waiting::Locked, [&](auto& message) { message.AccountID = accountID; });
}
void VillageSessionClient::AddFriendFromClient(int32_t accountID) {
    // Returning before TellAndWait also keeps input from being locked for a request that has no
    // purpose.
    if (HasFriend(accountID)) return;
    TellAndWait<CmdAddFriendDesc>(Waiting::Locked, [&](auto& message) { message.AccountID = accountID; });
}

/// Tells the player why it didn't work.
static void ShowFailure(FriendOperationType operation, FriendOperationResult result) {
    using enum FriendOperationResult;
    using enum UIMessageBoardType;
    const auto show = [](UIMessageBoardType board) { UIMessageBoard::Instance().ShowMessage(board); };
    switch (result) {
    // The one result whose text depends on the operation. The others show the same text for adding
    // and inviting.
    case GeneralError:
        return show(operation == FriendOperationType::Add ? FailedToAddFriendGeneralError
                                                          : FailedToInviteFriendGeneralError);
    case TooManyFriends: return show(FailedToAddFriendLimit);
    case Blacklisted: return show(FailedToAddFriendBlacklisted);
    case TargetPlayerHasTooManyFriends: return show(FailedToAddTargetFriendLimit);
    case TooManyInvitesToPlayer: return show(FailedToAddFriendTooManyInvitesToPlayer);
    case TooManyInvites: return show(FailedToAddFriendTooManyInvites);
    // Results without a text of their own pass silently.
    default: return;
    }
}

void VillageSessionClient::OnFriendAddAnswer(const Ref<CmdFriendOperationAnswerDesc>& answer) {
    // Stands before the tests because each path below may return early, and input would stay
    // locked after a failure.
    UnblockInput(Waiting::Locked);
    if (answer->OperationResult != FriendOperationResult::Success)
        return ShowFailure(answer->OperationType, answer->OperationResult);
    // The friend may have been entered by AddFriendFromServer during the wait. Then he isn't added
    // again, and the event isn't shown twice.
    if (HasFriend(answer->FriendId)) return;
    RemoveInviteFriendToMe(answer->FriendId);
    AddFriend(answer->FriendId);
    Show(EventAddFriend, answer->FriendId);
}
void VillageSessionClient::OnFriendInviteAnswer(const Ref<CmdFriendOperationAnswerDesc>& answer) {
    UnblockInput(Waiting::Locked);
    if (answer->OperationResult != FriendOperationResult::Success)
        return ShowFailure(answer->OperationType, answer->OperationResult);
    // Noted after success, so a refused invitation doesn't appear among those that were sent.
    AddInviteFriendFromMe(answer->FriendId);
}

// The counterpart of OnFriendAddAnswer for a friendship that the other side has accepted: it is
// the invitation from this player that is used up. No input is unlocked, as this isn't the answer
// to a waiting request.
void VillageSessionClient::AddFriendFromServer(int32_t accountID) {
    RemoveInviteFriendFromMe(accountID);
    AddFriend(accountID);
    Show(EventAddFriend, accountID);
}
void VillageSessionClient::RejectFriend(int32_t accountID) {
    Tell<CmdRejectFriendDesc>([&](auto& message) { message.AccountID = accountID; });
    RemoveInviteFriendToMe(accountID);
}
void VillageSessionClient::RemoveFriendFromClient(int32_t accountID, const std::string& playerName) {
    Tell<CmdRemoveFriendDesc>([&](auto& message) { message.AccountID = accountID; });
    // The same method serves a removal by the other side, so the list and the event are handled
    // alike in both cases.
    RemoveFriendFromServer(accountID);
    // Despite its name, this event reports a removal too; the pop-up type tells listeners which it
    // is.
    EventInviteSended.SafeInvoke(accountID, playerName, CompleteProcessPopupType::FriendRemoveSend);
}
void VillageSessionClient::RemoveFriendFromServer(int32_t accountID) {
    RemoveFriend(accountID);
    Show(EventRemoveFriend, accountID);
}

// An invitation that is still open counts like a friendship, so the same player isn't invited
// twice.
bool VillageSessionClient::CanAddFriend(int32_t accountID) const {
    return !Invites.InvitesFromMe.ContainsKey(accountID) && !HasFriend(accountID);
}
bool VillageSessionClient::CanAddFriend(const ExtendedPlayerInfo& player) const {
    return !player.CurrentPlayerBlacklisted && CanAddFriend(player.CanBeInvited, player.AccountId);
}

void VillageSessionClient::UpdateVKInviteFriendsCount() {
    // Raises the count by one, say from 4 to 5, and passes the stored time on unchanged.
    UpdateVKInviteFriendsCount(VillageController->VKFriendsUpdateTime, VillageController->VKInvitedFriendsCount + 1);
}
void VillageSessionClient::UpdateVKInviteFriendsCount(base::DateTime updateTime, int32_t count) {
    // The class name picks the base version, which updates the local values. Without it the method
    // would call itself endlessly.
    VillageSessionBase::UpdateVKInviteFriendsCount(updateTime, count);
    Tell<CmdUpdateVKInviteFriendsCountDesc>([&](auto& message) {
        message.UpdateTime = updateTime;
        message.Count = count;
    });
}

// ---- Chats

void VillageSessionClient::SendChatMessage(ChatChannelType channelType, int32_t channelID, std::string text) {
    using enum ChatChannelType;
    // The type is tested here but not sent: the message names the channel by its ID alone.
    if (channelType != Region && channelType != BattleGroup && channelType != Clan)
        return Assert::Throw("Unknown chat channel type: " + base::EnumText(channelType));
    Tell<CmdSendChannelChatMessageDesc>([&](auto& message) {
        message.ChannelID = channelID;
        message.Text = std::move(text);
    });
}

Task<> VillageSessionClient::SharedReplay(std::string message, int32_t battleID) {
    auto request = CmdDesc::Get<CmdShareReplayRegionChatRequestDesc>();
    request->Message = std::move(message);
    request->BattleID = battleID;
    return Apply(RequestAsync(std::move(request), CancellationTokenSource.Token()), Waiting::Usual,
                 [this](const auto&) {
                     const auto& replays = *ZR_Core::Managers::BalanceManager::Instance().Replays;
                     // The pause is measured from the answer, not from the request: with a setting
                     // of 30, an answer at 12:00 gives 12:30.
                     UpdateReplayRegionChatTimeout(GameTime().AddMinutes(replays.ReplayRegionChatTimeout));
                 });
}

void VillageSessionClient::BanPlayerChat(int32_t accountID, base::DateTime banEndDate) {
    Tell<CmdBanPlayerDesc>([&](auto& message) {
        message.AccountID = accountID;
        message.BanEndDate = banEndDate;
    });
}
void VillageSessionClient::BanRegionalChatMessage(int32_t messageID) {
    Tell<CmdBanMessageDesc>([&](auto& message) { message.MessageId = messageID; });
    // Marks the message at once, without waiting for the host to confirm the ban.
    CommunicationController->MarkMessageAsLocallyBanned(messageID);
}
void VillageSessionClient::CautionPlayerChat(int32_t accountID, std::string playerName) {
    Tell<CmdCautionPlayerDesc>([&](auto& message) {
        message.AccountID = accountID;
        message.PlayerName = std::move(playerName);
    });
}

// ---- The black list

void VillageSessionClient::AddToBlackList(int32_t accountID) {
    auto& blackList = PlayerDesc.BlackListedAccountIds;
    // Keeps each account in the list at most once, and the player's own out of it. In both cases
    // the host isn't told either.
    if (blackList.Contains(accountID) || accountID == AccountID) return;
    blackList.Add(accountID);
    Tell<CmdAddToBlackListDesc>([&](auto& message) { message.AccountID = accountID; });
}
void VillageSessionClient::RemoveFromBlackList(int32_t accountID) {
    auto& blackList = PlayerDesc.BlackListedAccountIds;
    // The host hears of a removal only if the account is listed, so a repeated call sends nothing.
    if (!blackList.Contains(accountID)) return;
    Tell<CmdRemoveFromBlackListDesc>([&](auto& message) { message.AccountID = accountID; });
    blackList.Remove(accountID);
}
