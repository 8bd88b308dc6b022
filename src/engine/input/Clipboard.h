#pragma once

#include <string>

namespace engine {

/// The text that programs exchange by copy and paste. Without a window, only this program uses it.
struct Clipboard {
    static std::string Text();
    static void Set(const std::string& text);
};

}
