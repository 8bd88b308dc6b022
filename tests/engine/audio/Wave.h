#pragma once

#include "base/Bytes.h"

#include <cmath>

namespace engine {

/// Returns a mono tone as a WAV file.
inline base::Bytes MakeWave(float seconds) {
    constexpr int Rate = 8000;
    const int count = int(Rate * seconds);
    base::Bytes file;
    const auto put = [&](int number, int size) {
        for (int i = 0; i < size; ++i) file.push_back(uint8_t(uint32_t(number) >> 8 * i));
    };
    const auto text = [&](std::string_view name) { file.insert(file.end(), name.begin(), name.end()); };
    text("RIFF");
    put(36 + count * 2, 4);
    text("WAVEfmt ");
    // The size of this header, PCM, one channel, samples and bytes per second, bytes and bits per sample.
    for (const auto& [number, size] : {std::pair(16, 4), {1, 2}, {1, 2}, {Rate, 4}, {Rate * 2, 4}, {2, 2}, {16, 2}})
        put(number, size);
    text("data");
    put(count * 2, 4);
    for (int i = 0; i < count; ++i) put(int(20000 * std::sin(i * 0.3)), 2);
    return file;
}

}
