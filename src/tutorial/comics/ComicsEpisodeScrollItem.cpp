/*
 * Shows one entry in the list of stories and reacts to clicks on it. The setters store which
 * episode or bundle the entry stands for, and UpdateAvailable derives caption, colour and lock
 * from that, again whenever the player's heroes change. A click on a locked episode opens an offer
 * for its hero. Otherwise, the entry asks ComicsManager for download information, blocks input
 * until the answer arrives, and then opens ComicsContainer. ComicsOpener leads to the panel with
 * all stories by way of the great hall.
 */
#include "tutorial/comics/ComicsEpisodeScrollItem.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/BuildingPanel.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "tutorial/comics/ComicsContainer.h"
#include "tutorial/comics/ComicsManager.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/screens/PanelType.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/GreatHall.h"
#include "village/session/TutorialController.h"

using ZR_Client::Utils::StringUtils;
using ZR_Core::Managers::BalanceManager;

DESCRIBE(ComicsEpisodeScrollItem, Base<ZRScrollListItem>, m_characterIcon, m_episodeNumberLabel, m_notAvailableDummy,
         m_allNote, m_notBoughtEpisodeLabelColor, m_boughtEpisodeLabelColor, OPERATION(OnClick))
DESCRIBE(ComicsOpener, Base<UIBehaviourBase>)
DESCRIBE(HistoryPanel, Base<VillagePanel>)

// ---- Display

void ComicsEpisodeScrollItem::OnInit() {
    ZRScrollListItem::OnInit();
    // A newly hired hero can unlock stories while the list is open.
    m_subscriptions.Add(Village().Arsenal().EventCharactersChanged, [this](const auto&) { UpdateAvailable(); });
    m_subscriptions.Add(ComicsManager::Instance().EventComicsInfoGot,
                        Method<&ComicsEpisodeScrollItem::OnComicsInfoGot>(this));
}

void ComicsEpisodeScrollItem::SetAsAllCharactersBundle() {
    // This value marks the entry for all heroes: UpdateAvailable leaves it alone, and clicks play
    // all episodes instead of one.
    m_episodeNumber = NoEpisode;
    m_comicsBundleType = ComicsBundleType::AllCharacters;
    // Keeps OnClick from reaching OfferHero, which needs a bundle that belongs to a single hero.
    m_episodeAvailable = true;
    SetSprite(m_characterIcon, AssetPathProvider::AllCharactersHistoryIcons());
    m_episodeNumberLabel->SetText(StringUtils::GetRichTextColored(TextProvider::GetComicsBundleName(m_comicsBundleType),
                                                                  m_boughtEpisodeLabelColor));
    m_notAvailableDummy->SetActive(false);
    m_allNote->SetActive(true);
}

// Takes the global episode number, which must have an entry in the balance, and finds the hero
// from it.
void ComicsEpisodeScrollItem::SetEpisodeNumber(int32_t number) {
    SetEpisode(ToComicsBundleType(BalanceManager::Instance().CharacterEpisodes[number]->CharacterType), number,
               /*hasLock*/ true);
}

void ComicsEpisodeScrollItem::SetAsCharacterEpisodeInBundle(ComicsBundleType bundle, int32_t number) {
    SetEpisode(bundle, number, /*hasLock*/ false);
}

void ComicsEpisodeScrollItem::SetEpisode(ComicsBundleType bundle, int32_t number, bool hasLock) {
    m_episodeNumber = number;
    m_comicsBundleType = bundle;
    m_hasLock = hasLock;
    SetSprite(m_characterIcon, AssetPathProvider::CharacterHistroyIcon(ToPremiumCharacterType(bundle)));
    // Reads the number and the lock flag, so it has to follow the assignments above.
    UpdateAvailable();
}

