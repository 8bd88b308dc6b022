/*
 * Lets a behaviour tree from a design file steer whichever living hero an account currently has.
 * Tick compares that hero with the controlled one, releases and takes control as needed, and then
 * runs the controller. TakeControl begins a new entry in Lifetimes and Tick adds to the last one,
 * so there is one entry for each time control was taken.
 */
#include "battlehost/BeginnerBot.h"

#include "base/File.h"
#include "engine/resources/AssetLibrary.h"
#include "engine/scene/Scene.h"
#include "engine/template/DesignFile.h"
#include "engine/template/Instantiate.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterManager.h"

#include <gmock/gmock.h>

using namespace Vevozu::Engine::AI;

BeginnerBot::BeginnerBot(int32_t account) : m_account(account) {
    engine::DesignFile file{.Path = "tests/battlehost/BeginnerBot.json",
                            .FindAsset = engine::AssetLibrary::FindReferenced};
    m_behaviourTemplate = engine::ReadTemplate(base::ReadTextFile(file.Path), file);
    EXPECT_THAT(file.Errors, testing::IsEmpty());
    // A hero can also disappear between two ticks, and the controller must not keep referring to
    // it.
    m_subscriptions.Add(GameProgram().BattleController()->CharacterManager->EventCharacterDeInit,
                        [this](const CharacterHuman& hero) {
                            if (m_controller && &m_controller->Character() == &hero) ReleaseControl();
                        });
}

void BeginnerBot::Tick(float seconds) {
    // The account must belong to the current session, as the result is used without a check.
    const SessionInfoPlayer& player = *GameProgram().Session()->GetSessionInfoPlayerByAccount(m_account);
    const auto hero = GameProgram().BattleController()->CharacterManager->TryGetCharacterHuman(player.CharacterUID());
    // Without a hero, the addresses differ, so hero->Dead() isn't reached with a null reference.
    if (m_controller && (&m_controller->Character() != hero.Get() || hero->Dead())) ReleaseControl();
    if (!m_controller && hero && !hero->Dead()) TakeControl(*hero);
    if (!m_controller) return;
    m_controller->Tick();
    Lifetimes.back() += seconds;
}

void BeginnerBot::TakeControl(CharacterHuman& hero) {
    // For the hero 12, this matches names that begin with "12 - Bot". Two trees would otherwise
    // steer the same hero.
    const std::string normalBotsTree = std::to_string(hero.UID()) + " - Bot";
    for (const auto& tree : engine::Scene::FindAll<engine::BehaviourTree>())
        if (tree->GetObject().Name().starts_with(normalBotsTree)) tree->Disable();
    auto& tree = *engine::Instantiate(*m_behaviourTemplate).Get<engine::BehaviourTree>();
    tree.Load();
    auto& bots = dynamic_cast<BehaviourManager&>(*GameProgram().SceneController()->BehaviourManager());
    m_controller = base::Make<CharacterController>(tree, hero, BehaviourType::Bot, CharacterRespawnData(), bots);
    m_controller->Enable();
    Lifetimes.push_back(0);
}

void BeginnerBot::ReleaseControl() {
    if (!m_controller) return;
    m_controller->Dispose();
    // The tree's object is reached through the controller, so the reference is cleared last.
    engine::Destroy(m_controller->BehaviourTree->GetObject());
    m_controller = nullptr;
}
