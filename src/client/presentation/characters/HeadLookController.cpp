#include "client/presentation/characters/HeadLookController.h"

#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "engine/routine/Time.h"

using BX::Core::Engine::InitUtils;

DESCRIBE(HeadLookController::BendingSegment, m_firstTransform, m_lastTransform, m_thresholdAngleDifference,
         m_bendingMultiplier, m_maxAngleDifference, m_maxBendingAngle, m_responsiveness, m_overrideAnimation)
DESCRIBE(HeadLookController, Base<engine::Component>, m_rootNode, m_segments, m_headLookVector, m_headUpVector,
         m_enableDisableSmooth, m_effect)

static Quaternion Inverse(Quaternion q) { return {-q.X, -q.Y, -q.Z, q.W}; }
static Quaternion Slerp(Quaternion from, Quaternion to, float part) {
    return Quaternion::SLerpUnclamped(from, to, std::clamp(part, 0.0f, 1.0f));
}
static Vector3f ProjectOnPlane(Vector3f vector, Vector3f axis) {
    return vector - axis * (Vector3f::Dot(vector, axis) / axis.sqrMagnitude());
}
/// Interpolates between two directions by rotation; `part` is from 0 to 1.
static Vector3f Slerp(Vector3f from, Vector3f to, float part) {
    const Vector3f axis = Vector3f::Cross(from, to);
    if (axis.sqrMagnitude() < 1e-10f) return to;
    return Quaternion::AngleAxis(Vector3f::Angle(from, to) * std::clamp(part, 0.0f, 1.0f), axis.normalized()) * from;
}
static Quaternion ParentRotationOf(const engine::SceneObject& object) {
    const auto parent = object.Parent();
    return parent ? parent->Rotation() : Quaternion::identity;
}

void HeadLookController::Init() {
    InitUtils::ValidateInit(*this);
    if (!m_rootNode) m_rootNode = GetObject();
    m_chains.clear();
    for (const BendingSegment& segment : m_segments) {
        Chain& chain = m_chains.emplace_back();
        const Quaternion toChain = Inverse(ParentRotationOf(*segment.m_firstTransform)) * m_rootNode->Rotation();
        chain.LookDirection = toChain * m_headLookVector.normalized();
        chain.UpDirection = chain.Up = toChain * m_headUpVector.normalized();
        for (auto joint = segment.m_lastTransform; joint; joint = joint->Parent()) {
            chain.Joints.push_back(joint);
            chain.Rotations.push_back(joint->LocalRotation());
            if (joint == segment.m_firstTransform) break;
        }
    }
}
void HeadLookController::DeInit() {
    InitUtils::ValidateDeInit(*this);
    SetTarget(nullptr);
}

void HeadLookController::SetTarget(const engine::Handle<engine::SceneObject>& target) {
    if (target) m_target = target;
    m_smoothDirection = target ? m_enableDisableSmooth : -m_enableDisableSmooth;
}

void HeadLookController::Tick() {
    const float change = m_smoothDirection * engine::Time::FrameTime();
    if (change > 0 && m_effect < 1) {
        m_effect += change * (1 - m_effect);
        if (m_effect >= 0.99f) m_effect = 1;
    } else if (change < 0 && m_effect > 0) {
        m_effect += change * m_effect;
        if (m_effect > 0.01f) return;
        m_effect = 0;
        m_target = nullptr;
    }
}

void HeadLookController::LateTick() {
    if (!m_target) return;
    for (size_t i = 0; i < m_chains.size(); i++) Bend(m_segments[int32_t(i)], m_chains[i]);
}

float HeadLookController::AngleAroundAxis(Vector3f a, Vector3f b, Vector3f axis) {
    a = ProjectOnPlane(a, axis);
    b = ProjectOnPlane(b, axis);
    const float angle = Vector3f::Angle(a, b);
    return Vector3f::Dot(axis, Vector3f::Cross(a, b)) < 0 ? -angle : angle;
}

float HeadLookController::BendingAngle(const BendingSegment& segment, float angle) {
    const float size = std::abs(angle), beyond = std::max(0.0f, size - segment.m_thresholdAngleDifference);
    const float bent = std::max(beyond * std::abs(segment.m_bendingMultiplier), size - segment.m_maxAngleDifference);
    const bool isNegative = (angle < 0) != (segment.m_bendingMultiplier < 0);
    return std::clamp(isNegative ? -bent : bent, -segment.m_maxBendingAngle, segment.m_maxBendingAngle);
}

void HeadLookController::Bend(const BendingSegment& segment, Chain& chain) {
    const float seconds = engine::Time::FrameTime();
    if (segment.m_overrideAnimation != 0)
        for (size_t i = 0; i < chain.Joints.size(); i++)
            chain.Joints[i]->SetLocalRotation(
                Slerp(chain.Joints[i]->LocalRotation(), chain.Rotations[i], segment.m_overrideAnimation * m_effect));

    const Quaternion parentRotation = ParentRotationOf(*segment.m_firstTransform);
    const Vector3f look = chain.LookDirection, up = chain.UpDirection;
    const Vector3f toTarget =
        Inverse(parentRotation) * (m_target->Position() - segment.m_lastTransform->Position()).normalized();
    const Vector3f levelToTarget = ProjectOnPlane(toTarget, up), rightOfTarget = Vector3f::Cross(up, toTarget);
    const float follow = std::min(seconds * segment.m_responsiveness, 1.0f);
    chain.AngleH += (BendingAngle(segment, AngleAroundAxis(look, toTarget, up)) - chain.AngleH) * follow;
    chain.AngleV +=
        (BendingAngle(segment, AngleAroundAxis(levelToTarget, toTarget, rightOfTarget)) - chain.AngleV) * follow;

    const Vector3f right = Vector3f::Cross(up, look);
    Vector3f bentLook = Quaternion::AngleAxis(chain.AngleH, up) * (Quaternion::AngleAxis(chain.AngleV, right) * look);
    Vector3f bentUp = up;
    Vector3f::OrthoNormalize(bentLook, bentUp);
    chain.Up = Slerp(chain.Up, bentUp, seconds * 5);
    Vector3f smoothUp = chain.Up;
    Vector3f::OrthoNormalize(bentLook, smoothUp);

    const Quaternion bend = parentRotation * Quaternion::LookRotation(bentLook, smoothUp) *
                            Inverse(parentRotation * Quaternion::LookRotation(look, up));
    const Quaternion jointBend = Slerp(Quaternion::identity, bend, m_effect / float(chain.Joints.size()));
    for (const auto& joint : chain.Joints) joint->SetRotation(jointBend * joint->Rotation());
}
