#pragma once

#include "engine/physics/Physics.h"
#include "engine/scene/Layers.h"
#include "game/characters/CharacterHuman.h"

// What the cameras of a battle ask of others. Each of these is registered as a SingletonManual by whoever can answer;
// without it the cameras do without.

/// What shows a fighter: a component.
struct ICharacterView {
    virtual ~ICharacterView() = default;
    virtual CharacterHuman& Character() const = 0;
    virtual Vector3f GetActualPosition() const = 0; ///< where he is drawn
    virtual Quaternion GetRotation() const = 0;
    virtual bool IsRenderVisible() const = 0;
    virtual bool Disappearing() const = 0;
    virtual bool PreparedForDeregister() const = 0;
};

/// All that shows a battle.
struct ICameraStage {
    virtual ~ICameraStage() = default;
    ActionNative<ICharacterView&> EventCharacterRegistered;

    virtual const BXList<engine::Handle<ICharacterView>>& Characters() const = 0;
    /// Hides a thing for this frame, since it stands between a fighter and the camera.
    virtual void HideObject(engine::Collider& collider) = 0;
    /// Shows how he robs his house, from its door.
    virtual void RunCameraRobbing(const CharacterHuman& robber) = 0;
};

/// What the player's quality settings give the cameras of this arena.
struct ICameraQuality {
    virtual ~ICameraQuality() = default;
    virtual float FarClipPlane() const = 0;
    virtual bool HasDepths() const = 0;
    virtual std::array<float, engine::Layers::Count> GetCameraLayerDistances() const = 0;
    virtual bool EnableSunshafts() const = 0;
    virtual bool EnablePostProcessing() const = 0;
    // Effects that lie over finished pictures.
    virtual bool UseBlurInBattle() const = 0;
    virtual bool UseBlurInVillage() const = 0;
    virtual int32_t MaxBlurIteration() const = 0;
};

/// On the object of the follow camera: what a fighter goes through colours its picture.
struct ICameraPostEffects {
    virtual ~ICameraPostEffects() = default;
    virtual void Init(CharacterHuman& character) = 0;
    virtual void DeInit() = 0;
    virtual void Tick() = 0;
};
