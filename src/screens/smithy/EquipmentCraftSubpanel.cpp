/*
 * Runs the half of the smithy screen where the player prepares an item for forging or reforging
 * and then follows the work. m_process separates the two modes: it is null during preparation and
 * set while a smith's work is shown. SetRecipe and SetProcess fill the shared state, and Refresh
 * redraws the panel from it, also when the smithy, the player's resources or the materials change.
 * Starting leads from the checks in OnCraftActiveClick through a confirmation to a request. The
 * smithy's start event then returns the new process through OnWorkStarted.
 */
#include "screens/smithy/EquipmentCraftSubpanel.h"

#include "app/profile/Profile.h"
#include "app/texts/Numbers.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "base/Clock.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/CraftActions.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/ContextButtonSettingsUtils.h"
#include "screens/shared/prices/Purchase.h"
#include "screens/smithy/SmithPanel.h"
#include "screens/smithy/SuppliesSubpanel.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/devices/CursorController.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/touch/Locks.h"
#include "village/buildings/Smithy.h"
#include "village/cards/CardsHelper.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/trade/AdsController.h"

namespace ZR_Client::UI::Village {

using ContextMenu::ContextButtonSettings;

DESCRIBE(EquipmentCraftSubpanel, Base<VillageBuildingSubpanel>, m_view, m_effect, m_dependsOnLabel, m_qualityGlow,
         m_qualityEffect, m_mainSlot, m_secondSlot, m_thirdSlot, m_discountDummy, m_discountCost, m_oldCost,
         m_buttonsDummy, m_backButton, m_startCraftCost, m_timeToCraft, m_notice, m_processDummy,
         m_waitingForSlotsDummy, m_timer, m_progressBar, m_contextMenuOpener, _startProcessSound,
         OPERATION(OnCraftActiveClick), OPERATION(OnCancelButtonClick), OPERATION(OnDestroyItem),
         OPERATION(OnCancelDiscountButtonClick), OPERATION(ShowSmithSchemesSubpanel))

static void ShowBoard(UIMessageBoardType board) { UIMessageBoard::Instance().ShowMessage(board); }

// ---- Recipe and process

void EquipmentCraftSubpanel::OnInit() {
    // The menu gets a callback instead of a ready list, because the options depend on the process
    // shown, which changes while the panel lives.
    m_contextMenuOpener->SetButtonSettingsesProvider([this] { return FinishOptions(); });
}

/// Reforging starts with the item's current material.
void EquipmentCraftSubpanel::SetRecipe(const ZR_Core::RecipeDesc& recipe, const Equipment& reforged) {
    m_recipe = recipe;
    m_reforgedItem = reforged;
    // Returns the panel to preparation. While it is hidden nothing is drawn here, since Show draws
    // the stored recipe itself.
    m_process = nullptr;
    // A recipe that already names a quality keeps it. Materials[0] is the main material, here and
    // in the rest of this class.
    if (reforged && m_recipe.MainMaterialQuality() == MaterialQuality::Any)
        m_recipe.Materials[0].Quality = reforged->MainMaterial;
    if (IsVisible(State())) ShowRecipe();
}

/// Takes the material counts from the balance. If the process was loaded at the login, the counts in its own recipe are
/// already reduced by the player's discounts, and ShowMaterials would reduce them again.
void EquipmentCraftSubpanel::SetProcess(SmithingProcess& process) {
    m_process = base::Ref(&process);
    m_recipe = RecipeWithMaterial(process.Recipe.ID, process.Recipe.MainMaterialQuality());
    m_reforgedItem = process.ReforgedItem() ? process.ReforgingItem : nullptr; // ReforgingItem may be an empty record
    if (IsVisible(State())) ShowRecipe();
}

// The subscriptions last only while the panel is visible. ShowRecipe at the end catches up with
// whatever SetRecipe, SetProcess or the events would have drawn in the meantime.
void EquipmentCraftSubpanel::Show() {
    VillageBuildingSubpanel::Show();
    // Takes arguments of any number and type, so one handler serves events with different
    // signatures.
    const auto refresh = [this](auto&&...) { Refresh(); };
    using Self = EquipmentCraftSubpanel;
    m_shownSubscriptions.Add(PlayerSmithy().EventUpgradeStarted, refresh);
    m_shownSubscriptions.Add(PlayerSmithy().EventUpgradeFinished, refresh);
    m_shownSubscriptions.Add(PlayerSmithy().EventReduseProcessTime, refresh);
    m_shownSubscriptions.Add(PlayerSmithy().EventProductionProcessStarted, Method<&Self::OnWorkStarted>(this));
    m_shownSubscriptions.Add(PlayerSmithy().EventProductionProcessFinished, Method<&Self::OnWorkFinished>(this));
    m_shownSubscriptions.Add(::Village().EventSilverChanged, refresh);
    m_shownSubscriptions.Add(::Village().EventGoldChanged, refresh);
    m_shownSubscriptions.Add(::Village().EventVIPPointsChanged, refresh);
    m_shownSubscriptions.Add(::Village().InventoryJunk->EventMaterialCountChanged, refresh);
    ShowRecipe();
}

// Clearing m_smithSubscriptions also gives up a start that FinishAndCraft is still waiting for, so
// closing the panel prevents it. The recipe and the reforged item are kept, but the process and
// the card are dropped, so showing the panel again without setting anything opens the last recipe
// in preparation.
void EquipmentCraftSubpanel::Hide() {
    m_shownSubscriptions.Clear();
    m_smithSubscriptions.Clear();
    VillageBuildingSubpanel::Hide();
    m_process = nullptr;
    m_discountCard = nullptr;
}

void EquipmentCraftSubpanel::OnTick() {
    if (!m_process) return;
    const bool isRunning = m_process->IsRunning();
    m_progressBar->SetValue(isRunning ? m_process->GetCompletionPercentage() : 1);
    // ShowControls sets this object active exactly while the work is running. A difference
    // therefore means that the work has just changed state, and Refresh removes the difference, so
    // it isn't repeated on every tick.
    if (m_processDummy->IsActive() != isRunning) Refresh(); // the finished item is waiting for space now
}

// ---- Content

void EquipmentCraftSubpanel::ShowRecipe() {
    // Refresh has to come first, because the effect takes the glow's colour, which ShowItem sets.
    // Events call Refresh directly, so the effect plays for a newly shown recipe or quality and
    // not for each change of silver or materials.
    Refresh();
    const bool hasMainMaterial = !m_recipe.Materials.empty() && m_recipe.MainMaterialQuality() != MaterialQuality::Any;
    if (hasMainMaterial) m_qualityEffect.Play(m_qualityGlow->GetObject(), m_qualityGlow->Color);
}

void EquipmentCraftSubpanel::Refresh() {
    if (m_recipe.Materials.empty()) return; // the panel was opened without a recipe
    ShowItem();
    ShowMaterials();
    ShowDiscount();
    ShowTime();
    ShowControls();
}

void EquipmentCraftSubpanel::ShowItem() {
    const EquipmentLook look = EquipmentLook::Of(m_recipe, m_reforgedItem.Get());
    m_view->Show(look);
    m_effect->SetText(EffectText(look));
    m_qualityGlow->GetObject().SetActive(m_recipe.MainMaterialQuality() != MaterialQuality::Any);
    // Only the hue follows the quality. The opacity set on the widget is carried over, as the
    // quality's colour would overwrite it.
    const float opacity = m_qualityGlow->Color.Opacity;
    m_qualityGlow->Color = ItemView::ColorOf(look.Quality);
    m_qualityGlow->Color.Opacity = opacity;
    m_dependsOnLabel->SetText(
        StringExt::Translate("lbl_depends_" + base::ToLower(base::EnumText(m_recipe.Materials[0].Type))));
}

/// The effect depends on the material, which may not be chosen yet.
std::string EquipmentCraftSubpanel::EffectText(const EquipmentLook& look) const {
    if (m_process || m_recipe.MainMaterialQuality() != MaterialQuality::Any) return look.Effect();
    return StringExt::SetMessageArgs(
        StringExt::Translate(look.IsWeapon ? "lbl_craft_effect_weapon" : "lbl_craft_effect_armor"),
        m_recipe.MinStatModifierValue, m_recipe.MaxStatModifierValue);
}

void EquipmentCraftSubpanel::ShowMaterials() {
    // Both lists are indexed like the recipe's materials. The second one lets a slot recognise a
    // discount and gives ShowDiscount the old amount.
    const auto counts = PlayerSmithy().GetTotalRequiredMaterials(m_recipe, Discount()),
               countsWithoutDiscount = PlayerSmithy().GetTotalRequiredMaterials(m_recipe, 0);
    // Running work is paid for. Reforging needs at most the main material.
    const int32_t requiredKinds =
        m_process ? 0 : PlayerSmithy().GetTotalRequiredMaterials(m_recipe, 0, m_reforgedItem.Get()).Count();
    // Slots from requiredKinds on are free. For a recipe with three materials, new work has
    // requiredKinds 3 and no free slot; reforging that needs the main material has 1, so the
    // second and third are free; running work has 0, so all three are. A recipe with two materials
    // hides the third slot, which gets no data because there is no entry for it.
    const auto show = [&](CraftingMaterialSlot& slot, int32_t i) {
        slot.GetObject().SetActive(i < counts.Count());
        if (i < counts.Count())
            slot.SetRecipe(m_recipe.Materials[i], {.Count = counts[i].Count,
                                                   .CountWithoutDiscount = countsWithoutDiscount[i].Count,
                                                   .IsFree = i >= requiredKinds});
    };
    show(*m_mainSlot, 0);
    show(*m_secondSlot, 1);
    show(*m_thirdSlot, 2);
    // The main material is fixed once work has begun, and also when a unique item is reforged.
    m_mainSlot->SetInteractable(!m_process && !(m_reforgedItem && m_reforgedItem->IsUnique));
}

void EquipmentCraftSubpanel::ShowDiscount() {
    // Rounded instead of cut off, because a fraction times 100 can land just below the whole
    // number. A discount of 0.25 is shown as -25%, and one that rounds to 0 hides the label.
    const auto percent = int32_t(std::nearbyint(Discount() * 100));
    m_discountDummy->SetActive(percent != 0 && !m_process);
    m_discountCost->SetText("-" + base::ToText(percent) + "%");
    // Reads the amount that ShowMaterials has just put into the main slot, so Refresh must call
    // ShowMaterials before ShowDiscount.
    m_oldCost->SetText(Numbers::FormatGrouped(m_mainSlot->CountWithoutDiscount()));
}

// The balance gives the time for the recipe, its quality and the kind of work, and the player's
// VIP status converts it. This is why the panel also refreshes when the VIP points change.
base::TimeSpan EquipmentCraftSubpanel::GetCraftTime() const {
    const auto status = Balance().GetVIPStatusDescByVIPPoints(::Village().VIPPoints());
    const int32_t seconds =
        Balance().GetCraftingTime(m_recipe, m_recipe.MainMaterialQuality(), m_reforgedItem != nullptr);
    return base::TimeSpan::FromSeconds(status->SmithyCraftTime(seconds));
}

void EquipmentCraftSubpanel::ShowTime() {
    const bool isCraftTimeShown = !m_process && m_recipe.MainMaterialQuality() != MaterialQuality::Any;
    m_timeToCraft->GetObject().Parent()->SetActive(isCraftTimeShown); // with its icon
    if (isCraftTimeShown) m_timeToCraft->SetText(Utils::StringUtils::Duration(GetCraftTime()));
    // An item that is finished and waits for space has no time left to count, so the timer is left
    // alone.
    if (m_process && m_process->IsRunning()) m_timer->SetFinishTime(m_process->FinishTime());
}

// Shows one of four things: the buttons, a notice in their place, the running work, or the
// finished item waiting for space. The notice is worked out even when a process is shown, but
// stays hidden then. An upgrade takes precedence over a quality that the smithy can't work with
// yet.
void EquipmentCraftSubpanel::ShowControls() {
    const MaterialQuality quality = m_recipe.MainMaterialQuality();
    std::string notice;
    if (PlayerSmithy().IsUpgrading())
        notice = StringExt::Translate("lbl_finish_upgrade_first");
    else if (quality != MaterialQuality::Any && !PlayerSmithy().IsMaterialQualityAvailable(quality))
        notice = StringExt::SetMessageArgs(StringExt::Translate("lbl_material_quality_not_available"),
                                           Balance().GeneralSettings->SmithyLevelsForMaterialQualities[quality],
                                           TextProvider::Get(m_recipe.Materials[0].Type, quality));
    m_notice->SetText(notice);
    m_notice->GetObject().SetActive(!m_process && !notice.empty());
    m_buttonsDummy->SetActive(!m_process && notice.empty());
    m_backButton->SetActive(!m_process);
    m_processDummy->SetActive(m_process && m_process->IsRunning());
    m_waitingForSlotsDummy->SetActive(m_process && !m_process->IsRunning());
    SetGrey(m_startCraftCost->GetObject(), quality == MaterialQuality::Any); // a click shows what is missing
    m_startCraftCost->SetInfo(Balance().GetCraftingCost(m_recipe, m_reforgedItem != nullptr), ResourceType::Silver,
                              /*useEnoughResourceColor*/ true);
}

// ---- Main material

void EquipmentCraftSubpanel::SetQuality(MaterialQuality quality) {
    // The material of work in progress can't be changed, so a late choice from the supplies is
    // ignored.
    if (m_process) return;
    m_recipe.Materials[0].Quality = quality;
    ShowRecipe();
    // Comes after ShowRecipe, because the effect takes its colour from the slot's material, which
    // ShowRecipe has just updated.
    if (quality != MaterialQuality::Any) m_mainSlot->PlayInsertEffect();
    const auto supplies = engine::As<SuppliesSubpanel>(OtherSubpanel());
    if (supplies && !CursorController::Instance().IsNavigating()) supplies->ResetSelection();
}

void EquipmentCraftSubpanel::ClickOnMainMaterialSlot(CraftingMainMaterialSlot& slot) {
    const auto supplies = engine::As<SuppliesSubpanel>(OtherSubpanel());
    // The other half may be showing something else, and then there is no material tab to open and
    // the slot isn't selected.
    if (!supplies) return;
    supplies->SetMaterialsTab(slot.Material().Type);
    slot.SetFirstSelection();
}

void EquipmentCraftSubpanel::ResetSelection() {
    VillageBuildingSubpanel::ResetSelection();
    m_mainSlot->ResetSelection();
}

// Work in progress keeps the discount it was started with. Otherwise the chosen card decides. The
// material amounts, the label and the check before starting all use this value, so they agree.
float EquipmentCraftSubpanel::Discount() const {
    return m_process ? m_process->Discount : CardsHelper::GetForgingDiscount(m_discountCard.Get());
}

void EquipmentCraftSubpanel::UseCard(const base::Ref<ZR_Core::InventoryCardBase>& card) {
    m_discountCard = card;
    Refresh();
}

// ---- Starting

void EquipmentCraftSubpanel::OnCraftActiveClick() {
    using enum ::Smithy::NotAllowedToStartForgeReason;
    // If the player has only selected a material in the supplies, this tries to put it into the
    // recipe. It has to happen before the check below, which reads the recipe's quality.
    const auto supplies = engine::As<SuppliesSubpanel>(OtherSubpanel());
    if (supplies && m_recipe.MainMaterialQuality() == MaterialQuality::Any) supplies->ApplyChosen();
    ::Smithy::NotAllowedToStartForgeReason reason{};
    // The answer is taken from reason, which can hold several flags at once, so the order of the
    // branches decides which problem is shown first. Busy smiths come last: the player shouldn't
    // pay to free or hire one while something else still prevents the work.
    PlayerSmithy().IsProductionAllowed(m_recipe, m_recipe.MainMaterialQuality(), reason, Discount(),
                                       m_reforgedItem.Get());
    const auto hasReason = [&](::Smithy::NotAllowedToStartForgeReason flag) { return HasAnyFlag(reason, flag); };
    if (hasReason(MaterialSlotIsEmpty)) return ShowBoard(UIMessageBoardType::MainMaterialNotSpecified);
    if (hasReason(EqualToReforgingItem)) return ShowBoard(UIMessageBoardType::RecipeEqualToReforgingItem);
    if (hasReason(Upgrading | MaterialQualityNotAvailable)) return Refresh(); // the notice explains why
    if (hasReason(MaterialsNotAvailable))
        return UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::NotEnoughMaterials, [] {
            UIMessageBoard::Instance().HidePanel();
            VillageSubpanels::OpenTrader(KnorrPanelState::Materials);
        });
    if (!hasReason(NoneOfTheSmithsAvailable)) return StartProcess();
    // A finished item that waits for space still occupies its smith. Making space frees the smith
    // without payment.
    if (PlayerSmithy().NotFinishedBecauseOfSlots() > 0) return ShowBoard(UIMessageBoardType::ClearEquipmentSlot);
    // Finishing other work only frees its smith if the inventory has space for the item.
    ::Village().InventoryEquip->HasAvailableSlot() ? OfferToFinishOtherWork() : BuySmith();
}

