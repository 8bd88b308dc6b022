#pragma once

#include "base/Json.h"

namespace BX::Core {

/// Reads fields from the responses of platform services. If a field is missing or has another type, the plain functions
/// throw InvalidCastException, and those with Try return nullopt.
///
/// Numbers are also read from strings, fractions are truncated, and a number other than 0 is also read as true. Strings
/// are only read from strings.
struct IDictionaryExtensions {
    static std::string GetString(const base::Json& dictionary, std::string_view fieldName);
    static bool GetBool(const base::Json& dictionary, std::string_view fieldName);
    static int32_t GetInt(const base::Json& dictionary, std::string_view fieldName);
    /// Converts a negative fraction to int64_t and then to uint64_t, so -1.5 becomes the largest uint64_t.
    static uint64_t GetULong(const base::Json& dictionary, std::string_view fieldName);
    static const base::Json::Array& GetList(const base::Json& dictionary, std::string_view fieldName);
    static const base::Json& GetDictionary(const base::Json& dictionary, std::string_view fieldName);

    static std::optional<std::string> GetStringTry(const base::Json& dictionary, std::string_view fieldName);
    static std::optional<bool> GetBoolTry(const base::Json& dictionary, std::string_view fieldName);
    static std::optional<int64_t> GetLongTry(const base::Json& dictionary, std::string_view fieldName);
};

}
