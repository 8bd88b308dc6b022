#pragma once

#include "engine/physics/Physics.h"
#include "engine/scene/Layers.h"
#include "game/characters/CharacterHuman.h"

// The interfaces to other code that cameras need. ICameraStage and ICameraQuality are registered as SingletonManual by
// the classes that implement them; the cameras also work without them.

/// A component that renders a character.
struct ICharacterView {
    virtual ~ICharacterView() = default;
    virtual CharacterHuman& Character() const = 0;
    virtual Vector3f GetActualPosition() const = 0; ///< where the character is drawn
    virtual Quaternion GetRotation() const = 0;
    virtual bool IsRenderVisible() const = 0;
    virtual bool Disappearing() const = 0;          ///< the dead body sinks, or is carried off
    virtual bool PreparedForDeregister() const = 0; ///< no longer in the battle; only its body is still drawn
};

/// The rendered scene of a battle.
struct ICameraStage {
    virtual ~ICameraStage() = default;
    ActionNative<ICharacterView&> EventCharacterRegistered;

    virtual const BXList<engine::Handle<ICharacterView>>& Characters() const = 0;
    /// Hides an object for this frame, since it blocks the camera's view.
    virtual void HideObject(engine::Collider& collider) = 0;
    /// Shows the robbery from the door of the building.
    virtual void RunCameraRobbing(const CharacterHuman& robber) = 0;
};

/// The player's quality settings for cameras.
struct ICameraQuality {
    virtual ~ICameraQuality() = default;
    virtual float FarClipPlane() const = 0;
    virtual bool HasDepths() const = 0; ///< for soft particles and ambient occlusion
    virtual std::array<float, engine::Layers::Count> GetCameraLayerDistances() const = 0;
    // Full-screen effects.
    virtual bool UseBlurInBattle() const = 0;
    virtual bool UseBlurInVillage() const = 0;
    virtual int32_t MaxBlurIteration() const = 0;
};

/// On the object of the follow camera: full-screen effects that show what happens to the character.
struct ICameraPostEffects {
    virtual ~ICameraPostEffects() = default;
    virtual void Init(CharacterHuman& character) = 0;
    virtual void DeInit() = 0;
    virtual void Tick() = 0;
};
