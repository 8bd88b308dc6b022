/*
 * Swaps one level's scene for another behind a loading view, and offers developer checks for
 * leftover objects and wrong atlases. LoadAsync drives the swap: it stops ticking, shows the view,
 * puts the scene "loading" in place of the old level, frees memory, then opens the new level's
 * archive and loads its scene. The steps share m_levelName, which is set before the first of them
 * runs. CurrentViewType and CurrentBattleMode must be set before LoadAsync, which passes them to
 * the view and later uses them to decide about the benchmark. Hiding the view takes a separate
 * call to HideLoadingScreenView.
 */
#include "app/loading/LoadingScreen.h"

#include "app/benchmark/BenchmarkManager.h"
#include "app/launch/ZRApplication.h"
#include "app/loading/IEffectManager.h"
#include "app/loading/LoadingScreenView.h"
#include "app/loading/SceneTypeUtils.h"
#include "app/singletons/EngineAsync.h"
#include "app/singletons/TickableManager.h"
#include "app/utils/InitUtils.h"
#include "app/utils/SceneBehaviourExtensions.h"
#include "app/utils/Utils.h"
#include "base/Clock.h"
#include "base/Describe.h"
#include "engine/device/Device.h"
#include "engine/device/Folders.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/resources/Archive.h"
#include "engine/resources/Scenes.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Image.h"
#include "logging/AotLog.h"
#include "net/core/CmdDesc.h"

using BX::Core::Engine::TickableManager;
using Duskel::Async::Task;
using ZR_Client::Shared::LoadingScreenView;

DESCRIBE(LoadingScreen, Base<engine::Component>)

static Aldermoor::Logging::AotLogger Log() { return Aldermoor::Logging::AotLog::ForContext<LoadingScreen>(); }

// The view must exist before the other methods are used, since they call its Instance(). Starting
// with Village makes IsVillageView() true until somebody chooses another destination.
Task<> LoadingScreen::InitAsync() {
    co_await LoadingScreenView::CreateInstanceAsync();
    CurrentViewType = ViewType::Village;
    Log().Information("Initialized.");
}

Task<> LoadingScreen::DisposeAsync() {
    co_await LoadingScreenView::DisposeInstanceAsync();
    Log().Information("Disposed.");
}

// Passes only the type and the mode. PictureView fetches the arena from this object itself, so
// CurrentArena must be up to date as well. Later changes to the fields become visible only with
// the next call.
void LoadingScreen::ShowLoadingScreenView() const {
    LoadingScreenView::Instance().Show(CurrentViewType, CurrentBattleMode);
}
void LoadingScreen::ShowText(const std::string& text) const { LoadingScreenView::Instance().ShowText(text); }
void LoadingScreen::HideLoadingScreenView() const { LoadingScreenView::Instance().Hide(); }
void LoadingScreen::HACKUnloadBackView() const { LoadingScreenView::Instance().HACKUnloadBack(); }

// Takes the name by value, because the coroutine continues after the caller's expression has
// ended.
Task<> LoadingScreen::LoadAsync(std::string levelName) {
    // Held until the coroutine ends, so a second call during any of the waits below is noticed.
    const auto loading = m_taskTracker.TrackSingly();
    co_await EngineAsync::Update();
    // Must come before the two switches below: returning here leaves hang reports and ticking as
    // they were.
    if (!LoadingScreenView::Inited()) co_return; // the game has exited in the meantime
    ZRApplication::SetHangReportsEnabled(false); // otherwise long frames would be reported as hangs
    TickableManager::Enabled = false;

    Log().Information("Loading of level '{LvlName}' called.", levelName);
    ShowLoadingScreenView();
    // From here on LevelName() returns the new level, although the old one is still loaded. The
    // parameter is moved from and must not be read any more.
    m_levelName = std::move(levelName);
    co_await UnloadLevelAsync();
    while (DebugSuspendBattleStarting) co_await EngineAsync::Update();
    co_await LoadNewLevelAsync();
    Log().Information("Loading of level '{LevelName}' is completed.", m_levelName);

    ZRApplication::SetHangReportsEnabled(true);
    TickableManager::Enabled = true;
}

// Not a coroutine: it logs at once and hands the running operation to the caller, so the reference
// isn't needed after the return. The name is used only for the log and doesn't limit what is
// released.
static Task<> ReleaseUnusedAssets(const std::string& levelName) {
    Log().Information("Start async unloadUnusedAssets: {LevelName}", levelName);
    return EngineAsync::Run(engine::Resources::ReleaseUnused());
}

static void ReleaseFreeMemory() {
    Log().Information("Giving free memory back to the system.");
    engine::Device::Current().ReleaseFreeMemory();
    Log().Information("Gave free memory back to the system.");
}

// Collects all names before throwing, so that one run reveals every object that was left.
void LoadingScreen::CheckNotDeInitedObjects() {
    std::string list;
    for (const auto& component : BX::Core::Engine::InitUtils::InitedObjects())
        list += SceneBehaviourExtensions::GetFullName(component) + "\n";
    if (!list.empty()) throw base::Exception("Not deinited objects detected.\n" + list);
}

// For example, "paris_optimized" is a battle scene and yields "atlas_village",
// "player_village_optimized" yields "atlas_battle_hud", and "loading" matches no scene type and
// yields nullopt.
std::optional<std::string> LoadingScreen::TryGetInvalidAtlasNameForScene(std::string_view sceneName) {
    const auto type = SceneTypeUtils::TryGetSceneTypeByName(sceneName);
    if (!type) return std::nullopt;
    return SceneTypeUtils::IsBattleScene(*type) ? "atlas_village" : "atlas_battle_hud";
}

