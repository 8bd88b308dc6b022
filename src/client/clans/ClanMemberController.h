#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "client/clans/ClanModels.h"

namespace ZR_Client::Clans {

/// A row in the list of a clan's members: what the player may do with this member, and the functions that do it. They
/// don't update the row. After a successful request, a callback lets the owner of the list load it again.
class ClanMemberController final : public base::Object {
public:
    using Task = Duskel::Async::Task<>;
    using Token = base::CancellationToken;

    /// `player` is the player's own membership, if they have one. Positions start at 1.
    ClanMemberController(const std::optional<ClanRecords::ClanMemberDto>& player,
                         const ClanRecords::ClanConfigurationData& configuration,
                         ClanRecords::DetailedClanMemberDto member, int32_t position);

    const ClanMemberModel& Model() const { return m_model; }

    // Requests fail with the same exceptions as those of the ClanController.
    Task ChangeClanMemberRank(ClanRankType rank, Token token);
    Task TransferClanLeader(Token token);
    Task RemovePlayerFromClan(Token token);
    /// Replaces the previous callback.
    void AddOnMembersInfoChangedCallback(Handler<> callback) { m_onMembersInfoChanged = std::move(callback); }
    /// Called when the row is removed. Removes the callback.
    void Dispose() { m_onMembersInfoChanged = nullptr; }

private:
    void UpdateModel(const ClanRecords::ClanMemberDto& player, const ClanRecords::ClanConfigurationData& configuration);
    Task NotifyAfter(Task request);

    ClanMemberModel m_model;
    Handler<> m_onMembersInfoChanged;
};

struct ClanFactory {
    static base::Ref<ClanMemberController>
    CreateClanMemberController(const std::optional<ClanRecords::ClanMemberDto>& player,
                               const ClanRecords::ClanConfigurationData& configuration,
                               const ClanRecords::DetailedClanMemberDto& member, int32_t position) {
        return base::Make<ClanMemberController>(player, configuration, member, position);
    }
};

}

using ZR_Client::Clans::ClanMemberController;
