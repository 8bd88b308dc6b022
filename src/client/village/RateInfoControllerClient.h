#pragma once

#include "client/village/Forward.h"
#include "core/events/Event.h"
#include "protocol/metagame/RatingCommands.h"

/// What others think of the player after a battle. Pop-ups tell him.
class RateInfoControllerClient : public base::Object {
public:
    using RateInfo = ZR::MetagameService::RateInfo;
    using Callback = Handler<const RateInfo&>;

    void Init(VillageSessionClient& session);
    void DeInit();

    // Opinions that come and go while the player hasn't seen them.
    ActionNative<const RateInfo&> EventRateInfoRegistered, EventRateInfoDeregistered;
    /// Calls `add` for all, and then for each that comes; `remove` for each that goes.
    void StartCollection(const Callback& add, const Callback& remove);
    void StopCollection(const Callback& add, const Callback& remove);
    const BXList<RateInfo>& RateInfoList() const { return m_unseen; }
    const BXList<RateInfo>& AllRateList() const { return m_all; } ///< since the login
    int32_t LikesCount() const;                                   ///< among all

    /// The player has seen these opinions, and the host is told.
    void SetRateInfoViewed(const BXList<RateInfo>& rates);

private:
    void OnRateInfoReceived(const base::Ref<ZR_MultiplayerCore::CmdRateInfoDesc>& rates);
    void Deregister(const RateInfo& rate);

    base::Ptr<VillageSessionClient> m_session;
    BXList<RateInfo> m_unseen, m_all;
    Subscriptions m_subscriptions;
};
