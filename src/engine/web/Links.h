#pragma once

#include <functional>
#include <string>

namespace engine {

/// Opens a web page or a letter to a mail address ("mailto:...") in the program that the user has for it. False for any
/// other link, and when there is no such program. `onEnd` comes on another thread, with whether it has opened.
bool OpenLink(const std::string& link, std::function<void(bool hasOpened)> onEnd = nullptr);

}
