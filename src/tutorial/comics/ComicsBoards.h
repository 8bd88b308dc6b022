#pragma once

#include "engine/ui/Image.h"
#include "screens/shared/Timers.h"
#include "tutorial/comics/ComicsManager.h"
#include "ui/bars/UIProgressBarBase.h"
#include "ui/boards/ZRMessageBoardPanel.h"
#include "ui/texts/ZRText.h"

struct ZRComicsEpisodeMessageBoardPanelSettings final : ZRMessageBoardPanelSettings {
    ::ComicsBundleType ComicsBundleType{};
    int32_t Cost = 0; // in gold; for one hero, 0 if the story is already unlocked or the hero isn't sold
    void ReadArguments(MessageBoardArgs& arguments) override;
    RECORD(ZRComicsEpisodeMessageBoardPanelSettings)
};

/// Shown for a story that the player can't read yet. Offers the hero who unlocks it, or all heroes together.
class ZRComicsEpisodeMessageBoardPanel final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    void HideFinish() override;
    RECORD(ZRComicsEpisodeMessageBoardPanel)

private:
    void ShowAll(int32_t cost);
    void ShowHero(PremiumCharacterType hero, int32_t cost);
    void ShowOffer(CharacterType hero);
    void ShowCanBuy(bool canBuy);
    static void SetCostLabel(ZRText& label, int32_t cost);

    engine::Handle<engine::Image> m_bundleIcon;
    engine::Handle<engine::SceneObject> m_comingSoonLabel; // for heroes that aren't sold
    engine::Handle<engine::SceneObject> m_costDummy, _currencyDummy;
    engine::Handle<engine::SceneObject> m_discountDummy; // for all heroes together
    engine::Handle<engine::SceneObject> m_secondTextLabel, m_offerDummy;
    engine::Handle<engine::SceneObject> m_strike; // through the regular price
    engine::Handle<ZRText> m_cost, m_discountText, m_bundleName, m_offerCostLabel, m_offerPersentLabel;
    engine::Handle<TimerWithProgressBehaviour> m_timer; // the time until the offer ends
};

struct ZRLoadStoryMessageBoardPanelSettings final : ZRMessageBoardPanelSettings {
    ComicsInfoParsingItem ComicsInfo;
    void ReadArguments(MessageBoardArgs& arguments) override;
    RECORD(ZRLoadStoryMessageBoardPanelSettings)
};

/// Shows the progress and result of a story's download. The game doesn't open this board, since pictures are downloaded
/// when a page needs them. The progress stays at 0, since ComicsManager doesn't report it.
class ZRLoadStoryMessageBoardPanel final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    void Show() override;
    void Hide() override;
    RECORD(ZRLoadStoryMessageBoardPanel)

private:
    void ResetProgress();
    void ShowProgress(bool isLoading);
    void OnDownloadFinished();

    engine::Handle<ZRText> m_progressPersent, m_progressCount, m_timeLeft, m_downloadSpeed;
    engine::Handle<BX::Core::Engine::UILegacy::UIProgressBarBase> m_valorBar; // the progress of the download
    engine::Handle<engine::SceneObject> m_buttonOk, m_buttonCancel, m_downloadStatsGroup;

    bool m_hasFailed = false;
    Subscriptions m_download;
};
