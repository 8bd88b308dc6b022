/*
 * Shows cards on a message board: a batch of new ones, one for sale, one the player owns, or just
 * a kind of card. ReadArguments turns the arguments into settings, and SetSettings then shows the
 * batch or the single card. The settings' State, m_currentCard (empty while the batch is listed)
 * and m_isUsed (set while a reward is shown) determine what UpdateButtons makes visible, so it has
 * to run after they change. Clicks send commands or call the callback; the host's answers arrive
 * through subscriptions that last from Show to Hide.
 */
#include "screens/trader/CardsBoard.h"

#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/battle/session/HostLog.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/MissingMoney.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageEvents.h"
#include "client/village/actions/CardActions.h"
#include "core/utils/RandomUtils.h"
#include "engine/template/Instantiate.h"
#include "game/balance/BalanceManager.h"
#include "game/data/balance/CardBalance.h"
#include "game/data/kinds/RewardTypes.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/touch/Control.h"
#include "village/buildings/SmallBuildings.h"
#include "village/cards/CardsHelper.h"
#include "village/cards/VillageStoreCard.h"
#include "village/heroes/Arsenal.h"
#include "village/session/GameTime.h"

using namespace ZR_MultiplayerCore;
using ZR_Core::CardCostType;

DESCRIBE(ZRArtifactsCardMessageBoardSettings, Base<ZRMessageBoardPanelSettings>)
DESCRIBE(ZRArtifactsCardMessageBoard, Base<ZRMessageBoardPanel>, m_unpackDummy, m_receivedDummy, m_infoDummy,
         m_textsDummy, m_rays, m_item, m_cardItem, m_reward, m_hint, m_activateDummy, m_timer, m_activateButton,
         m_rewardButton, m_buyButton, m_contextByButton, m_receiveButton, m_closeButton, m_goldPrice, m_silverPrice,
         m_contextMenuOpener, m_getCardPackSound, m_activateSound, m_buySound, m_getRewardSound)

// ---- Arguments

static ShownCard CardForSale(const VillageStoreCard& card) { return {card.SettingsID(), card.Quality(), card.ID()}; }

// The arguments come in a fixed order: callback or null, state, then whatever the state needs.
// Each PopFirst shifts the rest, so the reads can't be reordered.
void ZRArtifactsCardMessageBoardSettings::ReadArguments(MessageBoardArgs& arguments) {
    // Read in place, without removing it, because the type of the argument before it depends on
    // the state.
    State = arguments.At<CardPanelState>(1);
    if (State == CardPanelState::CardContextItemInfo)
        arguments.PopFirst<base::Ref<base::Object>>(); // always null
    else
        CardCallback = arguments.PopFirst<CardAction>();
    arguments.PopFirst<CardPanelState>();
    switch (State) {
    case CardPanelState::CardsUnpack:
    case CardPanelState::CardsRecived:
        // Both states carry the same list. They differ in Show, which plays the unpacking only for
        // CardsUnpack.
        for (const auto& card : arguments.PopFirst<BXList<ZR_Core::CardDesc>>()) Cards.Add(ShownCard::Of(card));
        return;
    case CardPanelState::CardStoreInfo:
        // The ID kept here is that of the trader's card, not of a card the player owns. Looking up
        // the offer and buying rely on this.
        Cards.Add(CardForSale(*arguments.PopFirst<base::Ref<VillageStoreCard>>()));
        return;
    case CardPanelState::CardInventoryInfo:
        Cards.Add(ShownCard::Of(arguments.PopFirst<ZR_Core::CardDesc>()));
        IsOpenFromKnorr = arguments.PopFirst<bool>();
        // Optional. A CharacterDBID of 0 means that no character is involved.
        if (arguments.Count() > 0) CharacterDBID = arguments.PopFirst<int32_t>();
        return;
    case CardPanelState::CardContextItemInfo: {
        const auto kind = arguments.PopFirst<BalanceRecord<ZR_Core::CardSettingsDesc>>();
        // Only kind and quality are given, since no particular card is meant.
        Cards.Add({kind->ID, arguments.PopFirst<CardQuality>()});
        IsOpenFromKnorr = arguments.PopFirst<bool>();
        return;
    }
    }
}

