/*
 * Shows one challenge as a selectable list row with its name, icons and countdown. The row keeps
 * just the challenge's ID and looks the challenge up again on each update, so a new status reaches
 * the caption, the timer and the state icons together. A click marks the row and reports the ID
 * through EventChallengeSelected; other rows are not unmarked here.
 */
#include "screens/challenges/ChallengeScrollItem.h"

#include "app/texts/StringExt.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "ui/touch/Control.h"

using ZR_Core::ChallengeDesc;
using ZR_Core::ChallengeStatus;

DESCRIBE(ChallengeScrollItem, Base<UIBehaviourBase>, m_challengeName, m_challengeTimerLabel, m_challengeTimer,
         m_selection, m_iconRootObject, m_challengeAttentionIcon, m_activeStateIcon, m_closeStateIcon,
         m_plannedStateIcon)

void ShowChallengeTime(const ChallengeDesc& challenge, ZRText& caption, VillageTimerBehaviour& timer) {
    const bool isPlanned = challenge.Status == ChallengeStatus::Planned;
    const bool isOver = challenge.Status == ChallengeStatus::Closed;
    const char* const when = isPlanned ? "lbl_challenge_start_time" : "lbl_challenge_end_time";
    caption.SetText(StringExt::Translate(isOver ? "lbl_challenge_ended" : when));
    timer.GetObject().SetActive(!isOver);
    timer.SetIsEnabled(!isOver);
    // A planned challenge counts down to its start, so this function must run again once it
    // becomes active. For a closed one the old finish time stays, as the timer is hidden and
    // disabled.
    if (!isOver) timer.SetFinishTime(isPlanned ? challenge.StartDate : challenge.FinishDate);
}

void ChallengeScrollItem::OnInit() {
    m_selection->SetActive(false);
    m_subscriptions.Add(Control()->EventClick, [this] { SetSelected(true); });
    m_subscriptions.Add(PlayerChallenges().EventChallengeViewChanged,
                        Method<&ChallengeScrollItem::OnChallengeViewChanged>(this));
}

void ChallengeScrollItem::SetChallenge(int32_t challengeID, const ChallengeIcons& icons) {
    // Stored first, because UpdateChallenge reads it.
    m_challengeID = challengeID;
    const auto& balanceDesc = PlayerChallenges().GetChallengeDesc(challengeID).BalanceDesc();
    icons.Show(balanceDesc, *m_iconRootObject);
    m_challengeName->SetText(TextProvider::GetChallengeName(balanceDesc));
    UpdateChallenge();
}

void ChallengeScrollItem::UpdateChallenge() {
    const ChallengeDesc& challenge = PlayerChallenges().GetChallengeDesc(m_challengeID);
    ShowChallengeTime(challenge, *m_challengeTimerLabel, *m_challengeTimer);
    // An active challenge that the player hasn't joined shows none of the three state icons.
    m_activeStateIcon->SetActive(challenge.Status == ChallengeStatus::Active &&
                                 PlayerChallenges().IsJoined(m_challengeID));
    m_closeStateIcon->SetActive(challenge.Status == ChallengeStatus::Closed);
    m_plannedStateIcon->SetActive(challenge.Status == ChallengeStatus::Planned);
    OnChallengeViewChanged(/*ignored*/ true);
}

void ChallengeScrollItem::SetSelected(bool isSelected) {
    m_selection->SetActive(isSelected);
    // Deselecting is silent; only a selection is reported.
    if (isSelected) EventChallengeSelected.SafeInvoke(m_challengeID);
}

void ChallengeScrollItem::OnChallengeViewChanged(bool) {
    // The membership test comes first, so CheckViewChallenge is asked only about challenges in the
    // collection. For others the icon is hidden.
    m_challengeAttentionIcon->SetActive(PlayerChallenges().Challenges().ContainsKey(m_challengeID) &&
                                        PlayerChallenges().CheckViewChallenge(m_challengeID));
}
