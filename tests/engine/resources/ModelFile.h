#pragma once

#include "base/Bytes.h"

#include <string>

namespace engine {

/// Returns a model file with its design, and the binary data that the design refers to. The header contains the sizes
/// of both.
inline base::Bytes MakeModelFile(std::string design, base::ByteView numbers) {
    design.resize((design.size() + 3) / 4 * 4, ' ');
    base::Bytes file;
    const auto put = [&](size_t number) {
        for (int shift = 0; shift < 32; shift += 8) file.push_back(uint8_t(number >> shift));
    };
    const auto add = [&](base::ByteView bytes) { file.insert(file.end(), bytes.begin(), bytes.end()); };
    constexpr size_t HeaderSizes = 28;
    add(base::AsBytes("glTF"));
    put(2);
    put(HeaderSizes + design.size() + numbers.size());
    put(design.size());
    add(base::AsBytes("JSON"));
    add(base::AsBytes(design));
    put(numbers.size());
    add(base::AsBytes(std::string_view("BIN\0", 4)));
    add(numbers);
    return file;
}

}
