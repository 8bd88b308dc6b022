#pragma once

#include "client/village/Forward.h"
#include "core/events/Event.h"
#include "protocol/metagame/RatingCommands.h"

/// The ratings that other players give the player after a battle. Pop-ups show them.
class RateInfoControllerClient : public base::Object {
public:
    using RateInfo = ZR::MetagameService::RateInfo;
    using Callback = Handler<const RateInfo&>;

    void Init(VillageSessionClient& session);
    void DeInit();

    // Raised for ratings that the player hasn't seen yet, when they are added or removed.
    ActionNative<const RateInfo&> EventRateInfoRegistered, EventRateInfoDeregistered;
    /// Calls `add` for each unseen rating, now and later, and `remove` when one is removed.
    void StartCollection(const Callback& add, const Callback& remove);
    void StopCollection(const Callback& add, const Callback& remove);
    const BXList<RateInfo>& RateInfoList() const { return m_unseenRates; }
    const BXList<RateInfo>& AllRateList() const { return m_allRates; }
    int32_t LikesCount() const; ///< among all ratings

    /// Called when the player has seen the ratings. Informs the host.
    void SetRateInfoViewed(const BXList<RateInfo>& rates);

private:
    void OnRateInfoReceived(const base::Ref<ZR_MultiplayerCore::CmdRateInfoDesc>& rates);
    void Deregister(const RateInfo& rate);

    base::Ptr<VillageSessionClient> m_session;
    BXList<RateInfo> m_unseenRates, m_allRates;
    Subscriptions m_subscriptions;
};
