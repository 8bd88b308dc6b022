#pragma once

#include "game/data/balance/GeneralSettings.h"
#include "screens/shared/VillagePanel.h"
#include "screens/shared/prices/Prices.h"
#include "ui/kit/ItemView.h"

/// Sells premium time.
class PremiumPurchaseButton final : public UIBehaviourBase {
public:
    ActionNative<> EventPurchaseConfirmed; ///< the purchase is complete

    void OnInit() override;
    void SetDesc(const ZR_Core::PremiumAccountPurchaseDesc& desc);
    void SetVisible(bool isVisible) const { m_view->GetObject().SetActive(isVisible); }
    void OnClick() const;
    /// Returns the premium time that the player has left, for the message after a purchase.
    static base::TimeSpan GetPremiumTimeAfterPurchase();
    RECORD(PremiumPurchaseButton)

private:
    void Buy() const;

    engine::Handle<ItemView> m_view; // shows the offer
    engine::Handle<StoreDescCostBehaviour> m_cost;
    ZR_Core::PremiumAccountPurchaseDesc m_desc;
};

/// The store where the gods sell their blessing, which is premium time.
class PremiumStorePanel final : public VillagePanel {
public:
    void OnInit() override;
    void OnCloseButtonClick();
    RECORD(PremiumStorePanel)

private:
    BXList<engine::Handle<PremiumPurchaseButton>> m_purchaseButtons; // hidden if they have no offer
};
