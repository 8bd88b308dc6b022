/*
 * Stands in for a breakable object of the game world and its physical body in one. It reports
 * fixed properties to the game and keeps just the position and whether it is intact, both public
 * so that tests can read or change them. It doesn't count hits itself: the game reads the
 * durability and switches the object off through SetEnabled.
 */
#pragma once

#include "game/battle/world/Breakables.h"

/// A barrel, a box or a gate that breaks after three hits. It has a row of attack positions on each side.
struct TestBreakable : IBreakablePoint, IPhysicBreakable {
    TestBreakable(BreakableViewType type, TeamType team, Vector3f position)
        : Type(type), Team(team), BodyPosition(position) {}
    uint32_t GetUID() const override { return NoUID; }
    const std::string& Name() const override { return m_name; }
    BreakableViewType BreakableType() const override { return Type; }
    int32_t Durability() const override { return 3; }
    TeamType TeamID() const override { return Team; }
    int32_t DefenseGroupId() const override { return 1; }
    const BXList<int32_t>& DefendersGroupIds() const override { return m_defenders; }

    void Init() override {}
    void DeInit() override {}
    Vector3f Position() const override { return BodyPosition; }
    void SetPosition(Vector3f position) override { BodyPosition = position; }
    Quaternion Rotation() const override { return Quaternion::identity; }
    void SetRotation(Quaternion) override {}
    bool Enabled() const override { return IsIntact; }
    void SetEnabled(bool enabled) override { IsIntact = enabled; }
    Vector3f HitPosition() const override { return BodyPosition; }
    // Ignores the direction in which the character looks. A range of 1.5 reaches characters less
    // than 2.5 away.
    bool FitsSector(const Character& character, float sectorRange, float) const override {
        return Vector3f::Distance(character.Position(), BodyPosition) < 1 + sectorRange;
    }
    TargetPoints CreateBreakableTargetPoints() const override {
        TargetPoints rows;
        // The first row lies at Z -1 and the second at Z +1 from the body. Each has four points,
        // at X offsets 0 to 3.
        for (const float side : {-1.0f, 1.0f}) {
            rows.Add({});
            for (int32_t i = 0; i < 4; i++)
                rows.Last().Add(base::Make<ZR_Core::World::BreakableTargetPoint>(
                    BodyPosition + Vector3f(static_cast<float>(i), 0, side)));
        }
        return rows;
    }

    const BreakableViewType Type;
    const TeamType Team;
    Vector3f BodyPosition;
    bool IsIntact = true;

private:
    const std::string m_name = "hurdle";
    const BXList<int32_t> m_defenders{1};
};
