#pragma once

#include "client/battle/ViewFollowed.h"
#include "game/battle/session/ObjectManager.h"
#include "game/characters/CharacterHuman.h"
#include "ui/panels/Panel.h"

/// Makes the player one of his companions. When his hero has fallen, that happens by itself.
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

    // In seconds: in which he sees his hero fall, and in which a request is answered.
    static constexpr float FallTime = 1.2f, AnswerTime = 1;

    base::Ptr<ZR_Core::SessionInfoPlayer> _sessionInfo;  // none in replays
    BXList<base::Ptr<CharacterHuman>> _activeCharacters; // of the player, as they came
    float m_timeToSwitch = 0;                            // by itself
    ViewFollowed<CharacterHuman> m_characters;
};