void EquipmentCraftSubpanel::StartProcess() {
    const Cost cost{ResourceType::Silver, Balance().GetCraftingCost(m_recipe, m_reforgedItem != nullptr)};
    // The confirmation can outlast the panel, so the callbacks hold a handle. Cost gives no price
    // once the panel is gone or hidden, since the offered recipe is then no longer on the screen.
    const engine::Handle self(*this);
    Purchase{.Board = UIMessageBoardType::ConfirmStartForge,
             .Args = {cost.Type, cost.Count},
             .Cost = [=] { return self && IsVisible(self->State()) ? std::optional(cost) : std::nullopt; },
             .SourceID = base::ToText(m_recipe.ID),
             .Buy = [=] { self->SendStartRequest(); }}
        .Confirm();
}

/// The process starts when the host has confirmed it.
void EquipmentCraftSubpanel::SendStartRequest() {
    // The recipe, item and card are copied into the request, so clearing the card below doesn't
    // take it out of the request. New work sends the whole recipe, while reforging sends the item
    // and the new quality.
    PanelExtentions::DoOnceAsync(*this, [recipe = m_recipe, item = m_reforgedItem, card = m_discountCard] {
        if (!item) return PlayerActions::SmithyStartProductionProcess(recipe, card.Get());
        return PlayerActions::SmithyStartReforgingProcess(*item, recipe.MainMaterialQuality(), NoEffect, card.Get());
    });
    // The card goes with this request, so the next recipe must not be shown with its discount.
    UseCard(nullptr);
    _startProcessSound.TryPlay(*this);
    Profile::Instance().MiscSettings.LastSmithTime = base::Clock::Device().Now();
}

