#include "screens/shared/items/EquipButtons.h"

#include "base/Describe.h"
#include "game/balance/BalanceManager.h"
#include "ui/touch/Control.h"

DESCRIBE(EquipButtons::EquipButton, m_type, m_control)
DESCRIBE(EquipButtons, Base<UIBehaviourBase>, m_buttons)

void EquipButtons::OnInit() {
    for (const EquipButton& button : m_buttons)
        m_subscriptions.Add(button.m_control->EventClick, [this, slot = button.m_type] {
            if (m_item && m_hero) m_hero->EquipItem(*m_item, slot);
        });
    Show(nullptr, nullptr);
}

bool EquipButtons::Show(const Equipment& item, const engine::Handle<IArsenalCharacterSubpanel>& hero) {
    m_item = item;
    m_hero = hero;
    const bool canWear = item && hero && Balance().CanEquipItem(*item, hero->CharacterInfo().CharacterType());
    for (const EquipButton& button : m_buttons)
        button.m_control->GetObject().SetActive(
            canWear && CanContainItem(button.m_type, Balance().AllRecipes[item->BalanceID]->ItemType));
    return canWear;
}
