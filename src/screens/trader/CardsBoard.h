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

/// See CardPanelState.
struct ShownCards {
    CardAction CardCallback;
    CardPanelState State{};
    BXList<ShownCard> Cards; ///< a single one, unless he has just got them
    bool IsOpenFromKnorr = false;
    int32_t CharacterDBID = 0; ///< for whom it is; 0: for nobody
};
struct ZRArtifactsCardMessageBoardSettings final : ZRMessageBoardPanelSettings, ShownCards {
    void TakeFrom(MessageBoardArgs& arguments) override;
    RECORD(ZRArtifactsCardMessageBoardSettings)
};

/// Cards that the player has got, has, or can buy: what they bring, and the button for that.
class ZRArtifactsCardMessageBoard final : public ZRMessageBoardPanel, public ICardPanel {
public:
    void OnInit() override;
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    void Show() override;
    void Hide() override;
    void HideFinish() override;

    /// One of those that he has got.
    void OnCardClick(const ShownCard& card) override;
    /// Back to these, or away.
    void HideCardInfo();
    RECORD(ZRArtifactsCardMessageBoard)

private:
    using State = CardPanelState;
    using Button = engine::Handle<BX::Core::Engine::UILegacy::Control>;
    /// What keeps the player from using a card here.
    INNER_ENUM(Obstacle, int32_t, None, IsActive, OtherPlace, NoRoom, HasAsGood, CannotGrow)

    bool IsOfReceived() const { return m_settings.State <= State::CardsRecived; }

    // ---- Those that he has got
    void SetReseivedCards();
    void AddCard(const ShownCard& card);
    void RemoveReceived(const ShownCard& card);
    engine::Routine<> Unpack();

    // ---- A card
    void ShowCardInfo(const ShownCard& card);
    void ShowPrice();
    void ShowKind(const ShownCard& card);
    void ShowSoldOut(const ShownCard& card);
    void ShowTimer();
    base::Ref<ZR_Core::CardFastExpirience> ActiveCard() const;
    /// The best one that works for the same hero.
    const ZR_Core::CardFastExpirience* BestOfHero() const;
    int32_t MissingValor() const;
    Obstacle GetObstacle() const;
    std::string GetAddtionalDescription() const;
    std::string GetHint() const;
    void UpdateButtons();

    // ---- What he does with it
    void OnActiveButtonClick();
    void OnBuyButtonClick();
    void OnReceiveButtonClick();
    void OnGetRewardButtonClick();
    BXList<ContextButtonSettings> GetCurrencies() const;
    void OnApplyCardAnswer(const base::Ref<ZR_MultiplayerCore::CmdApplyCardAnswerDesc>& answer);
    void OnBuyCard(const base::Ref<ZR_MultiplayerCore::CmdBuyCardAnswerDesc>& answer);
    void LogCard(const char* event) const;

    engine::Handle<UICardPack> m_unpackDummy;
    engine::Handle<engine::SceneObject> m_receivedDummy, m_infoDummy; // all that he has got; a single card
    engine::Handle<engine::SceneObject> m_textsDummy;                 // what there is to say about that card
    engine::Handle<engine::SceneObject> m_rays;                       // shine behind what he gets
    base::Ref<CardItem> m_item;
    engine::Handle<CardItem> m_cardItem;
    engine::Handle<UIRewardItem> m_reward; // in place of the card
    engine::Handle<ZRText> m_hint;         // why he can't use it
    engine::Handle<engine::SceneObject> m_activateDummy;
    engine::Handle<VillageTimerBehaviour> m_timer; // until it no longer works, or others are for sale
    Button m_activateButton, m_rewardButton, m_buyButton, m_contextByButton, m_receiveButton, m_closeButton;
    engine::Handle<PriceBehaviour> m_goldPrice, m_silverPrice;
    engine::Handle<ContextMenuOpener> m_contextMenuOpener;
    SoundItem m_getCardPackSound, m_activateSound, m_getRewardSound;
    SoundItem m_buySound; // none: the header lets the coins ring

    ShownCards m_settings;
    ShownCard m_currentCard;
    BXList<engine::Handle<CardItem>> m_cardItems;
    bool m_isAnimPlaying = false; // they are being unpacked
    bool m_isUsed = false;        // he sees what the card has brought
    bool m_isSoldOut = false;
    base::Ref<VillageStoreCard> m_offer; // of the trader, who may have others by now
    Subscriptions m_shown;
};

/// Asks what is missing, if anything is. Throws ArgumentException for a price with a choice.
void BuyStoreCard(int32_t storeCardID, ZR_Core::CardCostType money);
