/*
 * Carries out what players do in battle groups and tells the clients about it. An action first
 * lets m_groups change and store the group, then sends messages based on the copy that it returns,
 * and raises an event where others may want to react. Copies taken before a change show what was
 * different, for example whether the group was ready. The actions build on each other: joining a
 * group means leaving the previous one, and leaving can stop, recall invitations and dissolve what
 * remains. The order of the steps decides who is notified and what can still be looked up.
 */
#include "servers/village/BattleGroupActions.h"

#include "base/Clock.h"
#include "protocol/metagame/ContainerCommands.h"

namespace GameServers {

using namespace ZR_MultiplayerCore;
using ZR_Core::BattleGroupDesc;

// ---- Members

BattleGroups::AcceptResult BattleGroupActions::Join(int32_t account, int32_t id) const {
    // Has to come before any change: the code below relies on Success, which proves that the group
    // and the invitation exist. If either is missing, Decline finds nothing to remove and notifies
    // nobody.
    const auto answer = m_groups->CanJoin(account, id);
    if (answer != BattleGroups::AcceptResult::Success) {
        // The client has already removed the invitation. While it exists here, the player can't be invited again.
        Decline(account, id);
        return answer;
    }
    Leave(account);
    // Has to be read before m_groups->Join, which removes the invitation.
    const int32_t inviter = *m_groups->Find(id)->Inviters.Find(account);
    // The members who are ready haven't agreed to play with the new player. Stopping before the
    // player joins means that only the previous members are notified.
    Stop(inviter, GroupState::SomeoneNotEligibleToStart);
    const BattleGroupDesc group = m_groups->Join(account, id).Desc;
    // This comes first, since the client's screens look for the channel when they learn of the group.
    m_channels->NotifyReaders(group.ChannelID, account);
    for (const int32_t member : group.Players.Keys())
        if (member != account)
            m_clients->Notify<CmdAcceptInviteInBattleGroupSpecificAccountDesc>(member, [&](auto& message) {
                message.IniciatorInviteAccountID = inviter;
                message.InvitePlayerDesc = *group.Players.Find(account);
            });
    EventJoined.SafeInvoke(group, account);
    return answer;
}

void BattleGroupActions::Leave(int32_t account) const {
    const auto previous = m_groups->FindByMember(account);
    if (!previous) return;
    // While the player is still a member, Stop can find the group through them and notify
    // everybody, including the player.
    if (previous->Desc.ReadyForBattle) Stop(account, GroupState::SomeoneNotEligibleToStart);
    // Recall looks for the group by its member, so it would find nothing after m_groups->Leave.
    for (const int32_t invited : previous->InvitedBy(account)) Recall(account, invited);
    const BattleGroupDesc group = m_groups->Leave(account)->Desc;
    m_channels->NotifyReaders(group.ChannelID, account);
    // The player is no longer in this copy of the group, so only the others are notified. Expel
    // notifies the player separately.
    NotifyMembers<CmdLeaveBattleGroupSpecificAccountDesc>(group, [&](auto& message) {
        message.LeaveAccountID = account;
        message.AdminPlayerID = group.AdminPlayerID;
    });
    // No players means that m_groups has removed the group, because nobody or only bots were left.
    if (group.Players.empty()) return;
    EventLeft.SafeInvoke(group, account);
    // If A is ready and B isn't, the group becomes ready when B leaves. If it was ready before and
    // still is, it is in a battle without this player, and the members already know that it is
    // ready.
    if (group.ReadyForBattle && !previous->Desc.ReadyForBattle) NotifyReady(group, GroupState::Ready);
    DissolveIfAlone(group.AdminPlayerID);
}

void BattleGroupActions::Expel(int32_t member) const {
    Leave(member);
    m_clients->Notify<CmdLeaveBattleGroupAnswerDesc>(member, [&](auto& message) {
        message.AnswerType = CmdLeaveBattleGroupAnswerDesc::LeaveBattleGroupAnswerType::Allow;
        message.LeavingAccountId = member;
    });
}

void BattleGroupActions::DissolveIfAlone(int32_t account) const {
    const auto group = m_groups->FindByMember(account);
    // Bots count as members, so a player with a bot isn't alone. A pending invitation also keeps
    // the group, which is why Decline checks again after removing one.
    const bool isAlone = group && group->Desc.Players.Count() == 1 && group->Inviters.empty();
    // Expel leads back here through Leave, but Leave returns early once the group has no players,
    // so this ends.
    if (isAlone && !group->Desc.ReadyForBattle) Expel(account);
}

bool BattleGroupActions::SetLeader(int32_t account, int32_t next) const {
    if (!m_groups->SetLeader(account, next)) return false;
    // The previous leader is still a member, so the group can be found through them.
    Stop(account, GroupState::SomeoneNotEligibleToStart);
    NotifyMembers<CmdBattleGroupAdminChangedDesc>(m_groups->FindByMember(next)->Desc,
                                                  [&](auto& message) { message.ToAccountID = next; });
    return true;
}

bool BattleGroupActions::Decline(int32_t invited, int32_t group) const {
    const auto inviter = m_groups->RemoveInvitation(invited, group);
    if (!inviter) return false;
    m_clients->Notify<CmdRejectBattleGroupInviteDesc>(*inviter, [&](auto& message) { message.AccountId = invited; });
    // The group has to be read before DissolveIfAlone, which may remove it.
    EventDeclined.SafeInvoke(m_groups->Find(group)->Desc, invited);
    DissolveIfAlone(*inviter);
    return true;
}

bool BattleGroupActions::Recall(int32_t account, int32_t invited) const {
    const auto group = m_groups->FindByMember(account);
    // Searches only the group of this account, but accepts invitations that other members have
    // sent. The copy in group stays usable for the messages below.
    const auto inviter = group ? m_groups->RemoveInvitation(invited, group->Desc.BattleGroupID) : std::nullopt;
    if (!inviter) return false;
    m_clients->Notify<CmdRecallBattleGroupInviteDesc>(invited, [&](auto& message) {
        message.InitiatorAccountId = *inviter;
        message.BattleGroupId = group->Desc.BattleGroupID;
    });
    if (*inviter != account) // the leader of the group has withdrawn it
        m_clients->Notify<CmdRejectBattleGroupInviteDesc>(*inviter,
                                                          [&](auto& message) { message.AccountId = invited; });
    return true;
}

// ---- Ready for battle

void BattleGroupActions::SetReady(const BXList<int32_t>& accounts, PlayerState state, GroupState reason) const {
    // The accounts must not be empty, and all have to be in the same group. This copy shows
    // afterwards whether the group was ready before the first change.
    const BattleGroupDesc previousGroup = m_groups->FindByMember(accounts[0]).value().Desc;
    BattleGroupDesc group;
    for (const int32_t account : accounts) {
        group = m_groups->SetReady(account, state).Desc;
        NotifyReady(group, account, state);
    }
    // If A is ready and B follows, all get Ready. If B then cancels, all get the reason, because
    // the group was ready before. If it wasn't ready before or after, only the state of the bots
    // is repeated.
    if (group.ReadyForBattle)
        NotifyReady(group, GroupState::Ready);
    else if (previousGroup.ReadyForBattle)
        NotifyReady(group, reason);
    else
        NotifyBotsReady(group);
    if (!group.ReadyForBattle && state == PlayerState::Ready && accounts.Contains(group.AdminPlayerID))
        EventLeaderWaits.SafeInvoke(group);
}

void BattleGroupActions::RequireReadyAgain(int32_t leader) const {
    const BattleGroupDesc group = m_groups->FindByMember(leader).value().Desc;
    // Stop also clears the leader's mark. Otherwise the leader stays ready, since
    // BattleGroups::SetReady clears the marks of others only if the leader is the one who leaves.
    if (group.ReadyForBattle) return Stop(leader, GroupState::SomeoneNotEligibleToStart);
    const auto ready = group.Players.Keys().FindAll([&](int32_t member) {
        return member != leader && !ZR_Core::IsBotAccount(member) && group.Players.Find(member)->ReadyForBattle;
    });
    // SetReady reads the first account, so it can't be called with an empty list.
    if (!ready.empty()) SetReady(ready, PlayerState::Leave, GroupState::SomeoneNotEligibleToStart);
}

static bool IsAnybodyReady(const BattleGroupDesc& group) {
    return std::ranges::any_of(group.Players, [](const auto& player) {
        // Bots are always ready. If they counted, Stop would notify groups in which no player has
        // pressed anything.
        return player.Value.ReadyForBattle && !ZR_Core::IsBotAccount(player.Key);
    });
}

void BattleGroupActions::Stop(int32_t account, GroupState reason) const {
    const auto group = m_groups->FindByMember(account);
    // If no player is ready, nothing would change, so there is neither a message nor EventStopped.
    if (group && !group->IsLeftOutOfBattle(account) && IsAnybodyReady(group->Desc))
        NotifyReady(m_groups->Stop(account).Desc, reason);
}

/// Also notifies the player concerned: after two quick presses, their client may show another state.
void BattleGroupActions::NotifyReady(const BattleGroupDesc& group, int32_t account, PlayerState state) const {
    NotifyMembers<CmdReadyForBattleInBattleGroupSpecificAccountDesc>(group, [&](auto& message) {
        message.AccountID = account;
        message.IsReady = state;
        message.PlayerName = m_players->Find(account).value_or(PlayerCard()).Name;
    });
}

void BattleGroupActions::NotifyReady(const BattleGroupDesc& group, GroupState state) const {
    for (const auto& [member, player] : group.Players)
        m_clients->Notify<CmdBattleGroupReadyForBattleDesc>(member, [&](auto& message) {
            const bool hasCancelled = state == GroupState::SomeoneCancelBattle && !player.ReadyForBattle;
            message.BattleGroupID = group.BattleGroupID;
            // Clients only show a message for SomeoneLeaveFindBattle if their player is ready, so the player who has
            // cancelled sees none.
            message.State = hasCancelled ? GroupState::SomeoneLeaveFindBattle : state;
        });
    // Any other state means that the group has stopped.
    if (state == GroupState::Ready) return;
    NotifyBotsReady(group);
    EventStopped.SafeInvoke(group);
}

/// Bots are always ready. But clients treat them like players, who aren't ready any more once the group has stopped.
void BattleGroupActions::NotifyBotsReady(const BattleGroupDesc& group) const {
    for (const int32_t bot : group.Players.Keys().FindAll(ZR_Core::IsBotAccount))
        NotifyReady(group, bot, PlayerState::Ready);
}

// ---- Presence

/// If the leader of the member's group isn't online, an online member becomes the new leader.
void BattleGroupActions::ReplaceAbsentLeader(int32_t member) const {
    const auto group = m_groups->FindByMember(member);
    if (!group || m_groups->IsPresent(group->Desc.AdminPlayerID)) return;
    const int32_t next = m_groups->NextLeader(*group);
    // NextLeader returns an offline player if nobody is online. In that case the absent leader
    // stays, and the next arrival tries again.
    if (m_groups->IsPresent(next)) SetLeader(group->Desc.AdminPlayerID, next);
}

void BattleGroupActions::HandleArrival(int32_t account) const {
    constexpr auto MaxAbsence = std::chrono::hours(1); // how long a player who has closed the game stays in the group
    const auto group = m_groups->FindByMember(account);
    if (!group) return;
    // Goes through a copy of the group, so Leave can change the stored one meanwhile. A member
    // last online at 10:00 stays if somebody arrives at 10:30, but is removed at 11:01.
    for (const int32_t member : group->Desc.Players.Keys()) {
        const base::DateTime lastOnline = m_players->Find(member).value_or(PlayerCard()).LastOnline;
        if (!m_groups->IsPresent(member) && lastOnline + MaxAbsence < base::Clock::Device().UtcNow()) Leave(member);
    }
    // Nobody is notified of this. It only clears the player's own mark, so a battle that the
    // others have started goes on.
    m_groups->ResetReady(account);
    // Also finds groups that had a single member before, for example if their invitations were
    // dropped when BattleGroups was created.
    DissolveIfAlone(account);
    ReplaceAbsentLeader(account);
}

void BattleGroupActions::HandleDeparture(int32_t account) const {
    // Decline does nothing for groups that haven't invited this player.
    for (const BattleGroup& group : m_groups->All()) Decline(account, group.Desc.BattleGroupID);
    const auto ownGroup = m_groups->FindByMember(account);
    if (!ownGroup) return;
    if (m_groups->IsPresent(account)) { // the player is in a battle, and comes back afterwards
        if (ownGroup->Desc.Players.Find(account)->ReadyForBattle)
            SetReady({account}, PlayerState::Disconnect, GroupState::SomeoneDisconnected);
        return;
    }
    if (!ownGroup->IsLeftOutOfBattle(account) && IsAnybodyReady(ownGroup->Desc))
        // Tells the members why the group stops. Clients only show this reason to players who are still ready, so it
        // has to come before Stop.
        NotifyReady(ownGroup->Desc, GroupState::SomeoneDisconnected);
    // The player remains a member. HandleArrival removes them if they have been away for too long
    // when another member arrives.
    Stop(account, GroupState::SomeoneNotEligibleToStart);
    NotifyOnlineState(account, ZR::MetagameService::SessionState::Offline);
    // Comes last, since SetLeader would otherwise stop the group before the members learn that
    // somebody has disconnected.
    ReplaceAbsentLeader(account);
}

void BattleGroupActions::NotifyOnlineState(int32_t account, ZR::MetagameService::SessionState state) const {
    const auto group = m_groups->FindByMember(account);
    if (!group) return;
    for (const int32_t member : group->Desc.Players.Keys())
        if (member != account)
            m_clients->Notify<CmdReceiveContainerDesc>(member, [&](auto& message) {
                // Each member's message needs its own container, because it is moved into the
                // message.
                auto container = base::Make<ZR::MetagameService::SessionStateContainer>();
                container->AccountId = account;
                container->State = state;
                message.Container = std::move(container);
            });
}

}
