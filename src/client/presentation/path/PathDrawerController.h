#pragma once

#include "core/collections/BXDictionary.h"
#include "engine/navigation/Navigation.h"
#include "game/battle/session/ITarget.h"

class CharacterRendererHuman;

/// Draws a trail of arrows on the ground, from the player's character to the nearest destination. The arrows move
/// slowly along it.
class PathDrawerController {
public:
    bool EnableMinimapTasks = false;  ///< includes the destinations of the current objective
    bool Enable = false;              ///< developers can turn the trail off; Init turns it on
    BXList<Vector3f> FinishPositions; ///< destinations set by a tutorial

    void Init();
    void DeInit();
    void Tick();

    /// Returns the nearest destination, or the character's own position if there is none. If characters can't walk
    /// there, returns the closest point where they can, if there is one within five metres.
    Vector3f GetNearestPosition() const;
    RECORD(PathDrawerController)

private:
    void OnMapTaskEffectRegister(ISceneObject& sceneObject, bool showOnMinimap);
    void OnMapTaskEffectDeregister(ISceneObject& sceneObject, bool showOnMinimap);

    static const engine::Handle<CharacterRendererHuman>& CharacterRenderer();
    /// Calls `visit` for the destinations of tutorials. With EnableMinimapTasks, also for those of the current
    /// objective, and for control points that the player's team doesn't own yet.
    template <class F> void ForEachDestination(F visit) const;
    bool ShouldDrawPath() const;
    /// Finding a path is expensive, so the last one is reused while the character stands. While the character moves, it
    /// is reused for some frames, more if the destination is far, but at most for two metres.
    bool CanUseLastPath(Vector3f finishPos, float sqrDistToFinishPos) const;
    void FindPath(Vector3f from, Vector3f finishPos);
    /// Finds the positions of the arrows, one after another along a smooth curve.
    void FindPoints(const BXList<Vector3f>& corners, Vector3f finishPos);
    /// The last point has no arrow: each arrow points to the next point.
    void DrawInPoints(std::span<const Vector3f> points);

    int32_t m_maxArrowsCount = 20;
    engine::Handle<engine::SceneObject> m_arrow;   // the template of all arrows
    float m_minDistance = 1, m_arrowMagnitude = 1; // metres from the character to the destination, and between arrows
    float m_offsetPerSecond = 2.5f;
    float m_walkableCost = 1, m_roadCost = 1; // per metre on these areas, only for trails

    int32_t m_walkableLayerIndex = 1, m_roadLayerIndex = 1;
    BXList<engine::Handle<engine::SceneObject>> m_arrowPool;
    float m_currentOffset = 0; // how far the arrows have moved, up to the position of the next one
    BXDictionary<base::Ptr<ISceneObject>, Vector3f> m_minimapTaskPositions;

    // The last path that was found.
    engine::NavigationPath m_navMeshPath;
    Vector3f m_pathCalculatedCharacterPos, m_lastFinishPos;
    int32_t m_pathCalculatedFrame = 0;
    BXList<Vector3f> m_points; // along the path
};

/// Points to the nearest destination, and is hidden close to it. Only shown if the graphics settings disable the trail.
class ArrowPointerController final : public engine::Component {
public:
    RECORD(ArrowPointerController)

private:
    void OnCreated() override { m_sqrDistance = m_minDistance * m_minDistance; }
    void OnLate() override;

    engine::Handle<engine::SceneObject> m_renderer; // its visible part
    float m_minDistance = 3, m_sqrDistance = 9;
};
