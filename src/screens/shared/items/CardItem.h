#pragma once

#include "game/balance/BalanceRecords.h"
#include "game/data/balance/CardBalance.h"
#include "screens/shared/Timers.h"
#include "ui/kit/ItemView.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

/// A card as players see it: all of one kind and quality are the same to them.
struct ShownCard {
    int32_t SettingsID = 0;
    CardQuality Quality = CardQuality::Ordinary;
    int32_t ID = 0; ///< among the player's cards, or in the store; 0 for a kind

    static ShownCard Of(const ZR_Core::CardDesc& card) {
        return {card.Card->SettingsID, card.Card->Quality, card.Card->ID};
    }
    bool IsLike(const ShownCard& other) const { return SettingsID == other.SettingsID && Quality == other.Quality; }
    CardType Type() const;
    const ZR_Core::CardQualitySettings& Settings() const;
    std::string Description() const;
    /// Any of the player's that is like it, or none.
    std::optional<ShownCard> FindOfPlayer() const;
    int32_t CountOfPlayer() const;
};

/// What the board of cards is asked with, before a CardPanelState: uses, buys or takes the card with that number.
using CardAction = std::function<void(int32_t cardID)>;

/// A screen with cards that can be touched.
struct ICardPanel {
    virtual ~ICardPanel() = default;
    virtual void OnCardClick(const ShownCard& card) = 0;
};

/// A card, and how many there are. Its panel hears of touches if it is an ICardPanel.
class CardItem final : public UIBehaviourBase {
public:
    void OnInit() override;
    /// Shows a card with the count of those that the player has.
    void SetCard(const ShownCard& card) { SetCard(card, card.CountOfPlayer()); }
    void SetCard(const ShownCard& card, int32_t count);
    void SetCount(int32_t count) { SetCard(Card, count); }
    int32_t Count() const noexcept { return m_count; }
    RECORD(CardItem)

    ShownCard Card;

private:
    engine::Handle<ItemView> m_view;
    engine::Handle<VillageTimerBehaviour> m_timer; // how long one like it still works; may be missing
    int32_t m_count = 0;
};

/// Cards that are still packed: their backs, by the best of them.
class UICardPack final : public engine::Component {
public:
    void SetQuality(CardQuality quality);
    void SetCount(int32_t count);
    void ShowIcons(bool areShown) { GetObject().SetActive(areShown); }
    RECORD(UICardPack)

private:
    engine::Handle<engine::Image> m_image;
    engine::Handle<ZRText> m_count;
};
