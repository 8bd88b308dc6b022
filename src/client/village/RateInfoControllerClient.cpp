/*
 * Keeps the ratings that the host sends in two lists, one with all of them and one with those
 * still unseen. New ratings arrive through a subscription made in Init, and unseen ones are
 * announced to screens. They leave the unseen list through Deregister, either when the player has
 * seen them or at DeInit.
 */
#include "client/village/RateInfoControllerClient.h"

#include "client/village/VillageSessionClient.h"
#include "game/data/metagame/BattleResults.h"

using namespace ZR_MultiplayerCore;

int32_t RateInfoControllerClient::LikesCount() const {
    return int32_t(
        std::ranges::count_if(m_allRates, [](const RateInfo& rate) { return ZR::MetagameService::IsLike(rate.Type); }));
}

void RateInfoControllerClient::Init(VillageSessionClient& session) {
    m_session = &session;
    m_subscriptions.Add(CmdRateInfo::EventExecute, Method<&RateInfoControllerClient::OnRateInfoReceived>(this));
}
void RateInfoControllerClient::DeInit() {
    // Unsubscribing comes first, so that no new rating arrives while the list is emptied. The loop
    // passes copies, because Deregister removes the element itself.
    m_subscriptions.Clear();
    while (!m_unseenRates.empty()) Deregister(RateInfo(m_unseenRates[0]));
    m_allRates.Clear();
    m_session = nullptr;
}

void RateInfoControllerClient::StartCollection(const Callback& add, const Callback& remove) {
    EventRateInfoRegistered += add;
    EventRateInfoDeregistered += remove;
    // Walks a copy, since a callback may mark ratings as viewed and so shorten the list.
    for (const RateInfo& rate : BXList(m_unseenRates)) add.SafeInvoke(rate);
}
void RateInfoControllerClient::StopCollection(const Callback& add, const Callback& remove) {
    for (const RateInfo& rate : BXList(m_unseenRates)) remove.SafeInvoke(rate);
    EventRateInfoRegistered -= add;
    EventRateInfoDeregistered -= remove;
}

void RateInfoControllerClient::OnRateInfoReceived(const base::Ref<CmdRateInfoDesc>& rates) {
    for (const RateInfo& rate : rates->Info) {
        if (!rate.IsViewed) {
            // Added before the event, so that a handler that reads the list finds the rating
            // there.
            m_unseenRates.Add(rate);
            OnlineVillage::NotifyScreens(EventRateInfoRegistered, rate);
        }
        m_allRates.Add(rate);
    }
}

void RateInfoControllerClient::Deregister(const RateInfo& rate) {
    OnlineVillage::NotifyScreens(EventRateInfoDeregistered, rate);
    // Removes the first equal rating, so of two equal ones the second stays until another call.
    if (const RateInfo* unseen = m_unseenRates.Find([&](const RateInfo& other) { return base::AreEqual(rate, other); }))
        m_unseenRates.RemoveAt(static_cast<int32_t>(unseen - m_unseenRates.begin()));
}
void RateInfoControllerClient::SetRateInfoViewed(const BXList<RateInfo>& rates) {
    auto message = BX::Network::CmdDesc::Get<CmdSetRateInfoViewedDesc>();
    message->Info = rates;
    // Walks the message's list instead of `rates`, which may be the unseen list itself and would
    // shrink during the loop.
    for (const RateInfo& rate : message->Info) Deregister(rate);
    m_session->ImplementationCmdDescHandler.SafeInvoke(std::move(message));
}
