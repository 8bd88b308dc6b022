/*
 * Builds the developer items that switch servers, show details of the player and the device, and
 * open, drop or imitate connections. Choosing a server, from the list or by typing a gateway
 * address, ends in UseServer, which resets the profile, stores the choice and saves it; a restart
 * goes with each switch. Account is the shared way to the stored login data. The dummy connections
 * live in a list of the menu itself, which AddDummyConnection fills and the clearing item empties.
 */
#include "app/device/BXInfoHelperCombo.h"
#include "app/launch/ZRApplication.h"
#include "app/profile/Profile.h"
#include "base/Format.h"
#include "client/connection/BattleHost.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/PingTracker.h"
#include "client/login/FindHostController.h"
#include "client/presentation/quality/QualityManager.h"
#include "devtools/menus/ZRDebugMenu.h"
#include "logging/AotLog.h"
#include "net/core/Uri.h"
#include "net/masterserver/MasterServerClient.h"
#include "net/websockets/WebSocketClient.h"
#include "protocol/metagame/FriendCommands.h"
#include "ui/diagnostics/IDeveloperMenu.h"
#include "ui/measures/Screen.h"

using Aldermoor::Logging::AotLog;
using BX::MasterServer::Client::MasterServerClient;
using BX::Network::CmdDesc;

// Looks up the settings anew at each call, so UseServer, which calls it after resetting the
// profile, writes to the settings that are in place then and not to a reference taken earlier.
static AuthenticationSettings& Account() { return Profile::Instance().AuthenticationSettings; }
static std::string CurrentServer() { return "Current server: " + Account().ServerSettings->Title(); }

/// Contains a submenu with the same name, and information about the player and the device.
void ZRDebugMenu::AddServerMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Change Server");
    AddChangeServerMenu(menu);
    AddInfoMenu(menu);
}

void ZRDebugMenu::AddInfoMenu(Menu& parent) {
    parent.Add(&ZRDebugMenu::PlayerInfo);
    parent.Add(&ZRDebugMenu::DeviceInfo);
}

// ---- Choosing a server

/// Switches to another server, where the player starts with a new account.
static void UseServer(base::Ref<ServerSettings> server) {
    // The reset has to come before the assignment, or it could discard the new server. Save comes
    // last, so that what it stores already contains the choice.
    Profile::Instance().Reset();
    MultiPlayerManager::ClearUpdatesFolder();
    Account().ServerSettings = std::move(server);
    Profile::Instance().Save();
}

static void UseGateway(const std::string& url) {
    const auto server = base::Make<ServerSettings>();
    server->ApiGatewayUrl = url;
    // The typed address replaces only the API gateway. The social server comes from the default
    // settings, not from the server in use, and is read before UseServer resets the profile.
    server->SocialServerUrl = Account().DefaultServerSettings()->SocialServerUrl;
    UseServer(server);
    ZRApplication::BeginRestart();
}

void ZRDebugMenu::AddChangeServerMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Change Server");
    // Passed as a function and not as a finished string, so the title isn't fixed at the moment
    // the menu is built.
    menu.Add(&CurrentServer);
    menu.Add(base::Make<BX::Core::Engine::DebugMenuTextField>(*this, "API Gateway", Method<&UseGateway>()));
    menu.AddSwitch("Skip Auto Login: ", DeveloperSwitches::ForceSkipAutoLogin);
    // Each item captures its own Ref, which keeps the settings alive as long as the item. The
    // switch is handed to BeginRestart instead of running directly in the click, as it does in
    // UseGateway. The items are added once, in the order Servers has at that time.
    for (const auto& server : Servers())
        menu.Add(server->Title(), [server] { ZRApplication::BeginRestart([server] { UseServer(server); }); });
}

// ---- Player and device

std::string ZRDebugMenu::PlayerInfo() {
    // Shows whether a secret is set without giving away its length: 4 or 30 characters both become
    // eight asterisks, and an empty secret stays empty.
    const auto masked = [](const std::string& secret) { return secret.empty() ? "" : "********"; };
    const Profile& profile = Profile::Instance();
    const AuthenticationSettings& account = Account();
    // The placeholders {0} to {8} match the nine arguments by position, so a new field needs a
    // change in both places.
    return base::Format("{0}\nPlayer: {1}\nID: {2}\nPassword: {3}\nToken: {4}\nExpires: {5}\nEmail: {6}\n"
                        "DeviceID: {7}\nProfileCreateDate: {8}",
                        CurrentServer(), account.PlayerName, account.PlayerID, masked(account.PlayerPassword),
                        masked(account.PlayerToken), account.TokenExpires, account.PlayerEmail,
                        profile.DeviceInfoSettings.DeviceID, profile.MiscSettings.CreateDate);
}

