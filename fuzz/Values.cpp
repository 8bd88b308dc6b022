/*
 * Checks that values parsed from the input survive formatting and parsing, and that conversions
 * between UTF-8 and UTF-16 agree with each other, aborting on a mismatch.
 */
#include "base/Bytes.h"
#include "base/DateTime.h"
#include "base/Decimal.h"
#include "base/Errors.h"
#include "base/Format.h"
#include "base/Text.h"

namespace {
void Require(bool holds) {
    if (!holds) std::abort();
}

/// If a text can be parsed, formatting and parsing the value again must give the same value.
template <class T> void CheckRoundTrip(std::string_view text) {
    if (const auto value = T::TryParse(text)) Require(T::Parse(value->ToString()) == *value);
}

// A format may be rejected, but only with a FormatException. Another exception would leave the
// fuzzer's entry point and end the run.
void FormatAnything(std::string_view format) {
    try {
        base::Format(format, 1.5, -7, "text", base::DateTime());
    } catch (const base::FormatException&) {
    }
}
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string_view text = base::AsText({data, size});
    CheckRoundTrip<base::Decimal>(text);
    CheckRoundTrip<base::TimeSpan>(text);
    if (const auto date = base::DateTime::TryParse(text))
        Require(base::DateTime::Parse(date->ToString(base::DateTime::Iso8601)) == *date);
    if (const auto number = base::TryParse<double>(text); number && *number == *number) // not NaN
        Require(base::Parse<double>(base::ToText(*number)) == *number);

    // The input may be invalid UTF-8, so the round trip starts from the converted units and not
    // from the input's bytes.
    const std::u16string units = base::ToUtf16(text);
    Require(base::ToUtf16(base::ToUtf8(units)) == units);
    Require(base::Utf16Length(text) == units.size());
    Require(base::Trim(text).size() <= size);
    FormatAnything(text);
    return 0;
}
