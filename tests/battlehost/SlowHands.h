#pragma once

#include "arena/bots/CharacterController.h"

#include <vector>

/// Plays for an account like somebody who has never seen the game: see "slow hands.json". A bot must play for the
/// account at the same time, since it chooses the next hero.
class SlowHands {
public:
    explicit SlowHands(int32_t account);
    ~SlowHands() { LetGo(); }
    void Tick(float seconds);

    std::vector<float> Lives; ///< in seconds, including the one that the end of the battle cut short

private:
    void Take(CharacterHuman& hero);
    void LetGo();

    const int32_t m_account;
    base::Ref<engine::SceneObject> m_design;
    base::Ref<Vevozu::Engine::AI::CharacterController> m_hands; // null while the player has no hero
    Subscriptions m_subscriptions;
};
