#include "core/collections/IDictionaryExtensions.h"

namespace BX::Core {

namespace {
/// Returns `value`, which is an optional or a pointer. Throws if it is empty.
auto RequireValue(auto value) {
    if (!value) throw base::InvalidCastException("something wrong"); // the text is fixed
    return value;
}

template <class T> std::optional<T> TryGetNumber(const base::Json& value) {
    const double* fraction = value.As<double>();
    return fraction ? base::Json(std::trunc(*fraction)).TryGet<T>() : value.TryGet<T>();
}
}

std::string IDictionaryExtensions::GetString(const base::Json& dictionary, std::string_view fieldName) {
    return *RequireValue(dictionary[fieldName].As<std::string>());
}

bool IDictionaryExtensions::GetBool(const base::Json& dictionary, std::string_view fieldName) {
    return *RequireValue(GetBoolTry(dictionary, fieldName));
}

int32_t IDictionaryExtensions::GetInt(const base::Json& dictionary, std::string_view fieldName) {
    return *RequireValue(TryGetNumber<int32_t>(dictionary[fieldName]));
}

uint64_t IDictionaryExtensions::GetULong(const base::Json& dictionary, std::string_view fieldName) {
    const base::Json& value = dictionary[fieldName];
    const double* fraction = value.As<double>();
    if (fraction && *fraction < 0) return static_cast<uint64_t>(*RequireValue(TryGetNumber<int64_t>(value)));
    return *RequireValue(TryGetNumber<uint64_t>(value));
}

const base::Json::Array& IDictionaryExtensions::GetList(const base::Json& dictionary, std::string_view fieldName) {
    return *RequireValue(dictionary[fieldName].As<base::Json::Array>());
}

const base::Json& IDictionaryExtensions::GetDictionary(const base::Json& dictionary, std::string_view fieldName) {
    const base::Json& value = dictionary[fieldName];
    RequireValue(value.As<base::Json::Object>());
    return value;
}

std::optional<std::string> IDictionaryExtensions::GetStringTry(const base::Json& dictionary,
                                                               std::string_view fieldName) {
    const auto* text = dictionary[fieldName].As<std::string>();
    return text ? std::optional(*text) : std::nullopt;
}

std::optional<bool> IDictionaryExtensions::GetBoolTry(const base::Json& dictionary, std::string_view fieldName) {
    return dictionary[fieldName].TryGet<bool>();
}

std::optional<int64_t> IDictionaryExtensions::GetLongTry(const base::Json& dictionary, std::string_view fieldName) {
    return TryGetNumber<int64_t>(dictionary[fieldName]);
}

}
