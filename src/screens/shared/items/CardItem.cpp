#include "screens/shared/items/CardItem.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/StringExt.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/rewards/RewardLook.h"
#include "ui/touch/Control.h"
#include "village/cards/CardsHelper.h"

DESCRIBE(CardItem, Base<UIBehaviourBase>, m_view, m_timer)
DESCRIBE(UICardPack, Base<engine::Component>, m_image, m_count)

// ---- Card

CardType ShownCard::Type() const { return Balance().GetCardSettings(SettingsID)->Type(); }
const ZR_Core::CardQualitySettings& ShownCard::Settings() const {
    return CardsHelper::GetQualitySettings(SettingsID, Quality);
}
std::string ShownCard::Description() const {
    return TextProvider::GetCardDescription(Type(),
                                            CardsHelper::GetArgs(*Balance().GetCardSettings(SettingsID), Quality));
}

std::optional<ShownCard> ShownCard::FindPlayerCard() const {
    for (const auto& [id, card] : PlayerCardList().PlayerCards())
        if (IsLike(Of(card))) return Of(card);
    return std::nullopt;
}
int32_t ShownCard::CountPlayerCards() const {
    return int32_t(std::ranges::count_if(PlayerCardList().PlayerCards(),
                                         [this](const auto& card) { return IsLike(Of(card.Value)); }));
}

// ---- Appearance

void CardItem::OnInit() {
    if (m_timer) m_subscriptions.Add(m_timer->EventTimerFinished, [this] { m_timer->GetObject().SetActive(false); });
    if (!Control()) return;
    m_subscriptions.Add(Control()->EventClick, [this] {
        if (const auto panel = engine::As<ICardPanel>(Panel())) panel->OnCardClick(Card);
    });
}

void CardItem::SetCard(const ShownCard& card, int32_t count) {
    Card = card;
    m_count = count;
    RewardLook look = RewardLook::Of(card.SettingsID, card.Quality, count);
    look.Note = Quality::Colored(TextProvider::GetCardQuality(card.Quality), card.Quality);
    m_view->Show(look);
    m_view->SetState(count > 0 ? ItemState::Usual : ItemState::Off);
    if (!m_timer) return;
    const auto active = PlayerCardList().TryGetActiveCardByType(card.SettingsID, card.Quality);
    m_timer->GetObject().SetActive(bool(active));
    if (active) m_timer->SetFinishTime(active->FinishTime);
}

void UICardPack::SetQuality(CardQuality quality) {
    UIBehaviour::SetSprite(m_image, AssetPathProvider::ArtefactBack(quality));
}
void UICardPack::SetCount(int32_t count) {
    m_count->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_count"), count));
}
