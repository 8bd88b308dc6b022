#pragma once

#include "net/core/NetMessageHandleResult.h"

#include <functional>

namespace BX::Network {

class HandleNetMessage;

/// A step around the handling of received messages: it may act before and after `next`, change its result, or leave it
/// out.
using NetMessageHandleMiddleware =
    std::function<Duskel::Async::Task<NetMessageHandleResult>(base::Ref<CmdDesc> message, HandleNetMessage next)>;

/// The steps that a received message still has before it. Its task never fails: an error is a result. Cheap to copy.
class HandleNetMessage {
public:
    /// Who knows the message: the handler classes, who asked for it, and the handlers of its connection.
    HandleNetMessage() noexcept = default;
    HandleNetMessage(NetMessageHandleMiddleware middleware, HandleNetMessage next);

    Duskel::Async::Task<NetMessageHandleResult> operator()(base::Ref<CmdDesc> message) const;

private:
    struct Step;
    base::Ref<const Step> m_first;
};

}
