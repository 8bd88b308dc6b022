/*
 * Fills the trader's store panels for sacks, rings and cards, and starts their purchases. Each
 * panel subscribes in OnInit and then draws itself once; rings and cards are redrawn on events,
 * while the sack labels are filled once. A purchase is described by a Purchase, whose callbacks
 * give the cost and carry out the buying, except that a single card is bought through an action
 * handed to a message board. The callbacks can run after the click, so they hold copies or handles
 * instead of relying on the panel.
 */
#include "screens/trader/KnorrStores.h"

#include "app/texts/StringExt.h"
#include "app/utils/Assert.h"
#include "base/Describe.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageEvents.h"
#include "client/village/actions/CardActions.h"
#include "client/village/actions/TradeActions.h"
#include "game/balance/BalanceManager.h"
#include "game/data/balance/CardBalance.h"
#include "protocol/metagame/CardCommands.h"
#include "screens/shared/HeaderPanel.h"
#include "screens/shared/ListRows.h"
#include "screens/shared/prices/Purchase.h"
#include "screens/shared/rewards/RewardLook.h"
#include "screens/trader/CardsBoard.h"
#include "screens/trader/Rings.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/panels/PanelExtentions.h"
#include "village/buildings/Knorr.h"
#include "village/cards/VillageStoreCard.h"
#include "village/trade/StoreController.h"

DESCRIBE(KnorrStoreSubpanel::Pack, m_size, m_view, m_cost, m_buyButton)
DESCRIBE(KnorrStoreSubpanel, Base<VillageBuildingSubpanel>, m_resourceType, m_descriptionText, m_packs, m_sackPrototype)
DESCRIBE(KnorrRingsStoreSubpanel, Base<VillageBuildingSubpanel>, m_rings)
DESCRIBE(KnorrCardOffer, Base<ZRScrollListItem>, m_view, m_goldPrice, m_silverPrice)
DESCRIBE(KnorrCardsStoreSubpanel, Base<VillageBuildingSubpanel>, m_scrollList, m_itemPrototype, m_updateTimer,
         m_refreshButton, m_refreshCost)

// ---- Sacks

void KnorrStoreSubpanel::OnInit() {
    VillageBuildingSubpanel::OnInit();
    // The resource type must be set before OnInit. Without it the setup ends here, before a button
    // is wired or a label filled.
    if (m_resourceType == CraftingResourceType::Undefined)
        return BX::Core::Engine::Assert::Throw("Unknown resource type: " + base::EnumText(m_resourceType));
    // Each handler keeps a reference to its element of m_packs, so the list must not grow, shrink
    // or be replaced while the subscriptions exist.
    for (const Pack& pack : m_packs)
        m_subscriptions.Add(pack.m_buyButton->EventClick, [this, &pack] { BuyResources(pack); });
    FillLabels();
}

/// Larger packs are shown in the colour of a higher quality. Their sacks are the same.
static ItemQuality GetPackQuality(SackStoreType size) {
    using enum ItemQuality;
    // Sizes other than Small and Medium fall through to Gold.
    return size == SackStoreType::Small ? Grey : size == SackStoreType::Medium ? Blue : Gold;
}

void KnorrStoreSubpanel::FillLabels() {
    const auto& store = Balance().GeneralSettings->StoreSettings;
    const bool isRunes = m_resourceType == CraftingResourceType::Rune;
    const int32_t count = isRunes ? store.RunesInSack : store.MaterialsInSack;
    // The smallest numbers of the two better qualities are added up. With minimums of 3 and 1, the
    // description promises 4 better items among the sack's total count.
    const int32_t betterCount = isRunes
                                    ? store.SpecialRunesCount.MinCount + store.LegendaryRunesCount.MinCount
                                    : store.OrdinaryMaterialsCount.MinCount + store.BrilliantMaterialsCount.MinCount;
    m_descriptionText->SetText(StringExt::SetMessageArgs(
        StringExt::Translate(isRunes ? "lbl_runes_store_description" : "lbl_materials_store_description"), count,
        betterCount));
    for (const Pack& pack : m_packs) {
        const auto& sacks = Village().StoreController->GetDesc(m_resourceType, pack.m_size);
        pack.m_view->Show({.Picture = isRunes ? "village/sacks_bags/runes_bags" : "village/sacks_bags/materials_bags",
                           .Quality = GetPackQuality(pack.m_size),
                           .Name = StringExt::Translate("lbl_sacks_" + base::EnumText(pack.m_size)),
                           .Count = StringExt::SetMessageArgs(StringExt::Translate("lbl_count"), sacks.Count)});
        pack.m_cost->SetDesc(sacks.Cost, sacks.ResourceType);
    }
}

void KnorrStoreSubpanel::BuyResources(const Pack& pack) {
    // Copied to a local variable so that the callbacks below can capture the type without
    // capturing this.
    const CraftingResourceType type = m_resourceType;
    const auto& sacks = Village().StoreController->GetDesc(type, pack.m_size);
    // Everything needed later is captured by value, as the player may confirm after the panel has
    // gone. The count is the one that was valid at the click.
    const auto buy = [type, size = pack.m_size, count = sacks.Count, from = pack.m_view, sack = m_sackPrototype] {
        PlayerActions::BuyResourcesSacks(type, size);
        auto* const header = HeaderPanel::Current();
        // The flying sack is mere decoration: without a header or a starting view it is skipped,
        // and the purchase above has already been requested.
        if (header && from) header->CreateMovingSack(*sack, from->GetObject(), type, count);
    };
    Purchase{.Board = type == CraftingResourceType::Rune ? UIMessageBoardType::BuyRunesSacks
                                                         : UIMessageBoardType::BuyMaterialsSacks,
             .Args = {sacks.ResourceType, sacks.Cost, sacks.Count},
             .Cost =
                 [sacks] {
                     // The description is copied into this callback, so the price charged matches
                     // the one passed to the board in Args, even if the store's data changes in
                     // between.
                     return Cost{sacks.ResourceType, sacks.Cost};
                 },
             .SourceID = base::EnumText(type),
             .Buy = buy}
        .Confirm();
}

