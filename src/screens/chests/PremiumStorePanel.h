#pragma once

#include "game/data/balance/GeneralSettings.h"
#include "screens/shared/VillagePanel.h"
#include "screens/shared/prices/Prices.h"
#include "ui/kit/ItemView.h"

/// Sells some premium time.
class PremiumPurchaseButton final : public UIBehaviourBase {
public:
    ActionNative<> EventPurchaseConfirmed; ///< he has it

    void OnInit() override;
    void SetDesc(const ZR_Core::PremiumAccountPurchaseDesc& desc);
    void SetVisible(bool isVisible) const { m_view->GetObject().SetActive(isVisible); }
    void OnClick() const;
    /// How long the player has it now.
    static base::TimeSpan GetPremiumTimeAfterPurchase();
    RECORD(PremiumPurchaseButton)

private:
    void Buy() const;

    engine::Handle<ItemView> m_view; // of the offer
    engine::Handle<StoreDescCostBehaviour> m_cost;
    ZR_Core::PremiumAccountPurchaseDesc m_desc;
};

/// Where the gods sell their blessing, which is premium time.
class PremiumStorePanel final : public VillagePanel {
public:
    void OnInit() override;
    void OnCloseButtonClick();
    RECORD(PremiumStorePanel)

private:
    BXList<engine::Handle<PremiumPurchaseButton>> m_purchaseButtons; // those without an offer aren't shown
};
