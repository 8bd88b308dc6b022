/*
 * Works out from the ranks and the clan's role configuration which actions a row of the member
 * list offers, and sends those actions to the clan service. The flags are computed once, in the
 * constructor, so they go stale when a rank changes. Each action passes through NotifyAfter, which
 * reports success to the owner of the list.
 */
#include "client/clans/ClanMemberController.h"

#include "client/clans/ClanController.h"
#include "client/clans/ClanUtils.h"
#include "client/village/PlayersVillage.h"

namespace ZR_Client::Clans {

using enum ClanRankType;
using ClanRecords::ClanMemberRole;
using Duskel::Async::Task;

ClanMemberController::ClanMemberController(const std::optional<ClanRecords::ClanMemberDto>& player,
                                           const ClanRecords::ClanConfigurationData& configuration,
                                           ClanRecords::DetailedClanMemberDto member, int32_t position) {
    m_model.Rank = member.Rank;
    m_model.PositionInClan = position;
    m_model.IsLocalPlayer = player && player->AccountId == member.AccountId;
    // `member` is moved from here, so its rank and account id are read above. UpdateModel needs
    // both in the model and therefore runs last.
    m_model.ClanMemberInfo = std::move(member);
    // On the player's own row, or without a membership, all four flags stay false.
    if (player && !m_model.IsLocalPlayer) UpdateModel(*player, configuration);
}

void ClanMemberController::UpdateModel(const ClanRecords::ClanMemberDto& player,
                                       const ClanRecords::ClanConfigurationData& configuration) {
    const ClanRankType playerRank = player.Rank, rank = m_model.Rank;
    const bool canChangeRanks = configuration.HasRole(playerRank, ClanMemberRole::ChangeMemberRank);
    // The new rank must stay below the player's own: a Leader can raise a member to CoLeader, but
    // a CoLeader can't.
    m_model.CanIncreaseMemberRank = canChangeRanks && rank < CoLeader && ClanExtensions::NextRank(rank) < playerRank;
    m_model.CanDecreaseMemberRank = canChangeRanks && rank > Member && rank < playerRank;
    m_model.CanRemovePlayerFromClan = configuration.HasRole(playerRank, ClanMemberRole::ExpelMember) && rank == Member;
    m_model.CanTransferClanLeader =
        playerRank == Leader && rank == CoLeader && !ZR_Core::IsBotAccount(m_model.ClanMemberInfo.AccountId);
}

Task<> ClanMemberController::NotifyAfter(Task request) {
    // If the request throws, the callback is skipped and the caller gets the exception.
    co_await std::move(request);
    m_onMembersInfoChanged.SafeInvoke();
}
Task<> ClanMemberController::ChangeClanMemberRank(ClanRankType rank, Token token) {
    return NotifyAfter(PlayerClans().ChangeClanMemberRank(m_model.ClanMemberInfo.AccountId, {rank}, std::move(token)));
}
Task<> ClanMemberController::TransferClanLeader(Token token) {
    return NotifyAfter(PlayerClans().TransferClanLeader({m_model.ClanMemberInfo.AccountId}, std::move(token)));
}
Task<> ClanMemberController::RemovePlayerFromClan(Token token) {
    return NotifyAfter(PlayerClans().RemovePlayerFromClan(m_model.ClanMemberInfo.AccountId, std::move(token)));
}

}
