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
    /// A negative fraction is truncated, and its 64 bits are reinterpreted as unsigned.
    static uint64_t GetULong(const base::Json& dictionary, std::string_view fieldName);
    static const base::Json::Array& GetList(const base::Json& dictionary, std::string_view fieldName);
    static const base::Json& GetDictionary(const base::Json& dictionary, std::string_view fieldName);

    static std::optional<std::string> GetStringTry(const base::Json& dictionary, std::string_view fieldName);
    static std::optional<bool> GetBoolTry(const base::Json& dictionary, std::string_view fieldName);
    static std::optional<int64_t> GetLongTry(const base::Json& dictionary, std::string_view fieldName);
};

}
