#pragma once

#include "core/math/SmallVectors.h"
#include "engine/scene/Color.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"

namespace engine {
class Camera;
class SpriteRenderer;
}

// Small things that screens and battles need.

struct Utils {
    /// All that the loaded scene has, switched on or not; also what is kept across scenes, if that is wanted.
    template <class T> static BXList<engine::Handle<T>> GetAllComponentsInScene(bool includeKept = false) {
        BXList<engine::Handle<T>> found;
        for (const auto& root : engine::Scene::Roots())
            if (includeKept || !root->IsKeptAcrossScenes())
                found.AddRange(root->GetAllBelow<T>(engine::Inactive::Included));
        return found;
    }
    /// The nearest of the points; the first among equals, and none of none.
    static engine::Handle<engine::SceneObject>
    GetBestEffectPoint(const engine::SceneObject& weaponPoint,
                       const BXList<engine::Handle<engine::SceneObject>>& points);

    /// All objects below with that name, depth first.
    static BXList<engine::Handle<engine::SceneObject>> FindChildsRecursive(const engine::SceneObject& parent,
                                                                           std::string_view childName);
    /// The angle between the two, from -180 to 180 degrees, above 0 for a turn to the right.
    static float Angle360(BX::Core::Vector2f from, BX::Core::Vector2f to);

    /// Goes from one colour to the other in half a unit of time, and back in the next half.
    static engine::Color PingPong(const engine::Color& from, const engine::Color& to, float time);
    /// Scales a picture to 16:9, whatever its shape, as high as the camera sees, or more to fill a wider screen.
    static void AdjustToScreenSize(engine::SpriteRenderer& splashScreen, const engine::Camera& camera);
    /// Whether the calendar of the device says so: 10 December to 15 January.
    static bool IsChristmas();
};

/// Numbers of layers that the code knows by name.
struct LayerMaskUtils {
    static int32_t NoCollision() { return engine::Layers::Number("NoCollision"); }
    static int32_t ControllerCharacter() { return engine::Layers::Number("ControllerCharacter"); }
    static int32_t UILayerMask() { return engine::Layers::Number("UI"); }
};

struct Vector3Extensions {
    /// Places on the screen in parts of its width and height.
    static Vector3f ToScreenPercent(const Vector3f& pixels);
    static Vector3f FromScreenPercent(const Vector3f& percent);
    /// In parts of its longer side, so that distances look the same in both directions.
    static Vector3f ToCorrectedPercent(const Vector3f& pixels);
    static Vector3f FromCorrectedPercent(const Vector3f& percent);
};
