#include "screens/shipyard/ShipyardHalves.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/StringExt.h"
#include "app/texts/TextProvider.h"
#include "app/utils/Assert.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/TradeActions.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/ContextButtonSettingsUtils.h"
#include "screens/shared/prices/Purchase.h"
#include "screens/shared/rewards/RewardLook.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/trade/AdsController.h"

DESCRIBE(ShipyardSuppliesSubpanel, Base<VillageBuildingSubpanel>, m_tabGroup, m_drakkarInfo, m_heads)
DESCRIBE(ShipyardHeadsStoreSubpanel, Base<VillageBuildingSubpanel>, m_heads)
DESCRIBE(ShipyardDrakkarStoreSubpanel, Base<VillageBuildingSubpanel>, m_drakkarInfo, m_upgrade, m_alreadyUpgradingBlock,
         m_progressBar, m_contextMenuOpener)

// ---- Figureheads

using HeadDesc = BalanceRecord<DrakkarHeadBalanceDesc>;

static std::string GetHeadPicture(DrakkarHeadType type) {
    return type == DrakkarHeadType::Default ? AssetPathProvider::DrakkarHeadDefault(Village().Drakkar().Level())
                                            : AssetPathProvider::DrakkarHead(type);
}

static void ConfirmPurchase(const HeadDesc& head) {
    Purchase{.Board = UIMessageBoardType::ConfirmBuyDrakkarHead,
             .Args = {head->CostResourceType, head->Cost},
             .Cost =
                 [head] {
                     return Cost{head->CostResourceType, head->Cost};
                 },
             .SourceID = base::EnumText(head->Type),
             .Buy =
                 [head] {
                     PlayerActions::BuyDrakkarHead(head);
                     PlayerActions::SetupDrakkarHead(head);
                 }}
        .Confirm();
}

static std::vector<Wearable> MakeWearables(const ZR_Core::BalanceList<DrakkarHeadBalanceDesc>& heads, bool isStore) {
    std::vector<Wearable> wearables;
    const HeadDesc currentHead = GetDrakkarHead();
    for (const HeadDesc& head : heads) {
        Wearable& wearable = wearables.emplace_back();
        wearable.Look = RewardLook::Of(TextProvider::GetDrakkarHeadName(head->Type), std::string(),
                                       GetHeadPicture(head->Type), ItemQuality::Blue);
        wearable.Look.Note = TextProvider::GetDrakkarHeadFullDescription(*head);
        if (Village().Drakkar().Level() < head->MinDrakkarLevel)
            wearable.Requirement =
                StringExt::SetMessageArgs(StringExt::Translate("lbl_drakkar_head_request"), head->MinDrakkarLevel);
        wearable.Money = head->CostResourceType;
        wearable.Price = head->Cost;
        wearable.IsOwned = Village().Knorr().IsHeadOwned(*head);
        wearable.IsEquipped = currentHead && currentHead->Type == head->Type;
        if (isStore)
            wearable.Buy = [head] { ConfirmPurchase(head); };
        else
            wearable.Equip = [head] { PlayerActions::SetupDrakkarHead(head); };
    }
    return wearables;
}

/// Calls `refresh` now, and whenever the ship or the figureheads change.
static void SubscribeToHeads(Subscriptions& subscriptions, const std::function<void()>& refresh) {
    subscriptions.Add(Village().Drakkar().EventUpgradeFinished, [=](VillageBuilding&, bool) { refresh(); });
    subscriptions.Add(Village().Drakkar().EventDrakkarHeadSetup, [=](const DrakkarHeadBalanceDesc&) { refresh(); });
    subscriptions.Add(Village().Knorr().EventDrakkarHeadBought,
                      [=](const DrakkarHeadBalanceDesc&, bool) { refresh(); });
    refresh();
}

void ShipyardHeadsStoreSubpanel::OnInit() {
    VillageBuildingSubpanel::OnInit();
    SubscribeToHeads(m_subscriptions, [this] { Refresh(); });
}
void ShipyardHeadsStoreSubpanel::Refresh() const {
    auto heads = Balance().DrakkarHeads;
    std::ranges::stable_sort(heads, {}, [](const HeadDesc& head) { return head->MinDrakkarLevel; });
    m_heads->Show(MakeWearables(heads, /*isStore*/ true));
}