// ---- Life cycle

void ZRArtifactsCardMessageBoard::OnInit() {
    ZRMessageBoardPanel::OnInit();
    m_subscriptions.Add(m_activateButton->EventClick, Method<&ZRArtifactsCardMessageBoard::OnActiveButtonClick>(this));
    m_subscriptions.Add(m_rewardButton->EventClick, Method<&ZRArtifactsCardMessageBoard::OnGetRewardButtonClick>(this));
    m_subscriptions.Add(m_buyButton->EventClick, Method<&ZRArtifactsCardMessageBoard::OnBuyButtonClick>(this));
    m_subscriptions.Add(m_receiveButton->EventClick, Method<&ZRArtifactsCardMessageBoard::OnReceiveButtonClick>(this));
    m_subscriptions.Add(m_closeButton->EventClick, Method<&ZRArtifactsCardMessageBoard::HideCardInfo>(this));
    // A function instead of a finished list, because the prices are known only after ShowCardInfo
    // has found the offer.
    m_contextMenuOpener->SetButtonSettingsesProvider([this] { return GetCurrencies(); });
}

void ZRArtifactsCardMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                              const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    // The board works on its own copy, since it removes used cards from the list and changes State
    // when a card is gone. Settings of another type make the cast throw.
    m_settings = dynamic_cast<const ZRArtifactsCardMessageBoardSettings&>(settings);
    // ShowCardInfo resets m_isUsed but not m_isSoldOut, so without this line the sold-out hint
    // would carry over to the next card.
    m_isAnimPlaying = m_isUsed = m_isSoldOut = false;
    if (IsForNewCards()) return SetReseivedCards();
    // The other states put exactly one card into the list.
    ShowCardInfo(m_settings.Cards[0]);
}

void ZRArtifactsCardMessageBoard::Show() {
    ZRMessageBoardPanel::Show();
    m_shownSubscriptions.Add(CmdApplyCardAnswer::EventExecute,
                             Method<&ZRArtifactsCardMessageBoard::OnApplyCardAnswer>(this));
    m_shownSubscriptions.Add(CmdBuyCardAnswer::EventExecute, Method<&ZRArtifactsCardMessageBoard::OnBuyCard>(this));
    // New stock makes the shown offer outdated, so the board closes. A sold-out card stays
    // visible, because ShowMissingCard has already changed the state.
    m_shownSubscriptions.Add(PlayerEvents().EventCardStoreUpdate, [this](const auto&) {
        if (m_settings.State == State::CardStoreInfo) UIMessageBoard::Instance().HidePanel();
    });
    // An expired card no longer counts as active, so this hides the timer and may bring back the
    // button for activation.
    m_shownSubscriptions.Add(m_timer->EventTimerFinished, [this] { UpdateButtons(); });
    if (m_settings.State != State::CardsUnpack) return;
    m_getCardPackSound.TryPlay(*this);
    StartRoutine(Unpack());
}
void ZRArtifactsCardMessageBoard::Hide() {
    // Cleared before hiding begins, so that a late answer can't change a board that is on its way
    // out.
    m_shownSubscriptions.Clear();
    ZRMessageBoardPanel::Hide();
}
void ZRArtifactsCardMessageBoard::HideFinish() {
    // The items live until hiding has finished. The list is emptied before the loop, so it doesn't
    // hold handles to destroyed items.
    for (const auto& item : std::exchange(m_cardItems, {})) {
        TryRemoveBehavioursImmediate(item->GetObject());
        engine::DestroyNow(item->GetObject());
    }
    ZRMessageBoardPanel::HideFinish();
}

