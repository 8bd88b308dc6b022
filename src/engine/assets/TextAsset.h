#pragma once

#include "base/Bytes.h"
#include "engine/assets/Asset.h"

namespace engine {

/// A raw file: text, or binary data that code parses itself.
class TextAsset final : public Asset {
public:
    explicit TextAsset(base::Bytes content) noexcept : m_content(std::move(content)) {}

    base::ByteView Bytes() const noexcept { return m_content; }
    /// Without a leading byte order mark.
    std::string_view Text() const noexcept;
    size_t MemorySize() const override { return m_content.size(); }

private:
    const base::Bytes m_content;
};

}
