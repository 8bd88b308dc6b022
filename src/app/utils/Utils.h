#pragma once

#include "core/math/SmallVectors.h"
#include "engine/scene/Color.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"

namespace engine {
class Camera;
class SpriteRenderer;
}

// Small helper functions for screens and battles.

struct Utils {
    /// Finds all components in the loaded scene, including inactive ones. `includeKept` also finds those that are kept
    /// across scenes.
    template <class T> static BXList<engine::Handle<T>> GetAllComponentsInScene(bool includeKept = false) {
        BXList<engine::Handle<T>> found;
        for (const auto& root : engine::Scene::Roots())
            if (includeKept || !root->IsKeptAcrossScenes())
                found.AddRange(root->GetAllInChildren<T>(engine::Inactive::Included));
        return found;
    }
    /// Returns the nearest point, the first one if several are equally near, or null if there are no points.
    static engine::Handle<engine::SceneObject>
    GetBestEffectPoint(const engine::SceneObject& weaponPoint,
                       const BXList<engine::Handle<engine::SceneObject>>& points);

    /// Finds all descendants with this name, depth first.
    static BXList<engine::Handle<engine::SceneObject>> FindChildsRecursive(const engine::SceneObject& parent,
                                                                           std::string_view childName);
    /// Returns the angle between two directions from -180 to 180 degrees. Clockwise angles are positive.
    static float Angle360(BX::Core::Vector2f from, BX::Core::Vector2f to);

    /// Fades from one colour to the other in half a unit of time, and back in the next half.
    static engine::Color PingPong(const engine::Color& from, const engine::Color& to, float time);
    /// Stretches a picture to 16:9 and the height of the camera's view, and enlarges it to fill wider screens.
    static void AdjustToScreenSize(engine::SpriteRenderer& splashScreen, const engine::Camera& camera);
    /// True from 10 December to 15 January, by the device's calendar.
    static bool IsChristmas();
};

/// The numbers of some layers. UILayerMask returns a number, too, not a mask.
struct LayerMaskUtils {
    static int32_t NoCollision() { return engine::Layers::Number("NoCollision"); }
    static int32_t ControllerCharacter() { return engine::Layers::Number("ControllerCharacter"); }
    static int32_t UILayerMask() { return engine::Layers::Number("UI"); }
};

struct Vector3Extensions {
    /// Converts between pixels and fractions of the screen's width and height.
    static Vector3f ToScreenPercent(const Vector3f& pixels);
    static Vector3f FromScreenPercent(const Vector3f& percent);
    /// Converts between pixels and fractions of the screen's longer side, so that distances are the same in both
    /// directions.
    static Vector3f ToCorrectedPercent(const Vector3f& pixels);
    static Vector3f FromCorrectedPercent(const Vector3f& percent);
};
