#pragma once

#include "core/events/Handler.h"
#include "net/core/NetMessageHandleResult.h"

#include <mutex>

namespace BX::Network {

/// What one connection does with the messages of one class. Any thread.
class NetMessageHandlerContainer {
public:
    // T is the class of the messages. `validate` may be none; with `oneOff` the handler serves a single message.

    /// False when the same is there already.
    template <class T> bool TryAddGeneric(Handler<T&> validate, Handler<T&> handle, bool oneOff) {
        return TryAdd({std::move(validate), std::move(handle), oneOff, &Run<T>});
    }
    /// False when it isn't there.
    template <class T> bool TryRemoveGeneric(Handler<T&> validate, Handler<T&> handle, bool oneOff) {
        return TryRemove({std::move(validate), std::move(handle), oneOff, &Run<T>});
    }
    /// Calls all handlers, also when some fail.
    NetMessageHandleResult Handle(CmdDesc& message);

private:
    struct NetMessageHandlers {
        Core::AnyHandler Validate;
        Core::AnyHandler Handle;
        bool OneOff;
        void (*Run)(const NetMessageHandlers& handlers, CmdDesc& message);
        bool operator==(const NetMessageHandlers&) const = default;
    };
    /// Never changed: a handling walks the one that it found.
    struct Set : base::Object {
        std::vector<NetMessageHandlers> Items;
    };

    template <class T> static void Run(const NetMessageHandlers& handlers, CmdDesc& message) {
        if (handlers.Validate) handlers.Validate.Call<T&>(static_cast<T&>(message));
        handlers.Handle.Call<T&>(static_cast<T&>(message));
    }
    bool TryAdd(const NetMessageHandlers& handlers);
    bool TryRemove(const NetMessageHandlers& handlers);
    base::Ref<const Set> Share() const;

    mutable std::mutex m_mutex;
    base::Ref<const Set> m_set = base::Make<Set>();
};

}
