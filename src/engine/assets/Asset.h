#pragma once

#include "engine/scene/Object.h"

namespace engine {

/// Shared data: a picture, a material, a clip, the settings of designers. Held by base::Ref. A class of assets
/// describes its fields, and can then be read from a text file:
///
///     { "type": "ColorSettings", "Warning": [1, 0.4, 0, 1] }
class Asset : public Object {
public:
    /// The last part of its path, unless it was given another name.
    const std::string& Name() const override { return m_name; }
    void SetName(std::string name) { m_name = std::move(name); }
    /// In bytes, as far as it is known.
    virtual size_t MemorySize() const { return 0; }
    RECORD(Asset)

protected:
    Asset() = default;

private:
    std::string m_name;
};

}
