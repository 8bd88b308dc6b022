#pragma once

#include "base/Record.h"

namespace engine {

/// Components from 0 to 1, or above for glowing colours. In templates: [1, 0.4, 0, 1].
struct Color {
    float Red = 1, Green = 1, Blue = 1, Opacity = 1;
    bool operator==(const Color&) const = default;
    friend Color operator*(Color a, Color b) {
        return {a.Red * b.Red, a.Green * b.Green, a.Blue * b.Blue, a.Opacity * b.Opacity};
    }
    RECORD(Color)
};

}
