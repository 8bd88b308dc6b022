/*
 * Plays an account's hero through a behaviour tree of its own, after disabling the bot trees named
 * after that hero. Each Tick looks up the account's current hero, lets go of one that is dead or
 * replaced, takes a living one and adds the time to the last entry of Lives. The subscription also
 * lets go when the driven hero is removed between two ticks.
 */
#include "battlehost/SlowHands.h"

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

SlowHands::SlowHands(int32_t account) : m_account(account) {
    engine::DesignFile file{.Path = "tests/battlehost/slow hands.json",
                            .FindAsset = engine::AssetLibrary::FindReferred};
    m_design = engine::ReadTemplate(base::ReadTextFile(file.Path), file);
    EXPECT_THAT(file.Mistakes, testing::IsEmpty());
    m_subscriptions.Add(Main().BattleController()->CharacterManager->EventCharacterDeInit,
                        [this](const CharacterHuman& hero) {
                            if (m_hands && &m_hands->Character() == &hero) LetGo();
                        });
}

void SlowHands::Tick(float seconds) {
    const SessionInfoPlayer& player = *Main().Session()->GetSessionInfoPlayerByAccount(m_account);
    const auto hero = Main().BattleController()->CharacterManager->TryGetCharacterHuman(player.CharacterUID());
    // Without a hero, the comparison with null is already true, so hero->Dead() isn't called.
    if (m_hands && (&m_hands->Character() != hero.Get() || hero->Dead())) LetGo();
    if (!m_hands && hero && !hero->Dead()) Take(*hero);
    if (!m_hands) return;
    m_hands->Tick();
    Lives.back() += seconds;
}

void SlowHands::Take(CharacterHuman& hero) {
    // For UID 12, this matches trees whose names start with "12 - Bot", but not those of hero 112.
    const std::string usual = std::to_string(hero.UID()) + " - Bot";
    for (const auto& tree : engine::Scene::FindAll<engine::BehaviourTree>())
        if (tree->GetObject().Name().starts_with(usual)) tree->Disable();
    auto& tree = *engine::Instantiate(*m_design).Get<engine::BehaviourTree>();
    tree.Load();
    auto& bots = dynamic_cast<BehaviourManager&>(*Main().SceneController()->BehaviourManager());
    m_hands = base::Make<CharacterController>(tree, hero, BehaviourType::Bot, CharacterRespawnData(), bots);
    m_hands->Enable();
    Lives.push_back(0);
}

void SlowHands::LetGo() {
    if (!m_hands) return;
    m_hands->Dispose();
    // Take() created this object. It is reached through m_hands, so it must be destroyed before
    // the reference is cleared.
    engine::Destroy(m_hands->BehaviourTree->GetObject());
    m_hands = nullptr;
}
