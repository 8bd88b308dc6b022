/*
 * Sends friend searches, invitations, blacklist changes and requests for player information to the
 * host, and keeps the session's lists in step. Inviting and accepting share one answer handler,
 * which releases input and then changes the lists or shows why it failed. Rejecting, removing and
 * blacklisting change the local state without waiting for an answer. In the session,
 * Invites.Invites holds the invitations received and Invites.InvitesFromMe those sent.
 */
#include "client/village/actions/FriendActions.h"

#include "client/village/CommunicationControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageCompleteProcessClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/actions/Answers.h"
#include "logging/AotLog.h"
#include "protocol/metagame/InvitationCommands.h"
#include "protocol/metagame/StatisticCommands.h"
#include "ui/boards/UIMessageBoard.h"

namespace PlayerActions {

using namespace ZR_MultiplayerCore;

// ---- Search

void GetFriendsByName(std::string searchText) {
    VillageSession().SendAction<CmdFindFriendsByNameDesc>(
        [&](auto& message) { message.FindSymbols = std::move(searchText); });
}
void GetFriendsByLastBattle() { VillageSession().SendAction<CmdFindFriendsByBattleDesc>(); }
void GetFriendInfoByIDs(BXList<int32_t> accountIDs, FriendListType listType) {
    VillageSession().SendAction<CmdGetAdditionalInfoFriendDesc>([&](auto& message) {
        message.ListType = listType;
        message.AccountIDs = std::move(accountIDs);
    });
}

// ---- Friendship

bool CanAddFriend(int32_t accountID) {
    // An invitation received from this player doesn't count as an obstacle, since InviteFriend
    // then accepts it.
    return !VillageSession().Invites.InvitesFromMe.ContainsKey(accountID) && !VillageSession().HasFriend(accountID) &&
           !VillageSession().PlayerDesc.BlackListedAccountIds.Contains(accountID);
}
bool CanAddFriend(bool canBeInvited, int32_t accountID) { return canBeInvited && CanAddFriend(accountID); }
bool CanAddFriend(const ExtendedPlayerInfo& player) {
    // Two flags come from the player's info, the rest from the session's own lists; a single
    // obstacle is enough to refuse.
    return !player.CurrentPlayerBlacklisted && CanAddFriend(player.CanBeInvited, player.AccountId);
}

void InviteFriend(int32_t accountID) {
    VillageSessionClient& session = VillageSession();
    // If the other player has already invited this one, the invitation is accepted instead of
    // sending another in the opposite direction.
    if (session.Invites.Invites.ContainsKey(accountID)) return AddFriendFromClient(accountID);
    session.SendActionAndWait<CmdInviteFriendDesc>(WaitMode::Locked,
                                                   [&](auto& message) { message.AccountID = accountID; });
}
void AddFriendFromClient(int32_t accountID) {
    // Returns before input is locked, as there is nothing to ask the host.
    if (VillageSession().HasFriend(accountID)) return;
    // The friend is added to the session only when CmdFriendOperationAnswer reports success.
    VillageSession().SendActionAndWait<CmdAddFriendDesc>(WaitMode::Locked,
                                                         [&](auto& message) { message.AccountID = accountID; });
}

/// Shows the player why it failed.
static void ShowFailure(FriendOperationType operation, FriendOperationResult result) {
    using enum FriendOperationResult;
    using enum UIMessageBoardType;
    const auto show = [](UIMessageBoardType board) { UIMessageBoard::Instance().ShowMessage(board); };
    switch (result) {
    // Only this error has a different message for each operation; the others share one.
    case GeneralError:
        return show(operation == FriendOperationType::Add ? FailedToAddFriendGeneralError
                                                          : FailedToInviteFriendGeneralError);
    case TooManyFriends: return show(FailedToAddFriendLimit);
    case Blacklisted: return show(FailedToAddFriendBlacklisted);
    case TargetPlayerHasTooManyFriends: return show(FailedToAddTargetFriendLimit);
    case TooManyInvitesToPlayer: return show(FailedToAddFriendTooManyInvitesToPlayer);
    case TooManyInvites: return show(FailedToAddFriendTooManyInvites);
    // Results without a message of their own, Success among them, show nothing.
    default: return;
    }
}

/// The host's answer to an invitation or its acceptance.
struct CmdFriendOperationAnswer : BX::Network::CmdHandler<CmdFriendOperationAnswerDesc> {
    void Execute() override {
        Aldermoor::Logging::AotLog::Information("FriendOperation: Answer received: {0}-{1}", Desc->OperationType,
                                                Desc->OperationResult);
        // Uses the mode with which both commands were sent, and comes first so that failures
        // release input too.
        VillageSessionClient::UnblockInput(WaitMode::Locked);
        VillageSessionClient& session = VillageSession();
        if (Desc->OperationResult != FriendOperationResult::Success) {
            // The invitation can't be accepted any more, for example because its sender is gone.
            const bool isInvalid = Desc->OperationResult == FriendOperationResult::GeneralError;
            if (isInvalid && Desc->OperationType == FriendOperationType::Add)
                session.RemoveInviteFriendToMe(Desc->FriendId);
            return ShowFailure(Desc->OperationType, Desc->OperationResult);
        }
        // A successful invitation is only noted as sent. Friendship needs the other player's
        // consent.
        if (Desc->OperationType == FriendOperationType::Invite) return session.AddInviteFriendFromMe(Desc->FriendId);
        // Stops a repeated answer from adding the friend and notifying the screens twice.
        if (session.HasFriend(Desc->FriendId)) return;
        session.RemoveInviteFriendToMe(Desc->FriendId);
        session.AddFriend(Desc->FriendId);
        OnlineVillage::NotifyScreens(session.EventAddFriend, Desc->FriendId);
    }
};

void RejectFriend(int32_t accountID) {
    VillageSession().SendAction<CmdRejectFriendDesc>([&](auto& message) { message.AccountID = accountID; });
    // The invitation disappears at once, without waiting for the host.
    VillageSession().RemoveInviteFriendToMe(accountID);
}
void RemoveFriendFromClient(int32_t accountID, const std::string& playerName) {
    VillageSession().SendAction<CmdRemoveFriendDesc>([&](auto& message) { message.AccountID = accountID; });
    VillageSession().RemoveFriendFromServer(accountID); // as if the server had reported it
    VillageSession().EventInviteSended.SafeInvoke(accountID, playerName, CompleteProcessPopupType::FriendRemoveSend);
}

void UpdateVKInviteFriendsCount() {
    VillageControllerClient& village = Village();
    const base::DateTime time = village.VKFriendsUpdateTime;
    // Increased first, so the message has the new total and not the step: after 3 invited friends,
    // it sends 4.
    const int32_t count = ++village.VKInvitedFriendsCount;
    VillageSession().SendAction<CmdUpdateVKInviteFriendsCountDesc>([&](auto& message) {
        message.UpdateTime = time;
        message.Count = count;
    });
}

// ---- The blacklist

void AddToBlackList(int32_t accountID) {
    // The list stays unchanged and nothing is sent if the player can't be ignored or there is no
    // room left.
    if (!VillageSession().CanIgnore(accountID) || VillageSession().IsBlackListFull()) return;
    VillageSession().PlayerDesc.BlackListedAccountIds.Add(accountID);
    VillageSession().SendAction<CmdAddToBlackListDesc>([&](auto& message) { message.AccountID = accountID; });
    // A waiting invitation from this player is rejected too, which informs the host and removes it
    // from the session.
    if (VillageSession().Invites.Invites.ContainsKey(accountID)) RejectFriend(accountID);
    PlayerChats().HideMessagesOf(accountID);
}
void RemoveFromBlackList(int32_t accountID) {
    auto& blackList = VillageSession().PlayerDesc.BlackListedAccountIds;
    // An account that isn't on the list causes no command.
    if (!blackList.Contains(accountID)) return;
    VillageSession().SendAction<CmdRemoveFromBlackListDesc>([&](auto& message) { message.AccountID = accountID; });
    blackList.Remove(accountID);
}

// ---- Information about players

void GetPlayerInfo(int32_t accountID) {
    VillageSession().SendAction<CmdGetPlayerInfoDesc>([&](auto& message) { message.AccountID = accountID; });
}
Task<base::Ref<CmdGetPlayerStatisticInfoAnswerDesc>> GetPlayerStatisticInfo(int32_t accountID,
                                                                            base::CancellationToken token) {
    auto request = BX::Network::CmdDesc::Get<CmdGetPlayerStatisticInfoDesc>();
    request->AccountID = accountID;
    return VillageSession().RequestAsync(std::move(request), std::move(token));
}
Task<base::Ref<CmdUpdatePlayerStatisticAnswerDesc>> UpdatePlayerStatistic(int32_t playerID,
                                                                          base::CancellationToken token) {
    // The Ref keeps the session for storing the answer after the co_await.
    const base::Ref session(&VillageSession());
    auto request = BX::Network::CmdDesc::Get<CmdUpdatePlayerStatisticDesc>();
    request->PlayerID = playerID;
    // Kept so that LastPlayerStatisticAnswer can return it without a new request. Until the answer
    // arrives, the previous one stays in place.
    session->LastPlayerStatisticAnswer = co_await session->RequestAsync(std::move(request), std::move(token));
    co_return session->LastPlayerStatisticAnswer;
}
// Refers to the session's own field, so the next update changes what the caller sees. Copy the Ref
// to keep a particular answer.
const base::Ref<CmdUpdatePlayerStatisticAnswerDesc>& LastPlayerStatisticAnswer() {
    return VillageSession().LastPlayerStatisticAnswer;
}

// ---- Registration

void Answers::RegisterFriends() { BX::Network::CmdHandlerContainer::RegisterHandlers<CmdFriendOperationAnswer>(); }

}
