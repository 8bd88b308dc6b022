#pragma once

#include "engine/ui/Image.h"
#include "screens/shared/ComicsEpisode.h"
#include "screens/shared/VillagePanel.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/panels/UISpin.h"
#include "ui/texts/ZRText.h"

struct ComicsInfoParsingItem;

/// An item in the list of stories: an episode that the player can read, an offer for the hero who unlocks it, or all
/// available episodes, one after the other.
class ComicsEpisodeScrollItem final : public ZRScrollListItem, public IComicsEpisode {
public:
    static constexpr int32_t NoEpisode = INT32_MIN;

    void OnInit() override;
    void OnDeInit() override { m_inputBlock.reset(); }
    void SetAsAllCharactersBundle() override;
    void SetEpisodeNumber(int32_t number) override;
    void SetAsCharacterEpisodeInBundle(ComicsBundleType bundle, int32_t number) override;
    void OnClick();

    bool IsAvailable() const noexcept { return m_episodeAvailable; }
    RECORD(ComicsEpisodeScrollItem)

private:
    void SetEpisode(ComicsBundleType bundle, int32_t number, bool hasLock);
    void UpdateAvailable();
    void OnComicsInfoGot(const ComicsInfoParsingItem&);
    void ShowComics() const;
    void OfferHero() const;

    engine::Handle<engine::Image> m_characterIcon;
    engine::Handle<ZRText> m_episodeNumberLabel;
    engine::Handle<engine::SceneObject> m_notAvailableDummy; // covers an episode that is still locked
    engine::Handle<engine::SceneObject> m_allNote;           // for the item that plays all episodes
    engine::Color m_notBoughtEpisodeLabelColor, m_boughtEpisodeLabelColor;

    int32_t m_episodeNumber = NoEpisode;
    ComicsBundleType m_comicsBundleType{};
    bool m_episodeAvailable = false;
    bool m_hasLock = false;              // whether m_notAvailableDummy covers the episode while it is locked
    std::optional<UIBlock> m_inputBlock; // while waiting for the list of downloads
};

/// A button that opens the stories in the great hall.
class ComicsOpener final : public UIBehaviourBase {
public:
    void OnInit() override;
    static void OpenComics();
    RECORD(ComicsOpener)
};

/// All stories, in order.
class HistoryPanel final : public VillagePanel {
    RECORD(HistoryPanel)
};
