#pragma once

namespace engine {

/// Implemented by components that move their object by themselves, such as rigid bodies. Ground decals aren't drawn on
/// such objects.
struct IMover {
    virtual ~IMover() = default;
};

}
