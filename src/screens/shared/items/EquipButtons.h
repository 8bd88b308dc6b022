#pragma once

#include "screens/shared/halves/Halves.h"

/// Put an item on the hero beside their half: a button for each place where he can wear it.
class EquipButtons final : public UIBehaviourBase {
public:
    using Equipment = base::Ref<ZR_Core::EquipmentItemDesc>;
    struct EquipButton {
        CharacterSlotType m_type{};
        engine::Handle<BX::Core::Engine::UILegacy::Control> m_control;
        RECORD(EquipButton)
    };

    void OnInit() override;
    /// False where there is no item, or nobody who could wear it: then there are no buttons.
    bool Show(const Equipment& item, const engine::Handle<IArsenalCharacterSubpanel>& hero);
    RECORD(EquipButtons)

private:
    BXList<EquipButton> m_buttons;

    Equipment m_item;
    engine::Handle<IArsenalCharacterSubpanel> m_hero;
};
