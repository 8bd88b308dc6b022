#pragma once

#include "base/Limits.h"
#include "battlehost/PlayersPort.h"
#include "net/connections/ServerNetworkConnection.h"
#include "net/connections/Strangers.h"
#include "protocol/battle/ReplayRecorder.h"
#include "protocol/core/Allowance.h"

/// The players of a battle, as its host hears and tells them. What they hear goes out together at the end of a frame,
/// in the order in which it was told: first what has happened, then what came of it.
///
/// Players connect over reliable UDP. Their messages are handled on the thread that has made this, by the handlers of
/// all battles, who act for the player whom a connection belongs to. What a player is allowed to do with his character
/// goes on to everybody. Whoever says far more than a game does is thrown out, and so is a stranger who stays.
class BattleAudience final : public base::Object {
public:
    using CmdDesc = BX::Network::CmdDesc;
    using Connection = BX::Network::ClientNetworkConnection;

    /// Loading: he was let in, and loads the arena. Ready: he has it, and waits for the battle.
    enum class Stage : uint8_t { Absent, Loading, Ready, Playing };
    struct Seat {
        const int32_t Account;
        const TeamType Team;
        std::string SecretKey;     ///< lets him in
        const std::string ExitKey; ///< proves that he may play elsewhere
        BattleAudience::Stage Stage = BattleAudience::Stage::Absent;
        base::Ref<Connection> Client; ///< none while he is absent
        bool IsUnattended = false;    ///< nobody sits before his game
        base::Ref<ZR_MultiplayerCore::Allowance> Allowance = base::Make<ZR_MultiplayerCore::Allowance>();
    };

    explicit BattleAudience(const BattleOrder& order);
    ~BattleAudience() override;

    /// For handlers of messages that only hosts get, to be added before Open.
    const base::Ref<BX::Network::ServerNetworkConnection> Server = base::Make<BX::Network::ServerNetworkConnection>();
    /// From now on players can come. Returns the address.
    std::string Open(const PlayersPort& port = {});
    Duskel::Async::Task<> CloseAsync();

    // ---- Who is there

    std::vector<Seat>& Seats() noexcept { return m_seats; }
    base::Ptr<Seat> Find(int32_t account);
    /// Over which connection a message came; none for a stranger's.
    base::Ptr<Seat> SenderOf(const CmdDesc& message);
    /// Gives the player's seat to this connection. Another one of his ends.
    void Sit(Seat& seat, base::Ref<Connection> client);
    /// Who has come with the former key has to go.
    static void ChangeKey(Seat& seat, std::string key);
    bool AreAll(Stage stage) const;
    bool IsAny(Stage stage) const;
    ActionNative<Seat&> EventGone; ///< his connection has ended
    /// Strangers who don't say in time who they are keep others out, and so do many of them.
    void SendStrangersAway() { m_strangers.SendAway(); }

    // ---- What they are told

    /// Tells only who follows the battle. Nobody listens before it begins.
    void Tell(base::Ref<CmdDesc> message) { Post({std::move(message)}); }
    void TellTeam(TeamType team, base::Ref<CmdDesc> message) { Post({std::move(message), team}); }
    void TellPlayer(int32_t account, base::Ref<CmdDesc> message) { Post({std::move(message), {}, account}); }
    /// Tells those too who still load.
    void TellEverybody(base::Ref<CmdDesc> message) { Post({std::move(message), {}, 0, true}); }
    /// Nobody hears it now, but who sees the replay.
    void Keep(base::Ref<CmdDesc> message) { Post({std::move(message), {}, ForReplay}); }
    bool IsListening() const noexcept { return m_isListening; }
    /// Messages are written on another thread. One with what the battle may still change goes out as a copy.
    static base::Ref<CmdDesc> CopyOf(const CmdDesc& message);
    /// Sends all that was told.
    void Flush();
    /// Sends something before and beside all that is told.
    static void Send(const Seat& seat, base::Ref<CmdDesc> message) { seat.Client->Send(std::move(message)); }

    // ---- What is kept of it

    /// Keeps what a player is told from now on, after what he was told to begin with. The last of that starts the game.
    void Record(const Seat& seat, std::initializer_list<const CmdDesc*> beginning);
    const ZR_Core::ReplayData& Replay() const noexcept { return m_recorder.Replay; }

private:
    static constexpr int32_t ForReplay = -1;
    struct Letter {
        base::Ref<CmdDesc> Message;
        TeamType Team{};     // or any
        int32_t Account = 0; // or any
        bool IsForLoading = false;

        bool IsFor(const Seat& seat) const noexcept {
            return (Account == 0 || Account == seat.Account) && (Team == TeamType{} || Team == seat.Team);
        }
    };
    void Post(Letter letter);
    void Record(const CmdDesc& message);
    BX::Network::NetMessageHandleResult Handle(const base::Ref<CmdDesc>& message,
                                               const BX::Network::HandleNetMessage& next);
    void OnClientConnected(const BX::Network::NetworkConnectInfo& info);
    void OnClientDisconnected(const BX::Network::NetworkDisconnectInfo& info);

    std::vector<Seat> m_seats;
    BX::Network::Strangers m_strangers{base::Limits::StrangersInBattle, base::Limits::StrangersPatience};
    std::vector<Letter> m_letters; // its memory stays from frame to frame
    bool m_isListening = false;
    base::Ref<BX::Network::Rudp::RudpTransportHost> m_listener;
    ZR_MultiplayerCore::ReplayRecorder m_recorder;
    base::Ptr<const Seat> m_recorded;
    base::BinaryWriter m_bytes;
};
