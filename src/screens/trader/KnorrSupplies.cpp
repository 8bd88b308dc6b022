/*
 * Shows what the player owns of the goods being traded, with one tab each for materials, runes,
 * rings and cards. OnInit fills the tabs, SetCurrentState picks the visible one, and events refill
 * the rings and cards. Clicks on materials and runes go through a shared selection: everything is
 * reset, the clicked item is chosen, and ReplaceController is told about it. Cards have no
 * selection and open a message board instead.
 */
#include "screens/trader/KnorrSupplies.h"

#include "app/utils/Assert.h"
#include "base/Describe.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/CardActions.h"
#include "core/diagnostics/Guards.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/ListRows.h"
#include "screens/shared/items/CardPanelState.h"
#include "screens/shared/rewards/RewardLook.h"
#include "screens/trader/Rings.h"
#include "ui/boards/UIMessageBoard.h"
#include "village/buildings/Knorr.h"

DESCRIBE(KnorrCardsBehaviour, Base<UIBehaviourBase>, m_filter, m_scrollList, m_itemPrototype, m_empty)
DESCRIBE(KnorrSuppliesSubpanel, Base<VillageBuildingSubpanel>, m_materialsDummy, m_runes, m_rings, m_cards)

// ---- Cards

void KnorrCardsBehaviour::OnInit() {
    auto& cards = PlayerCardList();
    const auto refill = [this](const auto&) { FillScrollLists(); };
    // Another filter gives a list of another length, so scrolling starts again from the top. The
    // refills below keep the position, as the player is still looking at the same list.
    m_subscriptions.Add(m_filter->EventSelectedItemChange, [this](int32_t) {
        m_scrollList->SetValue(0);
        FillScrollLists();
    });
    m_subscriptions.Add(cards.EventCardAdded, refill);
    m_subscriptions.Add(cards.EventCardActivate, refill);
}

void KnorrCardsBehaviour::FillScrollLists() {
    // Index 0 or below lists the player's own cards, and a higher index lists all kinds.
    const bool showsAll = m_filter->SelectedIndex() > 0;
    BXList<ShownCard> cards;
    for (const auto& settings : Balance().CardsSettings)
        for (const CardQuality quality : settings->Qualities.Keys()) {
            // Each pair of card and quality is a kind of its own. If a card has three qualities
            // and the player holds one of them, it gives one row under the first tab and three
            // under the others. A kind that the player lacks is added without a player's card
            // behind it.
            const ShownCard kind{settings->ID, quality};
            const auto playerCard = kind.FindPlayerCard();
            if (playerCard || showsAll) cards.Add(playerCard.value_or(kind));
        }
    m_empty->SetActive(cards.empty());
    // Sorts by type, then by quality: type 1 with quality 3 comes before type 2 with quality 1.
    // The sort is stable, so equal pairs keep the order of the balance settings.
    std::ranges::stable_sort(cards, {}, [](const ShownCard& card) { return std::pair(card.Type(), card.Quality); });
    ShowRows<CardItem>(*m_scrollList, *m_itemPrototype, cards.Count(),
                       [cards](CardItem& item, int32_t i) { item.SetCard(cards[i]); });
}

/// Opens a message board, which lets the player use the card if they have it. CardPanelState.h explains the arguments.
void KnorrSuppliesSubpanel::OnCardClick(const ShownCard& card) {
    auto& boards = UIMessageBoard::Instance();
    const auto& cards = PlayerCardList();
    const auto* const playerCard = cards.PlayerCards().Find(card.ID);
    // Without a card of the player's there is nothing to use, so an empty reference takes the
    // place of the action and the board gets the card's settings.
    if (!playerCard)
        return boards.ShowMessage(UIMessageBoardType::ShowCards,
                                  {.Args = {base::Ref<base::Object>(), CardPanelState::CardContextItemInfo,
                                            Balance().GetCardSettings(card.SettingsID), card.Quality, true}});
    // The card is looked up by id when the action runs. Holding on to playerCard would be risky,
    // since it points into a list that may change while the board is open.
    const CardAction use = [](int32_t id) {
        PlayerActions::ApplyCard(PlayerCardList().GetPlayerCardByID(id), nullptr);
    };
    boards.ShowMessage(UIMessageBoardType::ShowCards,
                       {.Args = {use, CardPanelState::CardInventoryInfo, *playerCard, true}});
}

