#pragma once

namespace engine {

/// How large something on a canvas would be, along one axis.
struct SizeWish {
    float Min = 0;
    float Preferred = 0;
    float Flexible = 0; // its share of the room that is left
};

}
