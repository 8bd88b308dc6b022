#pragma once

#include "game/data/records/CardRecords.h"
#include "screens/shared/Timers.h"
#include "screens/shared/halves/VillageSubpanels.h"
#include "screens/shared/items/EquipmentLook.h"
#include "screens/shared/prices/Prices.h"
#include "screens/smithy/CraftingMaterialSlots.h"
#include "ui/context/ContextMenuOpener.h"

namespace ZR_Client::UI::Village {

/// The forge: an item that can be made, or forged anew, or one that a smith is working on. The player chooses the main
/// material from the half beside it.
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
    /// The recipe with the quality that the player has chosen for its main material.
    const ZR_Core::RecipeDesc& Desc() const noexcept { return m_recipe; }
    CraftingMainMaterialSlot& MainSlot() const { return *m_mainSlot; }
    /// A card that spares some of the main material, or none. The next work uses it up.
    void UseCard(const base::Ref<ZR_Core::InventoryCardBase>& card);
    /// Its share of the material.
    float Discount() const;

    void SetQuality(MaterialQuality quality) override;
    void ClickOnMainMaterialSlot(CraftingMainMaterialSlot& slot) override;
    void ResetSelection() override;

    // What its buttons do.
    void OnCraftActiveClick();
    void OnCancelButtonClick();
    void OnDestroyItem();
    void OnCancelDiscountButtonClick() { UseCard(nullptr); }
    void ShowSmithSchemesSubpanel() { Container()->ShowStartSmith(); }
    RECORD(EquipmentCraftSubpanel)

private:
    /// The player has chosen another item, or another quality.
    void ShowAnew();
    void Refresh();
    void ShowItem();
    std::string Effect(const EquipmentLook& look) const;
    void ShowMaterials();
    void ShowDiscount();
    void ShowTime();
    void ShowNotices();
    base::TimeSpan TimeToCraft() const;

    void StartProcess();
    void Send();
    void FreeSmith();
    void FinishSmith(int32_t index);
    void BuySmith();

    ContextMenuOpener::Options FinishOptions();
    void FinishNow();
    void GiveUp();

    void OnWorkStarted(VillageBuilding&, int32_t, ProductionProcess& process);
    void OnWorkFinished(VillageBuilding&, int32_t, ProductionProcess& process, bool isDone);

    engine::Handle<EquipmentView> m_view;
    engine::Handle<ZRText> m_effect, m_dependsOnLabel;
    engine::Handle<engine::Image> m_qualityGlow; // behind it
    WidgetEffect m_qualityEffect;
    engine::Handle<CraftingMainMaterialSlot> m_mainSlot;
    engine::Handle<CraftingMaterialSlot> m_secondSlot, m_thirdSlot;
    engine::Handle<engine::SceneObject> m_discountDummy; // a card is used
    engine::Handle<ZRText> m_discountCost, m_oldCost;
    // Before it is begun.
    engine::Handle<engine::SceneObject> m_buttonsDummy, m_backButton; // the second leads to other recipes
    engine::Handle<PriceBehaviour> m_startCraftCost;
    engine::Handle<ZRText> m_timeToCraft, m_notice; // why it can't be begun now
    // While a smith works on it, and while it waits for room.
    engine::Handle<engine::SceneObject> m_processDummy, m_waitingForSlotsDummy;
    engine::Handle<VillageTimerBehaviour> m_timer;
    engine::Handle<UIProgressBarBehaviour> m_progressBar;
    engine::Handle<ContextMenuOpener> m_contextMenuOpener;
    SoundItem _startProcessSound;

    ZR_Core::RecipeDesc m_recipe;
    Equipment m_reforged; // or none
    base::Ref<SmithingProcess> m_process;
    base::Ref<ZR_Core::InventoryCardBase> m_cardLessMaterials; // or none
    Subscriptions m_whileShown, m_waitingForSmith;
};

}
