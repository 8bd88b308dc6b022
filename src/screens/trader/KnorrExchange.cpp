/*
 * Lets the player choose goods to give and goods to receive, set the amount with a slider and
 * confirm the exchange. The selection lives in m_source and m_target, and Rate() looks up the
 * balance entry for that pair. Changes of selection, holdings or slider end in
 * UpdateExchangeAmounts(), which computes the amounts that OnExchangeClick() later uses. Tutorial
 * progress rebuilds both lists, since it can unlock runes, and clears the selection.
 */
#include "screens/trader/KnorrExchange.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageEvents.h"
#include "client/village/actions/TradeActions.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/rewards/RewardLook.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/touch/Control.h"
#include "ui/touch/Locks.h"
#include "village/items/InventoryJunk.h"
#include "village/session/TutorialController.h"
#include "village/trade/CraftingExchange.h"

using ZR_Core::CraftingCurrencyType;
using ZR_Core::ExchangePair;

DESCRIBE(KnorrExchangeScrollItem, Base<ZRScrollListItem>, m_view)
DESCRIBE(KnorrExchangePanel, Base<VillagePanel>, m_sources, m_targets, m_itemPrototype, m_sourceDisplay,
         m_targetDisplay, m_choice, m_hint, _playerAvatar, _playerName, _exchangeSlider, _exchangeButton, m_silver)

// ---- Item

void KnorrExchangeScrollItem::SetData(Currency type, const std::string& count) {
    m_type = type;
    m_view->Show(RewardLook::Of(type, count));
    Refresh();
}
void KnorrExchangeScrollItem::SetSelected(bool isSelected) {
    m_isSelected = isSelected;
    Refresh();
}
void KnorrExchangeScrollItem::SetAvailable(bool isAvailable) {
    m_isAvailable = isAvailable;
    Refresh();
}
void KnorrExchangeScrollItem::Refresh() const {
    m_view->SetState(m_isSelected ? ItemState::Chosen : m_isAvailable ? ItemState::Usual : ItemState::Off);
}
void KnorrExchangeScrollItem::PerformClick() {
    // Stops clicks on targets without a rate. Sources stay available, since ShowRates() sets this
    // for targets alone.
    if (m_isAvailable) ZRScrollListItemOf::PerformClick();
}

// ---- Exchange rates

/// Null if there is no rate, or if its source amount is 0.
static const ExchangePair* FindRate(CraftingCurrencyType from, CraftingCurrencyType to) {
    if (from == to) return nullptr;
    // A rate holds in one direction: an entry from A to B gives nothing for B to A. Entries with a
    // FromCount of 0 are skipped because UpdateExchangeAmounts() divides by it.
    return Balance().GeneralSettings->ExchangeRates.Find([&](const ExchangePair& rate) {
        return rate.From == ToExchangeResourceType(from) && rate.To == ToExchangeResourceType(to) && rate.FromCount > 0;
    });
}
const ExchangePair* KnorrExchangePanel::Rate() const {
    return m_source && m_target ? FindRate(*m_source, *m_target) : nullptr;
}

static bool AreRunesUnlocked() { return PlayerTutorial().IsBuildingAvailable(VillageBuildingType::Shrine); }

void KnorrExchangePanel::OnInit() {
    VillagePanel::OnInit();
    m_subscriptions.Add(_exchangeSlider->EventValueChanged, [this](float) { UpdateExchangeAmounts(); });
    m_subscriptions.Add(_exchangeButton->EventClick, [this] { OnExchangeClick(); });
    m_subscriptions.Add(Village().InventoryJunk->EventMaterialCountChanged,
                        [this](const Material&) { ShowHoldings(); });
    m_subscriptions.Add(Village().InventoryJunk->EventRuneCountChanged, [this](const Rune&) { ShowHoldings(); });
    m_subscriptions.Add(PlayerTutorial().EventPackageFinished, [this](int32_t) { RepopulateCurrencies(); });
    m_subscriptions.Add(PlayerTutorial().EventTutorialScreenPlay, [this](int32_t, int32_t) { RepopulateCurrencies(); });
    m_subscriptions.Add(PlayerEvents().EventChangeNameAnswer,
                        [this](TextMessage, const std::string&) { UpdateName(); });
    m_subscriptions.Add(PlayerEvents().EventAvatarChanged, [this](const ZR_Core::PlayerDesc&) { UpdateAvatar(); });
    // At 1 the slider stands for the maximum, so the first pair selected offers as much as the
    // player can pay for.
    _exchangeSlider->SetValue(1);
    UpdateName();
    UpdateAvatar();
    RepopulateCurrencies();
    ShowSilverOffers();
}

