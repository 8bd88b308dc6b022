#pragma once

#include "client/presentation/weapons/WeaponLooks.h"
#include "engine/animation/Animation.h"
#include "engine/resources/Resources.h"
#include "game/data/kinds/CharacterKinds.h"
#include "ui/panels/PanelSide.h"
#include "ui/panels/UIBehaviour.h"

/// The model of a hero for screens.
struct HeroModel {
    /// True if screens use the models and animations made for screens, false for the old ones.
    static inline bool UseNewAnimations = true;
    /// Throws AssertionException if the hero has no model.
    static HeroModel Load(CharacterType type);
    /// Loads the model in the background. While the caller keeps the result, Load returns immediately.
    static engine::LoadRequest<engine::SceneObject> LoadAsync(CharacterType type);

    base::Ref<engine::SceneObject> Source; ///< a template that contains an Animation
    std::string Passive;                   ///< the idle clip
    /// The clip that plays once when the hero gets the focus. Empty for old models, which have none.
    std::string Active;
};

/// Shows the heroes of a screen, one on each side, and lets the player turn them. On the root of the camera
/// "camera_village_character".
class CameraVillageCharacter final : public engine::Component {
public:
    /// The position of heroes of a type.
    struct CharacterPositionSetting {
        CharacterViewType m_characterViewType = CharacterViewType::Swordsman;
        engine::Handle<engine::SceneObject> m_characterSpawnPoint;
        RECORD(CharacterPositionSetting)
    };
    // All functions throw ArgumentOutOfRangeException for an unknown side.

    /// Replaces the hero on this side.
    void PlaceCharacter(CharacterType type, PanelSide side, WeaponLooks weapons = {});
    /// Replaces the hero's weapons.
    void ShowWeapons(WeaponLooks weapons, PanelSide side);
    /// Called in each frame: places the hero in front of the middle of the widget, wherever that is on the display.
    void AlignWith(const UIBehaviourBase& view, PanelSide side);
    /// Once no hero is left, the camera is disabled.
    void RemoveCharacter(PanelSide side);
    /// Has no effect: removed heroes are already disabled.
    void DeactivateAllCharacterModel();

    /// Turns the hero by the distance that the finger has moved since the last frame.
    void RotateCharacter(float delta, PanelSide side);
    /// After the finger has let go, the hero keeps turning for a while. RotateCharacterInertially has to be called in
    /// each frame as long as this returns true.
    bool IsInertiaRemaining(PanelSide side);
    void RotateCharacterInertially(PanelSide side);
    RECORD(CameraVillageCharacter)

private:
    using Model = engine::Handle<engine::SceneObject>;
    struct Side {
        Model Hero;
        CharacterViewType Type{};
        float Inertia = 0;      // rotation per frame
        float InertiaDecay = 0; // its loss per second
    };

    Side& GetSide(PanelSide side);
    void ReturnToPool(Side& side);
    Model GetModelFromPool(const std::string& name);
    const engine::Handle<engine::SceneObject>& SpawnPointFor(CharacterViewType type, PanelSide side) const;

    BXList<CharacterPositionSetting> m_characterPositionSettings, m_characterPositionSettingsLeft;
    float m_rotationSpeedModifier = 1;
    float m_inertialRotationTime = 0.5f;              // seconds in which the rotation slows down to about a third
    engine::Handle<engine::SceneObject> m_lookTarget; // the object with the camera, which heroes look at

    Side m_left, m_right;
    bool m_isInited = false;
    BXList<Model> m_poolCharacters; // disabled, to be reused
};
