/*
 * Rolls dice by playing clips one after another in a routine, while the clips themselves drive the
 * visible face through m_face and m_turns. SetStatsValue either starts a roll or shows the result
 * at once, and OnDiceStopped completes the display when the clip of a face ends. Each
 * SetStatsValue first stops the earlier routine, so two rolls don't compete for the same
 * animation.
 */
#include "screens/arsenal/dice/Dice.h"

#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "core/utils/RandomUtils.h"

namespace ZR_Client::UI::Village {

using BX::Core::RandomUtils;

DESCRIBE(RollingDie, Base<UIBehaviourBase>, m_effectDice, m_anim, m_picture, m_faces, m_face, m_turns, m_rotateAnimName,
         m_variantsCount, m_maxRotationsCount, OPERATION(OnDiceStopped))
DESCRIBE(UIDiceBehaviour, Base<RollingDie>, m_failAnimName, m_counter, m_soundDice, m_soundDiceFinish)
DESCRIBE(UIDiceHistoryBehaviour, Base<RollingDie>, m_resultAnimation, m_succesRollAnimName, m_failedRollAnimName)

std::string RollingDie::ClipOf(int32_t face) const {
    return base::Format("dice_number{0}_random{1}", face, RandomUtils::GetRandomNumber(1, m_variantsCount + 1));
}

/// Rolls the die from each face to an adjacent one.
void RollingDie::OnLate() {
    // Neighbours in this ring never add up to 7, so they are adjacent on a standard die, also from
    // 4 back to 1. With m_face 3 and 2 turns left, index 2 + 2 gives face 5; 1 turn left gives 6,
    // and 0 gives 3 itself.
    static constexpr std::array RollOrder{1, 2, 3, 6, 5, 4};
    const auto index = std::ranges::find(RollOrder, m_face) - RollOrder.begin();
    m_picture->Sprite = m_faces[RollOrder[(index + m_turns) % RollOrder.size()] - 1];
}

engine::Routine<> RollingDie::PlayToEnd(std::string clip) {
    // RollTo plays the same clip several times in a row, so each run has to start from the
    // beginning.
    m_anim->Rewind(clip);
    m_anim->Play(clip);
    while (m_anim->IsMoving()) co_await engine::NextFrame();
}

engine::Routine<> RollingDie::RollTo(int32_t face) {
    for (int32_t i = RandomUtils::GetRandomNumber(1, m_maxRotationsCount + 1); i > 0; --i) {
        m_face = RandomUtils::GetRandomNumber(1, m_faces.Count() + 1); // otherwise all dice would roll alike
        co_await PlayToEnd(m_rotateAnimName);
    }
    co_await PlayToEnd(ClipOf(face));
}

void RollingDie::ShowFace(int32_t face) {
    // Kept in a variable because ClipOf picks a random variant: a second call could name a
    // different clip from the one played.
    const std::string clip = ClipOf(face);
    if (!m_anim->Play(clip)) return;
    // Jumps to the end of the clip and applies that pose before stopping, so the die rests as it
    // would after a roll.
    m_anim->State(clip)->SetNormalizedTime(1);
    m_anim->Sample();
    m_anim->Stop();
}

// ---- Dice of the current level

void UIDiceBehaviour::SetStatsValue(int32_t value, int32_t prevValue, float step, bool force, const std::string& unit) {
    StopAllRoutines();
    m_value = value;
    m_previousValue = prevValue;
    // Activation comes before the check of the hierarchy, which would otherwise still see a hidden
    // die and skip the roll.
    GetObject().SetActive(value != 0);
    m_isRolling = value != 0 && !force && GetObject().IsActiveInHierarchy();
    m_counter->GetObject().SetActive(value != 0 && !m_isRolling);
    if (value == 0) return;
    m_counter->SetText("x" + StringExt::SetMessageArgs(StringExt::Translate(unit),
                                                       Utils::StringUtils::FormatNumberByDigitNumber3(step, 1)));
    if (!m_isRolling) return ShowFace(value);
    m_soundDice.TryPlay(*this);
    StartRoutine(Roll());
}

/// If the throw isn't better, the host only sends the previous result, which still counts. So the die first shows any
/// number up to that.
engine::Routine<> UIDiceBehaviour::Roll() {
    const bool isBetter = m_value > m_previousValue;
    // With a previous 4 and a value of 4, the die may land on 2, report false, play the failure
    // clip and return to 4. A first throw has a previous 0, so any positive value is better and
    // the random range is never empty.
    co_await RollTo(isBetter ? m_value : RandomUtils::GetRandomNumber(1, m_previousValue + 1));
    OnDiceRollVisualizationComplete.SafeInvoke(isBetter);
    if (isBetter) co_return;
    co_await PlayToEnd(m_failAnimName);
    ShowFace(m_previousValue);
}

void UIDiceBehaviour::OnDiceStopped() {
    if (m_value == 6) {
        m_effectDice.TryPlayEffect();
        m_soundDiceFinish.TryPlay(*this);
    }
    m_counter->GetObject().SetActive(true);
    // The flag is cleared before the event, so listeners already see IsRolling() as false, and a
    // repeated call doesn't report the same throw twice.
    if (std::exchange(m_isRolling, false)) EventStopped.SafeInvoke();
}

// ---- Dice of earlier levels

void UIDiceHistoryBehaviour::SetStatsValue(int32_t animatedValue, int32_t finalValue, bool successfulRoll,
                                           bool animated) {
    StopAllRoutines();
    m_rolledValue = animatedValue;
    m_finalValue = finalValue;
    m_isBetter = successfulRoll;
    GetObject().SetActive(finalValue != 0);
    if (finalValue == 0) return;
    if (animated && GetObject().IsActiveInHierarchy())
        StartRoutine(RollTo(animatedValue));
    else
        ShowFace(finalValue);
}

void UIDiceHistoryBehaviour::OnDiceStopped() {
    if (m_rolledValue == 6) m_effectDice.TryPlayEffect();
    // If 2 was rolled but 5 is kept, the die switches from 2 to 5 here, before the animation for
    // success or failure plays.
    if (m_rolledValue != m_finalValue) ShowFace(m_finalValue);
    m_resultAnimation->Play(m_isBetter ? m_succesRollAnimName : m_failedRollAnimName);
}

}
