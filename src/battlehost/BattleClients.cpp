/*
 * Connects the players of one battle to the host. Incoming messages pass through Handle before
 * their handlers run, and outgoing ones wait in a shared queue until Flush sends them. A
 * connection starts in the pending list, moves into a player's slot through AssignConnection and
 * leaves it when it closes. Posted messages are dropped until the public Record has been called,
 * which also chooses the player whose messages make up the replay.
 */
#include "battlehost/BattleClients.h"

#include "async/TaskFunctions.h"
#include "base/Clock.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/TimeManager.h"
#include "logging/AotLog.h"
#include "net/core/BuiltInMessages.h"
#include "net/core/NetMessageFraming.h"
#include "protocol/battle/ArenaCommands.h"
#include "protocol/battle/BattleHandler.h"
#include "protocol/battle/FightingCommands.h"
#include "protocol/battle/Participants.h"
#include "protocol/battle/SteeringCommands.h"
#include "protocol/core/CmdValidator.h"
#include "protocol/core/MessageRateLimit.h"
#include "protocol/login/DisconnectService.h"

using namespace BX::Network;
using namespace ZR_MultiplayerCore;
using Aldermoor::Logging::AotLog;
using base::Ref;
using Stage = BattleClients::Stage;

// ---- Actions of the players' characters

/// Returns false for an input that the character can't execute now, since that changes nothing.
static bool HasEffect(const CmdDesc& message) {
    // Other message types, and inputs whose character isn't found, leave `human` null and count as
    // having an effect.
    const auto* input = dynamic_cast<const CmdSetStateDesc*>(&message);
    const auto human = input ? TryHuman(input->CharacterUID) : nullptr;
    return !human || human->CanSetState(input->Action, input->Value);
}

/// Returns the UID of the character for which a button was pressed, or null for other messages.
static uint32_t* FindUserOfButton(CmdDesc& message) {
    // The pointer leads into the message itself, so that RedirectButton can replace the UID in
    // place.
    if (auto* input = dynamic_cast<CmdSetStateDesc*>(&message)) return &input->CharacterUID;
    if (auto* ability = dynamic_cast<CmdAbilityActivateDesc*>(&message)) return &ability->Desc.OwnerUID;
    return nullptr;
}

/// Right after a player has switched characters, their client may still name the previous one.
static void RedirectButton(CmdDesc& message) {
    uint32_t* const uid = FindUserOfButton(message);
    const auto previous = uid ? TryHuman(*uid) : nullptr;
    // The UID only changes if the named character reports IsPlayerAI and the session still finds a
    // character for the same account. Otherwise the message stays as it was sent.
    if (!previous || !previous->IsPlayerAI()) return;
    if (const auto current = Session().GetPlayerByAccountID(previous->AccountID())) *uid = current->UID();
}

/// Handles a player's message. If it concerns all players, it is sent to them before the messages about its results.
NetMessageHandleResult BattleClients::Handle(const Ref<CmdDesc>& message, const HandleNetMessage& next) {
    // The rate check comes first, so it also covers messages that fail later or have no handler.
    CheckMessageRate(*message);
    RedirectButton(*message);
    // What the handler posts is added behind this position, and the forwarded message has to go in
    // front of it.
    const size_t queuePosition = m_queue.size();
    // HasEffect must be asked before the handler runs, since executing the input can change what
    // the character is able to do next. It also needs the UID that RedirectButton has corrected.
    const bool isForAll = m_hasBegun && BroadcastTypes().contains(&message->TypeInfo()) && HasEffect(*message);
    NetMessageHandleResult result = next(message).GetResult(); // handlers complete synchronously
    // A failed message isn't forwarded, but anything that its handler has already posted stays in
    // the queue.
    if (result.IsFailed()) return result;
    // With 5 messages queued before the handler and 7 after it, the copy goes to index 5, ahead of
    // the two results. If the handler has flushed the queue and then posted one message, min(5, 1)
    // puts the copy behind that one.
    if (isForAll) // the handler may have flushed the queue, which is then shorter than before
        m_queue.insert(m_queue.begin() + ptrdiff_t(std::min(queuePosition, m_queue.size())), {CopyOf(*message)});
    if (!result.IsHandled())
        AotLog::Debug("Ignored {Message}: the battle host has no handler for it.", message->TypeInfo().Name());
    return NetMessageHandleResult::Handled;
}

// ---- Connections

