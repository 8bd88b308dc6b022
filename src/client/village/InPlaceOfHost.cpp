/*
 * Makes the session raise its messages as an event while the object lives; at the end, sending
 * resumes if a session remains.
 */
#include "client/village/InPlaceOfHost.h"

#include "client/village/VillageSessionClient.h"

InPlaceOfHost::InPlaceOfHost(Handler<base::Ref<BX::Network::CmdDesc>> take) {
    VillageSession().SetInvokeActionImplementation();
    m_subscriptions.Add(VillageSession().EventCmdDescSended, std::move(take));
}
InPlaceOfHost::~InPlaceOfHost() {
    if (const auto village = VillageSessionClient::Current()) village->SetSendToHostImplementation();
}
