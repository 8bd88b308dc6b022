#pragma once

#include "base/Bytes.h"
#include "engine/assets/Asset.h"

namespace engine {

/// A file as it is: texts, and bytes that code reads by itself.
class TextAsset final : public Asset {
public:
    explicit TextAsset(base::Bytes content) noexcept : m_content(std::move(content)) {}

    base::ByteView Bytes() const noexcept { return m_content; }
    /// Without the byte-order mark that may stand before it.
    std::string_view Text() const noexcept;
    size_t MemorySize() const override { return m_content.size(); }

private:
    const base::Bytes m_content;
};

}