// ---- Rings

void KnorrRingsStoreSubpanel::OnInit() {
    VillageBuildingSubpanel::OnInit();
    // Buying a ring changes which rings are owned, and new points can meet the requirement of a
    // further title. Both affect the rows, so the whole list is built again.
    m_subscriptions.Add(Village().Knorr().EventRingBought, [this](const VIPRingDesc&) { Refresh(); });
    m_subscriptions.Add(Village().EventVIPPointsChanged, [this](int32_t) {
        Refresh();
        m_mayHaveNewRings = true;
    });
    Refresh();
    // Covers a title that the player reached before this panel was opened; later ones are claimed
    // in OnTick.
    PlayerActions::ClaimTitleRings();
}
/// Claims the title's rings one tick after the points have changed, so that the host first receives the request that
/// earned the points.
void KnorrRingsStoreSubpanel::OnTick() {
    // The flag is cleared as it is read, so several changes of points before one tick lead to a
    // single claim.
    if (std::exchange(m_mayHaveNewRings, false)) PlayerActions::ClaimTitleRings();
}
void KnorrRingsStoreSubpanel::Refresh() const { m_rings->Show(Rings::GetStoreRings()); }

// ---- Cards

void KnorrCardOffer::SetCard(const base::Ref<VillageStoreCard>& card) {
    using enum ZR_Core::CardCostType;
    m_card = card;
    const auto costType = card->QualitySettings().Cost.Mode;
    RewardLook look = RewardLook::Of(card->SettingsID(), card->Quality(), card->Count());
    look.Note = ShownCard{card->SettingsID(), card->Quality()}.Description();
    look.Count = StringExt::SetMessageArgs(StringExt::Translate("lbl_count"), card->Count());
    m_view->Show(look);
    // An empty offer stays in the list but is shown as off, and PerformClick ignores it.
    m_view->SetState(card->IsEmpty() ? ItemState::Off : ItemState::Usual);
    // A cost mode of Silver hides the gold price and Premium hides the silver one. Any other mode
    // leaves both visible. Both prices are filled in regardless, since a row can be given another
    // card later.
    m_goldPrice->GetObject().SetActive(costType != Silver);
    m_silverPrice->GetObject().SetActive(costType != Premium);
    m_goldPrice->SetInfo(card->PremiumCost(), ResourceType::Premium, /*useEnoughResourceColor*/ true);
    m_silverPrice->SetInfo(card->SilverCost(), ResourceType::Silver, /*useEnoughResourceColor*/ true);
}

void KnorrCardOffer::PerformClick() {
    if (m_card->IsEmpty()) return;
    // The action keeps the cost mode of the card that was clicked and receives the id from its
    // caller. It doesn't read m_card, which SetCard may have replaced by then.
    const CardAction buy = [costType = m_card->QualitySettings().Cost.Mode](int32_t id) { BuyStoreCard(id, costType); };
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ShowCards,
                                           {.Args = {buy, CardPanelState::CardStoreInfo, m_card}});
}

void KnorrCardsStoreSubpanel::OnInit() {
    VillageBuildingSubpanel::OnInit();
    // One handler serves both events and ignores their arguments, because Refresh reads the whole
    // state from the player's card list.
    const auto refresh = [this](const auto&) { Refresh(); };
    m_subscriptions.Add(PlayerEvents().EventCardStoreUpdate, refresh);
    m_subscriptions.Add(ZR_MultiplayerCore::CmdBuyCardAnswer::EventExecute, refresh);
    m_subscriptions.Add(m_refreshButton->EventClick, Method<&KnorrCardsStoreSubpanel::OnRefreshClick>(this));
    Refresh();
}

void KnorrCardsStoreSubpanel::Refresh() {
    const auto offers = PlayerCardList().StoreCards().Values();
    // The row callback has its own copy of the offers variable, so it doesn't refer to a local
    // variable of Refresh, and its indexes match the count passed beside it.
    ShowRows<KnorrCardOffer>(*m_scrollList, *m_itemPrototype, offers.Count(),
                             [offers](KnorrCardOffer& offer, int32_t i) { offer.SetCard(offers[i]); });
    m_updateTimer->SetFinishTime(PlayerCardList().NextUpdateCardsStoreTime());
    m_refreshCost->SetDesc(PlayerCardList().RefreshCost(), PlayerCardList().RefreshResourceType());
}

void KnorrCardsStoreSubpanel::OnRefreshClick() {
    if (!m_refreshDoubleClick.TryBegin()) return; // the player hasn't seen the new cards yet
    // A handle is captured instead of this, and tested before use, because the panel may be gone
    // when the callback runs.
    const auto refresh = [self = engine::Handle(*this)] {
        if (self) PanelExtentions::DoOnceAsync(*self, &PlayerActions::RefreshCards);
    };
    // The price is read when the callback is called, not at the click, so a price that has changed
    // meanwhile is picked up. The sacks do the opposite and fix theirs at the click.
    const auto cost = [] { return Cost{PlayerCardList().RefreshResourceType(), PlayerCardList().RefreshCost()}; };
    Purchase{.Cost = cost, .SourceID = "RefreshCards", .Buy = refresh}.Pay();
}
