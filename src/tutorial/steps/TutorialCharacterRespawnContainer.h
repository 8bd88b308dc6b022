#pragma once

#include "arena/scenario/RespawnPoint.h"
#include "client/presentation/characters/CharacterRenderer.h"
#include "game/characters/CharacterHuman.h"

/// Lets the steps of a tutorial screen refer to a character that doesn't exist yet. One of the steps spawns the
/// character and assigns it here. It stays assigned after its death, until another character replaces it.
///
///     { "name": "guard", "components": [
///         { "type": "TutorialCharacterRespawnContainer", "m_respawnPointName": "Gate" }] }
class TutorialCharacterRespawnContainer final : public engine::Component {
public:
    const std::string& RespawnPointName() const noexcept { return m_respawnPointName; }
    /// The spawn point, or null if the arena has none with this name.
    engine::Handle<::RespawnPoint> RespawnPoint();

    const engine::Handle<::Character>& Character() const noexcept { return m_character; }
    void SetCharacter(engine::Handle<::Character> character) { m_character = std::move(character); }
    engine::Handle<::CharacterHuman> CharacterHuman() const { return engine::As<::CharacterHuman>(m_character); }
    /// Null while the character isn't visible.
    engine::Handle<::CharacterRenderer> CharacterRenderer() const;
    RECORD(TutorialCharacterRespawnContainer)

private:
    std::string m_respawnPointName;

    engine::Handle<::RespawnPoint> m_respawnPoint;
    engine::Handle<::Character> m_character;
};

/// How steps refer to a character.
using TutorialCharacter = engine::Handle<TutorialCharacterRespawnContainer>;