BattleClients::BattleClients(const BattleSetup& setup) {
    m_players.reserve(size_t(setup.Players.Count())); // the slots are referenced elsewhere, so they must not move
    for (const BattleSetup::Player& player : setup.Players)
        m_players.push_back({player.SessionInfo->AccountID, player.SessionInfo->TeamUID,
                             player.GameplayInfo->SecretKey.value_or(""), player.ExitSecretKey});
    m_recorder.Replay.ArenaType = setup.ArenaType;
    m_recorder.Replay.BattleMode = setup.BattleMode;
    m_recorder.Replay.Mods = setup.Mods;
    RegisterBattleHandlers(*Server->HandlerClasses);
    // The middleware and the events below hold a plain `this`, so the server has to be stopped
    // with CloseAsync before this object is destroyed.
    Server->UseMiddleware([this](const Ref<CmdDesc>& message, const HandleNetMessage& next) {
        return Duskel::Async::Task<NetMessageHandleResult>(Handle(message, next));
    });
    Server->EventClientConnected += Method<&BattleClients::OnClientConnected>(this);
    Server->EventClientDisconnected += Method<&BattleClients::OnClientDisconnected>(this);
    Server->AddHandler<PingRequest>([](PingRequest& ping) {
        const auto answer = CmdDesc::Get<PingResponse>();
        answer->SetRequestID(ping.RequestID());
        if (const auto client = ping.ReceiveInfo().Connection.Lock()) client->Send(answer);
    });
    // Returns the client's own time unchanged, together with the host's. HostSlowdown is the age
    // of the request when it is answered: 12 ms if its timestamp is 12 ms old.
    Server->AddHandler<CmdSyncGameTimeDesc>([](CmdSyncGameTimeDesc& request) {
        const auto answer = CmdDesc::Get<CmdSyncGameTimeDesc>();
        answer->ClientTime = request.ClientTime;
        answer->HostTime = TimeManager::RealtimeSinceStartupAsDateTime();
        answer->HostSlowdown = base::Clock::Device().UtcNow() - request.ReceiveInfo().Timestamp;
        if (const auto client = request.ReceiveInfo().Connection.Lock()) client->Send(answer);
    });
}

BattleClients::~BattleClients() = default;

std::string BattleClients::Open(const BattlePort& port) {
    // The server has to run before the listener can hand it the first connection.
    Server->Start();
    // The limit is far above the number of players, because unwanted connections stay open until the next frame.
    m_listener = port.Listen({.MaximumConnections = 128},
                             [server = Server, thread = base::SyncContext::Current()](Ref<INetTransport> client) {
                                 // Accept runs on the thread that called Open, once that thread
                                 // processes its posted work. The lambda holds the server and not
                                 // `this`, so a late connection doesn't depend on this object.
                                 thread->Post([server, client = std::move(client)] { server->Accept(client); });
                             });
    // The address is taken from the listener because the port is only known now: BattlePort may
    // have tried several, or let the system choose one.
    return m_listener->Url();
}

Duskel::Async::Task<> BattleClients::CloseAsync() {
    // Stopping the listener first keeps new connections from arriving while the existing ones are
    // closed. It is null if Open wasn't called or has failed.
    if (m_listener) m_listener->Stop();
    return Server->StopAsync(NetTransportCloseStatus::NormalClosure);
}

/// A ValidateException doesn't end the connection: during a battle, an honest client may send a command that is out of
/// date when it arrives.
void BattleClients::OnClientConnected(const NetworkConnectInfo& info) {
    DisconnectService().UseDisconnectMiddlewareOn(*info.Connection, /*toleratesInvalidMessages*/ true);
    CmdValidator::UseMessageValidationMiddleware(*info.Connection, NetworkNodeType::BattleHost,
                                                 NetworkNodeType::Client);
    // Until AssignConnection removes it from this list, the connection can be closed by
    // CloseOldPendingConnections.
    m_pendingConnections.Add(info.Connection);
}

void BattleClients::OnClientDisconnected(const NetworkDisconnectInfo& info) {
    m_pendingConnections.Remove(*info.Connection);
    for (PlayerSlot& slot : m_players) {
        // A connection that AssignConnection has replaced matches no slot any more, so its end
        // neither changes the player's stage nor raises the event.
        if (slot.Client.Get() != info.Connection.Get()) continue;
        AotLog::Information("Player {Account} has disconnected: {Details}", slot.Account, info.ToString());
        // The slot is reset before the event is raised, so listeners already see the player as
        // absent.
        slot.Client = nullptr;
        slot.Stage = Stage::Absent;
        EventDisconnected.SafeInvoke(slot);
    }
}

// ---- Players

