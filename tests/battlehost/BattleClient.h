/*
 * Performs the steps that bring a player into a battle: once connected, it sends the account and
 * key, answers a permission with the message that the level is loaded, and then waits for the
 * start of the game. The handlers write their results to a shared state object, which the
 * accessors read, so tests poll these while they run the host.
 */
#pragma once

#include "net/udp/RudpClient.h"
#include "protocol/battle/ConnectAnswer.h"
#include "protocol/battle/JoiningCommands.h"
#include "protocol/battle/RespawnCommands.h"
#include "protocol/login/Handshakes.h"

namespace ZR_MultiplayerCore {

/// A player's connection that joins the battle, does nothing there, and ignores all messages without a handler.
class BattleClient {
public:
    BattleClient(const std::string& url, int32_t account, std::string key, std::string platform = {})
        : BattleClient(BX::Network::Rudp::RudpConfiguration{.Url = url}, account, std::move(key), std::move(platform)) {
    }
    BattleClient(BX::Network::Rudp::RudpConfiguration configuration, int32_t account, std::string key,
                 std::string platform = {})
        : Connection(BX::Network::Rudp::CreateRudpClientConnection(std::move(configuration))) {
        // Runs the handlers first and only replaces a result that says nobody handled the message.
        Connection->UseMiddleware([](const base::Ref<CmdDesc>& message, const BX::Network::HandleNetMessage& next) {
            const auto result = next(message).GetResult();
            return Duskel::Async::Task(result.IsHandled() ? result : BX::Network::NetMessageHandleResult::Handled);
        });
        // Captures copies, since the constructor's parameters are gone when the connection opens.
        Connection->EventConnected += [=](const BX::Network::NetworkConnectInfo& info) {
            const auto request = CmdDesc::Get<CmdCanConnectDesc>();
            request->AccountID = account;
            request->SecretKey = key;
            request->DevicePlatform = platform;
            request->ProtocolVersion = CmdDesc::Version;
            info.Connection->Send(request);
        };
        Connection->EventDisconnected += [s = m_state](const auto&) { s->IsDisconnected = true; };
        Connection->AddHandler<CmdConnectAnswerDesc>([s = m_state](CmdConnectAnswerDesc& answer) {
            s->Result = answer.CanConnect;
            // A refused client sends nothing more, and its Result tells why.
            if (s->Result == CanConnectResult::Allow)
                answer.ReceiveInfo().Connection.Lock()->Send(CmdDesc::Get<CmdLevelLoadedDesc>());
        });
        Connection->AddHandler<CmdStartGameDesc>([s = m_state](CmdStartGameDesc&) { s->IsPlaying = true; });
        // Comes last, so that no event or message can arrive before its handler is there.
        Connection->Connect();
    }
    ~BattleClient() { Connection->Dispose(); }

    const base::Ref<BX::Network::ClientNetworkConnection> Connection;
    std::optional<CanConnectResult> Result() const { return m_state->Result; }
    // Turns false again when the connection ends, although the flag in the state stays set.
    bool IsPlaying() const { return m_state->IsPlaying && !m_state->IsDisconnected; }
    bool IsDisconnected() const { return m_state->IsDisconnected; }

private:
    struct State : base::Object {
        std::optional<CanConnectResult> Result;
        bool IsPlaying = false, IsDisconnected = false;
    };
    const base::Ref<State> m_state = base::Make<State>(); // the last messages may arrive after this object is destroyed
};

}
