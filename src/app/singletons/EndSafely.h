#pragma once

#include "async/Task.h"

namespace ZR_Client {

/// A restart is the only way out of many errors, so a service that fails at its end is reported, and the others end.
Duskel::Async::Task<> EndSafely(Duskel::Async::Task<> end);
void EndSafely(const std::function<void()>& end);

}