void ZRArtifactsCardMessageBoard::HideCardInfo() {
    if (m_isAnimPlaying) return;
    // If new cards are left, closing a card leads back to the list instead of closing the board.
    if (!IsForNewCards() || m_settings.Cards.empty()) return UIMessageBoard::Instance().HidePanel();
    m_isUsed = false;
    m_currentCard = {};
    UpdateButtons();
}

// ---- New cards: each kind once, in random order

void ZRArtifactsCardMessageBoard::SetReseivedCards() {
    // A copy, because the loop empties it. For cards with the IDs 1, 2 and 3, of which 1 and 2 are
    // alike, AddCard runs three times and leaves two items, one with a count of 2.
    BXList<ShownCard> cards = m_settings.Cards;
    while (!cards.empty()) {
        // Taken by value, since the removal below would invalidate a reference into the list.
        const ShownCard next = BX::Core::RandomUtils::GetRandomElement(cards);
        AddCard(next);
        cards.RemoveAll([&](const ShownCard& card) { return card.ID == next.ID; });
    }
    m_currentCard = {};
    m_unpackDummy->SetCount(m_settings.Cards.Count());
    // The pack looks like its best card. The list must not be empty here, because std::ranges::max
    // needs at least one element.
    m_unpackDummy->SetQuality(std::ranges::max(m_settings.Cards, {}, &ShownCard::Quality).Quality);
    UpdateButtons();
}

void ZRArtifactsCardMessageBoard::AddCard(const ShownCard& card) {
    // A further card of a listed kind only raises the count; the item keeps the card it was
    // created with.
    if (const auto* existing = m_cardItems.Find([&](const auto& item) { return item->Card.IsLike(card); }))
        return (*existing)->SetCount((*existing)->Count() + 1);
    CardItem& item = engine::Instantiate(*m_item, {.Parent = m_receivedDummy});
    AddBehaviours(item.GetObject());
    item.SetCard(card, 1);
    m_cardItems.Add(item);
}

// Takes one used card out of the settings and brings its item in line. With three cards alike, IDs
// 4, 5 and 6, using 4 makes the item stand for 5 with a count of 2. The last card of a kind takes
// the item with it.
void ZRArtifactsCardMessageBoard::RemoveReceived(const ShownCard& card) {
    m_settings.Cards.RemoveAll([&](const ShownCard& one) { return one.ID == card.ID; });
    const auto* const existing = m_cardItems.Find([&](const auto& item) { return item->Card.IsLike(card); });
    if (!existing) return;
    // Copies the handle, because removing it from m_cardItems below invalidates `existing`.
    const engine::Handle<CardItem> item = *existing;
    if (const auto* const next = m_settings.Cards.Find([&](const ShownCard& one) { return one.IsLike(card); }))
        return item->SetCard(*next, item->Count() - 1);
    m_cardItems.Remove(item);
    TryRemoveBehavioursImmediate(item->GetObject());
    engine::DestroyNow(item->GetObject());
}

engine::Routine<> ZRArtifactsCardMessageBoard::Unpack() {
    constexpr float PackTime = 0.8f, StepTime = 0.25f;
    for (const auto& item : m_cardItems) item->GetObject().SetActive(false);
    m_isAnimPlaying = true;
    UpdateButtons();
    co_await engine::Seconds(PackTime);
    m_unpackDummy->ShowIcons(false);
    // Set directly, because UpdateButtons keeps the list hidden as long as m_isAnimPlaying is
    // true.
    m_receivedDummy->SetActive(true);
    // Iterates over a copy, since other code can run and change m_cardItems while the routine
    // waits.
    for (const auto& item : BXList(m_cardItems)) {
        item->GetObject().SetActive(true);
        co_await engine::Seconds(StepTime);
    }
    m_isAnimPlaying = false;
    UpdateButtons();
}

void ZRArtifactsCardMessageBoard::OnCardClick(const ShownCard& card) {
    // A card can be opened only from the list: not during the animation, nor while another card or
    // a reward is shown.
    if (!m_isAnimPlaying && !m_isUsed && IsForNewCards() && m_currentCard.SettingsID == 0) ShowCardInfo(card);
}

