#pragma once

#include "logging/Debug.h"

/// Runs code that belongs to one object of a battle. If it throws an exception, the other objects still run. The
/// exception is logged, which ends the game, but not a battle host.
template <class F> bool TryTo(const base::Object& owner, F run) {
    try {
        run();
        return true;
    } catch (...) {
        Debug::LogException(std::current_exception(), &owner);
        return false;
    }
}
