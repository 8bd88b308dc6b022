#pragma once

#include "core/utils/Singleton.h"

namespace BX::Core {

// Calls the service that a higher layer has registered for the interface I. Returns a default value if there is no such
// service.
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