/// Episodes are unlocked when their hero is hired, or by a reward. Whether the player has the hero now doesn't matter.
void ComicsEpisodeScrollItem::UpdateAvailable() {
    if (m_episodeNumber == NoEpisode) return;
    m_episodeAvailable = Village().IsComicEpisodeOpened(m_episodeNumber);
    const std::string caption =
        StringExt::SetMessageArgs(StringExt::Translate("lbl_episode"), m_episodeNumber,
                                  std::string(TextProvider::GetComicsEpisodeName(m_episodeNumber)));
    m_episodeNumberLabel->SetText(StringUtils::GetRichTextColored(
        caption, m_episodeAvailable ? m_boughtEpisodeLabelColor : m_notBoughtEpisodeLabelColor));
    // Inside a hero's bundle the cover is never shown, but a locked episode still gets the other
    // label colour, and a click on it still leads to the offer.
    m_notAvailableDummy->SetActive(m_hasLock && !m_episodeAvailable);
}

// ---- Clicks

void ComicsEpisodeScrollItem::OnClick() {
    if (!m_episodeAvailable) return OfferHero();
    // Set before the request, because OnComicsInfoGot recognises the entry that has asked by its
    // block. An answer that came without it would be ignored.
    m_inputBlock.emplace(UISpin::Mode::ComicsChecking);
    auto& comics = ComicsManager::Instance();
    if (m_episodeNumber == NoEpisode)
        comics.GetComicsInfoForDownloadAsync();
    else
        comics.GetComicsInfoForDownloadAsync(m_episodeNumber);
}

/// All items get the answer, but only one of them has asked for it.
void ComicsEpisodeScrollItem::OnComicsInfoGot(const ComicsInfoParsingItem&) {
    if (!m_inputBlock) return;
    // Input is released before the story opens, so that the player can control it. OnDeInit
    // releases it too, in case the entry goes away before the answer.
    m_inputBlock.reset();
    ShowComics();
}

void ComicsEpisodeScrollItem::ShowComics() const {
    auto& comics = ComicsContainer::Begin();
    m_episodeNumber == NoEpisode ? comics.ShowAllComics()
                                 : comics.ShowComicsEpisode(m_episodeNumber, /*showAllComics*/ false);
}

/// Offers the hero who unlocks the story.
void ComicsEpisodeScrollItem::OfferHero() const {
    const PremiumCharacterType hero = ToPremiumCharacterType(m_comicsBundleType);
    // The price includes the discount and any personal offer. For a hero who isn't sold it is 0,
    // and the board checks that case itself before it reads 0 as unlocked.
    const int32_t price =
        PlayerSession().IsCharacterAllowedToBuy(hero)
            ? Buildings().GreatHall().GetPrice(ToCharacterType(hero), /*level*/ 1, /*withDiscount*/ true,
                                               /*withPersonalOffer*/ true)
            : 0;
    // The button is pressed after this method has returned, so the callback keeps a copy of the
    // bundle instead of referring to the entry, which may show another episode by then.
    const auto showHero = [bundle = m_comicsBundleType] {
        UIMessageBoard::Instance().HidePanel();
        VillageSubpanels::Open([bundle](VillageSubpanels& subpanels) { subpanels.ShowComicsBundleInfo(bundle); });
    };
    UIMessageBoard::Instance().ShowMessage(
        UIMessageBoardType::ComicsEpisodeNotAvailable,
        {.FirstButtonCallback = showHero,
         .Args = {m_comicsBundleType, price, std::string(TextProvider::GetComicsBundleName(m_comicsBundleType)),
                  std::string(TextProvider::GetPremiumCharacterName(hero))}});
}

// ---- Navigation

void ComicsOpener::OnInit() {
    m_subscriptions.Add(Control()->EventClick, [] { OpenComics(); });
}

void ComicsOpener::OpenComics() {
    // The stories open only once the great hall has been entered. If its tutorial isn't completed
    // by then, the player just stays in the hall.
    BuildingPanel::Enter(VillageBuildingType::GreatHall, [](const engine::Handle<::Panel>&) {
        if (PlayerTutorial().IsGreatHallCompleted()) SubpanelsContainer::Open(PanelType::HistoryPanel);
    });
}
