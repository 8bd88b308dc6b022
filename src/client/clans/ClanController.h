#pragma once

#include "client/connection/WebRequestControllerBase.h"
#include "core/events/Event.h"
#include "core/utils/Singleton.h"
#include "game/data/metagame/ClanRecords.h"

namespace ZR_Client::Controllers {

/// Sends requests about clans to the web service, and keeps the data of the player's own clan. If the service refuses a
/// request, one of the exceptions in ClanExceptions.h is thrown and the stored data doesn't change.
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
        int32_t AccountId = 0; ///< the invited player, if the service returns it
        RECORD(OutgoingInvite)
    };

    std::string Url() const override;

    /// From now on, the player's clan is loaded again when the host reports a change: for example, the player was
    /// admitted or expelled, or the clan was renamed.
    void Init(Token session);
    void DeInit();

    // ---- The player's clan, as last received

    std::optional<ClanDto> CurrentClan;
    std::optional<ZR::MetagameService::Clans::ClanChatDto> CurrentChat;
    ZR::MetagameService::Clans::ClanConfigurationData ConfigurationData;
    BXList<OutgoingInvite> OutgoingInvites;
    ActionNative<> EventOnClanRefresh; ///< raised when the player's clan changes or is loaded

    bool InClan() const { return CurrentClan.has_value(); }
    int32_t ClanID() const { return CurrentClan.value().Id; }
    std::optional<int32_t> ChatChannelId() const {
        return InClan() && CurrentChat ? std::optional(CurrentChat->ChannelId) : std::nullopt;
    }
    /// Only checks the invitations that have been loaded, or sent with SendInvite(accountId).
    bool HasActiveOutcomingInvite(int32_t accountId) const {
        return OutgoingInvites.Exists([=](const OutgoingInvite& invite) { return invite.AccountId == accountId; });
    }

    Task<> LoadConfiguration(Token token);
    /// Also loads the chat. Returns no value if the player has no clan.
    Task<std::optional<ClanDto>> GetCurrentClan(Token token);
    Task<> GetCurrentClanChat(Token token);
    Task<ClanMemberDto> GetCurrentClanMember(Token token); ///< the player
    Task<ClanStartPageDto> GetCurrentClanStartInfo(Token token);
    Task<> LeaveFromClan(Token token);

    // ---- All clans

    Task<BXList<DetailedClanDto>> GetClans(Parameters parameters, Token token);
    Task<ClanDto> GetClan(int32_t clanId, Token token);
    Task<DetailedClanDto> GetClanDetailed(int32_t clanId, Token token);
    Task<BXList<ClanMemberDto>> GetClanMembers(int32_t clanId, Token token);
    Task<BXList<DetailedClanMemberDto>> GetClanDetailedMembers(int32_t clanId, Token token);
    Task<ClanStartPageDto> GetClanStartInfo(int32_t clanId, Token token);
    // CreateClan and JoinClan succeed even if the new clan's chat can't be loaded.
    Task<> CreateClan(ZR::MetagameService::Clans::CreateClanRequest request, Token token);
    /// If the clan has to admit the player first, this only asks for admission.
    Task<> JoinClan(ZR::MetagameService::Clans::JoinToClanRequest request, Token token);

    // ---- Managing the player's clan

    Task<> ChangeClan(ZR::MetagameService::Clans::ModifyClanRequest request, Token token);
    Task<> ChangeClanMemberRank(int32_t accountId, ZR::MetagameService::Clans::ClanMemberModifyDto rank, Token token);
    Task<> RemovePlayerFromClan(int32_t accountId, Token token);
    Task<> TransferClanLeader(ZR::MetagameService::Clans::ChangeLeaderRequest request, Token token);
    Task<ZR::MetagameService::Clans::ClanBankDto> GetBank(Token token);
    Task<> DistributeGold(ZR::MetagameService::Clans::ClanBankTransactionDto transaction, Token token);

    // ---- Invitations and requests to join

    Task<BXList<ClanInviteOfPlayerDto>> GetClanInvites(Token token);    ///< to the player
    Task<ClanInviteDto> GetClanInvites(int32_t accountId, Token token); ///< one to this account, from any clan
    Task<BXList<OutgoingInvite>> GetCurrentClanInvites(Token token);    ///< from the player's clan
    Task<> SendInvite(ZR::MetagameService::Clans::InviteToClanRequest request, Token token);
    /// For menus. If the clan service refuses the request, the player gets a message.
    Duskel::Async::FireAndForget SendInvite(int32_t accountId);
    Task<bool> AlreadyInvited(int32_t accountId, Token token); ///< by the player's clan
    Task<> RemoveInvite(int64_t inviteId, Token token);
    Task<> AcceptRequest(int64_t joinRequestId, Token token);
    Task<> RejectRequest(int64_t joinRequestId, Token token);
    /// Returns no value if the request hasn't been answered yet.
    Task<std::optional<bool>> RequestWasAccepted(int64_t joinRequestId, Token token);

private:
    void OnClanUpdated(ZR::MetagameService::Clans::ClanUpdateKind kind);
    Duskel::Async::FireAndForget ReloadClan();
    void SetClan(std::optional<ClanDto> clan);
    Task<> EnterClan(ClanDto clan, Token token);
    template <class T> Task<Response> Send(std::string path, const char* method, const T& request, Token token) {
        return Request(std::move(path), method, JsonSerializer::ToJson(request), std::move(token));
    }

    Token m_session;
    bool m_isOutdated = false, m_isReloading = false;
    Subscriptions m_subscriptions;
};

}
