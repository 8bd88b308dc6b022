#pragma once

#include "async/Task.h"

namespace ZR_Client {

/// Ends a part of the game, such as a service. If that fails, reports the error and returns normally, so that the other
/// parts are ended, too: a restart is the only way out of many errors, and it must work.
Duskel::Async::Task<> EndSafely(Duskel::Async::Task<> end);
void EndSafely(const std::function<void()>& end);

}