void EquipmentCraftSubpanel::OnWorkStarted(VillageBuilding&, int32_t, ProductionProcess& process) {
    // The event carries the general type of process. A cast to a reference throws if the type is
    // wrong, so this relies on the smithy producing nothing but SmithingProcess.
    auto& smithing = dynamic_cast<SmithingProcess&>(process);
    SetProcess(smithing);
    // Tells the container about the new work too, after this half has already switched to it.
    Container()->ShowProcess(&smithing);
}

// ---- No free smith

/// All smiths are busy, so this offers to finish the work that costs the least.
void EquipmentCraftSubpanel::OfferToFinishOtherWork() {
    const auto& processes = PlayerSmithy().Processes();
    int32_t cheapest = -1;
    for (int32_t i = 0; i < PlayerSmithy().MaxProcessesCount; ++i) {
        // A smith without running work makes the offer unnecessary, so the new item can be started
        // at once.
        if (!processes.ContainsKey(i) || !processes[i]->IsRunning()) return StartProcess();
        // The strict comparison keeps the first of equal prices: with costs of 30, 12 and 12 the
        // result is index 1.
        if (cheapest < 0 || processes[i]->FinishCost() < processes[cheapest]->FinishCost()) cheapest = i;
    }
    if (cheapest < 0) return;
    const SmithingProcess& process = *processes[cheapest];
    // Silver that the player lacks can be bought with gold. For a price of 500 with 380 in hand,
    // 120 are missing, and their price in gold is added to the cost of finishing the other work.
    // With enough silver, missing is zero or negative and nothing is added. Having exactly the
    // total is enough.
    const int32_t missing = Balance().GetCraftingCost(m_recipe, m_reforgedItem != nullptr) -
                            ::Village().GetResourceCount(ResourceType::Silver);
    const int32_t goldForSilver =
        missing > 0 ? Balance().GetConvertedSourceResourceCount(ResourceConversionPair::SilverForGold, missing) : 0;
    // Don't free a smith if the player can't pay for the new item.
    if (::Village().Gold() < process.FinishCost() + goldForSilver) return ShowBoard(UIMessageBoardType::NotEnoughGold);
    const engine::Handle self(*this);
    Purchase{.Board = UIMessageBoardType::FreeOnOfSmiths,
             .Args = {ResourceType::Premium, process.FinishCost(), TextProvider::GetSmithName(cheapest + 1),
                      TextProvider::GetEquipmentItem(process.Recipe.ID, /*isUnique*/ false)},
             .Cost = [=]() -> std::optional<Cost> {
                 if (!self || !IsVisible(self->State())) return {};
                 // The price is read again instead of being kept from the offer, because the work
                 // goes on meanwhile. If it has ended by then, the price is 0, and FinishAndCraft
                 // goes straight to the new item.
                 const auto current = PlayerSmithy().TryGetProcessByIndex(cheapest);
                 return Cost{ResourceType::Premium, current && current->IsRunning() ? current->FinishCost() : 0};
             },
             .SourceID = process.SourceID(),
             .Buy = [=] { self->FinishAndCraft(cheapest); }}
        .Confirm();
}

