#pragma once

#include "game/data/kinds/CharacterKinds.h"
#include "tutorial/comics/ComicsPanel.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/ZRPanelContainer.h"

/// Shows the stories of the player's heroes. It exists while the player is reading:
///
///     ComicsContainer::Begin().ShowComicsEpisode(3, /*showAllComics*/ false);
class ComicsContainer final : public ZRPanelContainer<ComicsContainer> {
public:
    using ZRPanelContainer::ShowPanel;

    /// Null if no story is open.
    static ComicsContainer* Current() { return UIManager::ComicsContainer.As<ComicsContainer>(); }
    static ComicsContainer& Begin();
    /// Does nothing if no story is open.
    static void Close();
    /// The template of an episode, which is numbered separately for each hero.
    static std::string GetPathToEpisod(CharacterViewType charType, int32_t episod);

    void Init(engine::Handle<engine::Camera> camera) override;
    void DeInit() override;

    /// If `showAllComics` is true, the episode is a part of ShowAllComics, and the next one follows automatically.
    void ShowComics(CharacterViewType characterType, int32_t episode, bool showAllComics);
    /// Shows an episode by its global number.
    void ShowComicsEpisode(int32_t episodeNumber, bool showAllComics);
    /// Shows all stories that the player has unlocked, from the beginning.
    void ShowAllComics();
    /// Called at the end of an episode. The player returns to the previous screen, unless ShowAllComics has another
    /// episode to show.
    void ShowNextEpisode();
    void OnComicsEpisodePlaybackFinished() { ShowNextEpisode(); }
    /// Shows a single episode by its template path.
    void ShowPanel(const std::string& path);
    RECORD(ComicsContainer)

private:
    struct CameraState {
        bool IsOn = false, WasFittingWidth = false;
        float Size = 0;
    };

    void ShowStartPanel() override {}
    void OnStartShowPanelAsync() override;
    void OnFinishShowPanelAsync(bool isAborted) override;
    void SetUpCamera();
    void RestoreCamera();
    static void MuteOtherMusic();

    engine::Handle<engine::Camera> m_camera;
    CameraState m_previousCamera;
    bool m_showAllComics = false;
    int32_t m_currentEpisodeNumber = 0;
};

/// Opens an episode when its scene starts. Not used by any template yet.
class ComicsLauncher final : public engine::Component {
    void OnStarted() override;
    void OnFrame() override;
    RECORD(ComicsLauncher)

private:
    CharacterViewType m_charType = CharacterViewType::Brynhildr;
    int32_t m_episode = 1;
    int32_t m_startFrame = 0; // the first page to show
    bool m_useFullPath = false;
    std::string m_comicsEpisodeFullPath; // instead of hero and episode
    bool m_episodeShown = false;
};
