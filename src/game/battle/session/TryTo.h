#pragma once

#include "logging/Debug.h"

/// Runs code that belongs to one object of a battle. If the code throws an exception, logs the exception and returns
/// false. On a battle host, the other objects continue. In the game, a logged exception ends the program.
template <class F> bool TryTo(const base::Object& owner, F run) {
    try {
        run();
        return true;
    } catch (...) {
        Debug::LogException(std::current_exception(), &owner);
        return false;
    }
}