void EquipmentCraftSubpanel::FinishAndCraft(int32_t index) {
    const auto process = PlayerSmithy().TryGetProcessByIndex(index);
    if (!process || !process->IsRunning()) return StartProcess();
    // Gives up an earlier wait, so that confirming twice doesn't start two items. The new
    // subscription is made before the request so that the event can't be missed, and it clears
    // itself when it fires, so it works once. It doesn't check which smith has finished, as one
    // free smith is enough. StartProcess then asks for its own confirmation.
    m_smithSubscriptions.Clear();
    m_smithSubscriptions.Add(PlayerSmithy().EventProductionProcessFinished, [this](auto&&...) {
        m_smithSubscriptions.Clear();
        StartProcess();
    });
    PlayerActions::FinishProductionProcessInstantly(index);
}

void EquipmentCraftSubpanel::BuySmith() {
    ::Smithy::NotAllowedToBuySmithReason reason{};
    PlayerSmithy().IsBuySmithAllowed(reason);
    // Only the maximum number of smiths rules out the offer. For other reasons the offer is still
    // made.
    if (reason == ::Smithy::NotAllowedToBuySmithReason::MaxCountReached)
        return ShowBoard(UIMessageBoardType::NoneOfTheSmithsAvailable);
    OfferSmith(UIMessageBoardType::BuySmithBeforeCraft, [self = engine::Handle(*this)] {
        // By the time the smith has been bought, the player may have left the panel, and then the
        // item isn't started.
        if (self && IsVisible(self->State())) self->StartProcess();
    });
}