// Collects name and value pairs in a table and joins them, so a new line of text needs only a new
// entry. Until QualityManager is inited, the frame rate is shown as 0 and the quality name is
// empty.
std::string ZRDebugMenu::DeviceInfo() {
    using Info = BXInfoHelperCombo;
    using BX::Core::Engine::UILegacy::Screen;
    const Profile& profile = Profile::Instance();
    const Vector2i resolution = Screen::CurrentResolution();
    // On Linux, some of these lines show the same value.
    const std::pair<const char*, std::string> lines[] = {
        {"BundleVersion", Info::BundleVersion()},
        {"AppVersion", Info::BundleVersion()},
        {"DevicePlatform", Info::DevicePlatform()},
        {"DeviceModel", Info::DeviceModel()},
        {"DeviceUUID", Info::DeviceUID()},
        {"VendorId", ""},
        {"CPUFrequency", base::ToText(Info::CPUFrequency())},
        {"RAM", base::ToText(Info::SystemMemory())},
        {"GraphicCardFPS", base::ToText(QualityManager::Inited() ? QualityManager::GetFps() : 0)},
        {"Resolution", base::Format("{0} x {1}", resolution.X, resolution.Y)},
        {"Original Resolution", Screen::OrigResolution()},
        {"DPI", base::ToText(Screen::Dpi())},
        {"GraphicDeviceName", Info::GraphicDeviceName()},
        {"GraphicDeviceType", "OpenGL"},
        {"SupportInstancing", "True"},
        {"QualitySettings", QualityManager::Inited() ? QualityManager::Instance().Settings().Name() : ""},
        {"SystemMemory", base::ToText(Info::SystemMemory())},
        {"FreeInternalMemory", base::ToText(Info::FreeInternalMemory())},
        {"FreeSystemMemorySize", base::ToText(Info::FreeSystemMemorySize())},
        {"AdvertisingIdentifier", profile.DeviceInfoSettings.AdvertisingID},
        {"Fatality Enabled", base::Format("{0}", profile.MiscSettings.AccountExtra.FatalityEnabled)},
        {"PushToken", profile.DeviceInfoSettings.PushToken},
    };
    std::string text;
    // The line break goes before every entry but the first, which is recognised by the text still
    // being empty. The name must become a std::string because two C strings can't be added.
    for (const auto& [name, value] : lines) text += (text.empty() ? "" : "\n") + std::string(name) + ": " + value;
    return text;
}

// ---- Connections

void ZRDebugMenu::AddConnectionMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Connection");
    menu.Add([this] { return base::Format("Current Dummy Connections: {0}", _clientNetworkConnections.Count()); });
    menu.Add("Disconnect From Host", [] {
        if (MultiPlayerManager::Inited()) MultiPlayerManager::Instance().DisconnectFromHost();
    });
    menu.Add("Disconnect From Battle", [] {
        // The order of the tests matters: Instance is reached only after Inited, and the battle
        // host is used only after it is known to exist.
        if (MultiPlayerManager::Inited() && MultiPlayerManager::Instance().BattleHost())
            MultiPlayerManager::Instance().BattleHost()->DisconnectFromBattleHost();
    });
    // Milliseconds between updates: 5000 asks for one every five seconds, 200 for five a second
    // and 20 for fifty a second.
    constexpr std::pair<const char*, int> PingIntervals[] = {
        {"Normal Ping Update", 5000}, {"Frequent Ping Update", 200}, {"Spamming Ping Update", 20}};
    for (const auto& [name, interval] : PingIntervals)
        menu.Add(name, [interval] { PingTracker::PingUpdateInterval = std::chrono::milliseconds(interval); });
    menu.Add("Add Dummy Master Connection", Method<&ZRDebugMenu::AddDummyConnection>(this));
    menu.Add("Clear All Dummy Master Connections", [this] {
        // Connections are closed before the list gives up its references. One that is still
        // connecting isn't in the list yet, so it isn't closed here and is added once it succeeds.
        for (const auto& connection : _clientNetworkConnections)
            connection->Disconnect(BX::Network::NetTransportCloseStatus::NormalClosure);
        _clientNetworkConnections.Clear();
    });
}

Duskel::Async::FireAndForget ZRDebugMenu::AddDummyConnection() {
    // The menu can be destroyed while the coroutine waits, so it is reached through a handle that
    // is tested after the wait, not through this. If the menu is gone, the connection isn't
    // stored.
    const engine::Handle<ZRDebugMenu> self(*this);
    try {
        const auto connection =
            base::Make<BX::Network::ClientNetworkConnection>(MasterServerClient::Instance().MakeNetClient(
                BX::Network::UriFunctions::Append(Account().ApiGatewayUrl(),
                                                  MultiPlayerAsync::FindHostController::Path),
                {}));
        // An exception here skips the Add below, so the list and its displayed count contain only
        // connections whose ConnectAsync completed. Nobody awaits this coroutine, so the failure
        // is logged here.
        co_await connection->ConnectAsync();
        AotLog::Warning("Successfully created dummy master connection!");
        if (self) self->_clientNetworkConnections.Add(connection);
    } catch (const base::Exception& error) {
        AotLog::Warning("Failed to create dummy master connection! Exception: {0}", error.what());
    }
}

void ZRDebugMenu::AddNetworkMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Network");
    menu.Add("Send command to Host", [] {
        auto request = CmdDesc::Get<ZR_MultiplayerCore::CmdGetAdditionalInfoFriendDesc>();
        // The request asks about the player's own account, read when the item is clicked.
        request->AccountIDs = {Account().PlayerID};
        MultiPlayerManager::Instance().SendToHost(std::move(request));
    });
    menu.Add("Send command to MasterServer (from AuthScreen)", [] {
        const auto& login = MultiPlayerManager::Instance().FindHostController();
        // The cast to a reference throws std::bad_cast if the current controller is of another
        // type.
        dynamic_cast<MultiPlayerAsync::FindHostController&>(*login).AuthorizeAccountByID(1, "");
    });
    menu.Add("Send command to MasterServer (from Village)",
             [] { MasterServerClient::Instance().FindGame(Account().PlayerID, Account().PlayerToken); });
}
