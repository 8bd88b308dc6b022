#pragma once

#include "app/sound/SoundItem.h"
#include "protocol/metagame/CardCommands.h"
#include "screens/shared/Timers.h"
#include "screens/shared/items/CardItem.h"
#include "screens/shared/items/CardPanelState.h"
#include "screens/shared/prices/Prices.h"
#include "screens/shared/rewards/UIRewardItem.h"
#include "ui/boards/ZRMessageBoardPanel.h"
#include "ui/context/ContextMenuOpener.h"
#include "village/cards/VillageStoreCard.h"

/// The arguments of the board below. CardPanelState.h explains them.
struct ShownCards {
    CardAction CardCallback;
    CardPanelState State{};
    BXList<ShownCard> Cards; ///< a single one, except for new cards
    bool IsOpenFromKnorr = false;
    int32_t CharacterDBID = 0; ///< the character to use the card on; 0 if none
};
struct ZRArtifactsCardMessageBoardSettings final : ZRMessageBoardPanelSettings, ShownCards {
    void ReadArguments(MessageBoardArgs& arguments) override;
    RECORD(ZRArtifactsCardMessageBoardSettings)
};

/// Shows new cards, or a single card with its effect and the button to use or buy it.
class ZRArtifactsCardMessageBoard final : public ZRMessageBoardPanel, public ICardPanel {
public:
    void OnInit() override;
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    void Show() override;
    void Hide() override;
    void HideFinish() override;

    /// Called for one of the new cards.
    void OnCardClick(const ShownCard& card) override;
    /// Returns to the new cards, or closes the board.
    void HideCardInfo();
    RECORD(ZRArtifactsCardMessageBoard)

private:
    using State = CardPanelState;
    using Button = engine::Handle<BX::Core::Engine::UILegacy::Control>;
    /// Why a card can't be used here. HasAsGood means that a card of the same or a higher quality is already active,
    /// CannotGrow that the character can't gain more valor.
    INNER_ENUM(Obstacle, int32_t, None, IsActive, OtherPlace, NoRoom, HasAsGood, CannotGrow)

    bool IsForNewCards() const { return m_settings.State <= State::CardsRecived; }

    // ---- New cards
    void SetReseivedCards();
    void AddCard(const ShownCard& card);
    void RemoveReceived(const ShownCard& card);
    engine::Routine<> Unpack();

    // ---- Single card
    void ShowCardInfo(const ShownCard& card);
    void ShowPrice();
    void ShowMissingCard(const ShownCard& card);
    void ShowSoldOut(const ShownCard& card);
    void ShowTimer();
    /// Returns an active card of the same kind and quality as m_currentCard, or null. If m_settings has a character,
    /// only finds that character's cards.
    base::Ref<ZR_Core::CardFastExpirience> FindActiveCard() const;
    /// The best active card of the character in m_settings. Null if there is none.
    const ZR_Core::CardFastExpirience* FindBestActiveCard() const;
    int32_t GetMissingValor() const;
    Obstacle GetObstacle() const;
    std::string GetAddtionalDescription() const;
    std::string GetHint() const;
    void UpdateButtons();

    // ---- Using and buying
    void OnActiveButtonClick();
    void OnBuyButtonClick();
    void OnReceiveButtonClick();
    void OnGetRewardButtonClick();
    BXList<ContextButtonSettings> GetCurrencies() const;
    void OnApplyCardAnswer(const base::Ref<ZR_MultiplayerCore::CmdApplyCardAnswerDesc>& answer);
    void OnBuyCard(const base::Ref<ZR_MultiplayerCore::CmdBuyCardAnswerDesc>& answer);
    void LogCard(const char* event) const;

    engine::Handle<UICardPack> m_unpackDummy;
    engine::Handle<engine::SceneObject> m_receivedDummy, m_infoDummy; // all new cards; a single card
    engine::Handle<engine::SceneObject> m_textsDummy;                 // the texts for a single card
    engine::Handle<engine::SceneObject> m_rays;                       // rays of light behind new cards and rewards
    base::Ref<CardItem> m_item;                                       // the template for the new cards, m_cardItems
    engine::Handle<CardItem> m_cardItem;                              // the single card
    engine::Handle<UIRewardItem> m_reward;                            // replaces the card when it has been used
    engine::Handle<ZRText> m_hint;                                    // why the card can't be used
    engine::Handle<engine::SceneObject> m_activateDummy;              // a mark on cards that are active
    engine::Handle<VillageTimerBehaviour> m_timer; // until the card expires, or the trader has new ones
    // m_contextByButton opens a choice of currencies.
    Button m_activateButton, m_rewardButton, m_buyButton, m_contextByButton, m_receiveButton, m_closeButton;
    engine::Handle<PriceBehaviour> m_goldPrice, m_silverPrice;
    engine::Handle<ContextMenuOpener> m_contextMenuOpener;
    SoundItem m_getCardPackSound, m_activateSound, m_getRewardSound;
    SoundItem m_buySound; // not set in the template: the village's header plays a sound when money is spent

    ShownCards m_settings;
    ShownCard m_currentCard;
    BXList<engine::Handle<CardItem>> m_cardItems;
    bool m_isAnimPlaying = false; // true while the cards are being unpacked
    bool m_isUsed = false;        // true while the card's reward is shown
    bool m_isSoldOut = false;
    base::Ref<VillageStoreCard> m_offer; // the trader may have replaced it by now
    Subscriptions m_shownSubscriptions;
};

/// Tells the player what is missing if they can't pay. Throws ArgumentException if `costType` is a choice of
/// currencies.
void BuyStoreCard(int32_t storeCardID, ZR_Core::CardCostType costType);
