/*
 * Runs the player's village on the client from login to logout. The constructor makes the
 * controllers, Init subscribes to events and starts listening to the host, InitControllers fills
 * the village from the host's answer and announces it, and DeInit takes everything apart. Messages
 * to the host go through ImplementationCmdDescHandler, which can send them, only raise an event,
 * or drop them. While the player waits for an answer, m_waitsForAnswer records that the input
 * block belongs to this session, so that StopWaiting doesn't remove a block of other code.
 */
#include "client/village/VillageSessionClient.h"

#include "app/profile/Profile.h"
#include "app/texts/TextManager.h"
#include "app/web/RequestFailure.h"
#include "client/battle/session/HostLog.h"
#include "client/clans/ClanController.h"
#include "client/connection/AccountController.h"
#include "client/connection/MetagameRequestController.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/lobby/BattleHostClustersController.h"
#include "client/village/ChallengeControllerClient.h"
#include "client/village/ChallengeSessionClientAdapter.h"
#include "client/village/CommunicationControllerClient.h"
#include "client/village/InvitedSocialFriendsControllerClient.h"
#include "client/village/KnorrStoreControllerClient.h"
#include "client/village/NewsModel.h"
#include "client/village/RateInfoControllerClient.h"
#include "client/village/SeasonControllerClient.h"
#include "client/village/SmileyControllerClient.h"
#include "client/village/TaskControllerClient.h"
#include "client/village/ViewedChatMessagesControllerClient.h"
#include "client/village/VillageCompleteProcessClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageHandlers.h"
#include "client/village/VillageServices.h"
#include "logging/AotLog.h"
#include "protocol/metagame/Registration.h"
#include "protocol/metagame/SquadCommands.h"
#include "protocol/metagame/StatisticCommands.h"
#include "protocol/metagame/TraderCommands.h"
#include "protocol/metagame/VillageData.h"
#include "protocol/services/NewsCommands.h"
#include "services/social/ISocialNetworks.h"
#include "ui/diagnostics/IDeveloperMenu.h"
#include "ui/manager/UIManager.h"
#include "village/items/InventoryJunk.h"
#include "village/session/RaidController.h"
#include "village/session/TutorialController.h"
#include "village/trade/PersonalOffersController.h"

using namespace ZR_MultiplayerCore;
using base::Make;
using BX::Core::SingletonManual;
using ZR_Client::UI::UIManager;

// Registers the handlers together with the factory, not once per session. They look up the session
// when a message is executed, so they also work for villages that are made later.
void VillageSessionClient::Install() {
    MultiPlayerManager::MakeVillage = [] { return base::Make<VillageSessionClient>(); };
    VillageHandlers::Register();
}

// Inside the class, a name such as TaskControllerClient means the member, so the leading :: is
// needed to reach the type of the same name.
VillageSessionClient::VillageSessionClient()
    : VillageCompleteProcessClient(Make<::VillageCompleteProcessClient>()),
      TaskControllerClient(Make<::TaskControllerClient>()),
      RateInfoControllerClient(Make<::RateInfoControllerClient>()),
      ViewedChatMessagesControllerClient(Make<::ViewedChatMessagesControllerClient>()),
      BattleHostClustersController(Make<::BattleHostClustersController>()),
      MasterServerController(Make<ZR_Client::MasterServerController>()),
      ClanController(Make<ZR_Client::Controllers::ClanController>()),
      MetagameRequestController(Make<ZR_Client::MetagameRequestController>()),
      CountriesController(Make<ZR_Client::Controllers::CountriesController>()) {
    // This has to come first, because the next line stores the offers controller in it.
    VillageController = Make<VillageControllerClient>(*this);
    VillageController->PersonalOffersController = Make<PersonalOffersController>();
    CommunicationController = Make<CommunicationControllerClient>();
    KnorrStoreController = Make<KnorrStoreControllerClient>();
    SmileyController = Make<SmileyControllerClient>();
    SeasonController = Make<SeasonControllerClient>();
    ChallengeController = Make<ChallengeControllerClient>();
    RaidController = Make<::RaidController>();
    InvitedSocialFriendsController = Make<InvitedSocialFriendsControllerClient>();
}
VillageSessionClient::~VillageSessionClient() = default;

