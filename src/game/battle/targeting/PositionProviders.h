/*
 * Describes where a character is heading: a set point or an object that may move. Object providers
 * read the position from their target on each call, so the destination follows it. Ask IsValid
 * before GetPosition, since a destination can be unset or its object can become invalid.
 */
#pragma once

#include "game/battle/session/ITarget.h"

/// The destination of a character.
class PositionProvider : public base::Object {
public:
    virtual Vector3f GetPosition() const = 0;
    virtual bool IsValid() const = 0;
    /// True if IsRun decides whether the character runs to the destination.
    virtual bool IsForceMode() const { return false; }
    virtual bool IsRun() const { return false; }
};

/// A position that isn't bound to an object.
class PointPositionProvider : public PositionProvider {
public:
    Vector3f GetPosition() const override { return m_position; }
    bool IsValid() const override { return m_valid; }
    void SetPosition(Vector3f position) {
        m_valid = true;
        m_position = position;
    }
    /// Makes the position invalid. GetPosition still returns it.
    void Reset() { m_valid = false; }

private:
    bool m_valid = false;
    Vector3f m_position;
};

class ObjectPositionProvider : public PositionProvider {
public:
    ObjectPositionProvider() = default;
    explicit ObjectPositionProvider(base::Ref<ITarget> target) : m_target(std::move(target)) {}

    const base::Ref<ITarget>& GetTarget() const { return m_target; }
    virtual void SetTarget(base::Ref<ITarget> target) { m_target = std::move(target); }
    // Needs a target; IsValid is false without one.
    Vector3f GetPosition() const override { return m_target->Position(); }
    bool IsValid() const override { return m_target && m_target->IsValid(); }

private:
    base::Ref<ITarget> m_target;
};

// Adds an optional pace to the target. With run = false the pace is still forced: IsForceMode is
// true and IsRun false, so the character isn't to run. Without that argument both are false, and
// IsRun decides nothing.
class MoveTargetProvider : public ObjectPositionProvider {
public:
    MoveTargetProvider() = default;
    explicit MoveTargetProvider(base::Ref<ITarget> target) : ObjectPositionProvider(std::move(target)) {}
    MoveTargetProvider(base::Ref<ITarget> target, bool run)
        : ObjectPositionProvider(std::move(target)), m_forceMode(true), m_run(run) {}

    bool IsForceMode() const override { return m_forceMode; }
    bool IsRun() const override { return m_run; }
    void SetTarget(base::Ref<ITarget> target) override {
        ObjectPositionProvider::SetTarget(std::move(target));
        // Drops the pace set for the previous target, which would otherwise apply to the new one.
        m_forceMode = m_run = false;
    }
    void SetTarget(base::Ref<ITarget> target, bool run) {
        ObjectPositionProvider::SetTarget(std::move(target));
        m_forceMode = true;
        m_run = run;
    }

private:
    bool m_forceMode = false;
    bool m_run = false;
};
