#pragma once

#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "screens/shared/HeaderPanel.h"

#include <optional>
#include <utility>

/// Remembers what a screen showed when the player went on to another one. The back button restores it, once.
template <class State> class ReturnState {
public:
    void Save(std::optional<State> state) { m_state = std::move(state); }
    /// Returns nullopt unless the player has returned to the screen with the back button.
    std::optional<State> Restore() {
        std::optional<State> state = std::exchange(m_state, std::nullopt);
        const auto* const header = HeaderPanel::Current();
        return header && header->IsBack ? state : std::nullopt;
    }

private:
    std::optional<State> m_state;
};

/// A value that outlives its screen, but not the player's village.
template <class T> class VillageScoped {
public:
    void Set(std::optional<T> value) {
        m_value = std::move(value);
        m_villageToken = PlayerSession().CancellationTokenSource.Token();
    }
    std::optional<T> Value() const { return m_villageToken.IsCancellationRequested() ? std::nullopt : m_value; }

private:
    std::optional<T> m_value;
    base::CancellationToken m_villageToken;
};
