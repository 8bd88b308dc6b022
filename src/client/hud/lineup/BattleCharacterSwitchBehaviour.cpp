#include "client/hud/lineup/BattleCharacterSwitchBehaviour.h"

#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/input/InputController.h"
#include "engine/routine/Time.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/ChangeSoulController.h"
#include "game/characters/CharacterManager.h"

DESCRIBE(BattleCharacterSwitchBehaviour, Base<UIBehaviourBase>, OPERATION(OnClick))

void BattleCharacterSwitchBehaviour::OnInit() {
    GetObject().SetActive(false);
    if (GameProgram().IsReplay()) return;
    _sessionInfo = &LocalPlayerInfo();
    m_characters.Start(
        *GameProgram().BattleController()->CharacterManager,
        [this](CharacterHuman& character, ViewSubscriptions&) {
            if (character.AccountID() == _sessionInfo->AccountID) _activeCharacters.Add(&character);
        },
        [this](CharacterHuman& character) { _activeCharacters.Remove(&character); });
}

void BattleCharacterSwitchBehaviour::OnDeInit() {
    m_characters.Stop();
    _activeCharacters.Clear();
    _sessionInfo = nullptr;
}

void BattleCharacterSwitchBehaviour::Tick() {
    if (!_sessionInfo) return;
    const auto candidate = FindCandidate();
    GetObject().SetActive(bool(candidate));
    m_timeToSwitch = _sessionInfo->CharacterValid() ? FallTime : m_timeToSwitch - engine::Time::FrameTime();
    if (candidate && !_sessionInfo->CharacterValid() && m_timeToSwitch <= 0) SwitchTo(*candidate);
}

void BattleCharacterSwitchBehaviour::OnClick() {
    if (const auto candidate = _sessionInfo ? FindCandidate() : nullptr) SwitchTo(*candidate);
}

/// Of the companions that the player can switch to, returns the one that joined last.
base::Ptr<SessionInfoAI> BattleCharacterSwitchBehaviour::FindCandidate() const {
    base::Ptr<SessionInfoAI> candidate;
    for (const auto& character : _activeCharacters) {
        auto* const companion = dynamic_cast<SessionInfoAI*>(character->SessionInfo.Get());
        if (!character->Dead() && companion &&
            GameProgram().BattleController()->ChangeSoulController->CanChangeSoul(*companion))
            candidate = companion;
    }
    return candidate;
}

void BattleCharacterSwitchBehaviour::SwitchTo(SessionInfoAI& companion) {
    m_timeToSwitch = AnswerTime; // before the next attempt
    PlayerInput().ChangeSoul(*_sessionInfo, companion);
}
