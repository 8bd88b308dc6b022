/*
 * Connects the client under test to test servers: the fixture installs itself as application and
 * workflow, registers an account, and copies its ID, token and gateway address into the profile
 * before it starts the client. The destructor disposes the client first, then the gateway, and
 * only then clears the singletons.
 */
#include "client/connection/ServersTest.h"

#include "client/village/VillageSessionClient.h"

ServersTest::ServersTest() {
    BX::Core::DefaultCrypter::Install();
    BX::Core::SingletonManual<IApplication>::SetInstance(this);
    BX::Core::SingletonManual<IClientWorkflow>::SetInstance(this);
    VillageSessionClient::Install();
    MultiPlayerManager::MakeHostSearch = [] { return base::Make<MultiPlayerAsync::HostSearch>(); };
    const auto player = Accounts->Register({.Name = "Ann", .Password = "secret"}).Info;
    auto& account = Profile::Instance().AuthenticationSettings;
    account.ServerSettings = base::Make<ServerSettings>();
    account.ServerSettings->ApiGatewayUrl = Gateway->Url();
    account.PlayerID = player.ID;
    account.PlayerToken = player.Token;
    account.TokenExpires = Environment->UtcNow().AddHours(1);
    StartClient();
    UIMessageBoard::Instance().EventShowMessage += [this] { ++BoardsShown; };
}
ServersTest::~ServersTest() {
    Await(MultiPlayerManager::DisposeInstanceAsync());
    Gateway.reset();
    Environment->Clock.RestoreDeviceClock();
    BX::Network::NetworkThread::Instance()->Send([] {}); // waits until the thread has finished its work
    BX::Core::SingletonManual<IClientWorkflow>::SetInstance(nullptr);
    BX::Core::SingletonManual<IApplication>::SetInstance(nullptr);
    // The hook is static, so it would otherwise stay set for later tests.
    MultiPlayerManager::MakeHostSearch = nullptr;
}
