#pragma once

#include "WebServer.h"

/// Runs peer.py, a WebSocket server that shares no code with the game.
class PeerServer {
public:
    PeerServer() {
        MakeCertificate(Folder);
        m_process.emplace(std::vector<std::string>{"/usr/bin/python3", "tests/net/websockets/peer.py",
                                                   std::to_string(m_httpListener.Socket),
                                                   std::to_string(m_httpsListener.Socket), Folder.Path});
    }
    std::string Url(const std::string& path) const { return "ws://localhost:" + m_httpListener.Port + path; }
    std::string SecureUrl(const std::string& path, const std::string& host = "localhost") const {
        return "wss://" + host + ":" + m_httpsListener.Port + path;
    }
    void Stop() { m_process->Stop(); }

    TempFolder Folder;

private:
    Listener m_httpListener, m_httpsListener;
    std::optional<ChildProcess> m_process;
};
