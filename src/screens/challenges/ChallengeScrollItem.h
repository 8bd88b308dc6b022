#pragma once

#include "screens/challenges/ChallengeIcons.h"
#include "screens/shared/Timers.h"

/// A challenge in the list of all challenges.
class ChallengeScrollItem final : public UIBehaviourBase {
public:
    ActionNative<int32_t> EventChallengeSelected; ///< also invoked if it was already selected

    void OnInit() override;
    void SetChallenge(int32_t challengeID, const ChallengeIcons& icons);
    /// Called when the challenge's status changes or the player joins.
    void UpdateChallenge();
    int32_t ChallengeID() const noexcept { return m_challengeID; }
    void SetSelected(bool isSelected);
    RECORD(ChallengeScrollItem)

private:
    /// Shows whether the player should view this challenge. The event's argument is about all challenges together.
    void OnChallengeViewChanged(bool);

    engine::Handle<ZRText> m_challengeName, m_challengeTimerLabel;
    engine::Handle<VillageTimerBehaviour> m_challengeTimer;
    engine::Handle<engine::SceneObject> m_selection, m_iconRootObject, m_challengeAttentionIcon;
    // The player has joined; the challenge is over; it hasn't started yet.
    engine::Handle<engine::SceneObject> m_activeStateIcon, m_closeStateIcon, m_plannedStateIcon;

    int32_t m_challengeID = 0;
};

/// Shows the time until a challenge starts or ends. Once it is over, only the caption remains.
void ShowChallengeTime(const ZR_Core::ChallengeDesc& challenge, ZRText& caption, VillageTimerBehaviour& timer);
