/*
 * Lets the follow camera treat a character and a fixed point alike. The character target asks the
 * character, or the view that draws it, at each call, so its answers follow the battle. The point
 * target answers from values stored at its construction and returns empty handles where a
 * character would be needed. Neither can be redirected: following something else takes a new
 * target object.
 */
#pragma once

#include "client/presentation/camera/CameraStage.h"

/// The target of the follow camera.
struct ICameraTarget : base::Object {
    virtual TeamType TeamUID() const = 0;
    virtual Vector3f Position() const = 0; ///< in the battle logic
    virtual base::Ptr<CharacterLocomotionHuman> Locomotion() const = 0;
    // Empty for a static point, and for a character whose view is not on the stage.
    virtual engine::Handle<ICharacterView> CharacterRenderer() const = 0;
    virtual base::Ptr<::CharacterHuman> CharacterHuman() const = 0;
    // When true, Locomotion(), CharacterRenderer() and CharacterHuman() are empty.
    virtual bool IsStaticPoint() const = 0;
    virtual int32_t AccountID() const = 0;
    virtual bool StateIsRobbing() const = 0;
    virtual bool IsRegistered() const = 0;
    virtual bool IsValid() const = 0;
    virtual void InitializeCameraPostEffects(ICameraPostEffects& effects) = 0;
    virtual void DeInitializeCameraPostEffects(ICameraPostEffects& effects) = 0;
    // For a character this is read from its view, as is GetActualPosition(), so both need
    // CharacterRenderer() to find one.
    virtual Quaternion GetRotation() const = 0;
    virtual Vector3f GetActualPosition() const = 0; ///< where it is drawn
};

class HumanCharacterCameraTarget final : public ICameraTarget {
public:
    // The leading `::` names the class; inside these targets the plain name means the method
    // CharacterHuman().
    explicit HumanCharacterCameraTarget(::CharacterHuman& character) : _characterHuman(&character) {}

    TeamType TeamUID() const override { return _characterHuman->TeamUID(); }
    Vector3f Position() const override { return _characterHuman->Position(); }
    base::Ptr<CharacterLocomotionHuman> Locomotion() const override { return &_characterHuman->Locomotion(); }
    // Searches the stage's list at each call, so a view that is added or removed later is noticed.
    engine::Handle<ICharacterView> CharacterRenderer() const override;
    base::Ptr<::CharacterHuman> CharacterHuman() const override { return _characterHuman; }
    bool IsStaticPoint() const override { return false; }
    int32_t AccountID() const override { return _characterHuman->AccountID(); }
    bool StateIsRobbing() const override { return _characterHuman->StateIsRobbing(); }
    bool IsRegistered() const override { return _characterHuman->IsRegistered(); }
    bool IsValid() const override { return _characterHuman->IsValid(); }
    // Hands over the character itself, since the effects subscribe to its hits and read its
    // invisibility.
    void InitializeCameraPostEffects(ICameraPostEffects& effects) override { effects.Init(*_characterHuman); }
    void DeInitializeCameraPostEffects(ICameraPostEffects& effects) override { effects.DeInit(); }
    Quaternion GetRotation() const override { return CharacterRenderer()->GetRotation(); }
    Vector3f GetActualPosition() const override { return CharacterRenderer()->GetActualPosition(); }

private:
    const base::Ptr<::CharacterHuman> _characterHuman;
};

/// The last position of a dead character.
class PointCameraTarget final : public ICameraTarget {
public:
    PointCameraTarget(Vector3f position, int32_t accountID, Quaternion rotation)
        : _position(position), _accountID(accountID), _rotation(rotation) {}

    TeamType TeamUID() const override { return TeamType::Neutral; }
    Vector3f Position() const override { return _position; }
    base::Ptr<CharacterLocomotionHuman> Locomotion() const override { return {}; }
    engine::Handle<ICharacterView> CharacterRenderer() const override { return {}; }
    base::Ptr<::CharacterHuman> CharacterHuman() const override { return {}; }
    bool IsStaticPoint() const override { return true; }
    // Still tells whose position this was, although the character can no longer be reached from
    // here.
    int32_t AccountID() const override { return _accountID; }
    bool StateIsRobbing() const override { return false; }
    bool IsRegistered() const override { return false; }
    bool IsValid() const override { return false; }
    // Both effect methods do nothing, so a point neither starts effects nor ends those of another
    // target.
    void InitializeCameraPostEffects(ICameraPostEffects&) override {}
    void DeInitializeCameraPostEffects(ICameraPostEffects&) override {}
    Quaternion GetRotation() const override { return _rotation; }
    // The same as Position(), as a point has no separate drawn place.
    Vector3f GetActualPosition() const override { return _position; }

private:
    const Vector3f _position;
    const int32_t _accountID;
    const Quaternion _rotation;
};
