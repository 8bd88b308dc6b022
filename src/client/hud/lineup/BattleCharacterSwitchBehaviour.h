#pragma once

#include "client/battle/ViewRegistrySubscriber.h"
#include "game/battle/session/ObjectManager.h"
#include "game/characters/CharacterHuman.h"
#include "ui/panels/Panel.h"

/// The button that switches the player to one of their companions. This also happens automatically when their hero has
/// died.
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

    // In seconds: how long the player sees their hero fall, and how long a request may take.
    static constexpr float FallTime = 1.2f, AnswerTime = 1;

    base::Ptr<ZR_Core::SessionInfoPlayer> _sessionInfo;  // null in replays
    BXList<base::Ptr<CharacterHuman>> _activeCharacters; // the player's characters, in the order in which they joined
    float m_timeToSwitch = 0;                            // until the automatic switch
    ViewRegistrySubscriber<CharacterHuman> m_characters;
};
