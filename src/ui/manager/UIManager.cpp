/*
 * Runs the root of the UI: it sets up cameras, touch input and interface sounds, shows groups of
 * containers for the login, the village, battles and replays, and undoes this on disposal. Showing
 * a group stores the function that hides it, in LastDisposeTask for the village and in
 * LastGroupDeInit for the others, and DisposeAsync calls whatever is still stored. Input blocks go
 * through UISpin, whose event also switches the message board camera through a shared counter.
 * Fades run as a routine over several frames, and adverts as a coroutine that reports to one of
 * two handlers.
 */
#include "ui/manager/UIManager.h"

#include "app/assets/AssetBundleManager.h"
#include "app/launch/ZRApplication.h"
#include "app/loading/LoadingScreen.h"
#include "app/singletons/EndSafely.h"
#include "app/singletons/EngineAsync.h"
#include "arena/bridge/IBattleView.h"
#include "base/Describe.h"
#include "core/math/Mathf.h"
#include "engine/routine/Time.h"
#include "logging/AotLog.h"
#include "logging/Debug.h"
#include "logging/Logger.h"
#include "protocol/lobby/IBattleSearch.h"
#include "services/adverts/IAdverts.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/measures/Screen.h"

namespace ZR_Client::UI {

using Aldermoor::Logging::AotLog;
using BX::Core::SingletonManual;
using Duskel::Async::FireAndForget;

DESCRIBE(UIManager, Base<engine::Component>, m_headerCamera, m_comicsCamera, m_uiCamera, m_minimapCamera,
         m_villageIntroCamera, m_messageBoardCamera, m_cameraIntro, m_controlInput, m_2dClickerDesc, m_messageBoardDesc,
         m_headerClickerDesc, m_fadeSprite, m_colorSettings, m_gamepadHelp, _newsAnnouncerSettings,
         _experimentalUIConfig)

static void FreeAll(std::initializer_list<ContainerSlot*> containers) {
    // An error in one container is held back until the others have been freed too, and is thrown
    // at the end.
    FirstError errors;
    for (ContainerSlot* container : containers) errors.Try([&] { container->Free(); });
    errors.Throw();
}

namespace {
/// Shows the player messages about archives that are being loaded.
struct ArchiveNotices final : IArchiveNotices {
    void ShowSpin() override { UISpinUnimportant::Instance().Show(); }
    void HideSpin() override { UISpinUnimportant::Instance().Hide(); }
    void ShowLoadingFailed(const std::string& details) override {
        // Without message boards the player can't be told, so the details at least reach the log.
        if (SingletonManual<IMessageBoards>::Instance())
            CallIfRegistered(&IMessageBoards::ShowAssetBundleLoadingFailed, details);
        else
            Debug::LogError(details);
    }

private:
    BX::Core::Registered<IArchiveNotices> m_registered{*this};
};
// The registration lives as long as this object: InitAsync creates it in place and DisposeAsync
// resets it.
std::optional<ArchiveNotices> s_archiveNotices;
}

// ---- Lifecycle

UIManager::Task UIManager::InitAsync(engine::Handle<SoundManager> sounds, Gamepad gamepad,
                                     engine::Handle<EffectManager> effects) {
    m_soundManager = sounds;
    m_effectManager = effects;
    UISpin& spin = UISpin::Instance();
    if (sounds) co_await sounds->LoadInterfaceSounds();
    CallIfRegistered(&IReplaceController::Init, *this);
    m_joystickInputController = gamepad;
    if (gamepad)
        m_processors = std::make_unique<Common::ProcessorPair>(*gamepad, GamepadAxis::ButtonA,
                                                               GamepadAxis::PrimaryAxisX, GamepadAxis::PrimaryAxisY);

    s_archiveNotices.emplace();
    CallIfRegistered(&IMessageBoards::SetCamera, m_messageBoardCamera); // renders above the village's header
    // Must come before the check of IsUIBlock below, which may turn the message board camera on
    // again.
    for (const Camera& camera : {m_minimapCamera, m_villageIntroCamera, m_messageBoardCamera, m_comicsCamera})
        camera->SetOn(false);
    m_subscriptions.Add(spin.EventBlockChanged, Method<&UIManager::OnBlockChanged>(this));
    m_subscriptions.Add(engine::Screen::Current().EventSizeChanged,
                        Method<&BX::Core::Engine::UILegacy::Screen::OnWindowResized>());
    // A block that began before the subscription raised no event here, so it is counted by hand.
    // Otherwise its end would take the counter from 0 to -1, and the next block would only reach 0
    // and leave the camera off.
    if (spin.IsUIBlock()) EnableMessageBoardCamera();
    InitInput();
}

namespace {

/// While input is blocked, every finger touches the blocking control and nothing below it. Controls that were pressed
/// before are released without a click.
class BlockClicker final : public BX::Core::Engine::UILegacy::IClicker {
public:
    // Ignores the position. The result refers to a member that the next call refills, and it is
    // empty while nothing is blocked or no UISpin exists.
    const BXList<BX::Core::Engine::UILegacy::ControlHit>& GetAllControls(Vector3f) override {
        m_controls.Clear();
        const UISpin* const spin = UISpin::TryInstance();
        if (spin && spin->IsUIBlock()) m_controls.Add({spin->LockControl(), *this});
        return m_controls;
    }
    Vector3f ScreenToWorldPoint(Vector3f) const override { return {}; }
    // No finite depth of another clicker can exceed this one.
    float Depth() const override { return std::numeric_limits<float>::max(); }

private:
    BXList<BX::Core::Engine::UILegacy::ControlHit> m_controls;
};

}

// Gives each camera that takes touches its own clicker and adds the blocking one. DeInitInput
// undoes the steps in reverse order.
void UIManager::InitInput() {
    using BX::Core::Engine::UILegacy::Raycast2DClicker;
    m_controlInput->Init();
    m_clickers.Add(base::Make<Raycast2DClicker>(m_2dClickerDesc, m_uiCamera));
    m_clickers.Add(base::Make<Raycast2DClicker>(m_headerClickerDesc, m_headerCamera));
    m_clickers.Add(base::Make<Raycast2DClicker>(m_2dClickerDesc, m_comicsCamera)); // also renders the tutorial
    m_clickers.Add(base::Make<Raycast2DClicker>(m_messageBoardDesc, m_messageBoardCamera));
    m_clickers.Add(base::Make<BlockClicker>());
    for (const auto& clicker : m_clickers) m_controlInput->AddClicker(clicker);
    if (m_gamepadHelp) m_gamepadHelp->Init();
}

void UIManager::DeInitInput() {
    if (m_gamepadHelp) m_gamepadHelp->DeInit();
    // The exchange empties m_clickers first, while the loop keeps the old list alive until every
    // clicker is removed.
    for (const auto& clicker : std::exchange(m_clickers, {})) m_controlInput->RemoveClicker(clicker);
    m_controlInput->DeInit();
}

/// A failure doesn't stop the remaining steps.
UIManager::Task UIManager::DisposeAsync() {
    // Works on a copy, because the hide functions set LastGroupDeInit to null while they run,
    // which would destroy the function being executed. The same holds for LastDisposeTask below.
    if (const auto hide = LastGroupDeInit) EndSafely(hide);
    if (const auto hide = LastDisposeTask) co_await EndSafely(hide());
    s_archiveNotices.reset();
    EndSafely([] { CallIfRegistered(&IMessageBoards::Free); });
    EndSafely([] {
        // The slots are static and outlive this object, so containers outside the stored groups
        // must be freed here as well. Slots that are already empty are skipped by Free.
        FreeAll({&UIFrontend, &UIReplayFrontend, &UIDebug, &UIBattleHeader, &UIBattleInScene, &UIVillageFrontend,
                 &SubpanelsContainer, &VillageHeader, &VillageOverlayUpperContainer, &AuthorizationContainer,
                 &ComicsContainer});
    });
    EndSafely([this] { HideVillageIntro(); });
    // Ends the calls of OnBlockChanged before the counter is reset and UISpin is freed.
    m_subscriptions.Clear();
    m_mbCameraEnableCounter = 0;
    EndSafely([this] { DeInitInput(); });
    // The processors were built on the gamepad, so they go before its handle is cleared.
    EndSafely([this] { m_processors.reset(); });
    EndSafely([] { CallIfRegistered(&IReplaceController::DeInit); });
    if (m_soundManager) co_await EndSafely(m_soundManager->UnloadInterfaceSounds());
    m_joystickInputController = nullptr;
    m_effectManager = nullptr;
    m_soundManager = nullptr;
    // Comes after the hide functions above, since ReleaseInput still needs the instance.
    UISpin::FreeInstance();
    co_await SingletonSceneObjectManual::DisposeAsync();
}

// ---- Login

void UIManager::TryShowAuthorization() {
    if (AuthorizationContainer) return;
    if (LoadingScreen::Inited()) LoadingScreen::Instance().HideLoadingScreenView();
    // Stored before the creation, so that a container whose EventInited handler throws can still
    // be hidden.
    LastGroupDeInit = [this] { TryHideAuthorization(); };
    AuthorizationContainer.Create(m_uiCamera);
}

void UIManager::TryHideAuthorization() {
    if (!AuthorizationContainer) return;
    LastGroupDeInit = nullptr;
    StopAllEffects();
    AuthorizationContainer.Free();
}

// ---- Battles and replays

static UIManager::Camera BattleCamera() { return CallIfRegistered(&IBattleView::MainCamera); }

// UIBattleInScene is rendered by the main camera of the battle and the other screens by
// m_uiCamera. The debug screen depends on the same condition as in HideFrontend, so the two must
// be changed together.
void UIManager::ShowFrontend() {
    LastGroupDeInit = [this] { HideFrontend(); };
    UIFrontend.Create(m_uiCamera);
    UIBattleInScene.Create(BattleCamera());
    UIBattleHeader.Create(m_uiCamera);
    if (ZRApplication::IsDevelopmentEnabled()) UIDebug.Create(m_uiCamera);
    ShowBattleCameras(/*isBattle*/ true);
}

void UIManager::HideFrontend() {
    AotLog::Information("HideFrontend: {0}", base::StackTrace::Capture().ToString());
    if (ZRApplication::IsDevelopmentEnabled())
        HideBattleGroup({&UIDebug, &UIBattleHeader, &UIBattleInScene, &UIFrontend});
    else
        HideBattleGroup({&UIBattleHeader, &UIBattleInScene, &UIFrontend});
}

void UIManager::ShowReplayFrontend() {
    LastGroupDeInit = [this] { HideReplayFrontend(); };
    UIBattleInScene.Create(BattleCamera());
    UIReplayFrontend.Create(m_uiCamera);
    ShowBattleCameras(/*isBattle*/ true);
}

void UIManager::HideReplayFrontend() {
    AotLog::Information("HideReplayFrontend: {0}", base::StackTrace::Capture().ToString());
    HideBattleGroup({&UIBattleInScene, &UIReplayFrontend});
}

// Only the start of a battle unblocks input here; at its end, HideBattleGroup does so through
// ReleaseInput.
void UIManager::ShowBattleCameras(bool isBattle) {
    if (isBattle) {
        UnblockUI();
        if (m_cameraIntro) m_cameraIntro->GetObject().SetActive(false);
    }
    m_headerCamera->SetOn(!isBattle);
    m_comicsCamera->SetOn(!isBattle);
}

// Frees the containers last, because FreeAll may throw and the cameras, effects and input must be
// restored even then.
void UIManager::HideBattleGroup(std::initializer_list<ContainerSlot*> containers) {
    ShowBattleCameras(/*isBattle*/ false);
    LastGroupDeInit = nullptr;
    StopAllEffects();
    ReleaseInput();
    AssetProvider::Instance().ClearCache();
    FreeAll(containers);
}

void UIManager::StopAllEffects() {
    if (m_effectManager) m_effectManager->StopAllEffects();
}

/// Code that blocked input for a screen that is being destroyed may never unblock it.
void UIManager::ReleaseInput() {
    // Clears the counted blocks as well as the one set by BlockUI.
    UISpin::Instance().ResetCountedBlocks();
    UnblockUI();
}

// ---- Village

UIManager::Task UIManager::ShowVillageFrontendAsync(base::CancellationToken token) {
    // Both cameras stay off until every container exists, so the player doesn't see a half-built
    // village.
    m_uiCamera->SetOn(false);
    m_headerCamera->SetOn(false);
    // Also serves as the sign that the village is still wanted: HideVillageFrontendAsync sets it
    // to null, and the loop below checks it after each container.
    LastDisposeTask = [this] { return HideVillageFrontendAsync(); };
    struct Step {
        ContainerSlot* Container;
        Camera RenderedBy;
    };
    // HideVillageFrontendAsync frees the containers in the reverse of this order.
    std::vector<Step> steps = {{&UIVillageFrontend, m_uiCamera},
                               {&SubpanelsContainer, m_uiCamera},
                               {&VillageHeader, m_headerCamera},
                               {&VillageOverlayUpperContainer, m_uiCamera}};
    if (ZRApplication::IsDevelopmentEnabled()) steps.push_back({&UIDebug, m_uiCamera});
    for (const Step& step : steps) {
        co_await step.Container->CreateAsync(step.RenderedBy);
        token.ThrowIfCancellationRequested();
        // If the village is hidden while VillageHeader loads, for example, the first two
        // containers are freed by HideVillageFrontendAsync, but the header isn't in its slot yet.
        // It arrives afterwards and has to be freed here.
        if (LastDisposeTask) continue;
        step.Container->Free(); // the village was hidden in the meantime
        throw base::OperationCanceledException();
    }
    CallIfRegistered(&IMessagesController::Init);
    UnblockUI();
    m_minimapCamera->SetOn(false);
    m_uiCamera->SetOn(true);
    m_headerCamera->SetOn(true);
}

UIManager::Task UIManager::HideVillageFrontendAsync() {
    m_minimapCamera->SetOn(true); // for the map in battles
    // Cleared before anything is freed, so that a ShowVillageFrontendAsync still in progress stops
    // at its next container.
    LastDisposeTask = nullptr;
    // Collects errors so that input is released and the cameras are turned on even if a container
    // fails to be freed.
    FirstError errors;
    errors.Try([] { CallIfRegistered(&IMessagesController::DeInit); });
    StopAllEffects();
    errors.Try([this] { HideVillageIntro(); });
    errors.Try([this] { HideComicsContainer(); });
    if (ZRApplication::IsDevelopmentEnabled()) errors.Try([] { UIDebug.Free(); });
    errors.Try([] {
        FreeAll({&VillageOverlayUpperContainer, &VillageHeader, &SubpanelsContainer, &UIVillageFrontend});
    });
    ReleaseInput();
    for (const Camera& camera : {m_uiCamera, m_headerCamera})
        camera->SetOn(true); // still off if the village wasn't loaded yet
    AssetProvider::Instance().ClearCache();
    errors.Throw();
    // Nothing is awaited above, so this statement is what makes the function a coroutine and lets
    // its errors arrive through the task.
    co_return;
}

void UIManager::HideVillageIntro() {
    // Messages are only tried again if an intro was really open; the village and the disposal also
    // call this without one.
    if (!VillageIntroContainer) return;
    VillageIntroContainer.Free();
    CallIfRegistered(&IMessagesController::TryShowAnyMessage);
}

// ---- Rendering

void UIManager::SetCameraToCanvas(engine::Canvas& canvas, std::string_view cameraName) const {
    canvas.Camera = GetObject().FindInChildren(cameraName)->Get<engine::Camera>();
}

// With two callers the counter goes 1, 2, 1, 0, and the camera turns off only at the last step.
// Input blocks count as one such caller through OnBlockChanged.
void UIManager::CountMessageBoardCamera(int32_t change) {
    m_mbCameraEnableCounter += change;
    m_messageBoardCamera->SetOn(m_mbCameraEnableCounter > 0);
}

void UIManager::EnableOverlayPanelEffects(bool isEnabled) {
    CallIfRegistered(&IVillageCamera::SetActivePostEffects, isEnabled);
    CallIfRegistered(&IVillageCamera::SetInputEnabled, !isEnabled);
    // Null if the village's container doesn't exist or doesn't implement the interface; then only
    // the camera is affected.
    if (auto* objects = UIVillageFrontend.As<IAnimatedObjects>())
        isEnabled ? objects->HideAllAnimatedObjects() : objects->ShowAllAnimatedObjects();
}

// Returns without waiting for the fade; the callback runs at the end of the routine.
void UIManager::Fade(float from, float to, float fadeTime, float waitTime, Handler<> callback) {
    StartRoutine(RunFade(from, to, fadeTime, waitTime, std::move(callback)));
}

engine::Routine<> UIManager::RunFade(float from, float to, float fadeTime, float waitTime, Handler<> callback) {
    float& opacity = m_fadeSprite->Color.Opacity;
    m_fadeSprite->SetOn(true);
    // A fade time near zero skips the loop, which also avoids dividing by it.
    if (!Mathf::IsNearZero(fadeTime))
        for (float timer = 0; timer <= fadeTime; timer += engine::Time::RealFrameTime()) {
            // Fading from 1 to 0 in 2 seconds gives 0.75 after 0.5 seconds: the progress is 0.25.
            opacity = std::lerp(from, to, std::clamp(timer / fadeTime, 0.0f, 1.0f));
            co_await engine::NextFrame();
        }
    // The loop rarely ends exactly on the target. With a fade time of 0.5 and frames of 0.2
    // seconds, its last progress is 0.8.
    opacity = to;
    for (float timer = 0; timer < waitTime; timer += engine::Time::RealFrameTime()) co_await engine::NextFrame();
    // A visible overlay stays on after the routine, so the screen remains covered until another
    // fade clears it.
    if (Mathf::IsNearZero(to)) m_fadeSprite->SetOn(false);
    callback.SafeInvoke();
}

// ---- Miscellaneous

void UIManager::Log(std::string_view message) { BX::Core::Logger::Log("UIManager." + std::string(message)); }

/// While an advert is shown, the player can only watch: input is blocked and the game is muted.
class AdvertScope {
public:
    AdvertScope() {
        IAdverts::IsPlaying = true;
        if (SoundManager::Inited()) SoundManager::Instance().MuteAll();
    }
    AdvertScope(const AdvertScope&) = delete;
    ~AdvertScope() {
        IAdverts::IsPlaying = false;
        // An exception that left the destructor would terminate the program.
        EndSafely([] { CallIfRegistered(&IAdverts::SetApplicationMuted, false); }); // in case other code muted adverts
        if (SoundManager::Inited()) SoundManager::Instance().UnmuteAll();
    }

private:
    // As a member it is created before the constructor's body and destroyed after the
    // destructor's, so input is blocked before the sound is muted and released after it is back.
    const UIBlock m_block{UISpin::Mode::Immediate};
};

static Duskel::Async::Task<bool> WatchAdvert(bool syncFrame) {
    // Lives in the coroutine's frame across the awaits, and ends on an exception too. ShowAd
    // awaits this task, so the scope is over when its handlers run.
    const AdvertScope scope;
    AotLog::Information("Ad: Start Loading.");
    const auto adverts = SingletonManual<IAdverts>::Instance();
    // Without an advert service the result is false, as if the advert hadn't been earned.
    const bool isEarned = adverts && co_await adverts->ShowAdAsync();
    if (syncFrame) co_await EngineAsync::Update();
    co_return isEarned;
}

FireAndForget UIManager::ShowAd(Handler<> onSuccess, bool syncFrame, Handler<> onFailure) {
    // During an advert, the player couldn't confirm a battle that was found. The text of this board also fits here: it
    // only says that the search must be stopped first.
    if (CallIfRegistered(&IBattleSearch::IsAnyControllerInProcess)) {
        UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::CannotRunBenchmarkDuringBattleQueue);
        // ShowAdError isn't called here, as the message board has already told the player the
        // reason.
        co_return onFailure.SafeInvoke();
    }
    if (co_await WatchAdvert(syncFrame)) {
        AotLog::Information("Ad: Success.");
        onSuccess.SafeInvoke();
    } else {
        AotLog::Information("Ad: Failure.");
        onFailure.SafeInvoke();
        CallIfRegistered(&IAdErrorNotice::ShowAdError);
    }
}

}
