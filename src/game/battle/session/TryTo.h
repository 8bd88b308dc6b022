#pragma once

#include "logging/Debug.h"

/// Runs code that belongs to one object of a battle. An exception is logged, and doesn't prevent other objects from
/// running.
template <class F> bool TryTo(const base::Object& owner, F run) {
    try {
        run();
        return true;
    } catch (...) {
        Debug::LogException(std::current_exception(), &owner);
        return false;
    }
}
