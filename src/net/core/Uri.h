#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace BX::Network {

/// The parts of an absolute URL: "wss://host:443/path?query". In the rest of the program, URLs are strings.
struct Uri {
    std::string Scheme; ///< in lower case
    std::string Host;   ///< an ASCII name, or an address without brackets
    uint16_t Port = 0;  ///< 0 if not given
    std::string Target; ///< path and query, beginning with "/"

    /// Throws FormatException if the text isn't a URL, or contains spaces or control characters.
    static Uri Parse(const std::string& text);
};

struct UriFunctions {
    /// Appends `path` to the path of the URL, with a single "/" in between. Throws like Parse.
    static std::string Append(const std::string& uri, std::string_view path);
};

}
