#pragma once

#include "core/events/Event.h"
#include "net/core/CmdDesc.h"

/// A lesson that decides what comes of the player's deeds: while this exists, it takes the words in which they are told
/// to the host. What he has to hear all the same, the lesson sends him with PlayersSession().SendToHost.
class InPlaceOfHost {
public:
    explicit InPlaceOfHost(Handler<base::Ref<BX::Network::CmdDesc>> take);
    InPlaceOfHost(const InPlaceOfHost&) = delete;
    ~InPlaceOfHost();

private:
    Subscriptions m_subscriptions;
};