// ---- Single card

void ZRArtifactsCardMessageBoard::ShowCardInfo(const ShownCard& card) {
    m_currentCard = card;
    m_isUsed = false;
    if (m_settings.State == State::CardStoreInfo) {
        const auto* const offer = PlayerCardList().StoreCards().Find(card.ID);
        // ShowSoldOut calls this method again, but with the state changed to CardContextItemInfo,
        // so this branch isn't entered a second time.
        if (!offer || (*offer)->IsEmpty()) return ShowSoldOut(card); // null if the trader has other cards by now
        // ShowPrice, LogCard and GetCurrencies read m_offer, so it must be set before them.
        m_offer = *offer;
        m_cardItem->SetCard(card, m_offer->Count());
        ShowPrice();
        LogCard("artifact_card_view");
    } else if (IsForNewCards())
        m_cardItem->SetCard(card, int32_t(std::ranges::count_if(
                                      m_settings.Cards, [&](const ShownCard& one) { return one.IsLike(card); })));
    else
        m_cardItem->SetCard(card);
    UpdateButtons();
}

/// Shows a kind of card that the player doesn't have, or no longer has.
void ZRArtifactsCardMessageBoard::ShowMissingCard(const ShownCard& card) {
    // This state rules out buying and activating in UpdateButtons and selects the hint that the
    // player doesn't have the card.
    m_settings.State = State::CardContextItemInfo;
    ShowCardInfo({card.SettingsID, card.Quality});
}
void ZRArtifactsCardMessageBoard::ShowSoldOut(const ShownCard& card) {
    // Must be set first, because ShowMissingCard ends in UpdateButtons, where the hint and the
    // timer depend on it.
    m_isSoldOut = true;
    ShowMissingCard(card);
}

void ZRArtifactsCardMessageBoard::ShowPrice() {
    // For PremiumOrSilver neither price is shown here. The player picks the currency in the
    // context menu, which has its own prices.
    const CardCostType costType = m_offer->QualitySettings().Cost.Mode;
    m_goldPrice->GetObject().SetActive(costType == CardCostType::Premium || costType == CardCostType::PremiumAndSilver);
    m_silverPrice->GetObject().SetActive(costType == CardCostType::Silver ||
                                         costType == CardCostType::PremiumAndSilver);
    m_goldPrice->SetInfo(m_offer->PremiumCost(), ResourceType::Premium, /*useEnoughResourceColor*/ true);
    m_silverPrice->SetInfo(m_offer->SilverCost(), ResourceType::Silver, /*useEnoughResourceColor*/ true);
}

/// Active cards can be expired, because the village removes them a little later.
static bool HasExpired(const ZR_Core::CardFastExpirience& card) { return card.FinishTime <= GameTime(); }

// Finds a running card of the same kind and quality, for the given character if there is one. Null
// for an offer, without a current card, or if the card's time is over.
base::Ref<ZR_Core::CardFastExpirience> ZRArtifactsCardMessageBoard::FindActiveCard() const {
    const int32_t hero = m_settings.CharacterDBID;
    if (m_settings.State == State::CardStoreInfo || m_currentCard.SettingsID == 0) return nullptr;
    const auto card =
        hero == 0 ? PlayerCardList().TryGetActiveCardByType(m_currentCard.SettingsID, m_currentCard.Quality)
                  : PlayerCardList().TryGetActiveCardByType(m_currentCard.SettingsID, m_currentCard.Quality, hero);
    return card && !HasExpired(*card) ? card : nullptr;
}

