#pragma once

#include "app/assets/LoadingViewType.h"
#include "app/singletons/SingletonSceneObjectManual.h"
#include "async/TaskTracker.h"
#include "game/data/kinds/Metagame.h"

/// Replaces the present level by another, behind a picture. Nobody ticks meanwhile.
class LoadingScreen : public BX::Core::Engine::SingletonSceneObjectManual<LoadingScreen> {
public:
    using ViewType = LoadingViewType;

    /// Developers set it to look at the moment between two levels: a load then waits there.
    static inline bool DebugSuspendBattleStarting = false;

    /// Players who want speed wait without one.
    static inline bool HasPicture = true;

    // What the picture is about. To be set before it is shown.
    ViewType CurrentViewType{};
    BattleMode CurrentBattleMode{};
    ArenaType CurrentArena{};

    /// Village or Battle.
    static ViewType GetGroup(ViewType viewType) { return GroupOf(viewType); }
    bool IsVillageView() const { return GetGroup(CurrentViewType) == ViewType::Village; }
    void ShowLoadingScreenView() const;
    /// Shows this text in place of what is being loaded, until the view is shown anew.
    void Tell(const std::string& text) const;
    void HideLoadingScreenView() const;
    /// Lets go of the pictures, once the view is hidden.
    void HACKUnloadBackView() const;

    /// The scene that is being loaded, or was loaded last.
    const std::string& LevelName() const noexcept { return m_levelName; }
    /// Loads a scene from its archive and shows the view, which stays. By the end, all objects of the scene have
    /// started. One at a time: the task of a second fails with an AssertionException. After a failure nobody ticks
    /// until the next load or restart has succeeded.
    Duskel::Async::Task<> LoadAsync(std::string levelName);

    /// Throws with the list of those components that were initialised and are still. Developers call it.
    static void CheckNotDeInitedObjects();
    /// What the pictures are called that a scene has no use for; none for an unknown scene.
    static std::optional<std::string> TryGetInvalidAtlasNameForScene(std::string_view sceneName);
    /// Throws with the list of those pictures that are there all the same, and who shows them. Developers call it.
    static void CheckLevelAssets(std::string_view sceneName);
    /// Frees all that nobody refers to, those pictures too.
    static Duskel::Async::Task<> UnloadAtlases(std::string sceneName);
    RECORD(LoadingScreen)

private:
    Duskel::Async::Task<> InitAsync() override;
    Duskel::Async::Task<> DisposeAsync() override;
    Duskel::Async::Task<> LeaveLevelAsync();
    Duskel::Async::Task<> EnterLevelAsync();
    Duskel::Async::Task<> LoadSceneAsync();

    std::string m_levelName;
    BX::Core::Asynchrony::TaskTracker m_taskTracker;
};
