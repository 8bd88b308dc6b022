/*
 * Shows how many sacks and cards the player has, plays an effect when a number grows, and opens
 * the matching screen on a click. The sack counts shown last are remembered, because the change
 * events don't say whether sacks were gained or spent. Clicks prefer the unopened sacks; only when
 * there are none do they lead to the trader, whose section depends on what the player has
 * unlocked.
 */
#include "screens/village/KnorrSacksCounterBehaviour.h"

#include "app/texts/Numbers.h"
#include "base/Describe.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/PanelType.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/session/TutorialController.h"

DESCRIBE(KnorrSacksCounterBehaviour, Base<UIBehaviourBase>, m_materialsSacksCount, m_runesSacksCount, m_cardsCount,
         m_materialsSackPoint, m_runesSackPoint, m_materialsSackBuyEffect, m_runesSackBuyEffect, m_cardsBuyEffect,
         OPERATION(OnClick), OPERATION(OnRunesClick), OPERATION(OnCardsClick))

/// Returns true if the count has grown.
static bool ShowSackCount(ZRText& label, int32_t& shownCount, int32_t count) {
    label.SetText(Numbers::FormatGrouped(count));
    // Stores the new count and compares the old one with it: 3 to 5 returns true, 5 to 2 returns
    // false, and both leave the new value stored.
    return std::exchange(shownCount, count) < count;
}

/// Shows the initial counts without effects.
void KnorrSacksCounterBehaviour::OnInit() {
    Knorr& knorr = Buildings().Knorr();
    // The results are ignored here, since sacks that the player already had aren't new. The stored
    // counts are what later changes are compared with.
    ShowSackCount(*m_materialsSacksCount, m_currentMaterialsSacksCount, knorr.MaterialsSackCount());
    ShowSackCount(*m_runesSacksCount, m_currentRunesSacksCount, knorr.RunesSackCount());
    m_subscriptions.Add(knorr.EventMaterialsSacksCountChanged,
                        Method<&KnorrSacksCounterBehaviour::OnMaterialsSacksCountChanged>(this));
    m_subscriptions.Add(knorr.EventRunesSacksCountChanged,
                        Method<&KnorrSacksCounterBehaviour::OnRunesSacksCountChanged>(this));
    auto& cards = PlayerCardList();
    // An added card is always a gain, so no old count is needed. An activated card only updates
    // the number.
    m_subscriptions.Add(cards.EventCardAdded, [this](const auto&) {
        RefreshCardsCount();
        m_cardsBuyEffect->Play();
    });
    m_subscriptions.Add(cards.EventCardActivate, [this](const auto&) { RefreshCardsCount(); });
    RefreshCardsCount();
}

void KnorrSacksCounterBehaviour::OnMaterialsSacksCountChanged(Knorr& knorr) {
    if (ShowSackCount(*m_materialsSacksCount, m_currentMaterialsSacksCount, knorr.MaterialsSackCount()))
        m_materialsSackBuyEffect->Play();
}

void KnorrSacksCounterBehaviour::OnRunesSacksCountChanged(Knorr& knorr) {
    if (ShowSackCount(*m_runesSacksCount, m_currentRunesSacksCount, knorr.RunesSackCount()))
        m_runesSackBuyEffect->Play();
}

void KnorrSacksCounterBehaviour::RefreshCardsCount() {
    m_cardsCount->SetText(base::ToText(PlayerCardList().PlayerCards().Count()));
}

// ---- Button handlers

/// Returns false if there are no sacks.
static bool TryOpenSacks(std::function<void(ISacksPanel&)> action) {
    const Knorr& knorr = Buildings().Knorr();
    // One kind of sack is enough to open the panel, even if the click was on the other kind.
    if (knorr.MaterialsSackCount() == 0 && knorr.RunesSackCount() == 0) return false;
    // The history doesn't contain screens with two halves, so Back would skip the current one and open an older screen.
    // Without a history, Back only closes the sacks.
    if (auto* const screens = SubpanelsContainer::Current(); screens && VillageSubpanels::Current())
        screens->ClearPanelStack();
    // The action is handed over with the request, so that the caller can choose what the sacks
    // panel shows.
    SubpanelsContainer::Open<ISacksPanel>(PanelType::KnorrPackagesSubpanel, std::move(action));
    return true;
}

void KnorrSacksCounterBehaviour::OnRunesClick() {
    if (TryOpenSacks([](ISacksPanel& sacks) { sacks.ShowRunes(); })) return;
    // Until the shrine is available, the trader opens at the materials instead of the runes.
    const bool hasShrine = PlayerTutorial().IsBuildingAvailable(VillageBuildingType::Shrine);
    VillageSubpanels::OpenTrader(hasShrine ? KnorrPanelState::Runes : KnorrPanelState::Materials);
}

void KnorrSacksCounterBehaviour::OnCardsClick() {
    VillageSubpanels::OpenTrader(PlayerTutorial().IsCardsAvailable() ? KnorrPanelState::Cards
                                                                     : KnorrPanelState::Materials);
}

// Tries the sacks first, then the cards if the player has any, and otherwise the materials.
// OnCardsClick can still end at the materials, if cards aren't available yet.
void KnorrSacksCounterBehaviour::OnClick() {
    if (TryOpenSacks([](ISacksPanel&) {})) return;
    PlayerCardList().PlayerCards().empty() ? VillageSubpanels::OpenTrader(KnorrPanelState::Materials) : OnCardsClick();
}
