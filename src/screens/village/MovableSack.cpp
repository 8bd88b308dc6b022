/*
 * Flies a sack to a target, one step per frame along a curve, and reports the end through
 * EventMoveFinished.
 */
#include "screens/village/MovableSack.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "engine/routine/Time.h"

DESCRIBE(MovableSack, Base<UIBehaviourBase>, m_countLabel, m_sackTransitionCurve)

void MovableSack::SetResource(ZR_Core::CraftingResourceType type, int32_t amount) {
    m_resourceType = type;
    m_count = amount;
    m_countLabel->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_count"), amount));
}

/// Uses real time, since the game may be paused.
engine::Routine<> MovableSack::MoveToTargetPoint(Place target) {
    engine::SceneObject& sack = GetObject();
    // Comes before the start values are read: under the same parent, the local scales of the sack
    // and the target can be blended directly.
    sack.SetParent(target->Parent());
    const Vector3f position = sack.Position(), size = sack.LocalScale();
    const Quaternion rotation = sack.Rotation();
    const double start = engine::Time::SinceStart();
    const float length = m_sackTransitionCurve.Last().Time;
    // Also ends if the target disappears on the way. The event below is sent in that case too, so
    // listeners aren't left waiting.
    for (float elapsed = 0; elapsed < length && target; elapsed = float(engine::Time::SinceStart() - start)) {
        // SLerpUnclamped relies on this limit if the curve overshoots 1.
        const float fraction = std::clamp(m_sackTransitionCurve.At(elapsed), 0.0f, 1.0f);
        sack.SetPosition(Vector3f::Lerp(position, target->Position(), fraction));
        sack.SetRotation(Quaternion::SLerpUnclamped(rotation, target->Rotation(), fraction));
        sack.SetLocalScale(Vector3f::Lerp(size, target->LocalScale(), fraction));
        co_await engine::NextFrame();
    }
    EventMoveFinished.SafeInvoke(*this);
}
