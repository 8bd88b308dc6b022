#pragma once

namespace engine {

/// The sizes that an element on a canvas requests along one axis.
struct SizeHint {
    float Min = 0;
    float Preferred = 0;
    float Flexible = 0; // its share of any extra space
};

}
