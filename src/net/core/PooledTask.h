#pragma once

#include "base/Object.h"
#include "net/core/ObjectPoolCore.h"

namespace BX::Network {

/// A lightweight task that is reused, since a battle sends messages all the time:
///
///     class SentMessage final : public PooledTask<SentMessage, LightweightTask<bool>>
///
/// It returns to its pool when the last reference is released. Thread-safe.
template <class T, class Base> class PooledTask : public Base {
protected:
    /// Returns a task in its initial state.
    static base::Ref<T> Acquire() {
        T* const idle = Pool().MayGet();
        if (!idle) return base::Make<T>();
        static_cast<PooledTask*>(idle)->Revive();
        return base::Ref<T>::Adopt(idle);
    }
    /// Releases everything that is left from the last use.
    virtual void ReleaseResources() noexcept = 0;

private:
    /// Never destroyed, since other threads may still send while the process ends.
    static ObjectPoolCore<T>& Pool() {
        static auto& pool = *new ObjectPoolCore<T>;
        return pool;
    }
    void Free() noexcept final {
        ReleaseResources();
        this->Reuse(); // makes the task pending again
        if (T* const self = static_cast<T*>(this); !Pool().TryReturn(self)) delete self;
    }
};

}