void KnorrExchangePanel::ShowSilverOffers() const {
    const auto* const rate = Balance().ResourceConversionRates.Find(ResourceConversionPair::SilverForGold);
    for (int32_t i = 0; i < m_silver.Count(); ++i) {
        // With four buttons and three conversions, the fourth button is hidden. Without a rate,
        // all of them are.
        const bool isOffered = rate && i < (*rate)->DiscreteConversionDesc.Count();
        m_silver[i]->GetObject().SetActive(isOffered);
        if (isOffered) m_silver[i]->SetDesc((*rate)->DiscreteConversionDesc[i]);
    }
}

void KnorrExchangePanel::UpdateName() { _playerName->SetText(PlayerSession().PlayerName()); }
void KnorrExchangePanel::UpdateAvatar() {
    const auto& player = PlayerSession().PlayerDesc;
    _playerAvatar->SetAvatar(player.Avatar, player.AvatarUrl);
}

void KnorrExchangePanel::RepopulateCurrencies() {
    // The new rows start unselected, and ShowHoldings() below already computes amounts, so the old
    // selection has to go first.
    m_source = m_target = std::nullopt;
    Fill(*m_sources, m_sourceItems, &KnorrExchangePanel::OnSourceSelected);
    Fill(*m_targets, m_targetItems, &KnorrExchangePanel::OnTargetSelected);
    // Needs at least one source. While runes are locked, that takes a currency that isn't a rune.
    GetObject().Get<GamepadPanelBehaviour>()->SetStartItem(m_sourceItems[0]->GetObject().Get<SelectableItem>());
    ShowHoldings();
    ShowRates();
}

void KnorrExchangePanel::Fill(ZRScrollList& list, Items& items,
                              void (KnorrExchangePanel::*select)(KnorrExchangeScrollItem&)) {
    std::vector<Currency> types;
    for (const Currency type : base::EnumValues<Currency>())
        if (AreRunesUnlocked() || !CraftingCurrencyToRuneType(type)) types.push_back(type);
    items.Clear();
    list.Clear();
    list.AddItems<KnorrExchangeScrollItem>(
        *m_itemPrototype, int32_t(types.size()), [this, types, &items, select](KnorrExchangeScrollItem& item) {
            // The size of `items` is the index of this row: 0 for the first, 1 after the first
            // Add(). This needs `items` to be emptied above, and AddItems() to go through the rows
            // in order before it returns, because RepopulateCurrencies() reads m_sourceItems[0]
            // right afterwards.
            item.SetData(types[items.size()], "");
            item.EventOnClick += [this, select](KnorrExchangeScrollItem& chosen) { (this->*select)(chosen); };
            items.Add(item);
        });
}

// SetData() keeps the selection, so counts can change while a pair is selected. Targets show
// rates, which don't depend on holdings.
void KnorrExchangePanel::ShowHoldings() {
    for (const auto& item : m_sourceItems)
        item->SetData(item->CurrencyType(),
                      Numbers::FormatGrouped(PlayerSession().GetCraftingCurrency(item->CurrencyType())));
    UpdateExchangeAmounts();
}

