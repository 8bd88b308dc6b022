#pragma once

#include "core/utils/Singleton.h"

namespace BX::Core {

// Calls a service that may not exist: one of a higher layer, whose owner registers it as SingletonManual of its
// interface. If there is none, returns a default value.
//
//     CallIfRegistered(&IVillageCamera::SetInputEnabled, true);
//     const auto camera = CallIfRegistered(&IBattleView::MainCamera);

template <class I, class Result, class... P, class... A>
Result CallIfRegistered(Result (I::*operation)(P...), A&&... arguments) {
    const auto service = SingletonManual<I>::Instance();
    return service ? ((*service).*operation)(std::forward<A>(arguments)...) : Result();
}
template <class I, class Result, class... P, class... A>
Result CallIfRegistered(Result (I::*operation)(P...) const, A&&... arguments) {
    const auto service = SingletonManual<I>::Instance();
    return service ? ((*service).*operation)(std::forward<A>(arguments)...) : Result();
}

}

using BX::Core::CallIfRegistered;
