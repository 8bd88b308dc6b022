#pragma once

#include "screens/shared/items/Choosable.h"
#include "screens/shared/items/EquipmentLook.h"
#include "ui/lists/ZRScrollListItem.h"

namespace ZR_Client::UI::Village {

/// A row with a weapon or a piece of armour, or with an empty slot. Its template is based on `templates/ui/items/row`.
template <class T> class EquipmentScrollItemBase : public Choosable<ZRScrollListItemOf<T>, EquipmentView> {
public:
    using Equipment = base::Ref<ZR_Core::EquipmentItemDesc>;

    virtual void SetDesc(const Equipment& item) {
        m_equipment = item;
        UpdateAllInfo();
    }
    void UpdateAllInfo() { this->m_view->Show(m_equipment ? EquipmentLook::Of(*m_equipment) : EquipmentLook()); }

protected:
    Equipment m_equipment; // optional
};

}

using ZR_Client::UI::Village::EquipmentScrollItemBase;
