#include "net/connections/Scene.h"
#include "net/websockets/WebSocketClient.h"
#include "standin/WebSocketListener.h"

namespace BX::Network::test {
namespace {

using base::Ref;

/// Keeps the server's end for the test.
class Guest : public StandIn::IService {
public:
    void Accept(Ref<INetTransport> client) override {
        std::lock_guard guard(m_mutex);
        m_client = std::move(client);
    }
    void Stop() override {
        if (const auto client = Client()) Duskel::Async::Ignore(client->DisposeAsync());
    }
    Ref<INetTransport> Client() const {
        std::lock_guard guard(m_mutex);
        return m_client;
    }

private:
    mutable std::mutex m_mutex;
    Ref<INetTransport> m_client;
};

/// A line over a real connection.
Line WebSocketLine() {
    const auto guest = base::Make<Guest>();
    const auto listener =
        std::make_shared<StandIn::WebSocketListener>(StandIn::WebSocketListener::Services{{"/", guest}});
    return {base::Make<WebSockets::WebSocketClient>(WebSockets::WebSocketClientConfiguration{.Url = listener->Url()}),
            [guest, listener] { return guest->Client(); }};
}

TEST(WebSocketTransport, EndsLikeEveryOther) { TestEndings(WebSocketLine); }

}
}
