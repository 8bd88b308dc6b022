/*
 * Takes the key of a server link out of a URL, writes it back as a path and hides it in texts. All
 * three share the mark and the Base64 alphabet for URLs: a key is the mark and 64 characters for
 * 48 bytes, the first 32 for the server and the other 16 secret.
 */
#include "base/InviteKey.h"

#include "base/Base64.h"
#include "base/Errors.h"

namespace base {

static constexpr std::string_view Mark = "/~";
// The length in Base64, without padding.
static constexpr size_t TextSize = (InviteKey::ServerSize + InviteKey::SecretSize) / 3 * 4;

std::optional<InviteKey> InviteKey::FindIn(std::string_view url) {
    const size_t schemeEnd = url.find("://");
    // A URL without a path gives an empty view here, which the size check then rejects.
    const std::string_view path =
        schemeEnd == url.npos ? url : url.substr(std::min(url.find('/', schemeEnd + 3), url.size()));
    const std::string_view key = path.substr(0, path.find_first_of("/?#", 1));
    if (!key.starts_with(Mark) || key.size() != Mark.size() + TextSize) return std::nullopt;
    try {
        const Bytes bytes = FromBase64Url(key.substr(Mark.size()));
        if (bytes.size() != ServerSize + SecretSize) return std::nullopt;
        return InviteKey{{bytes.begin(), bytes.begin() + ServerSize}, {bytes.begin() + ServerSize, bytes.end()}};
    } catch (const FormatException&) {
        return std::nullopt;
    }
}

std::string InviteKey::ToPath() const {
    Bytes bytes = Server;
    bytes.insert(bytes.end(), Secret.begin(), Secret.end());
    return std::string(Mark) + ToBase64Url(bytes);
}

std::string InviteKey::Mask(std::string text) {
    constexpr const char* Letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_";
    for (size_t mark = text.find(Mark); mark != text.npos; mark = text.find(Mark, mark + 1)) {
        const size_t keyBegin = mark + Mark.size();
        const size_t end = std::min(text.find_first_not_of(Letters, keyBegin), text.size());
        // Shorter runs, such as "/~user", stay readable; longer ones are masked whole.
        if (end - keyBegin >= TextSize) text.replace(keyBegin, end - keyBegin, "***");
    }
    return text;
}

}
