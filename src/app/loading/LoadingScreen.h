#pragma once

#include "app/assets/LoadingViewType.h"
#include "app/singletons/SingletonSceneObjectManual.h"
#include "async/TaskTracker.h"
#include "game/data/kinds/Metagame.h"

/// Replaces the current level with another one while a picture is shown. Nothing ticks during the load.
class LoadingScreen : public BX::Core::Engine::SingletonSceneObjectManual<LoadingScreen> {
public:
    using ViewType = LoadingViewType;

    /// While this is true, a load waits between the two levels, for debugging.
    static inline bool DebugSuspendBattleStarting = false;

    /// False if the player's quality settings prefer speed.
    static inline bool HasPicture = true;

    // These determine the picture. Must be set before it is shown.
    ViewType CurrentViewType{};
    BattleMode CurrentBattleMode{};
    ArenaType CurrentArena{};

    /// Returns Village or Battle.
    static ViewType GetGroup(ViewType viewType) { return GroupOf(viewType); }
    bool IsVillageView() const { return GetGroup(CurrentViewType) == ViewType::Village; }
    void ShowLoadingScreenView() const;
    /// Replaces the text that says what is being loaded, until the view is shown again.
    void ShowText(const std::string& text) const;
    void HideLoadingScreenView() const;
    /// Releases the pictures. Call it after the view was hidden.
    void HACKUnloadBackView() const;

    /// The scene that is being loaded, or was loaded last.
    const std::string& LevelName() const noexcept { return m_levelName; }
    /// Shows the view and loads a scene from its archive. The view remains visible. When the task completes, all
    /// objects of the scene have started. Only one load may run at a time: a second task fails with an
    /// AssertionException. After a failure nothing ticks until the next successful load or restart.
    Duskel::Async::Task<> LoadAsync(std::string levelName);

    /// For developers: if components were initialised but not deinitialised, throws an exception that lists them.
    static void CheckNotDeInitedObjects();
    /// Returns the name of the atlas that the scene must not use: the village's in battles, and that of the battle HUD
    /// elsewhere. Nullopt for an unknown scene.
    static std::optional<std::string> TryGetInvalidAtlasNameForScene(std::string_view sceneName);
    /// For developers: if sprites from the atlas that the scene must not use are loaded, throws an exception that lists
    /// them and the objects that show them.
    static void CheckLevelAssets(std::string_view sceneName);
    /// Releases all unused assets, including the atlas that the scene must not use.
    static Duskel::Async::Task<> UnloadAtlases(std::string sceneName);
    RECORD(LoadingScreen)

private:
    Duskel::Async::Task<> InitAsync() override;
    Duskel::Async::Task<> DisposeAsync() override;
    Duskel::Async::Task<> UnloadLevelAsync();
    Duskel::Async::Task<> LoadNewLevelAsync();
    Duskel::Async::Task<> LoadSceneAsync();

    std::string m_levelName;
    BX::Core::Asynchrony::TaskTracker m_taskTracker;
};