// ---- Panel

void KnorrSuppliesSubpanel::OnInit() {
    VillageBuildingSubpanel::OnInit();
    m_subscriptions.Add(Village().Knorr().EventRingAdded, [this](const VIPRingDesc&) { ShowRings(); });
    m_subscriptions.Add(Village().Knorr().EventRingSetup, [this](VIPRingType) { ShowRings(); });
    // Inactive objects are included because the materials tab may be hidden at this moment.
    // Otherwise its items would be missing from every later reset and search.
    m_materials = GetObject().GetAllInChildren<MaterialBehaviour>(engine::Inactive::Included);
    m_runes->FillScrollList();
    ShowRings();
    // The cards' own OnInit merely subscribes, so the first filling has to come from here.
    m_cards->FillScrollLists();
}

void KnorrSuppliesSubpanel::ShowRings() const { m_rings->Show(Rings::GetOwnedRings()); }

void KnorrSuppliesSubpanel::SetCurrentState(KnorrPanelState state) {
    m_currentTabState = state;
    // At most one of the four tabs becomes active. Ammunition has no tab here and hides them all
    // without an error, whereas Undefined hides them and then fails.
    m_materialsDummy->SetActive(state == KnorrPanelState::Materials);
    m_runes->GetObject().SetActive(state == KnorrPanelState::Runes);
    m_rings->GetObject().SetActive(state == KnorrPanelState::Rings);
    m_cards->GetObject().SetActive(state == KnorrPanelState::Cards);
    if (state == KnorrPanelState::Undefined)
        return BX::Core::Engine::Assert::Throw("Unknown tab state: " + base::EnumText(state));
    // Drops choices and marks left over from the tab shown before.
    ResetSelection();
}

// ---- Selection. "First selected": chosen by the player. "Second selected": fits the choice in the other half.

void KnorrSuppliesSubpanel::ResetSelection() {
    for (const auto& material : m_materials) material->ResetSelected();
    m_runes->ResetSelected();
    m_rings->ResetSelection();
}
void KnorrSuppliesSubpanel::SetSecondSelected() {
    if (m_currentTabState == KnorrPanelState::Runes) m_runes->SetSelected();
}

// Marks are added to those already there. Unlike the runes' SetSelected, this clears nothing
// first.
void KnorrSuppliesSubpanel::SetMaterialsTab(ZR_Core::MaterialType type) {
    for (const auto& material : m_materials)
        if (material->Type() == type) material->SetSecondSelected();
}
MaterialQuality KnorrSuppliesSubpanel::GetSelectedMaterialQuality() {
    const auto* const chosen = m_materials.Find([](const auto& material) { return material->IsFirstSelected(); });
    BX::Core::ReferenceTypeGuard::ShouldNotBeNull(chosen, "firstSelectedMaterialBehaviour");
    // The quality is read before the reset, which removes the choice. A second call without a new
    // click therefore fails at the guard above. Only the materials are reset, not the runes or
    // rings.
    const MaterialQuality quality = (*chosen)->Quality();
    for (const auto& material : m_materials) material->ResetSelected();
    return quality;
}

void KnorrSuppliesSubpanel::OnMaterialClick(MaterialBehaviour& material) {
    // The reset has to come first, as it would otherwise undo the new choice. It also covers the
    // other tabs, so at most one item stays chosen.
    ResetSelection();
    material.SetFirstSelected(/*canApply*/ false);
    ReplaceController::Instance().SetObject(material);
}
void KnorrSuppliesSubpanel::OnRuneClick(RuneScrollItem& rune) {
    ResetSelection();
    rune.SetFirstSelected();
    ReplaceController::Instance().SetObject(rune);
}
