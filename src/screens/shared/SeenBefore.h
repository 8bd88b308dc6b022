#pragma once

#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "screens/shared/HeaderPanel.h"

#include <optional>
#include <utility>

/// Remembers what a screen showed when the player went on to another one. The back button restores it, once.
template <class Seen> class SeenBefore {
public:
    void Keep(std::optional<Seen> seen) { m_seen = std::move(seen); }
    /// Returns nullopt if the player hasn't come here with the back button.
    std::optional<Seen> Take() {
        std::optional<Seen> seen = std::exchange(m_seen, std::nullopt);
        const auto* const header = HeaderPanel::Current();
        return header && header->IsBack ? seen : std::nullopt;
    }

private:
    std::optional<Seen> m_seen;
};

/// A value that outlives its screen, but not the player's village.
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
