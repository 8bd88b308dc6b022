#pragma once

#include "engine/scene/Object.h"

namespace engine {

/// Shared data, such as a picture, a material, a clip or designers' settings, referenced with base::Ref. An asset class
/// describes its fields, and can then be loaded from a text file:
///
///     { "type": "ColorSettings", "Warning": [1, 0.4, 0, 1] }
class Asset : public Object {
public:
    /// The last part of its path, unless another name was set.
    const std::string& Name() const override { return m_name; }
    void SetName(std::string name) { m_name = std::move(name); }
    /// In bytes, as far as known.
    virtual size_t MemorySize() const { return 0; }
    RECORD(Asset)

protected:
    Asset() = default;

private:
    std::string m_name;
};

}
