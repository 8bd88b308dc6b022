#pragma once

#include "screens/contests/ChallengeIcons.h"
#include "screens/shared/Timers.h"

/// A challenge in the list of all.
class ChallengeScrollItem final : public UIBehaviourBase {
public:
    ActionNative<int32_t> EventChallengeSelected; ///< also when it was selected already

    void OnInit() override;
    void SetChallenge(int32_t challengeID, const ChallengeIcons& icons);
    /// Called when it has another status, and after the player has joined.
    void UpdateChallenge();
    int32_t ChallengeID() const noexcept { return m_challengeID; }
    void SetSelected(bool isSelected);
    RECORD(ChallengeScrollItem)

private:
    void OnChallengeViewChanged(bool);

    engine::Handle<ZRText> m_challengeName, m_challengeTimerLabel;
    engine::Handle<VillageTimerBehaviour> m_challengeTimer;
    engine::Handle<engine::SceneObject> m_selection, m_iconRootObject, m_challengeAttentionIcon;
    // The player takes part; it is over; it is to come.
    engine::Handle<engine::SceneObject> m_activeStateIcon, m_closeStateIcon, m_plannedStateIcon;

    int32_t m_challengeID = 0;
};

/// Until a challenge begins or ends. Once it is over, only the words stay.
void ShowChallengeTime(const ZR_Core::ChallengeDesc& challenge, ZRText& caption, VillageTimerBehaviour& timer);
