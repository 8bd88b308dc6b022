#pragma once

#include "core/collections/BXList.h"
#include "engine/physics/Physics.h"
#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"

class BreakableRenderer;
class DoorRenderer;
class KeyGateRenderer;

// Parts of the scene that give way to another look while they stand between the camera and a fighter.

using VisibleParts = BXList<engine::Handle<engine::SceneObject>>;

/// A thing whose collider is there for the camera alone. What gives way comes and goes softly, and keeps its shadow. It
/// gives way to a camera that comes into it, too.
class VisibleObject : public engine::Component, public engine::ITriggerListener {
public:
    virtual void SwitchGeometry(bool visible);
    virtual void DisableAll();

    void OnTriggerEnter(engine::Collider& other) override;
    void OnTriggerExit(engine::Collider& other) override;
    RECORD(VisibleObject)

protected:
    void OnStarted() override;
    static void SetActive(const VisibleParts& parts, bool isActive);

    VisibleParts m_transparentGeometry, m_opaqueGeometry;

private:
    void OnFrame() override;
    void FindFading();

    float m_gone = 0, m_wantedGone = 0;                // the share of it
    BXList<engine::Handle<engine::Renderer>> m_fading; // since it began to come or go
};

/// No template has one yet.
class VisibleObjectBreakable final : public VisibleObject {
public:
    void SwitchGeometry(bool visible) override;
    RECORD(VisibleObjectBreakable)

private:
    engine::Handle<BreakableRenderer> m_breakable;
};

/// No template has one yet.
class VisibleObjectKeyGate final : public VisibleObject {
public:
    void SwitchGeometry(bool visible) override;
    RECORD(VisibleObjectKeyGate)

private:
    engine::Handle<KeyGateRenderer> m_keyGate;
};

/// What is seen of a house while somebody robs it, and else.
class VisibleOpaqueHousePart final : public engine::Component {
public:
    void Show(bool isRobbing);
    RECORD(VisibleOpaqueHousePart)

private:
    VisibleParts _opaqueGeometryActive, _opaqueGeometryStand;
};

class VisibleObjectHouse final : public VisibleObject {
public:
    void SwitchGeometry(bool visible) override;
    void DisableAll() override;
    /// Called after the state of the house has changed.
    void RecalcGeometry() { SwitchGeometry(m_visible); }
    RECORD(VisibleObjectHouse)

private:
    VisibleParts m_transparentGeometryStand, m_opaqueGeometryStand;
    BXList<engine::Handle<VisibleOpaqueHousePart>> m_visibleHouseParts;
    engine::Handle<DoorRenderer> m_door;
    bool m_visible = true;
};

/// Knows what has to give way.
class VisibleObjectsController final : public base::Object {
public:
    /// Hides a thing for this frame.
    void AddHidenObject(const engine::Handle<engine::Collider>& collider);
    /// Hides it until it is removed.
    void AddPermanentHidenObject(const engine::Handle<engine::Collider>& collider) {
        m_permanentHidenObject.Add(collider);
    }
    void RemovePermanentHidenObject(const engine::Handle<engine::Collider>& collider) {
        m_permanentHidenObject.Remove(collider);
    }
    void LateTick();
    /// Whether a thing stands in the way from place to place, and hasn't given way.
    bool IsAnyBetween(Vector3f place, Vector3f eye, engine::LayerMask layers) const;

private:
    struct Hidden {
        engine::Handle<engine::Collider> Collider;
        float TimeLeft = 0; // seconds
    };

    BXList<engine::Handle<engine::Collider>> m_currentFrameHidenObjects, m_permanentHidenObject;
    std::vector<Hidden> m_hidenObjects;
};
