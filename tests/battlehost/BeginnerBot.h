#pragma once

#include "arena/bots/CharacterController.h"

#include <vector>

/// Plays for an account like somebody who has never seen the game: see BeginnerBot.json. A normal bot must play for the
/// account, too: it still chooses the heroes, but no longer controls them.
class BeginnerBot {
public:
    explicit BeginnerBot(int32_t account);
    ~BeginnerBot() { ReleaseControl(); }
    void Tick(float seconds);

    std::vector<float> Lifetimes; ///< of the heroes, in seconds, including the one that the end of the battle cut short

private:
    void TakeControl(CharacterHuman& hero);
    void ReleaseControl();

    const int32_t m_account;
    base::Ref<engine::SceneObject> m_behaviourTemplate;
    base::Ref<Vevozu::Engine::AI::CharacterController> m_controller; // null while the player has no hero
    Subscriptions m_subscriptions;
};
