#pragma once

#include "client/presentation/village/CameraVillageCharacter.h"
#include "ui/navigation/GamepadWidgets.h"
#include "ui/panels/UIBehaviour.h"

/// A hero as he stands there. Fingers turn him.
class Arsenal3dCharacterView final : public UIBehaviourBase, public ZR_Client::UI::Common::ICharacterRotate {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    /// Whom it shows the next time.
    void SetCharacterType(CharacterType type) noexcept { m_type = type; }
    /// What he holds, now and the next time.
    void SetWeapons(WeaponLooks weapons);
    /// Nothing while somebody is shown.
    void ShowCharacter(PanelSide side);
    void HideCharacter();
    void RotateCharacter(float delta) override;
    RECORD(Arsenal3dCharacterView)

private:
    engine::Routine<> Place();

    CharacterType m_type{};
    WeaponLooks m_weapons;
    engine::Handle<CameraVillageCharacter> m_stage; // while somebody is shown
    PanelSide m_side{};
    bool m_isSwipeActive = false;
    float m_lastSwipePositionX = 0; // on the screen
};
