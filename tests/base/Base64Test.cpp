/*
 * Converts bytes to Base64 and back, in the standard and the URL alphabet, and checks which
 * malformed texts are refused.
 */
#include "base/Base64.h"

#include "base/Errors.h"
#include "base/OpenSsl.h"

#include <gtest/gtest.h>

namespace base {
namespace {

TEST(Base64, TurnsBytesIntoTextAndBack) {
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"foob", "Zm9vYg=="}, {"\xFF\xFE\xFD", "//79"}};
    for (const auto& [bytes, text] : cases) {
        EXPECT_EQ(ToBase64(AsBytes(bytes)), text);
        EXPECT_EQ(AsText(FromBase64(text)), bytes);
    }
    // White space is skipped anywhere, even between the padding characters.
    EXPECT_EQ(AsText(FromBase64(" Zm9v\r\nYg = =\n")), "foob");
}

TEST(Base64, CanBeUsedInUrls) {
    EXPECT_EQ(ToBase64Url(AsBytes("\xFF\xFE\xFD")), "__79");
    // The text has no padding. The expected literal is split because 'f' would otherwise be read
    // as part of the hexadecimal escape.
    EXPECT_EQ(AsText(FromBase64Url("__79Zg")), "\xFF\xFE\xFD"
                                               "f");
    // The example from RFC 7636.
    const ByteView verifier = AsBytes("dBjftJeZ4CVP-mB92K27uhbUJU1p1r_wW1gFWFOEjXk");
    EXPECT_EQ(ToBase64Url(Sha256(verifier)), "E9Melhoa2OwvFrEMTJguCHaoeK1t8URWbuGJSstw-cM");
}

TEST(Base64, RejectsInvalidText) {
    // Missing padding is an error here, as are text after the padding and the URL characters '-'
    // and '_'.
    for (const char* text : {"Zg", "Zg=", "Z===", "====", "Zg==Zg==", "=Zm9", "Zm9v----", "Zm9v!AAA", "Zm9vZ-_A"})
        EXPECT_THROW(FromBase64(text), FormatException) << text;
}

}
}