// ---- Work in progress

/// Returns -1 if no smith is working on it any more.
static int32_t FindSmithIndex(const SmithingProcess& process) {
    // Compares the objects themselves, so another smith's work on the same recipe isn't taken for
    // this one.
    for (const auto& [index, other] : PlayerSmithy().Processes())
        if (other.Get() == &process) return index;
    return -1;
}

void EquipmentCraftSubpanel::OnWorkFinished(VillageBuilding&, int32_t, ProductionProcess& process, bool) {
    // The open menu may offer to finish work that has just ended.
    m_contextMenuOpener->Hide();
    // Another smith's work doesn't change what is shown here, but the freed smith or the new item
    // can change the controls.
    if (m_process.Get() != &process) return Refresh();
    if (engine::As<ISmithProcessesSubpanel>(OtherSubpanel())) return; // the other half selects the next process
    // Without the list of processes nothing else would choose new content, so this half leaves the
    // finished work and returns to the schemes.
    m_process = nullptr;
    ShowSmithSchemesSubpanel();
}

ContextMenuOpener::Options EquipmentCraftSubpanel::FinishOptions() {
    // Work that is already done can't be sped up, so there are no options.
    if (!m_process || !m_process->IsRunning()) return {};
    ContextMenuOpener::Options options{
        ContextButtonSettings{.Name = StringExt::Translate("lbl_instantly"),
                              .Callback = Method<&EquipmentCraftSubpanel::FinishNow>(this),
                              .Cost = Numbers::FormatGrouped(m_process->FinishCost()),
                              .PriceType = ContextItemPriceType::Premium}};
    // Only an exhausted daily limit removes the option with the ad. With other results it stays in
    // the menu.
    if (PlayerSession().AdsController->ValidateSpeedUp() != ::AdsController::SpeedUpError::OutOfDailyAds)
        options.Add(ContextButtonSettingsUtils::GetSpeedUpByAdButtonSettings(
            VillageBuildingType::Smithy, FindSmithIndex(*m_process),
            Balance().Ads->SpeedUpProcess.EquipmentCraftBonus));
    return options;
}

