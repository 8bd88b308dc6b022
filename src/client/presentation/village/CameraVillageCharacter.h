#pragma once

#include "client/presentation/weapons/WeaponLooks.h"
#include "engine/animation/Animation.h"
#include "engine/resources/Resources.h"
#include "game/data/kinds/CharacterKinds.h"
#include "ui/panels/PanelSide.h"
#include "ui/panels/UIBehaviour.h"

/// What screens show of a hero.
struct HeroOnScreen {
    /// Whether they want the models and movements that were made for them.
    static inline bool UseNewAnimations = true;
    /// Throws AssertionException when nobody has made him.
    static HeroOnScreen Of(CharacterType type);
    /// In the background. While somebody holds what has come, Of has him at once.
    static engine::LoadRequest<engine::SceneObject> LoadAsync(CharacterType type);

    base::Ref<engine::SceneObject> Source; ///< a template, with an Animation in it
    std::string Passive;                   ///< the clip of who only stands there
    std::string Active;                    ///< and of who is looked at. Empty for the old models, which have none
};

/// Shows the heroes that screens are about, one on each side, and lets the player turn them. Stands on the root of the
/// camera "camera_village_character".
class CameraVillageCharacter final : public engine::Component {
public:
    /// Where heroes of a kind stand.
    struct CharacterPositionSetting {
        CharacterViewType m_characterViewType = CharacterViewType::Swordsman;
        engine::Handle<engine::SceneObject> m_characterSpawnPoint;
        RECORD(CharacterPositionSetting)
    };
    // All throw ArgumentOutOfRangeException for another side.

    /// Shows him in place of who was there.
    void PlaceCharacter(CharacterType type, PanelSide side, WeaponLooks weapons = {});
    /// What he holds from now on.
    void ShowWeapons(WeaponLooks weapons, PanelSide side);
    /// In each frame: he stands before the middle of that widget, wherever the display has room for it.
    void StandBefore(const UIBehaviourBase& view, PanelSide side);
    /// Without anybody left, the camera sees nothing.
    void RemoveCharacter(PanelSide side);
    void DeactivateAllCharacterModel();

    /// Turns him by as much as the finger has moved since the last frame.
    void RotateCharacter(float delta, PanelSide side);
    /// When it has let go, he turns on for a while: as long as this is true, each frame needs the other.
    bool IsInertiaRemaining(PanelSide side);
    void RotateCharacterInertially(PanelSide side);
    RECORD(CameraVillageCharacter)

private:
    using Model = engine::Handle<engine::SceneObject>;
    struct Side {
        Model Shown;
        CharacterViewType Type{};
        float Inertia = 0;      // how far he turns in a frame
        float InertiaDecay = 0; // what it loses in a second
    };

    Side& At(PanelSide side);
    void PutAway(Side& side);
    Model GetModelFromPool(const std::string& name);
    const engine::Handle<engine::SceneObject>& PlaceFor(CharacterViewType type, PanelSide side) const;

    BXList<CharacterPositionSetting> m_characterPositionSettings, m_characterPositionSettingsLeft;
    float m_rotationSpeedModifier = 1;
    float m_inertialRotationTime = 0.5f; // in seconds
    engine::Handle<engine::SceneObject> m_lookTarget;

    Side m_left, m_right;
    bool m_isInited = false;
    BXList<Model> m_poolCharacters; // switched off, to be shown again
};
