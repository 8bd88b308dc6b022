/*
 * Plays the stories of heroes on a camera borrowed from the screen behind them. Init saves the
 * camera's state, disables gamepad help and mutes other music, and DeInit undoes this. Episodes
 * are found by hero and number or by path, then loaded as panels while the screen is covered. At
 * the end of an episode, ShowNextEpisode either starts another one or hides the container,
 * depending on the flag that the last Show call has stored. The launcher at the end opens an
 * episode from a scene and can jump to a later page.
 */
#include "tutorial/comics/ComicsContainer.h"

#include "app/sound/SoundManager.h"
#include "base/Describe.h"
#include "client/battle/session/HostLog.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "engine/scene/Scene.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/HeaderPanel.h"
#include "services/analytics/IAnalytics.h"
#include "ui/navigation/GamepadHelp.h"
#include "ui/places/FitWidthCamera.h"

using ZR_Core::Managers::BalanceManager;

DESCRIBE(ComicsContainer, Base<PanelContainer>, OPERATION(OnComicsEpisodePlaybackFinished))
DESCRIBE(ComicsLauncher, Base<engine::Component>, m_charType, m_episode, m_startFrame, m_useFullPath,
         m_comicsEpisodeFullPath)
static const bool isRegisteredComicsContainer = UIManager::ComicsContainer.RegisterClass<ComicsContainer>();

// ---- Start and end

void ComicsContainer::Init(engine::Handle<engine::Camera> camera) {
    // Cuts each path at its last slash, so ".../comics_2/comics_2_5" gives ".../comics_2". The set
    // drops duplicates, and each folder is added once however many episodes it has.
    std::set<std::string> folders; // one for each hero
    for (const std::string& path : engine::Resources::PathsIn(PanelTypeExt::GetFolder(ClassName())))
        folders.insert(path.substr(0, path.rfind('/')));
    for (const std::string& folder : folders) AddPanelsIn(folder);
    m_camera = camera;
    // Has to be saved before SetUpCamera changes the camera. Whether it was fitting the width
    // isn't known yet; SetUpCamera notes that when it turns the fitter off.
    m_previousCamera = {m_camera->IsOn(), /*WasFittingWidth*/ false, m_camera->OrthographicSize};
    ZRPanelContainer::Init(camera);
    if (auto* const header = HeaderPanel::Current()) header->ComicsShown();
    if (const auto& help = UIManager::Instance().GamepadHelp()) help->DisableHelp();
    MuteOtherMusic();
}

void ComicsContainer::DeInit() {
    if (SoundManager::Inited()) SoundManager::Instance().UnmuteAll();
    if (const auto& help = UIManager::Instance().GamepadHelp()) help->EnableHelp();
    // TryInstance is used because the manager may no longer exist when the container is torn down.
    if (auto* const comics = ComicsManager::TryInstance()) comics->UnloadCurrentComicsBundle();
    if (auto* const header = HeaderPanel::Current()) header->ComicsHided();
    RestoreCamera();
    ZRPanelContainer::DeInit();
}

/// Pages are designed for a view that is 10 units high, and adapt to narrow displays themselves.
void ComicsContainer::SetUpCamera() {
    m_camera->SetOn(true);
    // This method runs several times per story. The flag is only ever set, never cleared, so a
    // later call that finds the fitter already off doesn't forget that it has to be turned on
    // again.
    if (const auto fitter = m_camera->GetObject().Get<FitWidthCamera>(); fitter && fitter->IsOn()) {
        fitter->SetOn(false);
        m_previousCamera.WasFittingWidth = true;
    }
    m_camera->OrthographicSize = 5; // half the height
}

void ComicsContainer::RestoreCamera() {
    m_camera->SetOn(m_previousCamera.IsOn);
    m_camera->OrthographicSize = m_previousCamera.Size;
    // The fitter isn't checked for null, because the flag is set only after SetUpCamera has found
    // one.
    if (m_previousCamera.WasFittingWidth) m_camera->GetObject().Get<FitWidthCamera>()->SetOn(true);
}

/// Mutes the music of the village and its buildings, because stories have their own.
void ComicsContainer::MuteOtherMusic() {
    if (!SoundManager::Inited()) return;
    for (const SoundLevel level : {SoundLevel::MainThemeLevel, SoundLevel::BuildingThemeLevel})
        SoundManager::Instance().SoundLevels()[level]->SetVolume(0);
}

// Current() is dereferenced right after the request, so ShowComicsContainer has to create the
// container before it returns.
ComicsContainer& ComicsContainer::Begin() {
    if (!Current()) UIManager::Instance().ShowComicsContainer();
    return *Current();
}

void ComicsContainer::Close() {
    if (auto* const container = Current(); container && container->CurrentPanel()) container->CurrentPanel()->Hide();
    UIManager::Instance().HideComicsContainer();
}

