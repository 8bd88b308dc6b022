#pragma once

#include "logging/Debug.h"

/// Runs what belongs to one object of a battle. Its failure is logged, and keeps nothing of all others from running.
template <class F> bool TryTo(const base::Object& whose, F run) {
    try {
        run();
        return true;
    } catch (...) {
        Debug::LogException(std::current_exception(), &whose);
        return false;
    }
}
