/*
 * Finds the spawn point by name on first use and keeps it, but looks the renderer up at each call,
 * because the assigned character can change.
 */
#include "tutorial/steps/TutorialCharacterRespawnContainer.h"

#include "arena/scenario/ScenarioManager.h"
#include "base/Describe.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "game/battle/IMainManager.h"

DESCRIBE(TutorialCharacterRespawnContainer, Base<engine::Component>, m_respawnPointName)

engine::Handle<RespawnPoint> TutorialCharacterRespawnContainer::RespawnPoint() {
    // A failed search isn't remembered, so the next call tries again.
    if (!m_respawnPoint) {
        // Throws std::bad_cast if the scenario manager has another type.
        auto& scenario =
            dynamic_cast<Vevozu::Engine::ScenarioManager&>(*GameProgram().SceneController()->ScenarioManager());
        m_respawnPoint = scenario.SpawnController->FindPoint(m_respawnPointName);
    }
    return m_respawnPoint;
}

engine::Handle<CharacterRenderer> TutorialCharacterRespawnContainer::CharacterRenderer() const {
    const auto renderers = CharactersRenderer::Instance();
    return m_character && renderers ? renderers->GetRenderer<::CharacterRenderer>(*m_character).Get() : nullptr;
}
