/*
 * Keeps an object active for some seconds after a hit on its character that meets the showing
 * condition. SetUp stores the condition and subscribes to the hits, OnPunched starts the
 * countdown, and Tick runs it down and switches the object off at its end.
 */
#include "client/hud/health/PunchTimeBehaviour.h"

#include "app/profile/Profile.h"
#include "base/Describe.h"
#include "game/battle/session/TimeManager.h"

DESCRIBE(PunchTimeBehaviour, Base<UIBehaviourBase>)

void PunchTimeBehaviour::SetUp(ShowingConditionType showingCondition, Character& character, float timeToHide) {
    m_punchSubscriptions.Clear();
    m_showingCondition = showingCondition;
    m_character = &character;
    m_timeToHide = timeToHide;
    m_punchSubscriptions.Add(character.EventCharacterPunched, Method<&PunchTimeBehaviour::OnPunched>(this));
}

void PunchTimeBehaviour::OnInit() { GetObject().SetActive(IsShowing()); }

void PunchTimeBehaviour::OnDeInit() {
    m_punchSubscriptions.Clear();
    m_character = nullptr;
}

void PunchTimeBehaviour::OnPunched(Character& target, Character& attacker, PunchInfo&) {
    if (target.UID() != m_character->UID() || !CountsHitsBy(attacker)) return;
    // A new hit restarts the countdown instead of adding to it: with 5 seconds per hit and 2 left,
    // the result is 5, not 7.
    m_currentTime = m_timeToHide;
    GetObject().SetActive(true);
}

bool PunchTimeBehaviour::CountsHitsBy(const Character& attacker) const {
    switch (m_showingCondition) {
    case ShowingConditionType::OnLocalPlayerPunch: return attacker.IsLocalPlayer();
    case ShowingConditionType::OnLocalPlayerOrAIPunch:
        return attacker.AccountID() == Profile::Instance().AuthenticationSettings.PlayerID;
    default: return true;
    }
}

void PunchTimeBehaviour::Tick() {
    // The first test makes the object switch off once per countdown, not in every later tick.
    if (m_currentTime <= 0 || m_showingCondition == ShowingConditionType::Always) return;
    m_currentTime -= TimeManager::DeltaTime;
    if (m_currentTime <= 0) GetObject().SetActive(false);
}
