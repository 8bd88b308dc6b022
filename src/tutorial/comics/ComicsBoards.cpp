/*
 * Fills two message boards: an offer for a story that is still locked, and the progress of a
 * story's download. For each, ReadArguments takes typed values from the opener's argument list,
 * and SetSettings casts the settings back to their own type and sets up the widgets. The offer
 * board first puts its labels into a default state, then lets the helpers for one hero or for all
 * heroes switch parts on and off, so their order matters. The download board starts the download
 * in SetSettings, listens to ComicsManager between Show and Hide, and swaps its buttons when the
 * download ends.
 */
#include "tutorial/comics/ComicsBoards.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/Numbers.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "ui/manager/UIManager.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/heroes/GreatHall.h"
#include "village/trade/PersonalOffersController.h"

using ZR_Core::Managers::BalanceManager;

DESCRIBE(ZRComicsEpisodeMessageBoardPanelSettings, Base<ZRMessageBoardPanelSettings>, ComicsBundleType, Cost)
DESCRIBE(ZRComicsEpisodeMessageBoardPanel, Base<ZRMessageBoardPanel>, m_bundleIcon, m_comingSoonLabel, m_costDummy,
         _currencyDummy, m_discountDummy, m_secondTextLabel, m_offerDummy, m_cost, m_discountText, m_bundleName,
         m_offerCostLabel, m_offerPersentLabel, m_timer, m_strike)
DESCRIBE(ZRLoadStoryMessageBoardPanelSettings, Base<ZRMessageBoardPanelSettings>)
DESCRIBE(ZRLoadStoryMessageBoardPanel, Base<ZRMessageBoardPanel>, m_progressPersent, m_progressCount, m_timeLeft,
         m_downloadSpeed, m_valorBar, m_buttonOk, m_buttonCancel, m_downloadStatsGroup)

// ---- The stories of a hero

void ZRComicsEpisodeMessageBoardPanelSettings::ReadArguments(MessageBoardArgs& arguments) {
    // ComicsEpisodeScrollItem::OfferHero puts the bundle type and then the price at the head of
    // its list, the order in which they are taken here. Change both places together.
    ComicsBundleType = arguments.PopFirst<::ComicsBundleType>();
    Cost = arguments.PopFirst<int32_t>();
}

void ZRComicsEpisodeMessageBoardPanel::SetSettings(const MessageBoardPanelSettings& settings,
                                                   const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    // The cast is to a reference, so settings of another type throw std::bad_cast instead of
    // giving null.
    const auto& boardSettings = dynamic_cast<const ZRComicsEpisodeMessageBoardPanelSettings&>(settings);
    SetSprite(m_bundleIcon, AssetPathProvider::ComicsBundleIcon(boardSettings.ComicsBundleType));
    const std::string name = TextProvider::GetComicsBundleName(boardSettings.ComicsBundleType);
    SetTitle(name);
    m_bundleName->SetText(name);
    // Only ShowOffer turns this on, and it doesn't run for all heroes together or for a hero who
    // isn't sold. Without this line, those cases would keep the state of the previous opening.
    m_offerDummy->SetActive(false);
    const bool isAll = boardSettings.ComicsBundleType == ComicsBundleType::AllCharacters;
    m_discountDummy->SetActive(isAll);
    m_secondTextLabel->SetActive(!isAll);
    if (isAll)
        ShowAll(boardSettings.Cost);
    else
        ShowHero(ToPremiumCharacterType(boardSettings.ComicsBundleType), boardSettings.Cost);
    // Has to come last: ShowOffer may have turned the offer on, and ShowHero may have turned it
    // off again. The regular price is crossed out only if the offer is still there.
    m_strike->SetActive(m_offerDummy->IsActive());
}

void ZRComicsEpisodeMessageBoardPanel::ShowAll(int32_t cost) {
    ShowCanBuy(true);
    SetCostLabel(*m_cost, cost);
    m_discountText->SetText(base::ToText(Rules().AllCharactersComicsBundleDiscount) + "%");
    SetMessage(StringExt::Translate("lbl_comics_bundle_hint_AllCharacters"));
}

// Ends in one of three states. A hero who isn't sold gets only the "coming soon" label, without
// price or button. If the story is unlocked or the hero is already bought, the button stays but
// the prices are hidden. Otherwise the price remains, with the offer if there is a discount.
void ZRComicsEpisodeMessageBoardPanel::ShowHero(PremiumCharacterType hero, int32_t cost) {
    const bool canBuy = PlayerSession().IsCharacterAllowedToBuy(hero);
    ShowCanBuy(canBuy);
    if (!canBuy) return;
    _currencyDummy->SetActive(true);
    ShowOffer(ToCharacterType(hero));
    // A hero who isn't sold also comes with a cost of 0, but has already returned above, so here 0
    // can only mean an unlocked story.
    const bool isUnlocked = cost == 0;
    m_secondTextLabel->SetActive(!isUnlocked); // says that the hero comes with the story
    if (!isUnlocked && !Buildings().GreatHall().IsPremiumCharacterBought(hero)) return;
    // ShowCanBuy and ShowOffer have just turned these on, so they can be hidden only after both
    // calls.
    m_costDummy->SetActive(false);
    m_offerDummy->SetActive(false);
}

