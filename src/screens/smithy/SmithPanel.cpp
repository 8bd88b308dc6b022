/*
 * Draws a smith's place as busy, free or for sale, and sells further smiths. UIProcessBehaviour
 * chooses among the three from its index, the number of workers and the process at that index,
 * while its subclass supplies these values and decides what is drawn and what a click does. A busy
 * worker leads to its process, a free one to the start of new work, and the sale entry to
 * OfferSmith. SmithPanel listens to the smithy only between Show and Hide, so the two must be
 * called in pairs.
 */
#include "screens/smithy/SmithPanel.h"

#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/CraftActions.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/prices/Purchase.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/touch/Control.h"
#include "ui/touch/Locks.h"
#include "village/buildings/Smithy.h"

namespace ZR_Client::UI::Village {

DESCRIBE(UIProcessBehaviour, Base<BuildingComponent>, m_processIndex, m_busyDummy, m_idleDummy, m_addDummy, m_free,
         m_builds)
DESCRIBE(UISmithBehaviour, Base<UIProcessBehaviour>, m_work, m_addCost)
DESCRIBE(UIForgeButtonBehaviour, Base<BuildingComponent>)
DESCRIBE(SmithPanel, Base<BuildingPanel>)

// ---- Worker

void UIProcessBehaviour::OnInit() {
    BuildingComponent::OnInit();
    SubscribeToClick(m_busyDummy, &UIProcessBehaviour::OnClickBusy);
    SubscribeToClick(m_idleDummy, &UIProcessBehaviour::OnClickFree);
    SubscribeToClick(m_addDummy, &UIProcessBehaviour::OnClickAdd);
}

void UIProcessBehaviour::SubscribeToClick(const ButtonHandle& part, void (UIProcessBehaviour::*onClick)()) {
    // The upgrade is checked at each click rather than here, since it can start or end long after
    // OnInit. The call through the member pointer is virtual, so the subclass's handler runs.
    m_subscriptions.Add(part->EventClick, [=, this] {
        if (!BuildingPanel()->Building()->IsUpgrading()) (this->*onClick)();
    });
}

void UIProcessBehaviour::Refresh() {
    const int32_t count = GetMaxProcessesCount();
    // The index is checked first, so GetProcess is asked only for workers the player has. With 2
    // workers, entries 0 and 1 are busy or free, entry 2 offers another worker, and entry 3 shows
    // none of the three parts.
    const Process process = m_processIndex < count ? GetProcess(m_processIndex) : nullptr;
    m_busyDummy->GetObject().SetActive(bool(process));
    m_idleDummy->GetObject().SetActive(m_processIndex < count && !process);
    m_addDummy->GetObject().SetActive(m_processIndex == count);
    const auto building = BuildingPanel()->Building();
    const bool isUpgrading = building && building->IsUpgrading();
    // The note of an idle worker: free, or upgrading the building.
    m_free->SetActive(!isUpgrading);
    m_builds->SetActive(isUpgrading);
    SetGrey(m_addDummy->GetObject(), isUpgrading); // clicks are ignored during an upgrade
    if (process) ShowAsBusy(process);
    if (m_processIndex == count) ShowAsAdd();
}

void UIProcessBehaviour::ShowProcess() const {
    // The process is looked up before the screen opens, so the callback shows the one that was
    // clicked even if the indexes shift before it runs.
    VillageSubpanels::Open(
        [process = GetProcess(m_processIndex)](VillageSubpanels& subpanels) { subpanels.ShowProcess(process.Get()); });
}

// ---- Smiths

::Smithy& PlayerSmithy() { return ::Village().Smithy(); }

static Cost NextSmithCost() {
    // Read at the number the new smith will have: with 2 smiths, entry 3 holds the price of the
    // third.
    const auto next = Balance().SmithCosts[PlayerSmithy().MaxProcessesCount + 1];
    return {next->ResourceCostType, next->Cost};
}

int32_t UISmithBehaviour::GetMaxProcessesCount() const { return PlayerSmithy().MaxProcessesCount; }
UIProcessBehaviour::Process UISmithBehaviour::GetProcess(int32_t index) const {
    return PlayerSmithy().TryGetProcessByIndex(index);
}
void UISmithBehaviour::ShowAsBusy(const Process& process) { m_work->SetProcess(base::As<SmithingProcess>(process)); }
void UISmithBehaviour::ShowAsAdd() {
    const Cost cost = NextSmithCost();
    m_addCost->SetInfo(cost.Count, cost.Type, /*useEnoughResourceColor*/ true);
}
void UISmithBehaviour::OnClickFree() {
    VillageSubpanels::Open([](VillageSubpanels& subpanels) { subpanels.ShowStartSmith(); });
}
void UISmithBehaviour::OnClickAdd() { OfferSmith(UIMessageBoardType::BuySmith); }

void OfferSmith(UIMessageBoardType board, std::function<void()> proceed) {
    const Cost cost = NextSmithCost();
    // The price is fixed when the offer is made. If that was with 2 smiths and there are 3 when
    // Cost is asked, it returns nothing, because the captured price belongs to the third smith and
    // not to the fourth.
    Purchase{.Board = board,
             .Args = {cost.Type, cost.Count},
             .Cost = [count = PlayerSmithy().MaxProcessesCount, cost]() -> std::optional<Cost> {
                 if (PlayerSmithy().MaxProcessesCount != count) return {}; // another smith has been bought
                 return cost;
             },
             .SourceID = "Smith",
             .Buy =
                 [proceed] {
                     PlayerActions::SmithyBuySmith();
                     // Comes after the purchase, as the next step may need the new smith. Calling
                     // an empty std::function would throw, hence the test.
                     if (proceed) proceed();
                 },
             .ResumesAfterExchange = bool(proceed)}
        .Confirm();
}

// ---- Panel

void UIForgeButtonBehaviour::OnBuildingChanged(IBuildingPanel& panel) {
    const auto building = panel.Building();
    SetGrey(GetObject(), building && building->IsUpgrading());
}

void SmithPanel::Show() {
    BuildingPanel::Show();
    // Accepts and ignores any arguments, so that one handler fits events with different
    // signatures.
    const auto refresh = [this](auto&&...) { OnBuildingChanged(); };
    m_shownSubscriptions.Add(PlayerSmithy().EventSmithBought, refresh);
    m_shownSubscriptions.Add(PlayerSmithy().EventProductionProcessStarted, refresh);
    m_shownSubscriptions.Add(PlayerSmithy().EventProductionProcessFinished, refresh);
    m_shownSubscriptions.Add(PlayerSmithy().EventReduseProcessTime, refresh);
}

void SmithPanel::Hide() {
    // Without this, each further Show would add another set of handlers, and they would go on
    // refreshing a hidden panel.
    m_shownSubscriptions.Clear();
    BuildingPanel::Hide();
}

}
