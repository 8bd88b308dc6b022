#pragma once

namespace engine {

/// A component that moves its object about by itself, such as a body. What lies on the ground isn't painted onto it.
struct IMover {
    virtual ~IMover() = default;
};

}
