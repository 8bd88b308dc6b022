/*
 * Provides targets that are not characters. TargetTerrain holds its own fixed position and can
 * always be targeted, while RobDoorTarget points to a house and takes its position and validity
 * from there. TargetStub keeps the values of some other target and refuses every use as a target.
 * Code that works with ITarget can tell them apart by TargetType, except that a stub reports the
 * type of the target it was copied from.
 */
#pragma once

#include "game/battle/session/ITarget.h"

/// A point on the ground.
class TargetTerrain : public ITarget {
public:
    // The UID stays NoUID until SetUID is called.
    explicit TargetTerrain(Vector3f point) : m_position(point) {}
    /// Copies neither the rotation nor the hit position.
    TargetTerrain(const TargetTerrain& other) : m_uid(other.m_uid), m_position(other.m_position) {}

    uint32_t UID() const override { return m_uid; }
    void SetUID(uint32_t uid) override { m_uid = uid; }
    Vector3f HitPosition() const override { return m_hitPosition; }
    // Independent of Position(), which never changes.
    void SetHitPosition(Vector3f position) { m_hitPosition = position; }
    ::TargetType TargetType() const override { return ::TargetType::Target; }
    bool IsTerrain() const override { return true; }
    bool IsValid() const override { return true; }
    bool HasValidPosition() const override { return true; }
    bool IsInteractableBy(const Character&) const override { return true; }
    bool IsPossibleToInteractBy(const Character&) const override { return true; }
    Vector3f Position() const override { return m_position; }
    Quaternion Rotation() const override { return m_rotation; }
    void SetRotation(Quaternion rotation) { m_rotation = rotation; }
    /// True for another point at the same position.
    bool Equals(const ITarget& other) const override;
    std::string ToString() const override;

private:
    uint32_t m_uid = NoUID;
    // Being const, it also rules out assignment: another point needs a new target.
    const Vector3f m_position;
    Vector3f m_hitPosition;
    Quaternion m_rotation;
};

/// The door of a house that can be robbed.
class RobDoorTarget : public ITarget {
public:
    // The house must have its Desc by now, because the UID is read from it.
    explicit RobDoorTarget(::RobBuilding& robBuilding);

    const base::Ptr<::RobBuilding> RobBuilding;
    uint32_t UID() const override { return m_uid; }
    void SetUID(uint32_t uid) override { m_uid = uid; }
    // A default vector: no hit position is stored for a door.
    Vector3f HitPosition() const override { return {}; }
    ::TargetType TargetType() const override { return ::TargetType::RobBuilding; }
    bool IsTerrain() const override { return false; }
    bool IsValid() const override;
    bool HasValidPosition() const override;
    // Both questions have the same answer for a door. It depends on the session, the character and
    // the house, so it can change from one call to the next.
    bool IsInteractableBy(const Character& character) const override { return IsPossibleToInteractBy(character); }
    bool IsPossibleToInteractBy(const Character& character) const override;
    // Reads the house's Desc, as Rotation() does, so HasValidPosition() must be true before either
    // is called.
    Vector3f Position() const override;
    Quaternion Rotation() const override;
    /// True for another door target of the same house.
    bool Equals(const ITarget& other) const override;
    std::string ToString() const override;

private:
    uint32_t m_uid;
};

/// A copy of a target's state at a certain moment. It can't be targeted.
class TargetStub : public ITarget {
public:
    // Calls Position() and Rotation() at once, so the source must have a valid position at this
    // moment. Later changes to it don't reach the stub.
    explicit TargetStub(const ITarget& target)
        : m_uid(target.UID()), m_position(target.Position()), m_rotation(target.Rotation()),
          m_hitPosition(target.HitPosition()), m_targetType(target.TargetType()), m_isTerrain(target.IsTerrain()) {}

    uint32_t UID() const override { return m_uid; }
    void SetUID(uint32_t uid) override { m_uid = uid; }
    Vector3f HitPosition() const override { return m_hitPosition; }
    ::TargetType TargetType() const override { return m_targetType; }
    bool IsTerrain() const override { return m_isTerrain; }
    // False even if the source was valid, so code that checks validity before use ignores the
    // stub. The position can still be read, although HasValidPosition() is false too.
    bool IsValid() const override { return false; }
    bool HasValidPosition() const override { return false; }
    bool IsInteractableBy(const Character&) const override { return false; }
    bool IsPossibleToInteractBy(const Character&) const override { return false; }
    Vector3f Position() const override { return m_position; }
    Quaternion Rotation() const override { return m_rotation; }
    // A stub is not equal even to itself. To recognize the source, compare UIDs.
    bool Equals(const ITarget&) const override { return false; }
    std::string ToString() const override { return "TargetStub_" + std::to_string(m_uid); }

private:
    uint32_t m_uid;
    const Vector3f m_position;
    const Quaternion m_rotation;
    const Vector3f m_hitPosition;
    const ::TargetType m_targetType;
    const bool m_isTerrain;
};
