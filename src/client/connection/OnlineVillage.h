#pragma once

#include "async/TaskFunctions.h"
#include "client/CompleteProcessPopupType.h"
#include "net/connections/NetworkSession.h"
#include "net/connections/Requests.h"
#include "net/core/NetExceptions.h"
#include "protocol/metagame/IVillageSessionClient.h"
#include "protocol/metagame/VillageData.h"
#include "village/session/VillageSessionBase.h"

/// The player's village during one connection to the village host. MultiPlayerManager creates, fills and ends the
/// village through this class, which VillageSessionClient implements.
class OnlineVillage : public VillageSessionBase, public IVillageSessionClient {
public:
    template <class T = void> using Task = Duskel::Async::Task<T>;
    template <class T> using Ref = base::Ref<T>;
    using CmdDesc = BX::Network::CmdDesc;
    using Token = base::CancellationToken;

    using VillageSessionBase::Init;
    using VillageSessionBase::InitControllers;

    // ---- Called in this order

    /// Called when the host is connected but hasn't admitted the player yet.
    virtual void Init(BX::Network::NetworkSession& host, int32_t accountID) = 0;
    /// Called when the host has sent the village. Afterwards, MultiPlayerManager fills the chats, the friends and the
    /// other parts of the base class.
    virtual void InitControllers(const ZR_MultiplayerCore::CmdGetVillageAnswerDesc& village) = 0;
    /// Loads the player's clan before they enter the village.
    virtual Task<> LoadClanAsync(Token token) { return {}; }
    /// The chat channel of the player's clan, if they have one.
    virtual std::optional<int32_t> ClanChannelId() const { return {}; }

    /// Cancelled when the session ends.
    base::CancellationSource CancellationTokenSource;

    // ---- Sending to the host

    Ref<BX::Network::NetworkSession> NetworkSession;
    bool IsConnected() const { return NetworkSession && NetworkSession->Connected(); }
    /// Does nothing if the host is disconnected.
    void SendToHost(Ref<CmdDesc> message) {
        if (IsConnected()) NetworkSession->Send(std::move(message));
    }
    /// Throws CommandRequestException if the host isn't connected or doesn't answer.
    template <class TRequest>
    Task<Ref<typename TRequest::Response>> RequestAsync(Ref<TRequest> request, Token token = {}) {
        if (!NetworkSession)
            return Duskel::Async::FaultedValTask<Ref<typename TRequest::Response>>(
                std::make_exception_ptr(BX::Network::CommandRequestException("Not connected to the village host.")));
        return BX::Network::ICmdRequestDescExtensions::SendRequestAsync<typename TRequest::Response>(
            NetworkSession, std::move(request), std::move(token));
    }

    // ---- Events for screens

    /// Informs the screens. An error in a screen must not end the connection, which is handling an answer from the host
    /// at that moment.
    template <class E, class... A> static void NotifyScreens(const E& event, A&&... args) {
        try {
            event.SafeInvoke(args...);
        } catch (...) {
            LogFailedScreen();
        }
    }
    /// Somebody was invited, or a friend was removed: the account, the name and the pop-up to show.
    ActionNative<int32_t, const std::string&, CompleteProcessPopupType> EventInviteSended;

    VillageSessionBase& Session() final { return *this; }

protected:
    // These functions are hidden, because they change only the client's village. The complete actions in
    // client/village/actions/ also inform the host.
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
