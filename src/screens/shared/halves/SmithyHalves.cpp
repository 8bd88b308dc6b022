// The ways into the halves of smithy and shrine.

#include "app/utils/Assert.h"
#include "client/ITutorialFlow.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/halves/VillageSubpanels.h"
#include "village/buildings/SmithingProcess.h"
#include "village/session/OwnCopy.h"

using enum PanelSide;
using enum SubpanelType;
using ZR_Core::Managers::BalanceManager;

void VillageSubpanels::ShowStartSmith() {
    m_needSelectHolder = m_rightHolder;
    ShowEquipment(Left);
    ShowAnew(Right, SmithSchemes);
}

void VillageSubpanels::ShowEquipment(::PanelSide side) {
    if (ExistsOrLog(SmithEquipment)) TryShowSubpanel(GetHolderBySide(side), GetPanel(SmithEquipment, Left));
}

void VillageSubpanels::SmithRecipeSelected(const RecipeDesc& recipe) {
    Tell<IEquipmentCraftSubpanel>(SmithCraft, Right, [&](auto& craft) { craft.SetRecipe(recipe, nullptr); });
    ShowAnew(Left, SmithSupplies);
    ShowAnew(Right, SmithCraft);
}

void VillageSubpanels::SmithEquipmentItemSelected(const EquipmentItemDesc& reforged) {
    const auto recipe = BalanceManager::Instance().GetCraftingRecipe(reforged.BalanceID);
    Tell<IEquipmentCraftSubpanel>(SmithCraft, Right, [&](auto& craft) {
        craft.SetRecipe(*recipe, base::Make<EquipmentItemDesc>(OwnCopy(reforged)));
    });
    ShowAnew(Left, SmithSupplies);
    ShowAnew(Right, SmithCraft);
    HideAllTabs();
}

void VillageSubpanels::ShowProcess(VillageProcess* process) {
    auto* const smithing = dynamic_cast<SmithingProcess*>(process);
    if (!smithing) return;
    Tell<ISmithProcessesSubpanel>(SmithProcesses, Left, [&](auto& processes) { processes.SetProcess(*smithing); });
    Tell<Half>(SmithCraft, Right, [&](Half& craft) {
        if (IsVisible(craft.State())) return;
        dynamic_cast<IEquipmentCraftSubpanel&>(craft).SetProcess(*smithing);
        ShowSubPanel(*m_rightHolder, craft);
    });
    m_needSelectHolder = m_leftHolder; // before that half comes, which may be at once
    ShowAnew(Left, SmithProcesses);
}

void VillageSubpanels::ShrineRuneSelected() { BX::Core::Engine::Assert::Throw("Not implemented"); }

void VillageSubpanels::ShowEquipmentInfo(const ShownEquipment& equipment, ::PanelSide side) {
    if (Ask(&ZR_Client::ITutorialFlow::IsPackagePlaying)) return;
    Tell<Half>(SmithEquipmentInfo, side, [&](Half& half) {
        auto& info = dynamic_cast<IEquipmentInfoSubpanel&>(half);
        if (!IsVisible(half.State())) info.SetPreviousSubpanel(engine::As<Half>(GetCurrentSubpanel(side)));
        info.SetEquipment(equipment);
    });
    ShowAnew(side, SmithEquipmentInfo);
}