base::Ptr<VillageSessionClient> VillageSessionClient::Current() {
    // The cast isn't checked, so whatever is registered as IVillageSessionClient must be a
    // VillageSessionClient. Without a session, null stays null.
    return static_cast<VillageSessionClient*>(SingletonManual<IVillageSessionClient>::Instance().Get());
}

// ---- From login to logout

void VillageSessionClient::Init(BX::Network::NetworkSession& host, int32_t accountID) {
    Init();
    AccountID = accountID;
    NetworkSession = Ref<BX::Network::NetworkSession>(&host);
    // The listener is added last, when the subscriptions exist and the account and the connection
    // are set, so that nothing from the host finds the session half prepared.
    host.AddNetworkListener(*this);
}

void VillageSessionClient::Init() {
    // Registration is the first step here and the last one undone in DeInit, so it covers the
    // whole time in which the controllers are in use.
    m_registered.emplace(*this);
    // Set before the controllers are initialised, so that a message they send already has a way to
    // the host.
    SetSendToHostImplementation();
    VillageCompleteProcessClient->Init(*this, *VillageController);
    TaskControllerClient->Init(*this);
    RateInfoControllerClient->Init(*this);
    ViewedChatMessagesControllerClient->Init();
    ClanController->Init(CancellationTokenSource.Token());
    SubscribeToVillage();
    SubscribeToAnswers();
    SubscribeToSocialNetworks();
    m_subscriptions.Add(BX::Core::Engine::TextManager::EventLanguageChanged,
                        Method<&VillageSessionClient::OnLanguageChange>(this));
}

void VillageSessionClient::InitControllers(const CmdGetVillageAnswerDesc& village) {
    m_challengeSessionAdapter = Make<ChallengeSessionClientAdapter>(*this);
    BattleHostClustersController->Init(village.BattleHosts.Keys());
    VillageSessionBase::InitControllers(village);
    // Made after the base has filled the village, because others get their data from the village
    // through this object.
    m_services = Make<VillageServices>(*this);
    RefreshAdverts(CancellationTokenSource.Token());
    if (!PlayerDesc.IsInputTypesValid) SendValidInputTypes();
    SendAccountRates();
    CallIfRegistered(&IDeveloperMenu::OnLogin, PlayerDesc.IsDeveloper);
    NewsModel = Make<::NewsModel>(village.News);
    // Announced last, so that listeners already find the services and the news in place.
    EventControllersInited.SafeInvoke();
}

void VillageSessionClient::InitFriends(const VillageSessionDesc& desc) {
    VillageSessionBase::InitFriends(desc);
    // The base has to fill in the friends' data before the missed invitations are shown.
    VillageCompleteProcessClient->ShowMissedClanInvites();
}

// The configuration is awaited before the clan is requested. The token is taken by value, so the
// coroutine keeps its own copy while it is suspended.
Duskel::Async::Task<> VillageSessionClient::LoadClanAsync(Token token) {
    co_await ClanController->LoadConfiguration(token);
    co_await ClanController->GetCurrentClan(token);
}
std::optional<int32_t> VillageSessionClient::ClanChannelId() const { return ClanController->ChatChannelId(); }

/// Called if the host doesn't yet know the player's settings on this device.
void VillageSessionClient::SendValidInputTypes() {
    const auto& settings = Profile::Instance().MiscSettings;
    PlayerDesc.InputType = settings.CurrentControlType;
    PlayerDesc.CameraInputType = settings.CurrentCameraType;
    // Marked as valid at once, without waiting for an answer, so the check in InitControllers
    // doesn't send the settings again for this description.
    PlayerDesc.IsInputTypesValid = true;
    auto message = CmdDesc::Get<CmdSetValidInputTypesDesc>();
    message->CameraInputType = PlayerDesc.CameraInputType;
    message->InputType = PlayerDesc.InputType;
    SendToHost(std::move(message));
}

/// Sends the player's ratings of others for all battles that the host has results of. If the player left a battle
/// early, the ratings wait until it has ended.
void VillageSessionClient::SendAccountRates() {
    const auto isKnownToHost = [this](const ZR_Core::RateAccountDesc& rating) {
        return ReplayDescs.Exists([&](const auto& battle) { return battle.BattleId == rating.BattleID; });
    };
    auto& pending = Profile::Instance().MiscSettings.PendingAccountRates;
    auto message = CmdDesc::Get<CmdRateAccountsDesc>();
    // Copies the matching ratings before they are removed from the profile. With pending ratings
    // for battles 7 and 9, and a result only for 7, the rating for 7 is sent and the one for 9
    // stays for a later login.
    message->Descs = pending.FindAll(isKnownToHost);
    if (message->Descs.empty()) return;
    pending.RemoveAll(isKnownToHost);
    // Saved before sending, so that a rating which has been sent isn't loaded and sent again after
    // a restart.
    Profile::Instance().SaveMiscSettings();
    SendToHost(std::move(message));
}

