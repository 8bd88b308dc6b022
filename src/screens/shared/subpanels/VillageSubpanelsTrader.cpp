// Operations of VillageSubpanels for the trader and the shipyard.

#include "client/village/actions/CardActions.h"
#include "screens/shared/subpanels/SubpanelTabs.h"
#include "screens/shared/subpanels/VillageSubpanels.h"

using enum PanelSide;
using enum SubpanelType;

/// Selects the first tab for which `isWanted` returns true, even if it is already selected.
template <class Tab, class F> static void Select(UIToggleGroupBehaviour& tabs, F isWanted) {
    const auto& toggles = tabs.Toggles();
    for (int32_t i = 0; i < toggles.Count(); ++i)
        if (const auto* tab = dynamic_cast<const Tab*>(toggles[i].Get()); tab && isWanted(*tab))
            return tabs.SetSelectedIndex(i);
}

// ---- Trader

void VillageSubpanels::ShowStartKnorr(KnorrPanelState state) {
    m_needSelectHolder = m_rightHolder; // the gamepad starts there
    Select<KnorrTabBehaviour>(*_knorrToggleGroupBehaviour, [&](const auto& tab) { return tab.State() == state; });
    ShowTabs(_knorrToggleGroupBehaviour, /*areShown*/ true);
}

void VillageSubpanels::OnKnorrToggleChanged(UIToggleBehaviour& toggle) {
    const auto showSupplies = [this] {
        ShowSubpanelAsync<IKnorrSuppliesSubpanel>(
            KnorrSupplies, Left, [this](auto& supplies) { supplies.SetCurrentState(m_currentKnorrState); });
    };
    m_currentKnorrState = dynamic_cast<const KnorrTabBehaviour&>(toggle).State();
    switch (m_currentKnorrState) {
    case KnorrPanelState::Materials: return showSupplies(), ShowKnorrMaterialsStore();
    case KnorrPanelState::Runes: return showSupplies(), ShowKnorrRunesStore();
    case KnorrPanelState::Rings: return showSupplies(), ShowSubpanelAsync(KnorrRingsStore, Right);
    case KnorrPanelState::Cards:
        showSupplies();
        ShowSubpanelAsync(KnorrCardsStore, Right);
        return PlayerActions::ViewNewCards();
    case KnorrPanelState::Ammunition: return ShowEquipment(Left), ShowSubpanelAsync(KnorrAmmunition, Right);
    case KnorrPanelState::Undefined: break;
    }
    throw base::ArgumentOutOfRangeException("state", base::EnumText(m_currentKnorrState));
}

// ---- Shipyard

void VillageSubpanels::ShowStartShipyard(ShipyardPanelState state) {
    m_needSelectHolder = m_rightHolder;
    Reopen(Left, ShipyardSupplies);
    GetPanel<IShipyardSuppliesSubpanel>(ShipyardSupplies, Left).SetCurrentTabState(state);
}

/// Doesn't select a tab if the supplies are already visible, because they would then call this function again.
void VillageSubpanels::ShowShipyardStore(ShipyardPanelState state, ::SubpanelType store) {
    if (Half& supplies = GetPanel(ShipyardSupplies, Left); !IsVisible(supplies.State())) {
        ShowSubPanel(*m_leftHolder, supplies);
        dynamic_cast<IShipyardSuppliesSubpanel&>(supplies).SetCurrentTabState(state);
    }
    ShowSubPanel(Right, store);
}

void VillageSubpanels::ShowShipyardHeadsStore() { ShowShipyardStore(ShipyardPanelState::Heads, ShipyardHeadsStore); }
void VillageSubpanels::ShowShipyardDrakkarStore() {
    ShowShipyardStore(ShipyardPanelState::Drakkar, ShipyardDrakkarStore);
}

void VillageSubpanels::ForceChangeShipyardState() {
    GetPanel<IShipyardSuppliesSubpanel>(ShipyardSupplies, Left).SetCurrentTabState(ShipyardPanelState::Drakkar);
}
