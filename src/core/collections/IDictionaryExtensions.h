#pragma once

#include "base/Json.h"

namespace BX::Core {

/// Reads fields from the answers of platform services, which may lack a field or have another kind of value there.
/// The plain forms then throw InvalidCastException, and those named Try give none.
///
/// Numbers also come from texts, fractions are cut off, and a bool is also a number that isn't 0. A text must be one.
struct IDictionaryExtensions {
    static std::string GetString(const base::Json& dictionary, std::string_view fieldName);
    static bool GetBool(const base::Json& dictionary, std::string_view fieldName);
    static int32_t GetInt(const base::Json& dictionary, std::string_view fieldName);
    /// A negative fraction is cut off and taken as its 64 bits.
    static uint64_t GetULong(const base::Json& dictionary, std::string_view fieldName);
    static const base::Json::Array& GetList(const base::Json& dictionary, std::string_view fieldName);
    static const base::Json& GetDictionary(const base::Json& dictionary, std::string_view fieldName);

    static std::optional<std::string> GetStringTry(const base::Json& dictionary, std::string_view fieldName);
    static std::optional<bool> GetBoolTry(const base::Json& dictionary, std::string_view fieldName);
    static std::optional<int64_t> GetLongTry(const base::Json& dictionary, std::string_view fieldName);
};

}
