// Operations of VillageSubpanels for the smithy and the shrine.

#include "app/utils/Assert.h"
#include "client/ITutorialFlow.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "village/buildings/SmithingProcess.h"
#include "village/session/DeepCopy.h"

using enum PanelSide;
using enum SubpanelType;
using ZR_Core::Managers::BalanceManager;

void VillageSubpanels::ShowStartSmith() {
    m_needSelectHolder = m_rightHolder; // the gamepad starts in the right half
    ShowEquipment(Left);
    Reopen(Right, SmithSchemes);
}

/// `side` is always Left.
void VillageSubpanels::ShowEquipment(::PanelSide side) {
    TryShowSubpanel(GetHolderBySide(side), GetPanel(SmithEquipment, Left));
}

void VillageSubpanels::SmithRecipeSelected(const RecipeDesc& recipe) {
    GetPanel<IEquipmentCraftSubpanel>(SmithCraft, Right).SetRecipe(recipe, nullptr);
    Reopen(Left, SmithSupplies);
    Reopen(Right, SmithCraft);
}

void VillageSubpanels::SmithEquipmentItemSelected(const EquipmentItemDesc& reforged) {
    const auto recipe = BalanceManager::Instance().GetCraftingRecipe(reforged.BalanceID);
    auto& craft = GetPanel<IEquipmentCraftSubpanel>(SmithCraft, Right);
    craft.SetRecipe(*recipe, base::Make<EquipmentItemDesc>(DeepCopy(reforged)));
    Reopen(Left, SmithSupplies);
    Reopen(Right, SmithCraft);
    HideAllTabs();
}

void VillageSubpanels::ShowProcess(VillageProcess* process) {
    auto* const smithing = dynamic_cast<SmithingProcess*>(process);
    if (!smithing) return;
    GetPanel<ISmithProcessesSubpanel>(SmithProcesses, Left).SetProcess(*smithing);
    if (Half& craft = GetPanel(SmithCraft, Right); !IsVisible(craft.State())) {
        dynamic_cast<IEquipmentCraftSubpanel&>(craft).SetProcess(*smithing);
        ShowSubPanel(*m_rightHolder, craft);
    }
    m_needSelectHolder = m_leftHolder; // set before the half is shown, which may happen immediately
    Reopen(Left, SmithProcesses);
}

/// Never called, because the shrine has no halves.
void VillageSubpanels::ShrineRuneSelected() { BX::Core::Engine::Assert::Throw("Not implemented"); }

void VillageSubpanels::ShowEquipmentInfo(const ShownEquipment& equipment, ::PanelSide side) {
    if (CallIfRegistered(&ZR_Client::ITutorialFlow::IsPackagePlaying)) return; // during a tutorial lesson
    Half& half = GetPanel(SmithEquipmentInfo, side);
    auto& info = dynamic_cast<IEquipmentInfoSubpanel&>(half);
    if (!IsVisible(half.State())) info.SetPreviousSubpanel(engine::As<Half>(GetCurrentSubpanel(side)));
    info.SetEquipment(equipment);
    Reopen(side, SmithEquipmentInfo);
}
