#pragma once

#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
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

/// What outlasts a screen, and ends with the player's village.
template <class T> class KeptInVillage {
public:
    void Keep(std::optional<T> value) {
        m_value = std::move(value);
        m_village = PlayersSession().CancellationTokenSource.Token();
    }
    std::optional<T> Value() const { return m_village.IsCancellationRequested() ? std::nullopt : m_value; }

private:
    std::optional<T> m_value;
    base::CancellationToken m_village;
};
