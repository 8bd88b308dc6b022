#pragma once

#include "net/core/NetMessageHandleResult.h"

#include <functional>

namespace BX::Network {

class HandleNetMessage;

/// A step in the handling of received messages. It can run code before and after `next`, change its result, or skip it.
using NetMessageHandleMiddleware =
    std::function<Duskel::Async::Task<NetMessageHandleResult>(base::Ref<CmdDesc> message, HandleNetMessage next)>;

/// The remaining steps for a received message. The returned task never fails: errors are part of the result. Cheap to
/// copy.
class HandleNetMessage {
public:
    /// The last step, which passes the message to the handler classes, to the request that it answers, and to the
    /// handlers of the connection.
    HandleNetMessage() noexcept = default;
    HandleNetMessage(NetMessageHandleMiddleware middleware, HandleNetMessage next);

    Duskel::Async::Task<NetMessageHandleResult> operator()(base::Ref<CmdDesc> message) const;

private:
    struct Step;
    base::Ref<const Step> m_first;
};

}