void EquipmentCraftSubpanel::FinishNow() {
    if (!m_process) return;
    Purchase{.Board = UIMessageBoardType::ConfirmFinishForgingInstantly,
             .Args = {ResourceType::Premium, m_process->FinishCost()},
             .Cost = [work = m_process]() -> std::optional<Cost> {
                 if (!work->IsRunning()) return {};
                 return Cost{ResourceType::Premium, work->FinishCost()};
             },
             .SourceID = m_process->SourceID(),
             .Buy = [work = m_process] { PlayerActions::FinishProductionProcessInstantly(FindSmithIndex(*work)); }}
        .Confirm();
}

// ---- Cancelling, or destroying an item that is waiting for space

void EquipmentCraftSubpanel::OnCancelButtonClick() {
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ConfirmCancelForging,
                                           {.FirstButtonCallback = MakeCancelHandler(),
                                            .Args = {Balance().GeneralSettings->ForgeCancelReturningResourcesPercent}});
}

// Destroying a waiting item and cancelling running work are the same request, so both boards share
// the handler and differ only in what they tell the player.
void EquipmentCraftSubpanel::OnDestroyItem() {
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::DestroyEquipmentItem,
                                           {.FirstButtonCallback = MakeCancelHandler(),
                                            .Args = {TextProvider::GetEquipmentItem(m_recipe.ID, /*isUnique*/ false)}});
}

/// The handler is called when the player has confirmed. By then, the work may be done, and this half may show another
/// smith's work, which mustn't be cancelled.
Handler<> EquipmentCraftSubpanel::MakeCancelHandler() {
    return [self = engine::Handle(*this), work = m_process] {
        UIMessageBoard::Instance().HidePanel();
        if (self && self->m_process == work) self->CancelWork();
    };
}

void EquipmentCraftSubpanel::CancelWork() {
    if (!m_process || FindSmithIndex(*m_process) < 0) return; // the work has been finished by now
    // The index is looked up when the request is sent, because the animation may delay it. For the
    // same reason the work is captured, as m_process may have changed by then.
    const auto cancel = [work = m_process] { PlayerActions::CancelProductionProcess(FindSmithIndex(*work)); };
    const auto otherHalf = engine::As<SmithProcessesSubpanel>(OtherSubpanel());
    otherHalf ? otherHalf->CancelProcess(cancel) : cancel(); // the list of processes first animates the removal
}

}
