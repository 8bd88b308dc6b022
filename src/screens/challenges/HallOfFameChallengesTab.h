#pragma once

#include "screens/challenges/ChallengeLeaderScrollItem.h"
#include "screens/challenges/ChallengeList.h"
#include "screens/challenges/ChallengeRewardRows.h"
#include "screens/shared/Timers.h"
#include "ui/toggles/UITabBehaviour.h"
#include "village/challenges/ChallengeSeasons.h"

ENUM(ChallengeChampionsType, int32_t, Default, Last, Season)
std::string GetChallengeChampionsName(ChallengeChampionsType type);

/// The tab for one of the two champion lists.
class ChallengeChampionsScrollItem final : public UITabBehaviour {
public:
    void OnInit() override;
    ChallengeChampionsType Type() const noexcept { return m_championsType; }
    RECORD(ChallengeChampionsScrollItem)

private:
    ChallengeChampionsType m_championsType{};
    engine::Handle<ZRText> m_championsName;
};

struct SeasonbackgroundImage {
    ZR_Core::ChallengeSeasonType m_seasonType{};
    engine::Handle<engine::SceneObject> m_icon;
    RECORD(SeasonbackgroundImage)
};

/// The champions of a season and of the latest challenges.
class HallOfFameChallengesTab final : public UITabBehaviour {
public:
    void OnInit() override;
    void OnHide();
    /// Only stores the type until the tab is opened.
    void ShowChampions(ChallengeChampionsType type);
    /// Called when the tab is opened.
    void Open(const ChallengeIcons& icons);

    void OnPrevButtonClick();
    void OnNextButtonClick();
    void OnFindMeButtonClick();
    void OnBackToTopButtonClick();
    RECORD(HallOfFameChallengesTab)

private:
    using SeasonLeaders = BXList<ZR_Core::ZRChallengeSeasonLeaderboardDesc>;
    using Champions = BXList<ZR_Core::ZRChallengeLastChampionsLeadearboardDesc>;

    void OnSelected(UIToggleBehaviour& champions);
    void ShowSeason(const ChallengeSeasonDesc& season);
    void FillSeason(const SeasonLeaders& leaders, bool isCurrent);
    void ShowLastChampions();
    void FillLastChampions(const Champions& champions);
    void Clear();
    void OnPlayerClick(ChallengeLeaderScrollItem& row);

    BXList<engine::Handle<ChallengeChampionsScrollItem>> m_champions; // the tabs of the two lists
    engine::Handle<ChallengeList> m_contentLastScrollList, m_contentSeasonsScrollList;
    engine::Handle<engine::SceneObject> m_nobody; // explains why there are no champions yet
    engine::Handle<engine::SceneObject> m_seasonHead;
    BXList<SeasonbackgroundImage> m_seasonImages;
    engine::Handle<ZRText> m_seasonName, m_seasonStatusLable, m_seasonTimeFramelable;
    engine::Handle<VillageTimerBehaviour> m_seasonTimer; // until the current season ends
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_findMeButton, m_backOnTopButton, m_prevButton, m_nextButton;
    base::Ref<ChallengeLeaderScrollItem> m_leaderScrollItemPrototype;
    base::Ref<ChallengeRewardDescriptionScrollItem> m_descriptionScrollItemPrototype;

    base::Ptr<const ChallengeIcons> m_icons; // null until the tab is opened
    ChallengeChampionsType m_shownType = ChallengeChampionsType::Season;
    ChallengeSeasonDesc m_selectedSeason;
    base::CancellationSource m_request; // cancels the latest request
    engine::Handle<ChallengeLeaderScrollItem> m_selectedPlayer, m_ownRow;
};