void LoadingScreen::CheckLevelAssets(std::string_view sceneName) {
    Log().Debug("LoadingScreen.CheckLevelAtlas");
    const auto atlas = TryGetInvalidAtlasNameForScene(sceneName);
    if (!atlas) return;
    std::string list;
    // Ignores missing sprites and sprites without a texture. The atlas name may be any part of the
    // texture's name. The callback that describes the place runs only for a match, so paths aren't
    // built for the many valid sprites.
    const auto check = [&](const engine::Sprite* sprite, const auto& where) {
        if (!sprite || !sprite->Texture || sprite->Texture->Name().find(*atlas) == std::string::npos) return;
        list += "Invalid texture detected! " + where(sprite->Texture->Name()) + "\n";
    };
    const auto checkShown = [&](const auto& components) {
        for (const auto& component : components)
            check(component->Sprite.Get(), [&](const std::string& texture) {
                return texture + ". Path " + SceneBehaviourExtensions::GetPath(component);
            });
    };
    checkShown(Utils::GetAllComponentsInScene<engine::SpriteRenderer>(/*includeKept*/ true));
    checkShown(Utils::GetAllComponentsInScene<engine::Image>(/*includeKept*/ true));
    // Also finds sprites that are in memory though no object shows them. A sprite that is shown
    // may thus be listed twice, once with its path and once with its name.
    for (const auto& asset : engine::Resources::Loaded()) {
        const auto* sprite = dynamic_cast<const engine::Sprite*>(asset.Get());
        // For assets that aren't sprites the cast gives null, and check returns before it calls
        // this lambda, which dereferences the pointer.
        check(sprite, [&](const std::string& texture) {
            return "Texture Name : " + texture + ", Sprite Name: " + sprite->Name();
        });
    }
    if (!list.empty()) throw base::Exception(list);
}

/// Does nothing for an unknown scene, which may use all atlases.
Task<> LoadingScreen::UnloadAtlases(std::string sceneName) {
    Log().Debug("LoadingScreen.UnloadAtlases: {SceneName}", sceneName);
    // Only whether there is a name matters here; the release isn't restricted to that atlas.
    if (TryGetInvalidAtlasNameForScene(sceneName)) co_await ReleaseUnusedAssets(sceneName);
}

/// Loads an empty scene between two levels, so that the old level is released before the new one needs memory.
Task<> LoadingScreen::UnloadLevelAsync() {
    static constexpr const char* LoadingSceneName = "loading";
    // Has to happen while the old level still exists, since the view lets go of that level's
    // effects here.
    LoadingScreenView::Instance().UnloadInactiveResources();
    Log().Information("Loading of loading screen scene '{LoadingSceneName}'.", LoadingSceneName);
    co_await EngineAsync::Run(engine::Scenes::LoadAsync(LoadingSceneName));
    Log().Information("Loaded loading screen scene.");
    co_await EngineAsync::Update();

    // Logs the name of the new level, because LoadAsync has already replaced m_levelName, but what
    // becomes free here belonged to the old one.
    co_await ReleaseUnusedAssets(m_levelName);
    // Comes before ReleaseFreeMemory, so that memory which the pool gives up can go back to the
    // system too.
    BX::Network::NetMessageModule::ResetNetMessagePool();
    ReleaseFreeMemory();
    co_await EngineAsync::Update();
}

Task<> LoadingScreen::LoadNewLevelAsync() {
    if (const auto effects = BX::Core::SingletonManual<IEffectManager>::Instance()) {
        effects->UpdateDisabledEffects();
        effects->PreloadEffects();
    }
    Log().Information("Start async load level: {LevelName}", m_levelName);
    co_await LoadSceneAsync();
    // The scene's own name must equal the archive's name exactly. The exception leaves LoadAsync
    // before it enables ticking again.
    if (const std::string& active = engine::Scene::Name(); active != m_levelName)
        throw base::Exception("Invalid active scene '" + active + "'. Scene '" + m_levelName + "' isn't loaded!");
    Log().Information("Finish async load level: {LevelName}", m_levelName);
    Log().Information("Level {LevelName} loaded! Skip one frame for automatic call of Start()-method...", m_levelName);
    co_await EngineAsync::Update();

    // The village check is needed because CurrentBattleMode may still hold the mode of an earlier
    // battle.
    if (!IsVillageView() && CurrentBattleMode == BattleMode::Benchmark)
        co_await EngineAsync::Run(ZR_Client::Shared::BenchmarkManager::Instance().LoadBenchmarkAsync());
    co_await ReleaseUnusedAssets(m_levelName);
    ReleaseFreeMemory(); // loading takes more memory than the level itself
}

/// The archive is closed at the end of this function. The assets that the scene uses stay loaded.
Task<> LoadingScreen::LoadSceneAsync() {
    const base::Clock& clock = base::Clock::Device();
    const base::TimeSpan start = clock.Elapsed();
    // The archive and its scene share one name: the level "paris_optimized" is read from
    // "scenes/paris_optimized" in the streaming assets. The local variable keeps the archive open
    // until the scene has been loaded from it.
    const auto archive = engine::Archive::OpenAsync(engine::Folders::StreamingAssets() / "scenes" / m_levelName);
    co_await EngineAsync::Run(archive);
    const base::TimeSpan bundleLoaded = clock.Elapsed();
    Log().Information("Loaded bundle: {LevelName} Time passed: {Seconds} sec", m_levelName,
                      (bundleLoaded - start).TotalSeconds());
    // Timed from bundleLoaded, so the second log entry excludes the time for opening the archive.
    co_await EngineAsync::Run(engine::Scenes::LoadAsync(m_levelName));
    Log().Information("Loaded scene: {LevelName} Time passed: {Seconds} sec", m_levelName,
                      (clock.Elapsed() - bundleLoaded).TotalSeconds());
}
