#pragma once

#include "screens/shared/subpanels/Subpanels.h"

/// Buttons that equip an item on the character in the other half of the screen, one for each slot that fits.
class EquipButtons final : public UIBehaviourBase {
public:
    using Equipment = base::Ref<ZR_Core::EquipmentItemDesc>;
    struct EquipButton {
        CharacterSlotType m_type{};
        engine::Handle<BX::Core::Engine::UILegacy::Control> m_control;
        RECORD(EquipButton)
    };

    void OnInit() override;
    /// Returns false and shows no buttons if there is no item or no character that can equip it.
    bool Show(const Equipment& item, const engine::Handle<IArsenalCharacterSubpanel>& hero);
    RECORD(EquipButtons)

private:
    BXList<EquipButton> m_buttons;

    Equipment m_item;
    engine::Handle<IArsenalCharacterSubpanel> m_hero;
};
