#pragma once

#include "core/collections/BXDictionary.h"
#include "engine/navigation/Navigation.h"
#include "game/battle/session/ITarget.h"

class CharacterRendererHuman;

/// Lays a trail of arrows over the ground, from the player's fighter to the nearest place where there is something for
/// him to do. The arrows crawl along it.
class PathDrawerController {
public:
    bool EnableMinimapTasks = false;  ///< what his present objective is about counts
    bool Enable = false;              ///< whether there is a trail, from Init on
    BXList<Vector3f> FinishPositions; ///< where a tutorial sends him

    void Init();
    void DeInit();
    void Tick();

    /// A place on the ground, where there is some near. His own place when he has nothing to do.
    Vector3f GetNearestPosition() const;
    RECORD(PathDrawerController)

private:
    void OnMapTaskEffectRegister(ISceneObject& sceneObject, bool showOnMinimap);
    void OnMapTaskEffectDeregister(ISceneObject& sceneObject, bool showOnMinimap);

    static const engine::Handle<CharacterRendererHuman>& CharacterRenderer();
    /// Where a tutorial sends him. For beginners also what his objective is about, and what his team doesn't hold yet.
    template <class F> void ForEachPlace(F see) const;
    bool HasWay() const;
    /// A way is dear to find: the old one serves until he has walked a bit, and longer when its end is far.
    bool CanUseLastPath(Vector3f finishPos, float sqrDistToFinishPos) const;
    void FindPath(Vector3f from, Vector3f finishPos);
    /// Where arrows lie: one behind the other along a smooth curve.
    void FindPoints(const BXList<Vector3f>& corners, Vector3f finishPos);
    /// The last point has none: each shows the way to the next.
    void DrawInPoints(std::span<const Vector3f> points);

    int32_t m_maxArrowsCount = 20;
    engine::Handle<engine::SceneObject> m_arrow;   // they are copies of it
    float m_minDistance = 1, m_arrowMagnitude = 1; // metres from him to the end, and from arrow to arrow
    float m_offsetPerSecond = 2.5f;
    float m_walkableCost = 1, m_roadCost = 1; // for trails alone

    int32_t m_walkableLayerIndex = 1, m_roadLayerIndex = 1;
    BXList<engine::Handle<engine::SceneObject>> m_arrowPool;
    float m_currentOffset = 0; // how far they have crawled, up to the place of the next
    BXDictionary<base::Ptr<ISceneObject>, Vector3f> m_minimapTaskPositions;

    // The way that was found last.
    engine::NavigationPath m_navMeshPath;
    Vector3f m_pathCalculatedCharacterPos, m_lastFinishPos;
    int32_t m_pathCalculatedFrame = 0;
    BXList<Vector3f> m_points; // along it
};

/// Turns to where the trail would lead, and is gone near it. For players without trails.
class ArrowPointerController final : public engine::Component {
public:
    RECORD(ArrowPointerController)

private:
    void OnCreated() override { m_sqrDistance = m_minDistance * m_minDistance; }
    void OnLate() override;

    engine::Handle<engine::SceneObject> m_renderer; // what is seen of it
    float m_minDistance = 3, m_sqrDistance = 9;
};