// Only cards of this character count, and the first one wins among equals. The list keeps
// ownership, so the pointer is for immediate use.
const ZR_Core::CardFastExpirience* ZRArtifactsCardMessageBoard::FindBestActiveCard() const {
    const ZR_Core::CardFastExpirience* best = nullptr;
    for (const auto& [id, card] : PlayerCardList().ActiveCards())
        if (card->ApplyData.CharacterDBID == m_settings.CharacterDBID && !HasExpired(*card) &&
            (!best || card->Quality > best->Quality))
            best = card.Get();
    return best;
}

/// How much valor the character can still gain at the ship's level.
int32_t ZRArtifactsCardMessageBoard::GetMissingValor() const {
    const auto* const hero = Village().Arsenal().Characters().Find(m_settings.CharacterDBID);
    // Without a character there is no limit, so a card is not refused for lack of room to grow.
    if (!hero) return std::numeric_limits<int32_t>::max();
    const int32_t maxLevel = Balance().GetCharacterMaxLevelByDrakar(Village().Drakkar().Level());
    // If the highest level allowed takes 1000 valor and the character has 940, 60 are missing.
    // Valor beyond the limit gives 0, not a negative number.
    return std::max(Balance().GetCharacterValorByLevel(maxLevel) - (*hero)->Valor, 0);
}

// The order matters, since the first obstacle found decides the hint. The place is tested first: a
// card that belongs elsewhere shows where to go, whatever else is in its way.
ZRArtifactsCardMessageBoard::Obstacle ZRArtifactsCardMessageBoard::GetObstacle() const {
    const CardType type = m_currentCard.Type();
    const bool isAtTrader = IsForNewCards() || m_settings.IsOpenFromKnorr; // otherwise at a character
    if (IsActivationFromKnorr(type) != isAtTrader) return Obstacle::OtherPlace;
    if (!CardsHelper::HasSpaceFor(PlayerSession(), type)) return Obstacle::NoRoom;
    // This has no hint of its own; ShowTimer shows the remaining time instead.
    if (FindActiveCard()) return Obstacle::IsActive;
    const auto* const best = FindBestActiveCard();
    // A weaker active card is no obstacle. GetAddtionalDescription mentions it with its remaining
    // time.
    if (type == CardType::FastExpirience && best && best->Quality >= m_currentCard.Quality) return Obstacle::HasAsGood;
    const bool isForValor = type == CardType::FastExpirience || type == CardType::AddValor;
    return isForValor && GetMissingValor() == 0 ? Obstacle::CannotGrow : Obstacle::None;
}

std::string ZRArtifactsCardMessageBoard::GetAddtionalDescription() const {
    const CardType type = m_currentCard.Type();
    if (m_settings.CharacterDBID == 0) return "";
    if (const auto* const best = type == CardType::FastExpirience ? FindBestActiveCard() : nullptr;
        best && best->Quality < m_currentCard.Quality)
        return StringExt::SetMessageArgs(StringExt::Translate("card_FastExpirience_description_asserted"),
                                         TextProvider::GetCardQuality(best->Quality),
                                         ZR_Client::Utils::StringUtils::Duration(best->FinishTime - GameTime()));
    // For other kinds of card the cast gives null and `missing` becomes 0, so the next test
    // returns before `valor` is dereferenced.
    const auto* const valor = dynamic_cast<const ZR_Core::ValorCardSettings*>(&m_currentCard.Settings());
    const int32_t missing = valor ? GetMissingValor() : 0;
    // Only a partial gain is mentioned. For a card worth 100, a character missing 60 gets the text
    // with 60, while one missing 100 or more gains the full amount and needs no remark.
    if (missing == 0 || missing >= valor->Valor) return "";
    return StringExt::SetMessageArgs(StringExt::Translate("card_AddValor_description_asserted"), missing);
}

