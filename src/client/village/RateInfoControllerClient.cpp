#include "client/village/RateInfoControllerClient.h"

#include "client/village/VillageSessionClient.h"
#include "game/data/metagame/BattleResults.h"

using namespace ZR_MultiplayerCore;

int32_t RateInfoControllerClient::LikesCount() const {
    return int32_t(
        std::ranges::count_if(m_all, [](const RateInfo& rate) { return ZR::MetagameService::IsLike(rate.Type); }));
}

void RateInfoControllerClient::Init(VillageSessionClient& session) {
    m_session = &session;
    m_subscriptions.Add(CmdRateInfo::EventExecute, Method<&RateInfoControllerClient::OnRateInfoReceived>(this));
}
void RateInfoControllerClient::DeInit() {
    m_subscriptions.Clear();
    while (!m_unseen.empty()) Deregister(RateInfo(m_unseen[0]));
    m_all.Clear();
    m_session = nullptr;
}

void RateInfoControllerClient::StartCollection(const Callback& add, const Callback& remove) {
    EventRateInfoRegistered += add;
    EventRateInfoDeregistered += remove;
    for (const RateInfo& rate : BXList(m_unseen)) add.SafeInvoke(rate);
}
void RateInfoControllerClient::StopCollection(const Callback& add, const Callback& remove) {
    for (const RateInfo& rate : BXList(m_unseen)) remove.SafeInvoke(rate);
    EventRateInfoRegistered -= add;
    EventRateInfoDeregistered -= remove;
}

void RateInfoControllerClient::OnRateInfoReceived(const base::Ref<CmdRateInfoDesc>& rates) {
    for (const RateInfo& rate : rates->Info) {
        if (!rate.IsViewed) {
            m_unseen.Add(rate);
            OnlineVillage::Show(EventRateInfoRegistered, rate);
        }
        m_all.Add(rate);
    }
}

void RateInfoControllerClient::Deregister(const RateInfo& rate) {
    OnlineVillage::Show(EventRateInfoDeregistered, rate);
    if (const RateInfo* known = m_unseen.Find([&](const RateInfo& other) { return base::AreEqual(rate, other); }))
        m_unseen.RemoveAt(static_cast<int32_t>(known - m_unseen.begin()));
}
void RateInfoControllerClient::SetRateInfoViewed(const BXList<RateInfo>& rates) {
    auto message = BX::Network::CmdDesc::Get<CmdSetRateInfoViewedDesc>();
    message->Info = rates;
    for (const RateInfo& rate : message->Info) Deregister(rate);
    m_session->ImplementationCmdDescHandler.SafeInvoke(std::move(message));
}
