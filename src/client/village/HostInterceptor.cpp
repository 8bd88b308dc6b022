#include "client/village/HostInterceptor.h"

#include "client/village/VillageSessionClient.h"

HostInterceptor::HostInterceptor(Handler<base::Ref<BX::Network::CmdDesc>> onMessage) {
    // From now on, messages raise EventCmdDescSended instead of being sent.
    VillageSession().SetInvokeActionImplementation();
    m_subscriptions.Add(VillageSession().EventCmdDescSended, std::move(onMessage));
}
HostInterceptor::~HostInterceptor() {
    if (const auto village = VillageSessionClient::Current()) village->SetSendToHostImplementation();
}
