#pragma once

#include "core/utils/Singleton.h"

namespace BX::Core {

// How code reaches what comes later, and may not be there: a service that its owner registers as SingletonManual of its
// interface. Without one, the answer is an empty value.
//
//     Ask(&IVillageCamera::SetInputEnabled, true);
//     const auto camera = Ask(&IBattleView::MainCamera);

template <class I, class Result, class... P, class... A> Result Ask(Result (I::*operation)(P...), A&&... arguments) {
    const auto service = SingletonManual<I>::Instance();
    return service ? ((*service).*operation)(std::forward<A>(arguments)...) : Result();
}
template <class I, class Result, class... P, class... A>
Result Ask(Result (I::*operation)(P...) const, A&&... arguments) {
    const auto service = SingletonManual<I>::Instance();
    return service ? ((*service).*operation)(std::forward<A>(arguments)...) : Result();
}

}

using BX::Core::Ask;