base::Ptr<BattleClients::PlayerSlot> BattleClients::Find(int32_t account) {
    const auto found = std::ranges::find(m_players, account, &PlayerSlot::Account);
    return found == m_players.end() ? nullptr : &*found;
}

base::Ptr<BattleClients::PlayerSlot> BattleClients::SenderOf(const CmdDesc& message) {
    const auto connection = message.ReceiveInfo().Connection.Lock();
    // Without the check of `connection`, a message whose connection is gone would match the first
    // absent player, whose Client is null too.
    const auto found = std::ranges::find_if(
        m_players, [&](const PlayerSlot& slot) { return connection && slot.Client.Get() == connection.Get(); });
    return found == m_players.end() ? nullptr : &*found;
}

void BattleClients::AssignConnection(PlayerSlot& slot, Ref<Connection> client) {
    m_pendingConnections.Remove(*client);
    // The rate limit belongs to the slot, so a player who reconnects continues with the same one
    // instead of starting afresh.
    client->Data.Set(slot.RateLimit);
    // The new connection must be in the slot before the old one is kicked. Otherwise
    // OnClientDisconnected would find the old one there and mark the player as absent.
    const Ref<Connection> previous = std::exchange(slot.Client, std::move(client));
    slot.Stage = Stage::Loading;
    // Assigning the connection that the slot already has must not kick it.
    if (previous && previous != slot.Client)
        DisconnectService().KickClient(previous, DisconnectMessage::KcOtherDeviceLogined,
                                       "The player has connected again.");
}

void BattleClients::ChangeKey(PlayerSlot& slot, std::string key) {
    // This only changes the key in the slot. The keys that encrypt datagrams are kept separately
    // and replaced by BattlePort::ChangeKey.
    slot.SecretKey = std::move(key);
    if (slot.Client)
        DisconnectService().KickClient(slot.Client, DisconnectMessage::NeedRelogin, "The password was changed.");
}

bool BattleClients::AreAll(Stage stage) const {
    // For an empty list of players, AreAll is true and IsAny is false.
    return std::ranges::all_of(m_players, [=](const PlayerSlot& slot) { return slot.Stage == stage; });
}
bool BattleClients::IsAny(Stage stage) const {
    return std::ranges::any_of(m_players, [=](const PlayerSlot& slot) { return slot.Stage == stage; });
}

// ---- Messages to players

Ref<CmdDesc> BattleClients::CopyOf(const CmdDesc& message) {
    NetMessageFailure failure;
    auto copy = NetMessageModule::TryCopy(message, failure);
    if (!copy) throw base::Exception("A message to the players can't be copied.", failure.Exception);
    return copy;
}

void BattleClients::Post(QueuedMessage message) {
    // The queue holds a reference to the message, so it must not be changed between posting and
    // Flush.
    if (m_hasBegun) m_queue.push_back(std::move(message));
}

void BattleClients::Flush() {
    for (const QueuedMessage& message : m_queue) {
        // Client isn't checked for null here, so a slot may only have a stage other than Absent
        // while it has a connection.
        for (const PlayerSlot& slot : m_players)
            if (message.IsFor(slot) &&
                (slot.Stage == Stage::Playing || (message.IsForLoading && slot.Stage != Stage::Absent)))
                slot.Client->Send(message.Message);
        // The recorded player's stage doesn't matter here, so the replay continues while that
        // player is disconnected. A message for the other team is left out, unless it was posted
        // with ForReplay.
        if (m_recordedPlayer && (message.Account == ForReplay || message.IsFor(*m_recordedPlayer)))
            Record(*message.Message);
    }
    m_queue.clear();
}

// ---- Replay

void BattleClients::Record(const PlayerSlot& slot, std::initializer_list<const CmdDesc*> beginning) {
    m_recordedPlayer = &slot;
    m_hasBegun = true;
    // These messages bypass the queue, so they precede everything that is posted from now on. They
    // are only recorded here, not sent.
    for (const CmdDesc* message : beginning) Record(*message);
    // The index of the last message recorded so far: 3 if there are four.
    m_recorder.Replay.StartGameCmdIndex = m_recorder.Replay.CmdDescs.Count() - 1;
}

void BattleClients::Record(const CmdDesc& message) {
    NetMessageFailure failure;
    m_bytes.Clear();
    const NetMessageSendInfo sent(message.TypeInfo().DefaultSendModes, base::Clock::Device().UtcNow());
    // Entries are dated by battle time. A message that can't be serialised is left out, and
    // recording goes on with the next one.
    if (NetMessageModule::TrySerialize(message, sent, m_bytes, failure))
        m_recorder.Record(Battle().CurrBattleTime(), m_bytes.Written());
}
