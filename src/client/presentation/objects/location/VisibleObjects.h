#pragma once

#include "core/collections/BXList.h"
#include "engine/physics/Physics.h"
#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"

class BreakableRenderer;
class DoorRenderer;
class KeyGateRenderer;

// Parts of the scene that look different while they are between the camera and a character.

using VisibleParts = BXList<engine::Handle<engine::SceneObject>>;

/// An object whose collider only exists for the camera. While the object is in the camera's way, or a camera is inside
/// the collider, the object's opaque parts disappear and its transparent ones appear.
class VisibleObject : public engine::Component, public engine::ITriggerListener {
public:
    /// Shows the opaque parts if `visible`, otherwise the transparent ones. The opaque parts fade in and out, and keep
    /// their shadows.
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
    void FindFadingRenderers();

    float m_transparency = 0, m_targetTransparency = 0;
    BXList<engine::Handle<engine::Renderer>> m_fadingRenderers; // found when the parts begin to fade
};

/// Not used by any template yet.
class VisibleObjectBreakable final : public VisibleObject {
public:
    void SwitchGeometry(bool visible) override;
    RECORD(VisibleObjectBreakable)

private:
    engine::Handle<BreakableRenderer> m_breakable;
};

/// Not used by any template yet.
class VisibleObjectKeyGate final : public VisibleObject {
public:
    void SwitchGeometry(bool visible) override;
    RECORD(VisibleObjectKeyGate)

private:
    engine::Handle<KeyGateRenderer> m_keyGate;
};

/// A part of a building that looks different during a robbery.
class VisibleOpaqueHousePart final : public engine::Component {
public:
    void Show(bool isRobbing);
    RECORD(VisibleOpaqueHousePart)

private:
    VisibleParts _opaqueGeometryActive, _opaqueGeometryStand;
};

/// A building. Its parts change without fading.
class VisibleObjectHouse final : public VisibleObject {
public:
    void SwitchGeometry(bool visible) override;
    void DisableAll() override;
    /// Called after the state of the building has changed.
    void RecalcGeometry() { SwitchGeometry(m_visible); }
    RECORD(VisibleObjectHouse)

private:
    // Shown while nobody robs the building. During a robbery, the geometry of the base class is shown instead.
    VisibleParts m_transparentGeometryStand, m_opaqueGeometryStand;
    BXList<engine::Handle<VisibleOpaqueHousePart>> m_visibleHouseParts;
    engine::Handle<DoorRenderer> m_door;
    bool m_visible = true;
};

/// Keeps track of the objects that have to be hidden.
class VisibleObjectsController final : public base::Object {
public:
    /// Hides an object for half a second. Called in each frame while the object is in the way.
    void AddHidenObject(const engine::Handle<engine::Collider>& collider);
    /// Hides an object until RemovePermanentHidenObject.
    void AddPermanentHidenObject(const engine::Handle<engine::Collider>& collider) {
        m_permanentHidenObject.Add(collider);
    }
    void RemovePermanentHidenObject(const engine::Handle<engine::Collider>& collider) {
        m_permanentHidenObject.Remove(collider);
    }
    void LateTick();
    /// True if an object blocks the line between the positions and isn't hidden.
    bool IsAnyBetween(Vector3f position, Vector3f eye, engine::LayerMask layers) const;

private:
    struct Hidden {
        engine::Handle<engine::Collider> Collider;
        float TimeLeft = 0; // seconds
    };

    BXList<engine::Handle<engine::Collider>> m_currentFrameHidenObjects, m_permanentHidenObject;
    std::vector<Hidden> m_hidenObjects;
};