// ---- Player's ship and figureheads

void ShipyardSuppliesSubpanel::OnInit() {
    VillageBuildingSubpanel::OnInit();
    m_subscriptions.Add(m_tabGroup->EventSelectedItemChange, Method<&ShipyardSuppliesSubpanel::OnTabChanged>(this));
    SubscribeToHeads(m_subscriptions, [this] { Refresh(); });
}
void ShipyardSuppliesSubpanel::Refresh() const {
    m_drakkarInfo->SetDrakkar(Village().Drakkar().Level());
    m_heads->Show(MakeWearables(Village().Knorr().OwnedHeads(), /*isStore*/ false));
}

void ShipyardSuppliesSubpanel::SetCurrentTabState(ShipyardPanelState state) {
    if (state == ShipyardPanelState::Undefined)
        return BX::Core::Engine::Assert::Throw("Unknown tab state: " + base::EnumText(state));
    m_currentTabState = state;
    const int32_t tab = int32_t(state) - 1;
    m_tabGroup->SelectedIndex() == tab ? ShowStore() : m_tabGroup->SetSelectedIndex(tab);
}

void ShipyardSuppliesSubpanel::OnTabChanged(int32_t index) {
    m_currentTabState = ShipyardPanelState(index + 1);
    ShowStore();
}

void ShipyardSuppliesSubpanel::ShowStore() const {
    if (!IsVisible(State())) return;
    if (m_currentTabState == ShipyardPanelState::Heads)
        Container()->ShowShipyardHeadsStore();
    else
        Container()->ShowShipyardDrakkarStore();
}

// ---- Ship upgrade

void ShipyardDrakkarStoreSubpanel::OnInit() {
    VillageBuildingSubpanel::OnInit();
    Drakkar& ship = Village().Drakkar();
    m_subscriptions.Add(ship.EventUpgradeStarted, [this](VillageBuilding&) { Refresh(); });
    m_subscriptions.Add(ship.EventUpgradeFinished, [this](VillageBuilding&, bool) { Refresh(); });
    m_contextMenuOpener->SetButtonSettingsesProvider([this] { return GetSpeedUps(); });
}

void ShipyardDrakkarStoreSubpanel::Show() {
    Refresh();
    VillageBuildingSubpanel::Show();
}

void ShipyardDrakkarStoreSubpanel::Refresh() {
    const Drakkar& ship = Village().Drakkar();
    m_drakkarInfo->SetDrakkar(ship.Level() + 1);
    m_alreadyUpgradingBlock->SetActive(ship.IsUpgrading());
    if (!ship.IsUpgrading()) m_contextMenuOpener->Hide();
}

void ShipyardDrakkarStoreSubpanel::OnTick() {
    if (const auto& upgrade = Village().Drakkar().UpgradeProcess())
        m_progressBar->SetValue(upgrade->GetCompletionPercentage());
}

BXList<ContextButtonSettings> ShipyardDrakkarStoreSubpanel::GetSpeedUps() const {
    BXList<ContextButtonSettings> options;
    const auto& upgrade = Village().Drakkar().UpgradeProcess();
    if (!upgrade) return options;
    options.Add({.Name = StringExt::Translate("lbl_instantly"),
                 .Callback = Method<&UpgradeBuildingBehaviour::OnFinishUpgradeButtonClick>(m_upgrade.Get()),
                 .Cost = Numbers::FormatGrouped(upgrade->FinishCost()),
                 .PriceType = ContextItemPriceType::Premium});
    if (PlayerSession().AdsController->ValidateSpeedUp() != AdsController::SpeedUpError::OutOfDailyAds)
        options.Add(ContextButtonSettingsUtils::GetSpeedUpByAdButtonSettings(
            VillageBuildingType::Drakkar, AdsController::BalanceDesc().SpeedUpProcess.UpgradeBonus));
    return options;
}
