#pragma once

#include "async/Task.h"
#include "client/avatars/UIAvatar.h"
#include "game/data/balance/StoreBalance.h"
#include "screens/shared/VillagePanel.h"
#include "screens/shared/prices/DiscreteConvertButton.h"
#include "ui/kit/ItemView.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/navigation/GamepadWidgets.h"
#include "ui/texts/ZRText.h"

/// A material or rune that can be exchanged, or received.
class KnorrExchangeScrollItem final : public ZRScrollListItemOf<KnorrExchangeScrollItem> {
public:
    using Currency = ZR_Core::CraftingCurrencyType;

    /// For goods to receive, the count is the rate: "10/1".
    void SetData(Currency type, const std::string& count);
    Currency CurrencyType() const noexcept { return m_type; }
    void SetSelected(bool isSelected);
    /// If false, it can't be selected.
    void SetAvailable(bool isAvailable);
    RECORD(KnorrExchangeScrollItem)

private:
    void PerformClick() override;
    void Refresh() const;

    engine::Handle<ItemView> m_view;

    Currency m_type{};
    bool m_isSelected = false, m_isAvailable = true;
};

/// The trader's exchange: players give materials and runes for others, and gold for silver.
class KnorrExchangePanel final : public VillagePanel {
public:
    void OnInit() override;
    RECORD(KnorrExchangePanel)

private:
    using Currency = ZR_Core::CraftingCurrencyType;
    using Item = KnorrExchangeScrollItem;
    using Items = BXList<engine::Handle<Item>>;

    void RepopulateCurrencies();
    void Fill(ZRScrollList& list, Items& items, void (KnorrExchangePanel::*select)(Item&));
    void OnSourceSelected(Item& item);
    void OnTargetSelected(Item& item);
    void ShowHoldings();
    void ShowRates();
    /// Null unless two goods that can be exchanged are selected.
    const ZR_Core::ExchangePair* Rate() const;
    void UpdateExchangeAmounts();
    void ShowSilverOffers() const;
    void UpdateName();
    void UpdateAvatar();
    Duskel::Async::FireAndForget OnExchangeClick();

    engine::Handle<ZRScrollList> m_sources, m_targets;
    base::Ref<engine::SceneObject> m_itemPrototype;
    engine::Handle<ItemView> m_sourceDisplay, m_targetDisplay; // the amounts of this exchange
    engine::Handle<engine::SceneObject> m_choice; // parent of these amounts and the slider; shown if there is a rate
    engine::Handle<ZRText> m_hint;                // shown if there is no rate
    engine::Handle<UIAvatar> _playerAvatar;
    engine::Handle<ZRText> _playerName;
    engine::Handle<ZR_Client::UI::Common::SliderAdapter> _exchangeSlider;
    engine::Handle<BX::Core::Engine::UILegacy::Control> _exchangeButton;
    BXList<engine::Handle<DiscreteConvertButton>> m_silver; // buttons that sell silver for gold

    Items m_sourceItems, m_targetItems;
    std::optional<Currency> m_source, m_target;
    int32_t m_sourceAmount = 0, m_targetAmount = 0;
};