/// Shows the hero's price. On days with a discount, it is crossed out, and the reduced price is shown too. A personal
/// offer lowers both prices.
void ZRComicsEpisodeMessageBoardPanel::ShowOffer(CharacterType hero) {
    const GreatHall& hall = Buildings().GreatHall();
    const int32_t percent = hall.GetOfferPercent(hero);
    m_offerDummy->SetActive(percent > 0);
    m_offerPersentLabel->SetText(base::ToText(percent));
    SetCostLabel(*m_cost, hall.GetPrice(hero, /*level*/ 1, /*withDiscount*/ false, /*withPersonalOffer*/ true));
    SetCostLabel(*m_offerCostLabel,
                 hall.GetPrice(hero, /*level*/ 1, /*withDiscount*/ true, /*withPersonalOffer*/ true));
    if (percent <= 0) return;
    const auto& balance = BalanceManager::Instance();
    const auto type = balance.GetCharacterBalance(ToCharacterViewType(hero))->OfferType;
    const auto offer = Village().PersonalOffersController->TryGetPersonalOffer(type, /*isViewedByPlayer*/ true);
    // A discount can exist without a personal offer. It then has no finish time to count down to,
    // so the timer is hidden while the percentage and both prices stay.
    m_timer->GetObject().SetActive(bool(offer));
    if (offer) m_timer->SetTime(offer->FinishTime, balance.PersonalOffers[type]->Duration * 60);
}

// The price and the "coming soon" label exclude each other. The board needs at least one button,
// because the first is accessed directly.
void ZRComicsEpisodeMessageBoardPanel::ShowCanBuy(bool canBuy) {
    Buttons()[0]->GetObject().SetActive(canBuy);
    m_costDummy->SetActive(canBuy);
    m_comingSoonLabel->SetActive(!canBuy);
}

// Each label is coloured for its own amount. With 450 gold, a regular price of 500 gets the colour
// for too little money, while a reduced price of 400 beside it gets the one for enough.
void ZRComicsEpisodeMessageBoardPanel::SetCostLabel(ZRText& label, int32_t cost) {
    const auto& colors = UIManager::Instance().ColorSettings();
    label.SetText(base::ToText(cost));
    label.SetStyleColor(Village().HasEnoughtResourceOrEquivalentPremium(ResourceType::Premium, cost)
                            ? colors.GetEnoughMoney()
                            : colors.GetNoEnoughMoney());
}

void ZRComicsEpisodeMessageBoardPanel::HideFinish() {
    // The hidden board shouldn't keep a reference to the picture. SetSettings assigns a new one at
    // the next opening.
    m_bundleIcon->Sprite = nullptr;
    ZRMessageBoardPanel::HideFinish();
}

// ---- Downloading a story

void ZRLoadStoryMessageBoardPanelSettings::ReadArguments(MessageBoardArgs& arguments) {
    ComicsInfo = arguments.PopFirst<ComicsInfoParsingItem>();
}

void ZRLoadStoryMessageBoardPanel::SetSettings(const MessageBoardPanelSettings& settings,
                                               const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    ResetProgress();
    m_downloadStatsGroup->SetActive(false);
    m_valorBar->GetObject().SetActive(false);
    ComicsManager::Instance().DownloadComicsAsync(
        dynamic_cast<const ZRLoadStoryMessageBoardPanelSettings&>(settings).ComicsInfo);
}

void ZRLoadStoryMessageBoardPanel::Show() {
    ZRMessageBoardPanel::Show();
    for (const auto& button : Buttons())
        dynamic_cast<ZR_Client::UI::ZRMessageBoardButton&>(*button).SetEscapeButtonState(true);
    m_progressCount->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_load_progress"), 0, ""));
    m_progressPersent->SetText(Numbers::LocalizeDecimalPoint(base::ToText(m_valorBar->Value(), "#0.00%")));
    ShowProgress(true);
    // The handler below only ever sets this flag, so a failure from an earlier opening would
    // otherwise be reported again.
    m_hasFailed = false;
    auto& comics = ComicsManager::Instance();
    // One failed fragment is enough to mark the whole story as failed, but the message waits for
    // EventDownloadFinished.
    m_download.Add(comics.EventFragmentLoadFailed, [this](const std::string&) { m_hasFailed = true; });
    m_download.Add(comics.EventDownloadFinished, Method<&ZRLoadStoryMessageBoardPanel::OnDownloadFinished>(this));
}

void ZRLoadStoryMessageBoardPanel::OnDownloadFinished() {
    ShowProgress(false);
    SetMessage(StringExt::Translate(m_hasFailed ? "MessageBoard_CannotDownloadStory" : "lbl_download_completed"));
}

// OK and Cancel are never visible together: the player can cancel during the download and confirm
// after it.
void ZRLoadStoryMessageBoardPanel::ShowProgress(bool isLoading) {
    m_buttonOk->SetActive(!isLoading);
    m_buttonCancel->SetActive(isLoading);
    m_downloadStatsGroup->SetActive(isLoading);
    m_valorBar->GetObject().SetActive(isLoading);
}

void ZRLoadStoryMessageBoardPanel::Hide() {
    // The handlers refer to this board. Unsubscribing first keeps later events from changing its
    // labels and buttons once it is hidden.
    m_download.Clear();
    ResetProgress();
    ZRMessageBoardPanel::Hide();
}

void ZRLoadStoryMessageBoardPanel::ResetProgress() {
    for (const auto& text : {m_progressPersent, m_progressCount, m_timeLeft, m_downloadSpeed}) text->SetText("");
    m_valorBar->SetValue(0);
}
