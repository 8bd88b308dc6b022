#pragma once

#include "arena/scenario/RespawnPoint.h"
#include "client/presentation/characters/CharacterRenderer.h"
#include "game/characters/CharacterHuman.h"

/// The name by which the steps of a screen speak of a fighter who isn't there yet. One of them brings him into the
/// battle and puts him here. He stays after his death, until the next one comes.
///
///     { "name": "guard", "components": [{ "type": "TutorialCharacterRespawnContainer", "m_respawnPointName": "Gate" }]
///     }
class TutorialCharacterRespawnContainer final : public engine::Component {
public:
    const std::string& RespawnPointName() const noexcept { return m_respawnPointName; }
    /// Where he comes in; none while the arena has no point with that name.
    engine::Handle<::RespawnPoint> RespawnPoint();

    const engine::Handle<::Character>& Character() const noexcept { return m_character; }
    void SetCharacter(engine::Handle<::Character> character) { m_character = std::move(character); }
    engine::Handle<::CharacterHuman> CharacterHuman() const { return engine::As<::CharacterHuman>(m_character); }
    /// None while he isn't shown.
    engine::Handle<::CharacterRenderer> CharacterRenderer() const;
    RECORD(TutorialCharacterRespawnContainer)

private:
    std::string m_respawnPointName;

    engine::Handle<::RespawnPoint> m_respawnPoint;
    engine::Handle<::Character> m_character;
};

/// As steps name him.
using TutorialFighter = engine::Handle<TutorialCharacterRespawnContainer>;
