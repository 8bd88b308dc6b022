#pragma once

#include "core/events/Event.h"
#include "net/core/CmdDesc.h"

/// Used by a tutorial step that itself determines the results of the player's actions: while this object exists, it
/// receives the messages about them instead of the host. Messages that the host needs anyway are sent with
/// PlayerSession().SendToHost.
class HostInterceptor {
public:
    explicit HostInterceptor(Handler<base::Ref<BX::Network::CmdDesc>> onMessage);
    HostInterceptor(const HostInterceptor&) = delete;
    ~HostInterceptor();

private:
    Subscriptions m_subscriptions;
};
