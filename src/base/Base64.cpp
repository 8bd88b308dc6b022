/*
 * Converts between bytes and Base64 with OpenSSL's block functions. The URL-safe variants only
 * swap two characters and drop or restore the padding around the standard ones. Decoding adds its
 * own checks, because the block decoder is more lenient than the format.
 */
#include "base/Base64.h"

#include "base/Errors.h"

#include <openssl/evp.h>

namespace base {

std::string ToBase64(ByteView bytes) {
    // Every started group of 3 bytes takes 4 characters: 4 bytes give (4 + 2) / 3 * 4 = 8.
    std::string text((bytes.size() + 2) / 3 * 4, '\0');
    EVP_EncodeBlock(reinterpret_cast<uint8_t*>(text.data()), bytes.data(), static_cast<int>(bytes.size()));
    return text;
}

std::string ToBase64Url(ByteView bytes) {
    std::string text = ToBase64(bytes);
    std::ranges::replace(text, '+', '-');
    std::ranges::replace(text, '/', '_');
    text.resize(std::min(text.find('='), text.size()));
    return text;
}

Bytes FromBase64Url(std::string_view text) {
    std::string digits(text);
    std::ranges::replace(digits, '-', '+');
    std::ranges::replace(digits, '_', '/');
    // Pads to a multiple of four: 6 digits become 8 with two "=".
    digits.resize((digits.size() + 3) / 4 * 4, '=');
    return FromBase64(digits);
}

Bytes FromBase64(std::string_view text) {
    std::string digits(text);
    std::erase_if(digits, [](char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; });
    const size_t padding = digits.size() - std::min(digits.find('='), digits.size());
    Bytes bytes(digits.size() / 4 * 3);
    const int count = EVP_DecodeBlock(bytes.data(), AsBytes(digits).data(), static_cast<int>(digits.size()));
    // The decoder skips anything it takes for a line ending, and accepts '=' as a digit anywhere.
    const bool paddedAtEnd = padding <= 2 && digits.ends_with(std::string_view("==").substr(0, padding));
    if (digits.size() % 4 != 0 || count != static_cast<int>(bytes.size()) || !paddedAtEnd)
        throw FormatException("The text is not valid Base64.");
    // The decoder counts padding as zero bytes: "QQ==" decodes to 3 bytes, of which 3 - 2 = 1
    // remains.
    bytes.resize(bytes.size() - padding);
    return bytes;
}

}