void VillageSessionClient::DeInit() {
    // Released first, so that battles and widgets no longer ask a village that is being taken
    // apart.
    m_services = nullptr;
    CmdConvertResourceAnswer::EventExecute = nullptr; // its listeners wait for an answer that won't come any more
    m_subscriptions.Clear();
    // There is no connection if the session was started with the Init that takes no arguments.
    if (NetworkSession)
        BX::Network::ThreadSafeUtils::SilentNetworkSession(*NetworkSession,
                                                           [this](auto& host) { host.RemoveNetworkListener(*this); });
    // Needs the ChallengeController and removes a block of the input that no answer would end any
    // more.
    StopWaiting();
    RateInfoControllerClient->DeInit();
    VillageCompleteProcessClient->DeInit();
    TaskControllerClient->DeInit();
    ViewedChatMessagesControllerClient->DeInit();
    ClanController->DeInit();
    BattleHostClustersController->DeInit();
    // From here on, messages are dropped. The controllers above are closed first, so what they
    // send while closing still goes to SendToHost.
    SetDoNothingImplementation();
    // Ends work that was started with this token, such as refreshing the adverts, before the base
    // releases its part.
    CancellationTokenSource.Cancel();
    VillageSessionBase::DeInit();
    m_registered.reset();
}

// ---- Sending to the host

void VillageSessionClient::SetSendToHostImplementation() {
    // IsHostListening compares the handler with exactly this method. A lambda that calls
    // SendToHost would work for sending, but would make that check fail.
    ImplementationCmdDescHandler = Method<&VillageSessionClient::SendToHost>(this);
}
void VillageSessionClient::SetInvokeActionImplementation() {
    // Listeners of the event get the message instead of the host.
    ImplementationCmdDescHandler = [this](const Ref<CmdDesc>& message) { EventCmdDescSended.SafeInvoke(message); };
}
void VillageSessionClient::SetDoNothingImplementation() {
    // An empty function and not null, so that code which still sends after logout can call the
    // handler without a check.
    ImplementationCmdDescHandler = [](const Ref<CmdDesc>&) {};
}

// ---- Input while the player waits

void VillageSessionClient::BlockInput(WaitMode mode) {
    const bool isLocked = mode == WaitMode::Locked;
    // Locked gives Immediate and true, any other mode Default and false. UnblockInput must get the
    // same mode, because it derives the same flag from it.
    UIManager::BlockUI(isLocked ? UISpin::Mode::Immediate : UISpin::Mode::Default, isLocked);
}
void VillageSessionClient::UnblockInput(WaitMode mode) {
    if (UISpin* spin = UISpin::TryInstance()) spin->UnblockUI(mode == WaitMode::Locked); // null when the program ends
}

bool VillageSessionClient::IsHostListening() {
    // A connection alone isn't enough: with one of the other two handlers, messages don't reach
    // the host, and waiting for an answer would be pointless.
    return IsConnected() &&
           ImplementationCmdDescHandler == Handler<Ref<CmdDesc>>(Method<&VillageSessionClient::SendToHost>(this));
}

/// If no answer can arrive any more, StopWaiting unblocks the input.
void VillageSessionClient::BlockUntilAnswered(WaitMode mode) {
    BlockInput(mode);
    m_waitsForAnswer = true;
    // Drops the handler of an earlier wait, so that a single one watches the block.
    m_inputSubscription.Clear();
    m_inputSubscription.Add(UISpin::Instance().EventBlockChanged, [this](bool isBlocked) {
        if (!isBlocked) m_waitsForAnswer = false; // later blocks belong to other code
    });
}
void VillageSessionClient::StopWaiting() {
    // The constructor always puts a ChallengeControllerClient here, which the unchecked cast
    // relies on.
    static_cast<ChallengeControllerClient&>(*ChallengeController).OnHostDisconnected();
    // Cleared before unblocking, so that the handler isn't called by the change made on the next
    // line.
    m_inputSubscription.Clear();
    // The exchange resets the flag, so a second call doesn't unblock again. The mode of the block
    // isn't stored, so the lock is lifted in either case.
    if (std::exchange(m_waitsForAnswer, false)) UIManager::UnblockUI(/*unlock*/ true);
}

