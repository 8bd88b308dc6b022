#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace BX::Network {

/// The parts of an absolute address: "wss://host:443/path?query". Addresses travel as text through the program.
struct Uri {
    std::string Scheme; ///< in small letters
    std::string Host;   ///< a name in ASCII, or an address without brackets
    uint16_t Port = 0;  ///< 0: none is given
    std::string Target; ///< path and query, which begin with "/"

    /// Throws FormatException for what is no address, or has blanks or control characters in it.
    static Uri Parse(const std::string& text);
};

struct UriFunctions {
    /// The address with `path` behind its own path, and one "/" between them. Throws like Parse.
    static std::string Append(const std::string& uri, std::string_view path);
};

}
