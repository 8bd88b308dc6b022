#pragma once

#include "core/events/Handler.h"
#include "net/core/NetMessageHandleResult.h"

#include <mutex>

namespace BX::Network {

/// The handlers of a connection for one class of messages. Thread-safe.
class NetMessageHandlerContainer {
public:
    // T is the class of the messages. `validate` is optional. With `oneOff`, the handler is removed after one message.

    /// Returns false if the same handler was already added.
    template <class T> bool TryAddGeneric(Handler<T&> validate, Handler<T&> handle, bool oneOff) {
        return TryAdd({std::move(validate), std::move(handle), oneOff, &Run<T>});
    }
    /// Returns false if it wasn't added.
    template <class T> bool TryRemoveGeneric(Handler<T&> validate, Handler<T&> handle, bool oneOff) {
        return TryRemove({std::move(validate), std::move(handle), oneOff, &Run<T>});
    }
    /// Calls all handlers, even if some fail.
    NetMessageHandleResult Handle(CmdDesc& message);

private:
    struct NetMessageHandlers {
        Core::AnyHandler Validate;
        Core::AnyHandler Handle;
        bool OneOff;
        void (*Run)(const NetMessageHandlers& handlers, CmdDesc& message); // Run<T> for the messages' class
        bool operator==(const NetMessageHandlers&) const = default;
    };
    /// Immutable, so that handlers can be added or removed while others run.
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