// ---- Subscriptions

void VillageSessionClient::SubscribeToVillage() {
    auto& village = *VillageController;
    m_subscriptions.Add(village.InventoryJunk->EventRuneCountChanged,
                        [](Rune&) { LogEvent(ZRFirebaseEvents::RuneCountChanged); });
    m_subscriptions.Add(village.EventLevelChanged, Method<&VillageSessionClient::OnLevelChanged>(this));
    m_subscriptions.Add(village.EventGoldChanged, Method<&VillageSessionClient::OnGoldChanged>(this));
    m_subscriptions.Add(TutorialController->EventScreenFinished,
                        Method<&VillageSessionClient::OnTutorialScreenFinished>(this));
}

void VillageSessionClient::SubscribeToAnswers() {
    m_subscriptions.Add(CmdVillageStatisticChanged::EventExecute,
                        Method<&VillageSessionClient::OnVillageStatisticChanged>(this));
    m_subscriptions.Add(CmdNewsLocalizedNotification::EventExecute, [this](const auto& news) {
        // The subscription exists from Init, but the model only from InitControllers, so news that
        // arrives in between is ignored. The model is made from the list that comes with the
        // village.
        if (NewsModel) NewsModel->UpdateNews(news->AddedNews, news->ChangedNews, news->DeletedNewsIdentifiers);
    });
    // The event is separate for each type of list, so answers about other lists don't get here.
    m_subscriptions.Add(CmdGetAdditionalInfoFriendAnswer::EventExecute[FriendListType::BattleGroup],
                        [this](const auto& cards) {
                            for (const auto& card : cards->Infos) UpdateGroupMember(card.AccountId, card.IsOnline);
                        });
    const auto link = [this](TextMessage error, std::string& account, std::string& stored, const std::string& id) {
        // Updates both the account and the stored settings, whatever the result, so that the two
        // agree.
        account = stored = id; // after an error, this is the account that was already linked
        if (error == TextMessage::None) SocialNetworkConnected();
    };
    auto& settings = Profile::Instance().AuthenticationSettings;
    // The helper is captured by value, because it is a local variable that is gone when the answer
    // arrives. The settings are captured by reference, so that the profile itself is changed.
    m_subscriptions.Add(CmdLinkFacebookAnswer::EventExecute, [=, this, &settings](const auto& answer) {
        link(answer->Error, AccountDesc.FacebookID, settings.PlayerFacebook, answer->FacebookID);
    });
    m_subscriptions.Add(CmdLinkVKAnswer::EventExecute, [=, this, &settings](const auto& answer) {
        link(answer->Error, AccountDesc.VKID, settings.PlayerVK, answer->VKID);
    });
    m_subscriptions.Add(CmdLinkGameCenterAnswer::EventExecute, [=, this, &settings](const auto& answer) {
        link(answer->Error, AccountDesc.GameCenterID, settings.PlayerGameCenter, answer->GameCenterID);
    });
}

/// The host counts what players share.
void VillageSessionClient::SubscribeToSocialNetworks() {
    // The network can be absent, and then there is nothing to subscribe to.
    if (const auto facebook = SingletonManual<IFacebook>::Instance()) {
        m_subscriptions.Add(facebook->EventShareDialogShown,
                            [](const std::string&) { HostLog::SendLogEventToHost("facebook_share_dialog_shown"); });
        m_subscriptions.Add(facebook->EventShareDialogSucceeded, [](bool isCancelled) {
            // The dialog can also succeed when the player cancels it, and that isn't counted as
            // sharing.
            if (!isCancelled) HostLog::SendLogEventToHost("facebook_share_dialog_succeeded");
        });
        m_subscriptions.Add(facebook->EventShareDialogFailed, [](const std::string& error) {
            HostLog::SendLogEventToHost("facebook_share_dialog_failed", {{"ErrorMessage", error}});
        });
    }
    if (const auto vk = SingletonManual<IVK>::Instance())
        m_subscriptions.Add(vk->EventShareDialogShown, [] { HostLog::SendLogEventToHost("vk_share_dialog_shown"); });
}
