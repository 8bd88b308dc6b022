#pragma once

#include "client/connection/WebRequestControllerBase.h"
#include "core/events/Event.h"
#include "core/utils/Singleton.h"
#include "game/data/metagame/ClanRecords.h"

namespace ZR_Client::Controllers {

/// Asks the web service about clans, and keeps what it says of the player's own. What it refuses becomes one of the
/// exceptions in ClanExceptions.h; nothing that is kept changes then.
class ClanController final : public WebRequestControllerBase {
public:
    template <class T = void> using Task = Duskel::Async::Task<T>;
    using Token = base::CancellationToken;
    using ClanDto = ZR::MetagameService::Clans::ClanDto;
    using DetailedClanDto = ZR::MetagameService::Clans::DetailedClanDto;
    using ClanMemberDto = ZR::MetagameService::Clans::ClanMemberDto;
    using DetailedClanMemberDto = ZR::MetagameService::Clans::DetailedClanMemberDto;
    using ClanStartPageDto = ZR::MetagameService::Clans::ClanStartPageDto;
    using ClanInviteDto = ZR::MetagameService::Clans::ClanInviteDto;
    using ClanInviteOfPlayerDto = ZR::MetagameService::Clans::ClanInviteOfPlayerDto;
    struct OutgoingInvite : ClanInviteOfPlayerDto {
        int32_t AccountId = 0; ///< who is invited, if the service tells
        RECORD(OutgoingInvite)
    };

    std::string Url() const override;

    /// While the player is in his village, his clan is asked for anew when the host says that something is new there:
    /// others let him in, expel him, or rename the clan.
    void Init(Token session);
    void DeInit();

    // ---- The player's clan, as it was last told

    std::optional<ClanDto> CurrentClan;
    std::optional<ZR::MetagameService::Clans::ClanChatDto> CurrentChat;
    ZR::MetagameService::Clans::ClanConfigurationData ConfigurationData;
    BXList<OutgoingInvite> OutgoingInvites;
    ActionNative<> EventOnClanRefresh; ///< he has another clan, or none, or it was asked for anew

    bool InClan() const { return CurrentClan.has_value(); }
    int32_t ClanID() const { return CurrentClan.value().Id; }
    std::optional<int32_t> ChatChannelId() const {
        return InClan() && CurrentChat ? std::optional(CurrentChat->ChannelId) : std::nullopt;
    }
    /// As far as the invitations have been asked for.
    bool HasActiveOutcomingInvite(int32_t accountId) const {
        return OutgoingInvites.Exists([=](const OutgoingInvite& invite) { return invite.AccountId == accountId; });
    }

    Task<> LoadConfiguration(Token token);
    /// With its chat. None when he has none.
    Task<std::optional<ClanDto>> GetCurrentClan(Token token);
    Task<> GetCurrentClanChat(Token token);
    Task<ClanMemberDto> GetCurrentClanMember(Token token); ///< himself
    Task<ClanStartPageDto> GetCurrentClanStartInfo(Token token);
    Task<> LeaveFromClan(Token token);

    // ---- All clans

    Task<BXList<DetailedClanDto>> GetClans(Parameters parameters, Token token);
    Task<ClanDto> GetClan(int32_t clanId, Token token);
    Task<DetailedClanDto> GetClanDetailed(int32_t clanId, Token token);
    Task<BXList<ClanMemberDto>> GetClanMembers(int32_t clanId, Token token);
    Task<BXList<DetailedClanMemberDto>> GetClanDetailedMembers(int32_t clanId, Token token);
    Task<ClanStartPageDto> GetClanStartInfo(int32_t clanId, Token token);
    // The clan's own answer decides: its chat may come later.
    Task<> CreateClan(ZR::MetagameService::Clans::CreateClanRequest request, Token token);
    /// Nothing changes where the clan first has to answer the player.
    Task<> JoinClan(ZR::MetagameService::Clans::JoinToClanRequest request, Token token);

    // ---- Who leads one

    Task<> ChangeClan(ZR::MetagameService::Clans::ModifyClanRequest request, Token token);
    Task<> ChangeClanMemberRank(int32_t accountId, ZR::MetagameService::Clans::ClanMemberModifyDto rank, Token token);
    Task<> RemovePlayerFromClan(int32_t accountId, Token token);
    Task<> TransferClanLeader(ZR::MetagameService::Clans::ChangeLeaderRequest request, Token token);
    Task<ZR::MetagameService::Clans::ClanBankDto> GetBank(Token token);
    Task<> DistributeGold(ZR::MetagameService::Clans::ClanBankTransactionDto transaction, Token token);

    // ---- Invitations, and players who want to join

    Task<BXList<ClanInviteOfPlayerDto>> GetClanInvites(Token token); ///< to the player
    Task<ClanInviteDto> GetClanInvites(int32_t accountId, Token token);
    Task<BXList<OutgoingInvite>> GetCurrentClanInvites(Token token); ///< of his clan
    Task<> SendInvite(ZR::MetagameService::Clans::InviteToClanRequest request, Token token);
    /// From a menu. The player is told when the clan refuses.
    Duskel::Async::FireAndForget SendInvite(int32_t accountId);
    Task<bool> AlreadyInvited(int32_t accountId, Token token);
    Task<> RemoveInvite(int64_t inviteId, Token token);
    Task<> AcceptRequest(int64_t joinRequestId, Token token);
    Task<> RejectRequest(int64_t joinRequestId, Token token);
    /// None while nobody has answered it.
    Task<std::optional<bool>> RequestWasAccepted(int64_t joinRequestId, Token token);

private:
    void OnClanUpdated(ZR::MetagameService::Clans::ClanUpdateKind kind);
    Duskel::Async::FireAndForget FollowClan();
    void SetClan(std::optional<ClanDto> clan);
    Task<> EnterClan(ClanDto clan, Token token);
    template <class T> Task<Response> Send(std::string path, const char* method, const T& request, Token token) {
        return Request(std::move(path), method, JsonSerializer::ToJson(request), std::move(token));
    }

    Token m_session;
    bool m_isOutdated = false, m_isFollowing = false;
    Subscriptions m_subscriptions;
};

}
