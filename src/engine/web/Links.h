#pragma once

#include <functional>
#include <string>

namespace engine {

/// Opens a web page, or a new message to an e-mail address ("mailto:..."), in the user's default program. Returns false
/// for any other link, and if xdg-open isn't installed. Otherwise, `onEnd` is called later, on another thread.
bool OpenLink(const std::string& link, std::function<void(bool hasOpened)> onEnd = nullptr);

}
