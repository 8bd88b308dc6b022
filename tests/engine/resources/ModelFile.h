#pragma once

#include "base/Bytes.h"

#include <string>

namespace engine {

/// Returns a model file that consists of JSON and the binary data that the JSON refers to.
inline base::Bytes MakeModelFile(std::string json, base::ByteView data) {
    json.resize((json.size() + 3) / 4 * 4, ' ');
    base::Bytes file;
    const auto put = [&](size_t number) {
        for (int shift = 0; shift < 32; shift += 8) file.push_back(uint8_t(number >> shift));
    };
    const auto add = [&](base::ByteView bytes) { file.insert(file.end(), bytes.begin(), bytes.end()); };
    constexpr size_t HeadersSize = 28; // of the file and its two parts
    add(base::AsBytes("glTF"));
    put(2); // the version of the format
    put(HeadersSize + json.size() + data.size());
    put(json.size());
    add(base::AsBytes("JSON"));
    add(base::AsBytes(json));
    put(data.size());
    add(base::AsBytes(std::string_view("BIN\0", 4)));
    add(data);
    return file;
}

}
