#pragma once

#include "game/balance/BalanceRecords.h"
#include "game/data/balance/CardBalance.h"
#include "screens/shared/Timers.h"
#include "ui/kit/ItemView.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

/// A card as shown to players, who don't distinguish between cards of the same type and quality.
struct ShownCard {
    int32_t SettingsID = 0;
    CardQuality Quality = CardQuality::Ordinary;
    int32_t ID = 0; ///< ID in the player's collection or in the store; 0 for a type of card

    static ShownCard Of(const ZR_Core::CardDesc& card) {
        return {card.Card->SettingsID, card.Card->Quality, card.Card->ID};
    }
    bool IsLike(const ShownCard& other) const { return SettingsID == other.SettingsID && Quality == other.Quality; }
    CardType Type() const;
    const ZR_Core::CardQualitySettings& Settings() const;
    std::string Description() const;
    /// Returns one of the player's cards of the same type and quality, if any.
    std::optional<ShownCard> FindPlayerCard() const;
    int32_t CountPlayerCards() const;
};

/// The first argument of the ShowCards board. Called when the player uses, buys or collects a card.
using CardAction = std::function<void(int32_t cardID)>;

/// A panel with cards that can be clicked.
struct ICardPanel {
    virtual ~ICardPanel() = default;
    virtual void OnCardClick(const ShownCard& card) = 0;
};

/// A card with its count. Notifies its panel of clicks if the panel is an ICardPanel.
class CardItem final : public UIBehaviourBase {
public:
    void OnInit() override;
    /// Shows the number of these cards that the player has.
    void SetCard(const ShownCard& card) { SetCard(card, card.CountPlayerCards()); }
    void SetCard(const ShownCard& card, int32_t count);
    void SetCount(int32_t count) { SetCard(Card, count); }
    int32_t Count() const noexcept { return m_count; }
    RECORD(CardItem)

    ShownCard Card;

private:
    engine::Handle<ItemView> m_view;
    engine::Handle<VillageTimerBehaviour> m_timer; // the time left of an active card like this one; optional
    int32_t m_count = 0;
};

/// Unopened cards, shown face down with the colour of the best one.
class UICardPack final : public engine::Component {
public:
    void SetQuality(CardQuality quality);
    void SetCount(int32_t count);
    /// Shows or hides the whole pack.
    void ShowIcons(bool areShown) { GetObject().SetActive(areShown); }
    RECORD(UICardPack)

private:
    engine::Handle<engine::Image> m_image;
    engine::Handle<ZRText> m_count;
};
