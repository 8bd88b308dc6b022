#pragma once

#include "engine/scene/Color.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"

// Small things that screens and battles need.

struct Utils {
    /// All that the loaded scene has, switched on or not, but for what is kept across scenes.
    template <class T> static BXList<engine::Handle<T>> GetAllComponentsInScene() {
        BXList<engine::Handle<T>> found;
        for (const auto& root : engine::Scene::Roots())
            if (!root->IsKeptAcrossScenes()) found.AddRange(root->GetAllBelow<T>(engine::Inactive::Included));
        return found;
    }
    /// The nearest of the points; the first among equals, and none of none.
    static engine::Handle<engine::SceneObject>
    GetBestEffectPoint(const engine::SceneObject& weaponPoint,
                       const BXList<engine::Handle<engine::SceneObject>>& points);

    /// Goes from one colour to the other in half a unit of time, and back in the next half.
    static engine::Color PingPong(const engine::Color& from, const engine::Color& to, float time);
    /// By the calendar of the device: 10 December to 15 January.
    static bool IsChristmas();
};

/// Numbers of layers that the code knows by name.
struct LayerMaskUtils {
    static int32_t NoCollision() { return engine::Layers::Number("NoCollision"); }
    static int32_t ControllerCharacter() { return engine::Layers::Number("ControllerCharacter"); }
    static int32_t UILayerMask() { return engine::Layers::Number("UI"); }
};

/// Places on the screen in parts of its longer side, so that distances look the same in both directions.
struct Vector3Extensions {
    static Vector3f ToCorrectedPercent(const Vector3f& pixels);
    static Vector3f FromCorrectedPercent(const Vector3f& percent);
};
