#include "standin/village/Companions.h"

namespace StandIn {

using namespace ZR_MultiplayerCore;
using ZR::MetagameService::BattleGroupReadyState;

BattleGroups::AcceptResult Companions::Join(int32_t account, int32_t id, int32_t inviter) const {
    const auto answer = m_groups->CanJoin(account, id);
    if (answer != BattleGroups::AcceptResult::Success) return answer;
    Leave(account);
    const BattleGroup group = m_groups->Join(account, id);
    m_channels->TellReaders(group.Desc.ChannelID, account); // his screens look for it when they hear of the group
    for (const int32_t member : group.Desc.Players.Keys())
        if (member != account)
            m_clients->Tell<CmdAcceptInviteInBattleGroupSpecificAccountDesc>(member, [&](auto& message) {
                message.IniciatorInviteAccountID = inviter;
                message.InvitePlayerDesc = *group.Desc.Players.Find(account);
            });
    return answer;
}

void Companions::Leave(int32_t account) const {
    const auto group = m_groups->Leave(account);
    if (!group) return;
    m_channels->TellReaders(group->Desc.ChannelID, account);
    for (const int32_t member : group->Desc.Players.Keys())
        m_clients->Tell<CmdLeaveBattleGroupSpecificAccountDesc>(member, [&](auto& message) {
            message.LeaveAccountID = account;
            message.AdminPlayerID = group->Desc.AdminPlayerID;
        });
    if (group->Desc.ReadyForBattle) TellReady(group->Desc, BattleGroupReadyState::Ready);
}

void Companions::TellReady(const ZR_Core::BattleGroupDesc& group, BattleGroupReadyState state) const {
    for (const int32_t member : group.Players.Keys())
        m_clients->Tell<CmdBattleGroupReadyForBattleDesc>(member, [&](auto& message) {
            message.BattleGroupID = group.BattleGroupID;
            message.State = state;
        });
    if (state == BattleGroupReadyState::Ready || state == BattleGroupReadyState::StartBattle) return;
    for (const int32_t bot : group.Players.Keys().FindAll(ZR_Core::IsBotAccount)) // he is ready again at once
        for (const int32_t member : group.Players.Keys())
            m_clients->Tell<CmdReadyForBattleInBattleGroupSpecificAccountDesc>(member, [&](auto& message) {
                message.AccountID = bot;
                message.IsReady = ZR::MetagameService::BattleGroupPlayerReadyState::Ready;
                message.PlayerName = m_players->Find(bot).value_or(PlayerCard()).Name;
            });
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
