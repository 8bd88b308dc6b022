#pragma once

#include "game/data/kinds/CharacterKinds.h"
#include "tutorial/comics/ComicsPanel.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/ZRPanelContainer.h"

/// The player reads the stories of his heroes. It is there as long as he reads:
///
///     ComicsContainer::Begin().ShowComicsEpisode(3, false);
class ComicsContainer final : public ZRPanelContainer<ComicsContainer> {
public:
    using ZRPanelContainer::ShowPanel;

    /// None while nobody reads.
    static ComicsContainer* Current() { return UIManager::ComicsContainer.As<ComicsContainer>(); }
    static ComicsContainer& Begin();
    /// Where somebody reads.
    static void Close();
    /// The template of an episode, by its number among those of the hero.
    static std::string GetPathToEpisod(CharacterViewType charType, int32_t episod);

    void Init(engine::Handle<engine::Camera> camera) override;
    void DeInit() override;

    /// Others follow it, if all are wanted.
    void ShowComics(CharacterViewType characterType, int32_t episode, bool showAllComics);
    /// Shows an episode by its number among all.
    void ShowComicsEpisode(int32_t episodeNumber, bool showAllComics);
    /// Shows the stories that the player has opened, from the first.
    void ShowAllComics();
    /// At the end of one. Without another one the player is back where he was.
    void ShowNextEpisode();
    void OnComicsEpisodePlaybackFinished() { ShowNextEpisode(); }
    /// Shows an episode by its template, and no other after it.
    void ShowPanel(const std::string& path);
    RECORD(ComicsContainer)

private:
    struct CameraLook {
        bool IsOn = false, IsKept = false;
        float Size = 0;
    };

    void ShowStartPanel() override {}
    void OnStartShowPanelAsync() override;
    void OnFinishShowPanelAsync(bool isAborted) override;
    void TakeCamera();
    void GiveCameraBack();
    static void SilenceOtherMusic();

    engine::Handle<engine::Camera> m_camera;
    CameraLook m_cameraBefore;
    bool m_showAllComics = false;
    int32_t m_currentEpisodeNumber = 0;
};

/// Opens an episode as soon as its scene begins. No template has one yet.
class ComicsLauncher final : public engine::Component {
    void OnStarted() override;
    void OnFrame() override;
    RECORD(ComicsLauncher)

private:
    CharacterViewType m_charType = CharacterViewType::Brynhildr;
    int32_t m_episode = 1;
    int32_t m_startFrame = 0; // the page to begin with
    bool m_useFullPath = false;
    std::string m_comicsEpisodeFullPath; // in place of hero and episode
    bool m_episodeShown = false;
};
