#pragma once

#include "arena/bots/CharacterController.h"

#include <vector>

/// Plays for an account as somebody does who has never seen the game: see "slow hands.json". Meanwhile a bot has to
/// play for him, who goes on choosing which hero comes next.
class SlowHands {
public:
    explicit SlowHands(int32_t account);
    ~SlowHands() { LetGo(); }
    void Tick(float seconds);

    std::vector<float> Lives; ///< in seconds, also the one that the battle's end cut short

private:
    void Take(CharacterHuman& hero);
    void LetGo();

    const int32_t m_account;
    base::Ref<engine::SceneObject> m_design;
    base::Ref<Vevozu::Engine::AI::CharacterController> m_hands; // none while he has no hero
    Subscriptions m_subscriptions;
};
