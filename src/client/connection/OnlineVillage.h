#pragma once

#include "async/Task.h"
#include "client/CompleteProcessPopupType.h"
#include "net/connections/NetworkSession.h"
#include "protocol/metagame/IVillageSessionClient.h"
#include "protocol/metagame/VillageData.h"
#include "village/session/VillageSessionBase.h"

/// The player's village as the connection to its host begins, fills and ends it. Each connection has a new one.
class OnlineVillage : public VillageSessionBase, public IVillageSessionClient {
public:
    using VillageSessionBase::Init;
    using VillageSessionBase::InitControllers;

    // ---- In this order

    /// The host is there, and doesn't know yet who has come.
    virtual void Init(BX::Network::NetworkSession& host, int32_t accountID) = 0;
    /// The host has sent all. Communication, friends and what else the base class fills come right after it.
    virtual void InitControllers(const ZR_MultiplayerCore::CmdGetVillageAnswerDesc& village) = 0;
    /// The player waits for his clan before he enters.
    virtual Duskel::Async::Task<> LoadClanAsync(base::CancellationToken token) { return {}; }
    /// Where his clan chats, if he has one.
    virtual std::optional<int32_t> ClanChannelId() const { return {}; }

    /// Somebody was invited, or a friend has gone: account, name, and what is told of it.
    ActionNative<int32_t, const std::string&, CompleteProcessPopupType> EventInviteSended;

    VillageSessionBase& Session() final { return *this; }
};
