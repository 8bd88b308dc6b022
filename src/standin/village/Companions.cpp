/*
 * Carries out what players do with their battle groups: each method changes BattleGroups first or
 * takes a snapshot of it, then tells the members' clients and raises events. Descriptions are
 * copies, so methods compare the one from before with the one from after to decide what to tell.
 * Searches end through SetReady or Stop, and both report it with TellReady. Leave, Decline and
 * Return finish with EndIfAlone, which can dissolve the group, so a group has to be looked up
 * again after them.
 */
#include "standin/village/Companions.h"

#include "base/Clock.h"
#include "protocol/metagame/ContainerCommands.h"

namespace StandIn {

using namespace ZR_MultiplayerCore;
using ZR_Core::BattleGroupDesc;

// ---- Members

BattleGroups::AcceptResult Companions::Join(int32_t account, int32_t id) const {
    const auto answer = m_groups->CanJoin(account, id);
    if (answer != BattleGroups::AcceptResult::Success) {
        Decline(account, id); // the client has no invitation left, and the player can be invited again
        return answer;
    }
    Leave(account);
    // Relies on CanJoin having found an invitation, as the result is used unchecked. It is read
    // before Join, while he still counts as invited; afterwards the inviter stands for the group
    // in Stop, and is named to the members.
    const int32_t inviter = *m_groups->Find(id)->Inviters.Find(account);
    Stop(inviter, GroupState::SomeoneNotEligibleToStart);
    const BattleGroupDesc group = m_groups->Join(account, id).Desc;
    // First, since the client's screens look for the channel when they learn of the group.
    m_channels->TellReaders(group.ChannelID, account);
    for (const int32_t member : group.Players.Keys())
        if (member != account)
            m_clients->Tell<CmdAcceptInviteInBattleGroupSpecificAccountDesc>(member, [&](auto& message) {
                message.IniciatorInviteAccountID = inviter;
                message.InvitePlayerDesc = *group.Players.Find(account);
            });
    EventJoined.SafeInvoke(group, account);
    return answer;
}

void Companions::Leave(int32_t account) const {
    const auto former = m_groups->FindOf(account);
    if (!former) return;
    // While he is still a member, so that Stop finds the group through him. If the others are
    // fighting without him, Stop does nothing and their group stays ready.
    if (former->Desc.ReadyForBattle) Stop(account, GroupState::SomeoneNotEligibleToStart);
    // Recall also finds the group through him, so this has to come before he leaves it.
    for (const int32_t invited : former->InvitedBy(account)) Recall(account, invited);
    const BattleGroupDesc group = m_groups->Leave(account)->Desc;
    m_channels->TellReaders(group.ChannelID, account);
    TellAll<CmdLeaveBattleGroupSpecificAccountDesc>(group, [&](auto& message) {
        message.LeaveAccountID = account;
        message.AdminPlayerID = group.AdminPlayerID;
    });
    if (group.Players.empty()) return;
    EventLeft.SafeInvoke(group, account);
    // His going can complete the group: if A is ready and B isn't, B's leaving makes it ready, and
    // A has to hear so. A group that was ready before has been told already.
    if (group.ReadyForBattle && !former->Desc.ReadyForBattle) TellReady(group, GroupState::Ready);
    EndIfAlone(group.AdminPlayerID);
}

void Companions::Expel(int32_t member) const {
    Leave(member);
    // Leave tells only those who remain, so the player himself is told here.
    m_clients->Tell<CmdLeaveBattleGroupAnswerDesc>(member, [&](auto& message) {
        message.AnswerType = CmdLeaveBattleGroupAnswerDesc::LeaveBattleGroupAnswerType::Allow;
        message.LeavingAccountId = member;
    });
}

void Companions::EndIfAlone(int32_t account) const {
    const auto group = m_groups->FindOf(account);
    const bool isAlone = group && group->Desc.Players.Count() == 1 && group->Inviters.empty();
    // Somebody who is alone but ready is searching for a battle, and keeps his group.
    if (isAlone && !group->Desc.ReadyForBattle) Expel(account);
}

bool Companions::Lead(int32_t account, int32_t next) const {
    if (!m_groups->SetLeader(account, next)) return false;
    Stop(account, GroupState::SomeoneNotEligibleToStart);
    TellAll<CmdBattleGroupAdminChangedDesc>(m_groups->FindOf(next)->Desc,
                                            [&](auto& message) { message.ToAccountID = next; });
    return true;
}

bool Companions::Decline(int32_t invited, int32_t group) const {
    const auto inviter = m_groups->RemoveInvitation(invited, group);
    if (!inviter) return false;
    m_clients->Tell<CmdRejectBattleGroupInviteDesc>(*inviter, [&](auto& message) { message.AccountId = invited; });
    // Before EndIfAlone, after which the group may not exist any more.
    EventDeclined.SafeInvoke(m_groups->Find(group)->Desc, invited);
    EndIfAlone(*inviter);
    return true;
}

bool Companions::Recall(int32_t account, int32_t invited) const {
    const auto group = m_groups->FindOf(account);
    // Takes back an invitation of the group, whoever has sent it: the inviter may be another
    // member than `account`.
    const auto inviter = group ? m_groups->RemoveInvitation(invited, group->Desc.BattleGroupID) : std::nullopt;
    if (!inviter) return false;
    m_clients->Tell<CmdRecallBattleGroupInviteDesc>(invited, [&](auto& message) {
        message.InitiatorAccountId = *inviter;
        message.BattleGroupId = group->Desc.BattleGroupID;
    });
    if (*inviter != account) // the leader of the group has withdrawn it
        m_clients->Tell<CmdRejectBattleGroupInviteDesc>(*inviter, [&](auto& message) { message.AccountId = invited; });
    return true;
}

// ---- Ready for battle

void Companions::SetReady(const BXList<int32_t>& accounts, PlayerState state, GroupState why) const {
    // The accounts must not be empty, and must all be in one group. The state before the loop
    // decides what is told after it: when B is the last to get ready, all hear Ready; when B then
    // steps back, all hear `why`; when B steps back before A was ready, no search has ended, and
    // only the bots are told again.
    const BattleGroupDesc before = m_groups->FindOf(accounts[0]).value().Desc;
    BattleGroupDesc group;
    for (const int32_t account : accounts) {
        group = m_groups->SetReady(account, state).Desc;
        TellReady(group, account, state);
    }
    if (group.ReadyForBattle)
        TellReady(group, GroupState::Ready);
    else if (before.ReadyForBattle)
        TellReady(group, why);
    else
        TellOfBots(group);
    if (!group.ReadyForBattle && state == PlayerState::Ready && accounts.Contains(group.AdminPlayerID))
        EventLeaderWaits.SafeInvoke(group);
}

void Companions::AskAgain(int32_t leader) const {
    const BattleGroupDesc group = m_groups->FindOf(leader).value().Desc;
    if (group.ReadyForBattle) return Stop(leader, GroupState::SomeoneNotEligibleToStart);
    const auto ready = group.Players.Keys().FindAll([&](int32_t member) {
        return member != leader && !IsBotAccount(member) && group.Players.Find(member)->ReadyForBattle;
    });
    // SetReady looks at the first account, so it can't take an empty list.
    if (!ready.empty()) SetReady(ready, PlayerState::Leave, GroupState::SomeoneNotEligibleToStart);
}

static bool IsAnybodyReady(const BattleGroupDesc& group) {
    // Bots are always ready. If they counted, Stop would tell a group with a bot that it has
    // stopped each time.
    return std::ranges::any_of(
        group.Players, [](const auto& player) { return player.Value.ReadyForBattle && !IsBotAccount(player.Key); });
}

void Companions::Stop(int32_t account, GroupState why) const {
    const auto group = m_groups->FindOf(account);
    if (group && !group->IsLeftOut(account) && IsAnybodyReady(group->Desc))
        TellReady(m_groups->Stop(account).Desc, why);
}

/// Also notifies the player concerned: after two quick presses, their client may show another state.
void Companions::TellReady(const BattleGroupDesc& group, int32_t account, PlayerState state) const {
    TellAll<CmdReadyForBattleInBattleGroupSpecificAccountDesc>(group, [&](auto& message) {
        message.AccountID = account;
        message.IsReady = state;
        message.PlayerName = m_players->Find(account).value_or(PlayerCard()).Name;
    });
}

void Companions::TellReady(const BattleGroupDesc& group, GroupState state) const {
    for (const auto& [member, player] : group.Players)
        m_clients->Tell<CmdBattleGroupReadyForBattleDesc>(member, [&](auto& message) {
            // When B cancels while A is still ready, B gets SomeoneLeaveFindBattle and A
            // SomeoneCancelBattle. This needs a description in which the others are still marked
            // as ready, so not the one that Stop returns.
            const bool isHis = state == GroupState::SomeoneCancelBattle && !player.ReadyForBattle;
            message.BattleGroupID = group.BattleGroupID;
            message.State = isHis ? GroupState::SomeoneLeaveFindBattle : state; // not shown by the client
        });
    if (state == GroupState::Ready) return;
    TellOfBots(group);
    EventStopped.SafeInvoke(group);
}

/// Clients treat bots like players, who aren't ready any more once the group has stopped.
void Companions::TellOfBots(const BattleGroupDesc& group) const {
    for (const int32_t bot : group.Players.Keys().FindAll(ZR_Core::IsBotAccount))
        TellReady(group, bot, PlayerState::Ready);
}

// ---- Presence

/// Passes on the lead if the leader isn't online but another member is.
void Companions::PassOnLead(int32_t member) const {
    const auto group = m_groups->FindOf(member);
    if (!group || m_groups->IsThere(group->Desc.AdminPlayerID)) return;
    const int32_t next = m_groups->HeirOf(*group);
    // When nobody is there, HeirOf can only name somebody absent, and the lead stays where it is.
    // Lead is called in the name of the old leader, since SetLeader refuses others.
    if (m_groups->IsThere(next)) Lead(group->Desc.AdminPlayerID, next);
}

void Companions::Return(int32_t account) const {
    constexpr auto Patience = std::chrono::hours(1); // how long a player who has closed the game stays in the group
    const auto own = m_groups->FindOf(account);
    if (!own) return;
    for (const int32_t member : own->Desc.Players.Keys()) {
        const base::DateTime since = m_players->Find(member).value_or(PlayerCard()).LastOnline;
        // Last online at 14:00, a member is taken out at 15:01, but not while he is in a battle.
        // The returning player is checked too, so he must count as there before this is called.
        if (!m_groups->IsThere(member) && since + Patience < base::Clock::Device().UtcNow()) Leave(member);
    }
    // Before EndIfAlone, which spares a group that is still marked as ready.
    m_groups->Greet(account);
    EndIfAlone(account);
    PassOnLead(account);
}

void Companions::Go(int32_t account) const {
    for (const BattleGroup& group : m_groups->All()) Decline(account, group.Desc.BattleGroupID);
    const auto own = m_groups->FindOf(account);
    if (!own) return;
    if (m_groups->IsThere(account)) { // the player is in a battle, and comes back afterwards
        if (own->Desc.Players.Find(account)->ReadyForBattle)
            SetReady({account}, PlayerState::Disconnect, GroupState::SomeoneDisconnected);
        return;
    }
    // The same condition as in Stop, so that both tell something or neither does. It comes before
    // Stop, while `own` still shows who was ready; EventStopped is raised by both.
    if (!own->IsLeftOut(account) && IsAnybodyReady(own->Desc))
        // Tells the members who were ready why the group has stopped.
        TellReady(own->Desc, GroupState::SomeoneDisconnected);
    Stop(account, GroupState::SomeoneNotEligibleToStart);
    TellState(account, ZR::MetagameService::SessionState::Offline);
    PassOnLead(account);
}

void Companions::TellState(int32_t account, ZR::MetagameService::SessionState state) const {
    const auto group = m_groups->FindOf(account);
    if (!group) return;
    for (const int32_t member : group->Desc.Players.Keys())
        if (member != account)
            m_clients->Tell<CmdReceiveContainerDesc>(member, [&](auto& message) {
                auto container = base::Make<ZR::MetagameService::SessionStateContainer>();
                container->AccountId = account;
                container->State = state;
                message.Container = std::move(container);
            });
}

}