std::string ZRArtifactsCardMessageBoard::GetHint() const {
    // Tested before the state, because a sold-out card also has CardContextItemInfo and would get
    // the wrong hint.
    if (m_isSoldOut) return StringExt::Translate("lbl_card_sold_out");
    if (m_settings.State == State::CardContextItemInfo) return StringExt::Translate("lbl_have_not_card");
    if (m_settings.State == State::CardStoreInfo) return "";
    switch (GetObstacle()) {
    case Obstacle::OtherPlace: return TextProvider::GetMoveForCardActivation(m_currentCard.Type());
    case Obstacle::NoRoom: return StringExt::Translate("MessageBoard_ClearEquipmentSlot");
    case Obstacle::HasAsGood: return StringExt::Translate("lbl_cannot_activate_card_FastExpirience");
    case Obstacle::CannotGrow: return StringExt::Translate("lbl_cannot_activate_card_AddValor");
    default: return "";
    }
}

/// Also called when the timer has ended, to hide it.
void ZRArtifactsCardMessageBoard::ShowTimer() {
    const auto active = FindActiveCard();
    const base::DateTime next = PlayerCardList().NextUpdateCardsStoreTime();
    // An active card's end takes precedence. Otherwise a sold-out card counts down to the trader's
    // next stock, if that is still to come.
    const bool hasCountdown = active || (m_isSoldOut && next > GameTime());
    m_activateDummy->SetActive(active && !m_isUsed);
    m_timer->GetObject().SetActive(hasCountdown && !m_isUsed);
    if (hasCountdown) m_timer->SetFinishTime(active ? active->FinishTime : next);
}

// Derives the visibility of all parts from the current state instead of switching single ones, so
// it can be called at any time and repeatedly.
void ZRArtifactsCardMessageBoard::UpdateButtons() {
    const bool hasCard = m_currentCard.SettingsID != 0, isForSale = m_settings.State == State::CardStoreInfo;
    // Settings() needs a card. An offer has one, as ShowCardInfo sets m_currentCard before coming
    // here.
    const bool isChoice = isForSale && m_currentCard.Settings().Cost.Mode == CardCostType::PremiumOrSilver;
    const bool isUsable = hasCard && !m_isUsed && !isForSale && m_settings.State != State::CardContextItemInfo;
    m_unpackDummy->ShowIcons(m_isAnimPlaying);
    m_receivedDummy->SetActive(IsForNewCards() && !hasCard && !m_isAnimPlaying);
    m_infoDummy->SetActive(hasCard);
    m_textsDummy->SetActive(hasCard);
    m_rays->SetActive(!hasCard || m_isUsed);
    m_cardItem->GetObject().SetActive(!m_isUsed);
    m_reward->GetObject().SetActive(m_isUsed);
    // isUsable comes first, because GetObstacle asks the current card for its type and the list
    // has no current card.
    m_activateButton->GetObject().SetActive(isUsable && GetObstacle() == Obstacle::None);
    m_rewardButton->GetObject().SetActive(m_isUsed);
    m_buyButton->GetObject().SetActive(isForSale && !isChoice);
    m_contextByButton->GetObject().SetActive(isChoice);
    m_receiveButton->GetObject().SetActive(IsForNewCards() && !hasCard && !m_isAnimPlaying);
    m_closeButton->GetObject().SetActive(hasCard && !m_isUsed);
    // Clears the old text before the early return, so that the list doesn't show the message of
    // the card just closed.
    SetMessage("");
    if (!hasCard) return;
    const std::string more = GetAddtionalDescription();
    SetMessage(m_isUsed ? StringExt::Translate("lbl_card_has_brought")
                        : m_currentCard.Description() + (more.empty() ? "" : "\n" + more));
    const std::string hint = m_isUsed ? "" : GetHint();
    m_hint->GetObject().SetActive(!hint.empty());
    m_hint->SetText(hint);
    ShowTimer();
}

// ---- Using a card

void ZRArtifactsCardMessageBoard::OnActiveButtonClick() {
    if (GetObstacle() != Obstacle::None) return UpdateButtons(); // another card became active in the meantime
    m_activateSound.TryPlay(*this);
    // For a card the player already had, the opener of the board decides what activation does.
    if (!IsForNewCards()) return m_settings.CardCallback(m_currentCard.ID);
    // Looked up again by ID; if the player no longer has the card, nothing is sent.
    if (const auto* const card = PlayerCardList().PlayerCards().Find(m_currentCard.ID))
        PlayerActions::ApplyCard(*card, /*choice*/ nullptr);
}