/// Covers the screen while the next episode is loading.
void ComicsContainer::OnStartShowPanelAsync() {
    ZRPanelContainer::OnStartShowPanelAsync();
    // ShowComics has already done this, but episodes opened by path don't go through it.
    SetUpCamera();
    UIManager::Instance().FadeIn(/*fadeTime*/ 0, /*waitTime*/ 1);
}

// Also fades out if loading was aborted. Otherwise, the screen would stay covered.
void ComicsContainer::OnFinishShowPanelAsync(bool isAborted) {
    ZRPanelContainer::OnFinishShowPanelAsync(isAborted);
    UIManager::Instance().FadeOut(/*fadeTime*/ 0, /*waitTime*/ 1);
}

// ---- Episodes

std::string ComicsContainer::GetPathToEpisod(CharacterViewType charType, int32_t episod) {
    // The hero's enum value appears in both the folder and the file name: hero 2 and episode 5
    // give "comics_2/comics_2_5". Renumbering CharacterViewType would therefore break the paths.
    return base::Format("templates/scripts/ui/panels/ComicsContainer/comics_{0}/comics_{0}_{1}", int32_t(charType),
                        episod);
}

void ComicsContainer::ShowComics(CharacterViewType characterType, int32_t episode, bool showAllComics) {
    const std::string hero = base::EnumText(characterType);
    LogEvent(ZRFirebaseEvents::ComicsEpisodePlayed, {{"character", hero}, {"episode", episode}});
    SetUpCamera();
    m_showAllComics = showAllComics;
    const Getter getter = GetPanelGetter(GetPathToEpisod(characterType, episode));
    // Without a template there is nothing to show, so the container closes instead of staying open
    // empty.
    if (!getter) return UIManager::Instance().HideComicsContainer();
    ShowPanel(getter, [](const engine::Handle<Panel>& panel) {
        const auto comics = engine::As<ComicsPanel>(panel);
        if (comics && comics->ControlWidget()) comics->ControlWidget()->SetMode(true); // autoplay
    });
    HostLog::SendLogEventToHost("comics_episode_played", {{"CharacterType", hero}, {"Episode", episode}});
}

// Converts the global number to a hero and that hero's own episode number. The global number must
// exist in the balance.
void ComicsContainer::ShowComicsEpisode(int32_t episodeNumber, bool showAllComics) {
    const auto& balance = BalanceManager::Instance();
    ShowComics(ToCharacterViewType(balance.CharacterEpisodes[episodeNumber]->CharacterType),
               balance.EpisodeNumberToComicsNumberMap[episodeNumber], showAllComics);
}

void ComicsContainer::ShowAllComics() {
    m_showAllComics = true;
    // ShowNextEpisode increments before it checks, so the first candidate is episode 1.
    m_currentEpisodeNumber = 0;
    ShowNextEpisode();
}

void ComicsContainer::ShowNextEpisode() {
    const auto& episodes = BalanceManager::Instance().CharacterEpisodes;
    const auto canBeRead = [&](int32_t id) {
        return PlayerSession().IsCharacterAllowedToBuy(episodes[id]->CharacterType) &&
               Village().IsComicEpisodeOpened(id);
    };
    if (m_showAllComics) {
        // Skips episodes that the player can't read. If 1 and 3 are readable but 2 isn't, 3
        // follows 1. The key is checked before canBeRead looks the episode up, and the first
        // number without an entry ends the playback, so the numbers must have no gaps.
        do ++m_currentEpisodeNumber;
        while (episodes.ContainsKey(m_currentEpisodeNumber) && !canBeRead(m_currentEpisodeNumber));
        if (episodes.ContainsKey(m_currentEpisodeNumber))
            return ShowComicsEpisode(m_currentEpisodeNumber, /*showAllComics*/ true);
    }
    UIManager::Instance().HideComicsContainer();
}

void ComicsContainer::ShowPanel(const std::string& path) {
    // Clears what an earlier ShowAllComics may have left, so that the container closes after this
    // episode.
    m_showAllComics = false;
    ShowPanel(GetPanelGetter(path));
}

// ---- Opening from a scene

void ComicsLauncher::OnStarted() {
    auto& comics = ComicsContainer::Begin();
    m_useFullPath ? comics.ShowPanel(m_comicsEpisodeFullPath)
                  : comics.ShowComics(m_charType, m_episode, /*showAllComics*/ false);
}

void ComicsLauncher::OnFrame() {
    // A start frame of 0 means that no jump is wanted.
    if (m_startFrame == 0 || m_episodeShown) return;
    const auto screens = engine::Scene::FindAll<ComicsScreenContainer>();
    // The episode may still be loading, so the search is repeated each frame until a screen
    // container exists. After that, m_episodeShown stops it.
    if (screens.empty()) return;
    screens[0]->ShowFirst(/*force*/ false, m_startFrame);
    m_episodeShown = true;
}
