#pragma once

#include "client/presentation/village/CameraVillageCharacter.h"
#include "ui/navigation/GamepadWidgets.h"
#include "ui/panels/UIBehaviour.h"

/// Shows a character in 3D. The player can rotate it with a finger.
class Arsenal3dCharacterView final : public UIBehaviourBase, public ZR_Client::UI::Common::ICharacterRotate {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    /// Sets the character for the next ShowCharacter.
    void SetCharacterType(CharacterType type) noexcept { m_type = type; }
    /// Sets the character's weapons and updates a character that is already shown.
    void SetWeapons(WeaponLooks weapons);
    /// Does nothing while a character is shown.
    void ShowCharacter(PanelSide side);
    void HideCharacter();
    void RotateCharacter(float delta) override;
    RECORD(Arsenal3dCharacterView)

private:
    engine::Routine<> Place();

    CharacterType m_type{};
    WeaponLooks m_weapons;
    engine::Handle<CameraVillageCharacter> m_stage; // set while a character is shown
    PanelSide m_panelSide{};
    bool m_isSwipeActive = false;
    float m_lastSwipePositionX = 0; // on the screen
};