/// Returns how to show the card's reward, which the host has determined.
static RewardLook MakeRewardLook(const ShownCard& card, const CmdApplyCardAnswerDesc& answer) {
    // Tries materials, then equipment, then experience. What fits none of them is shown as the
    // card itself. If there is no bonus data, the casts on it give null and those cases are
    // skipped.
    const auto* const settings = &card.Settings();
    const auto* const material = dynamic_cast<const ZR_Core::MaterialCardSettings*>(settings);
    const auto* const materials = dynamic_cast<const ZR_Core::MaterialCardBonusData*>(answer.BonusData.Get());
    // Both are needed: the settings know the material and its quality, the answer knows how many
    // the player got.
    if (material && materials)
        return RewardLook::Of({material->MaterialType, material->MaterialQuality}, materials->Count);
    if (const auto* const item = dynamic_cast<const ZR_Core::EquipmentCardBonusData*>(answer.BonusData.Get()))
        return RewardLook::Of(card.Type(), 1, item->EquipmentItemDesc);
    if (const auto* const experience = dynamic_cast<const ZR_Core::FastExperienceCardSettings*>(settings))
        return RewardLook::Of(RewardType::FastExpirience, ZR_Client::Utils::StringUtils::Duration(
                                                              base::TimeSpan::FromHours(experience->DurationInHours)));
    return RewardLook::Of(card.SettingsID, card.Quality, 1);
}

void ZRArtifactsCardMessageBoard::OnApplyCardAnswer(const base::Ref<CmdApplyCardAnswerDesc>& answer) {
    auto& boards = UIMessageBoard::Instance();
    if (answer->Error != ApplyCardError::NoError) {
        // Closed first, so that a message for the error doesn't have to wait for this board.
        // Errors other than the two below just close it.
        boards.HidePanel();
        if (answer->Error == ApplyCardError::WrongPlayerName) boards.ShowMessage(UIMessageBoardType::WrongPlayerName);
        if (answer->Error == ApplyCardError::CannotSetDefaultName)
            boards.ShowMessage(UIMessageBoardType::CannotSetDefaultName);
        return;
    }
    // The answer may belong to a card that is no longer the one shown.
    if (answer->CardID != m_currentCard.ID) return;
    const bool isForHero = m_settings.State == State::CardInventoryInfo && !m_settings.IsOpenFromKnorr;
    // The hero's screen shows the effect, unless the card works for a limited time.
    if (isForHero && !IsActivatedInTime(m_currentCard.Type())) return boards.HidePanel();
    m_reward->Show(MakeRewardLook(m_currentCard, *answer));
    m_isUsed = true;
    UpdateButtons();
}

/// Shows the next card of the same kind.
void ZRArtifactsCardMessageBoard::OnGetRewardButtonClick() {
    m_getRewardSound.TryPlay(*this);
    // A copy, because ShowCardInfo and HideCardInfo overwrite m_currentCard while the used card is
    // still needed.
    const ShownCard usedCard = m_currentCard;
    if (IsForNewCards()) {
        // Must come before the search, which could otherwise find the used card again.
        RemoveReceived(usedCard);
        const auto* const next = m_settings.Cards.Find([&](const ShownCard& card) { return card.IsLike(usedCard); });
        // ShowCardInfo leaves the reward view by resetting m_isUsed. HideCardInfo returns to the
        // remaining kinds, or closes the board if none are left.
        return next ? ShowCardInfo(*next) : HideCardInfo();
    }
    const auto next = usedCard.FindPlayerCard();
    next ? ShowCardInfo(*next) : ShowMissingCard(usedCard);
}

