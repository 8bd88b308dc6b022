#pragma once

#include "base/Object.h"
#include "net/core/ObjectPoolCore.h"

namespace BX::Network {

/// A kind of lightweight task that is used again and again, since a battle sends all the time:
///
///     class SentMessage final : public PooledTask<SentMessage, LightweightTask<bool>>
///
/// It goes back to its pool when the last reference to it has gone. Any thread may take one.
template <class T, class Base> class PooledTask : public Base {
protected:
    /// As good as new.
    static base::Ref<T> Take() {
        T* const idle = Pool().MayGet();
        if (!idle) return base::Make<T>();
        static_cast<PooledTask*>(idle)->Revive();
        return base::Ref<T>::Adopt(idle);
    }
    /// Lets go of what its use has left.
    virtual void Forget() noexcept = 0;

private:
    /// Never destroyed, since other threads may still send while the process ends.
    static ObjectPoolCore<T>& Pool() {
        static auto& pool = *new ObjectPoolCore<T>;
        return pool;
    }
    void Free() noexcept final {
        Forget();
        this->Reuse();
        if (T* const self = static_cast<T*>(this); !Pool().TryReturn(self)) delete self;
    }
};

}
