#pragma once

#include <functional>
#include <string>
#include <vector>

namespace engine {

/// Starts an independent program that keeps running after this one exits. It inherits our environment variables, but no
/// open files. `program` is a path, or a name that is searched in PATH. Returns false if it doesn't exist. `onEnd` is
/// called on another thread when the program has ended.
bool StartDetached(const std::string& program, std::vector<std::string> arguments,
                   std::function<void(bool hasSucceeded)> onEnd = nullptr);

}