/// The new cards already belong to the player, so the callback only closes the board.
void ZRArtifactsCardMessageBoard::OnReceiveButtonClick() { m_settings.CardCallback(m_settings.Cards[0].ID); }

// ---- Buying a card

void BuyStoreCard(int32_t storeCardID, CardCostType costType) {
    // Looked up on each call, because this function also runs as a delayed retry, and the offer
    // may be gone or sold out by then.
    const auto* const offer = PlayerCardList().StoreCards().Find(storeCardID);
    if (!offer || (*offer)->IsEmpty()) return;
    const CardBoughtResultType result = PlayerCardList().IsBuyCardAllowed(storeCardID, costType);
    if (result == CardBoughtResultType::Allowed) return PlayerActions::BuyCard(storeCardID, costType);
    // Any refusal except NotEnoughSilver is handled as missing premium currency.
    const bool isGold = result != CardBoughtResultType::NotEnoughSilver;
    const ResourceType missing = isGold ? ResourceType::Premium : ResourceType::Silver;
    const int32_t cost = isGold ? (*offer)->PremiumCost() : (*offer)->SilverCost();
    UIMessageBoard::Instance().HidePanel(UIMessageBoardType::ShowCards); // otherwise the next board would wait for it
    // Asks for the difference only: with a cost of 120 and 90 in stock, 30. The callback then
    // repeats the purchase with the same card and currency, including all checks.
    ShowNotEnoughResourceMessage(missing, cost - Village().GetResourceCount(missing), base::EnumText((*offer)->Type()),
                                 [=] { BuyStoreCard(storeCardID, costType); });
}

void ZRArtifactsCardMessageBoard::OnBuyButtonClick() {
    m_buySound.TryPlay(*this);
    LogCard("artifact_card_bought");
    // The board stays open here; OnBuyCard refreshes it when the answer arrives.
    m_settings.CardCallback(m_currentCard.ID);
}

BXList<ContextButtonSettings> ZRArtifactsCardMessageBoard::GetCurrencies() const {
    // The ID is captured by value, so a choice buys the card the menu was made for, even if
    // m_currentCard changes.
    const auto makeOption = [id = m_currentCard.ID](CardCostType costType, int32_t cost, ContextItemPriceType price) {
        const auto buy = [=] {
            // Closes the board before buying, since a message about missing resources may follow.
            UIMessageBoard::Instance().HidePanel();
            BuyStoreCard(id, costType);
        };
        return ContextButtonSettings{.Callback = buy, .Cost = Numbers::FormatGrouped(cost), .PriceType = price};
    };
    return {makeOption(CardCostType::Silver, m_offer->SilverCost(), ContextItemPriceType::Silver),
            makeOption(CardCostType::Premium, m_offer->PremiumCost(), ContextItemPriceType::Premium)};
}

// Showing the card again fetches the offer anew, which updates the count or switches to the
// sold-out view after the last one.
void ZRArtifactsCardMessageBoard::OnBuyCard(const base::Ref<CmdBuyCardAnswerDesc>& answer) {
    if (m_settings.State == State::CardStoreInfo && answer->StoreCardID == m_currentCard.ID)
        ShowCardInfo(m_currentCard);
}

// Reads everything from m_offer, so it may be called only after ShowCardInfo has found the offer.
// Cards that aren't equipment report rank 0.
void ZRArtifactsCardMessageBoard::LogCard(const char* event) const {
    const auto* const equipment = dynamic_cast<const ZR_Core::EquipmentCardSettings*>(&m_offer->QualitySettings());
    HostLog::SendLogEventToHost(event, {{"type", base::EnumText(m_offer->Type())},
                                        {"quality", base::EnumText(m_offer->Quality())},
                                        {"cost_mode", base::EnumText(m_offer->QualitySettings().Cost.Mode)},
                                        {"rank", equipment ? equipment->Rank : 0},
                                        {"silver_cost", m_offer->SilverCost()},
                                        {"premium_cost", m_offer->PremiumCost()}});
}
