#pragma once

#include "game/battle/session/ObjectManager.h"
#include "game/characters/CharacterHuman.h"
#include "ui/panels/Panel.h"

/// Makes the player one of his companions. When he has no hero any more, that happens by itself.
class BattleCharacterSwitchBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;
    void OnClick();
    RECORD(BattleCharacterSwitchBehaviour)

private:
    base::Ptr<ZR_Core::SessionInfoAI> FindCandidate() const;
    void SwitchTo(ZR_Core::SessionInfoAI& companion);

    static constexpr float AnswerTime = 1; // seconds in which a request is answered

    base::Ptr<ZR_Core::SessionInfoPlayer> _sessionInfo;  // none in replays
    BXList<base::Ptr<CharacterHuman>> _activeCharacters; // of the player, as they came
    float m_waitsForAnswer = 0;                          // seconds
    Followed<CharacterHuman> m_characters;
};
