#pragma once

#include "core/events/ViewSubscriptions.h"
#include "game/characters/Character.h"
#include "ui/panels/Panel.h"

/// Shows its object for a while after its character has been hit.
class PunchTimeBehaviour final : public UIBehaviourBase {
public:
    /// Whose hits show the object; with Always, it is visible all the time. OnLocalPlayerOrAIPunch includes hits by the
    /// player's other heroes, which the AI plays.
    INNER_ENUM(ShowingConditionType, int32_t, Always, OnAnyCharacterPunch, OnLocalPlayerPunch, OnLocalPlayerOrAIPunch)

    void SetUp(ShowingConditionType showingCondition, Character& character, float timeToHide);
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;
    bool IsShowing() const { return m_showingCondition == ShowingConditionType::Always || m_currentTime > 0; }
    RECORD(PunchTimeBehaviour)

private:
    void OnPunched(Character& target, Character& attacker, PunchInfo& punch);
    bool CountsHitsBy(const Character& attacker) const;

    ShowingConditionType m_showingCondition{};
    base::Ptr<Character> m_character;
    float m_timeToHide = 5;  // how many seconds a hit shows the object
    float m_currentTime = 0; // how many of them are left
    ViewSubscriptions m_punchSubscriptions;
};
