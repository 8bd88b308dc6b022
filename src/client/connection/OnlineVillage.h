#pragma once

#include "async/TaskFunctions.h"
#include "client/CompleteProcessPopupType.h"
#include "net/connections/NetworkSession.h"
#include "net/connections/Requests.h"
#include "net/core/NetExceptions.h"
#include "protocol/metagame/IVillageSessionClient.h"
#include "protocol/metagame/VillageData.h"
#include "village/session/VillageSessionBase.h"

/// The player's village as the connection to its host begins, fills and ends it, with the way to that host. Each
/// connection has a new one.
class OnlineVillage : public VillageSessionBase, public IVillageSessionClient {
public:
    template <class T = void> using Task = Duskel::Async::Task<T>;
    template <class T> using Ref = base::Ref<T>;
    using CmdDesc = BX::Network::CmdDesc;
    using Token = base::CancellationToken;

    using VillageSessionBase::Init;
    using VillageSessionBase::InitControllers;

    // ---- In this order

    /// The host is there, and doesn't know yet who has come.
    virtual void Init(BX::Network::NetworkSession& host, int32_t accountID) = 0;
    /// The host has sent all. Communication, friends and what else the base class fills come right after it.
    virtual void InitControllers(const ZR_MultiplayerCore::CmdGetVillageAnswerDesc& village) = 0;
    /// The player waits for his clan before he enters.
    virtual Task<> LoadClanAsync(Token token) { return {}; }
    /// Where his clan chats, if he has one.
    virtual std::optional<int32_t> ClanChannelId() const { return {}; }

    /// Cancelled when it ends.
    base::CancellationSource CancellationTokenSource;

    // ---- The way to the host

    Ref<BX::Network::NetworkSession> NetworkSession;
    bool IsConnected() const { return NetworkSession && NetworkSession->Connected(); }
    /// Costs nothing when he has gone.
    void SendToHost(Ref<CmdDesc> message) {
        if (IsConnected()) NetworkSession->Send(std::move(message));
    }
    /// Fails with CommandRequestException when the host can't be asked or doesn't answer.
    template <class TRequest>
    Task<Ref<typename TRequest::Response>> RequestAsync(Ref<TRequest> request, Token token = {}) {
        if (!NetworkSession)
            return Duskel::Async::FaultedValTask<Ref<typename TRequest::Response>>(
                std::make_exception_ptr(BX::Network::CommandRequestException("There is no host.")));
        return BX::Network::ICmdRequestDescExtensions::SendRequestAsync<typename TRequest::Response>(
            NetworkSession, std::move(request), std::move(token));
    }

    // ---- What screens hear of it

    /// Tells them what has happened. One that fails must not end the connection to the host, whose answer it was.
    template <class E, class... A> static void Show(const E& event, A&&... what) {
        try {
            event.SafeInvoke(what...);
        } catch (...) {
            LogFailedScreen();
        }
    }
    /// Somebody was invited, or a friend has gone: account, name, and what is told of it.
    ActionNative<int32_t, const std::string&, CompleteProcessPopupType> EventInviteSended;

    VillageSessionBase& Session() final { return *this; }

protected:
    // Halves of what the player does, which the host has to hear of. They are whole in client/village/deeds/.
    using VillageSessionBase::AcceptBonus;
    using VillageSessionBase::ChangeBattleGroupSettings;
    using VillageSessionBase::ChangeName;
    using VillageSessionBase::DestroyGlyph;
    using VillageSessionBase::DestroyItem;
    using VillageSessionBase::Exchange;
    using VillageSessionBase::MoveCharacters;
    using VillageSessionBase::PlayTutorialPackage;
    using VillageSessionBase::RemoveCharacter;
    using VillageSessionBase::SendPersonalOfferViewed;
    using VillageSessionBase::SetCurrentRaidProgress;
    using VillageSessionBase::TakeTaskReward;
    using VillageSessionBase::UpdateVKInviteFriendsCount;

private:
    static void LogFailedScreen();
};
