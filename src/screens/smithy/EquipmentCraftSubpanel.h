#pragma once

#include "game/data/records/CardRecords.h"
#include "screens/shared/Timers.h"
#include "screens/shared/items/EquipmentLook.h"
#include "screens/shared/prices/Prices.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "screens/smithy/CraftingMaterialSlots.h"
#include "ui/context/ContextMenuOpener.h"

namespace ZR_Client::UI::Village {

/// The forge: an item that can be forged or reforged, or that a smith is working on. The player selects the main
/// material in the SuppliesSubpanel next to it.
class EquipmentCraftSubpanel final : public VillageBuildingSubpanel,
                                     public IEquipmentCraftSubpanel,
                                     public IMainMaterialSuppliesPanel {
public:
    using Equipment = base::Ref<ZR_Core::EquipmentItemDesc>;

    void OnInit() override;
    void OnTick() override;
    void Show() override;
    void Hide() override;

    void SetRecipe(const ZR_Core::RecipeDesc& recipe, const Equipment& reforged) override;
    void SetProcess(SmithingProcess& process) override;
    /// Returns the recipe with the chosen quality of the main material.
    const ZR_Core::RecipeDesc& Desc() const noexcept { return m_recipe; }
    CraftingMainMaterialSlot& MainSlot() const { return *m_mainSlot; }
    /// Sets the card with which the next item needs less of the main material, or null to use no card.
    void UseCard(const base::Ref<ZR_Core::InventoryCardBase>& card);
    /// The card's discount, as a fraction of the main material.
    float Discount() const;

    void SetQuality(MaterialQuality quality) override;
    void ClickOnMainMaterialSlot(CraftingMainMaterialSlot& slot) override;
    void ResetSelection() override;

    // Button handlers.
    void OnCraftActiveClick();
    void OnCancelButtonClick();
    void OnDestroyItem();
    void OnCancelDiscountButtonClick() { UseCard(nullptr); }
    void ShowSmithSchemesSubpanel() { Container()->ShowStartSmith(); }
    RECORD(EquipmentCraftSubpanel)

private:
    /// Shows another recipe or quality.
    void ShowRecipe();
    void Refresh();
    void ShowItem();
    std::string EffectText(const EquipmentLook& look) const;
    void ShowMaterials();
    void ShowDiscount();
    void ShowTime();
    void ShowControls();
    base::TimeSpan GetCraftTime() const;

    void StartProcess();
    void SendStartRequest();
    void OfferToFinishOtherWork();
    void FinishAndCraft(int32_t index);
    void BuySmith();

    ContextMenuOpener::Options FinishOptions();
    void FinishNow();
    Handler<> MakeCancelHandler();
    void CancelWork();

    void OnWorkStarted(VillageBuilding&, int32_t, ProductionProcess& process);
    void OnWorkFinished(VillageBuilding&, int32_t, ProductionProcess& process, bool isDone);

    engine::Handle<EquipmentView> m_view;
    engine::Handle<ZRText> m_effect;
    engine::Handle<ZRText> m_dependsOnLabel;     // "The better the metal, the better the item."
    engine::Handle<engine::Image> m_qualityGlow; // behind the item
    WidgetEffect m_qualityEffect;
    engine::Handle<CraftingMainMaterialSlot> m_mainSlot;
    engine::Handle<CraftingMaterialSlot> m_secondSlot, m_thirdSlot;
    engine::Handle<engine::SceneObject> m_discountDummy; // shown while a card is used
    engine::Handle<ZRText> m_discountCost, m_oldCost;
    // Before the work is started.
    engine::Handle<engine::SceneObject> m_buttonsDummy;
    engine::Handle<engine::SceneObject> m_backButton; // returns to the recipes
    engine::Handle<PriceBehaviour> m_startCraftCost;
    engine::Handle<ZRText> m_timeToCraft;
    engine::Handle<ZRText> m_notice; // explains why the work can't be started
    // While a smith is working, and while the item is waiting for space.
    engine::Handle<engine::SceneObject> m_processDummy, m_waitingForSlotsDummy;
    engine::Handle<VillageTimerBehaviour> m_timer;
    engine::Handle<UIProgressBarBehaviour> m_progressBar;
    engine::Handle<ContextMenuOpener> m_contextMenuOpener;
    SoundItem _startProcessSound;

    ZR_Core::RecipeDesc m_recipe;
    Equipment m_reforgedItem; // null for a new item
    base::Ref<SmithingProcess> m_process;
    base::Ref<ZR_Core::InventoryCardBase> m_discountCard; // optional
    Subscriptions m_shownSubscriptions;
    Subscriptions m_smithSubscriptions; // until a smith is free for this item
};

}
