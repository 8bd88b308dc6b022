#include "services/analytics/Client.h"

#include "services/analytics/DeviceInfoManager.h"

namespace BX::Analytics::Client {

using Core::SingletonManual;

void Client::Init(IClient& client) {
    if (SingletonManual<IClient>::Instance())
        throw base::InvalidOperationException("BX.Analytics.Client.Client is already inited!");
    SingletonManual<IClient>::SetInstance(&client);
    SingletonManual<IAnalyticsService>::SetInstance(&client);
    Network::CmdHandlerContainer::RegisterHandlers<CmdSetDeviceInfoAnswer>();
}

void Client::DeInit() {
    SingletonManual<IClient>::SetInstance(nullptr);
    SingletonManual<IAnalyticsService>::SetInstance(nullptr);
}

}
