#pragma once

#include <functional>
#include <string>
#include <vector>

namespace engine {

/// Starts a program that goes on without this one, and gets nothing of it but the arguments. It is a path, or looked
/// for in PATH. False when there is none. `onEnd` comes on another thread, with whether the program has done its work.
bool StartAlone(const std::string& program, std::vector<std::string> arguments,
                std::function<void(bool hasDone)> onEnd = nullptr);

}