/// Shows the rate at which the selected goods can be exchanged for each target.
void KnorrExchangePanel::ShowRates() {
    for (const auto& item : m_targetItems) {
        // Until a source is chosen there is no rate, so the targets have no text and can't be
        // clicked.
        const ExchangePair* const rate = m_source ? FindRate(*m_source, item->CurrencyType()) : nullptr;
        item->SetData(item->CurrencyType(), rate ? base::Format("{0}/{1}", rate->FromCount, rate->ToCount) : "");
        item->SetAvailable(rate);
    }
    UpdateExchangeAmounts();
}

// ---- Selection

static void SelectOnly(const BXList<engine::Handle<KnorrExchangeScrollItem>>& items,
                       std::optional<CraftingCurrencyType> type) {
    // An empty `type` equals no currency and so deselects all items.
    for (const auto& item : items) item->SetSelected(item->CurrencyType() == type);
}

void KnorrExchangePanel::OnSourceSelected(KnorrExchangeScrollItem& item) {
    m_source = item.CurrencyType();
    // The target survives a change of source if the new pair has a rate too. Rate() reads
    // m_source, so this has to follow its assignment.
    if (!Rate()) m_target = std::nullopt;
    SelectOnly(m_sourceItems, m_source);
    SelectOnly(m_targetItems, m_target);
    ShowRates();
}
void KnorrExchangePanel::OnTargetSelected(KnorrExchangeScrollItem& item) {
    m_target = item.CurrencyType();
    SelectOnly(m_targetItems, m_target);
    UpdateExchangeAmounts();
}

/// The slider goes from one exchange to as many as the player can pay for.
void KnorrExchangePanel::UpdateExchangeAmounts() {
    const ExchangePair* const rate = Rate();
    m_choice->SetActive(rate);
    _exchangeButton->GetObject().SetActive(rate);
    m_hint->GetObject().SetActive(!rate);
    // Rounds down: 37 pieces at a rate of 10/1 allow 3 exchanges.
    const int32_t maximum = rate ? PlayerSession().GetCraftingCurrency(*m_source) / rate->FromCount : 0;
    SetLocked(_exchangeButton->GetObject(), _exchangeButton->GetObject(), maximum == 0);
    if (!rate) return;
    // With a maximum of 3, slider values of 0, 0.5 and 1 give 1, 2 and 3 exchanges; the middle one
    // is int(2 * 0.5) + 1. With a maximum of 0, the amounts of a single exchange are shown while
    // the button is locked.
    const int32_t times = maximum > 0 ? int32_t(float(maximum - 1) * _exchangeSlider->Value()) + 1 : 1;
    m_sourceAmount = rate->FromCount * times;
    m_targetAmount = rate->ToCount * times;
    m_sourceDisplay->Show(RewardLook::Of(*m_source, Numbers::FormatGrouped(m_sourceAmount)));
    m_targetDisplay->Show(RewardLook::Of(*m_target, Numbers::FormatGrouped(m_targetAmount)));
    _exchangeSlider->Slider()->SetInteractable(maximum > 1);
}

// ---- Exchange

Duskel::Async::FireAndForget KnorrExchangePanel::OnExchangeClick() {
    if (!Rate()) co_return;
    // Copies, because the selection and the amounts can change while the question is open. The
    // exchange then uses what the player confirmed.
    const Currency from = *m_source, to = *m_target;
    const int32_t amount = m_sourceAmount;
    const base::CancellationToken token = Token();
    const bool isWanted = co_await UIMessageBoard::Instance().AskAsync(UIMessageBoardType::ConfirmKnorrExchange,
                                                                       {from, amount, to, m_targetAmount});
    if (!isWanted || token.IsCancellationRequested()) co_return;
    // The maximum is computed again from what is left: if 30 of 37 pieces are spent at 10/1, the
    // remaining 7 allow no exchange, and the button is locked.
    PanelExtentions::DoOnceAsync<ExchangeResult>(
        *this, [=] { return PlayerActions::Exchange(amount, from, to); },
        [this](ExchangeResult) { UpdateExchangeAmounts(); });
}
