#pragma once

#include "base/Limits.h"
#include "battlehost/BattlePort.h"
#include "net/connections/PendingConnections.h"
#include "net/connections/ServerNetworkConnection.h"
#include "protocol/battle/ReplayRecorder.h"
#include "protocol/core/MessageRateLimit.h"

/// The connections of the players in a battle. Messages to them are sent together at the end of a frame, in the order
/// in which they were posted.
///
/// Players connect over reliable UDP. Their messages are handled on the thread that has created this object, by the
/// handlers in protocol/battle and those added to `Server`. Permitted actions of a player's character are forwarded to
/// all players, followed by the messages about the results. Clients that send far more messages than the game does are
/// kicked, and so are connections that don't log in in time.
class BattleClients final : public base::Object {
public:
    using CmdDesc = BX::Network::CmdDesc;
    using Connection = BX::Network::ClientNetworkConnection;

    /// Loading: the client was accepted and loads the arena. Ready: it has loaded the arena and waits for the battle.
    enum class Stage : uint8_t { Absent, Loading, Ready, Playing };
    struct PlayerSlot {
        const int32_t Account;
        const TeamType Team;
        std::string SecretKey;     ///< required to join
        const std::string ExitKey; ///< proves that the player may join another battle
        BattleClients::Stage Stage = BattleClients::Stage::Absent;
        base::Ref<Connection> Client; ///< null while the player is absent
        bool IsUnattended = false;    ///< the game runs without a person at it
        base::Ref<ZR_MultiplayerCore::MessageRateLimit> RateLimit = base::Make<ZR_MultiplayerCore::MessageRateLimit>();
    };

    explicit BattleClients(const BattleSetup& setup);
    ~BattleClients() override;

    /// For adding handlers for messages that only the battle host gets. They must be added before Open.
    const base::Ref<BX::Network::ServerNetworkConnection> Server = base::Make<BX::Network::ServerNetworkConnection>();
    /// Starts accepting players. Returns the address.
    std::string Open(const BattlePort& port = {});
    Duskel::Async::Task<> CloseAsync();

    // ---- Players

    std::vector<PlayerSlot>& Players() noexcept { return m_players; }
    base::Ptr<PlayerSlot> Find(int32_t account);
    /// Returns the player who has sent a message, or null if the connection hasn't logged in.
    base::Ptr<PlayerSlot> SenderOf(const CmdDesc& message);
    /// Assigns a connection to the player. Closes the player's previous connection.
    void AssignConnection(PlayerSlot& slot, base::Ref<Connection> client);
    /// Also disconnects a client that has joined with the previous key.
    static void ChangeKey(PlayerSlot& slot, std::string key);
    bool AreAll(Stage stage) const;
    bool IsAny(Stage stage) const;
    ActionNative<PlayerSlot&> EventDisconnected; ///< the player's connection has ended
    /// Disconnects clients that don't log in in time. If too many are waiting, also disconnects the oldest of them.
    void CloseOldPendingConnections() { m_pendingConnections.CloseOldest(); }

    // ---- Messages to players

    // These three functions only reach players at the stage Playing.
    void SendToPlayers(base::Ref<CmdDesc> message) { Post({std::move(message)}); }
    void SendToTeam(TeamType team, base::Ref<CmdDesc> message) { Post({std::move(message), team}); }
    void SendToPlayer(int32_t account, base::Ref<CmdDesc> message) { Post({std::move(message), /*team*/ {}, account}); }
    /// Also reaches players at the stages Loading and Ready.
    void SendToAll(base::Ref<CmdDesc> message) {
        Post({std::move(message), /*team*/ {}, /*account*/ 0, /*isForLoading*/ true});
    }
    /// Only adds the message to the replay. No player gets it.
    void RecordForReplay(base::Ref<CmdDesc> message) { Post({std::move(message), /*team*/ {}, ForReplay}); }
    /// True since the beginning of the battle. Before that, the functions above drop the message.
    bool HasBegun() const noexcept { return m_hasBegun; }
    /// Messages are serialised on another thread, so a message has to be copied if it refers to objects that the battle
    /// may still change.
    static base::Ref<CmdDesc> CopyOf(const CmdDesc& message);
    /// Sends all posted messages.
    void Flush();
    /// Sends a message immediately, before all posted ones.
    static void Send(const PlayerSlot& slot, base::Ref<CmdDesc> message) { slot.Client->Send(std::move(message)); }

    // ---- Replay

    /// Called when the battle begins: HasBegun is true from then on. Records the messages in `beginning`, the last of
    /// which starts the game, and then everything that this player gets.
    void Record(const PlayerSlot& slot, std::initializer_list<const CmdDesc*> beginning);
    const ZR_Core::ReplayData& Replay() const noexcept { return m_recorder.Replay; }

private:
    static constexpr int32_t ForReplay = -1;
    struct QueuedMessage {
        base::Ref<CmdDesc> Message;
        TeamType Team{};     // any team if not set
        int32_t Account = 0; // any player if 0
        bool IsForLoading = false;

        bool IsFor(const PlayerSlot& slot) const noexcept {
            return (Account == 0 || Account == slot.Account) && (Team == TeamType{} || Team == slot.Team);
        }
    };
    void Post(QueuedMessage message);
    void Record(const CmdDesc& message);
    BX::Network::NetMessageHandleResult Handle(const base::Ref<CmdDesc>& message,
                                               const BX::Network::HandleNetMessage& next);
    void OnClientConnected(const BX::Network::NetworkConnectInfo& info);
    void OnClientDisconnected(const BX::Network::NetworkDisconnectInfo& info);

    std::vector<PlayerSlot> m_players;
    BX::Network::PendingConnections m_pendingConnections{base::Limits::MaxPendingBattleConnections,
                                                         base::Limits::PendingConnectionTimeout};
    std::vector<QueuedMessage> m_queue; // reused in each frame to save allocations
    bool m_hasBegun = false;
    base::Ref<BX::Network::Rudp::RudpTransportHost> m_listener;
    ZR_MultiplayerCore::ReplayRecorder m_recorder;
    base::Ptr<const PlayerSlot> m_recordedPlayer;
    base::BinaryWriter m_bytes;
};
