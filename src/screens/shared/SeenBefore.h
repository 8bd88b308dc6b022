#pragma once

#include "screens/shared/HeaderPanel.h"

#include <optional>
#include <utility>

/// What the player saw on a screen when he went on to another one. The way back leads him to it again, once.
template <class Seen> class SeenBefore {
public:
    void Keep(std::optional<Seen> seen) { m_seen = std::move(seen); }
    /// None for who comes by another way.
    std::optional<Seen> Take() {
        std::optional<Seen> seen = std::exchange(m_seen, std::nullopt);
        const auto* const header = HeaderPanel::Current();
        return header && header->IsBack ? seen : std::nullopt;
    }

private:
    std::optional<Seen> m_seen;
};
