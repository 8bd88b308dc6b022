#pragma once

#include <simdjson.h>

/// Reads all values of a JSON text without storing them, as the fastest possible reader would. Returns a sum of
/// them, so that the compiler can't leave out the reading.
inline int64_t Walk(simdjson::ondemand::value value) {
    using simdjson::ondemand::json_type;
    int64_t sum = 0;
    switch (value.type()) {
    case json_type::array:
        for (auto item : value.get_array()) sum += Walk(item.value());
        return sum;
    case json_type::object:
        for (auto field : value.get_object()) sum += Walk(field.value());
        return sum;
    case json_type::number: return static_cast<int64_t>(value.get_double().value());
    case json_type::string: return value.get_string().value().size();
    case json_type::boolean: return value.get_bool().value();
    default: return value.is_null();
    }
}
