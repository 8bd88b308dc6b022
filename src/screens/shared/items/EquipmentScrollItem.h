#pragma once

#include "screens/shared/items/EquipmentLook.h"
#include "ui/lists/ZRScrollListItem.h"

namespace ZR_Client::UI::Village {

/// A row with a weapon or armour, or with a free place. Its template begins with `templates/ui/items/row`.
template <class T> class EquipmentScrollItemBase : public ZRScrollListItemOf<T> {
public:
    using Equipment = base::Ref<ZR_Core::EquipmentItemDesc>;

    virtual void SetDesc(const Equipment& item) {
        m_equipment = item;
        UpdateAllInfo();
    }
    void UpdateAllInfo() {
        m_view->Show(m_equipment ? EquipmentLook::Of(*m_equipment) : EquipmentLook::OfFreePlace());
    }

    bool IsFirstSelected() const noexcept { return m_state == ItemState::Chosen; }
    /// It fits what was chosen elsewhere.
    bool IsSecondSelected() const noexcept { return m_state == ItemState::Fits; }
    void SetFirstSelected() override { SetState(ItemState::Chosen); }
    void SetSecondSelected() { SetState(ItemState::Fits); }
    void ResetSelection() override { SetState(ItemState::Usual); }

protected:
    engine::Handle<EquipmentView> m_view;
    Equipment m_equipment; // or none

private:
    void SetState(ItemState state) {
        if (std::exchange(m_state, state) != state) m_view->SetState(state);
    }
    ItemState m_state{};
};

}

using ZR_Client::UI::Village::EquipmentScrollItemBase;
