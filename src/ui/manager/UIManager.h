#pragma once

#include "app/effects/EffectManager.h"
#include "app/sound/SoundManager.h"
#include "app/texts/ColorSettings.h"
#include "engine/ui/Canvas.h"
#include "ui/manager/ContainerSlot.h"
#include "ui/manager/ScreenSettings.h"
#include "ui/manager/UIServices.h"
#include "ui/navigation/GamepadHelp.h"
#include "ui/navigation/ProcessorPair.h"
#include "ui/panels/UISpin.h"
#include "ui/touch/ControlInput.h"

namespace ZR_Client::UI {

/// The root of all screens: it owns their cameras, their touch input and the overlay that fades the screen. It creates
/// and destroys the containers of screens in groups, such as those of a battle.
class UIManager : public BX::Core::Engine::SingletonSceneObjectManual<UIManager, engine::Handle<SoundManager>,
                                                                      engine::Handle<JoystickInputController>,
                                                                      engine::Handle<EffectManager>>,
                  public BX::Core::ITickable {
public:
    static constexpr const char* TemplatePath = "templates/scripts/UI/UIManager";
    using Task = Duskel::Async::Task<>;
    using Camera = engine::Handle<engine::Camera>;
    using Gamepad = engine::Handle<::JoystickInputController>;

    static inline ContainerSlot UIFrontend{"UIFrontend"}, UIReplayFrontend{"UIReplayFrontend"}, UIDebug{"UIDebug"},
        UIBattleHeader{"UIBattleHeader"}, UIBattleInScene{"UIBattleInScene"}, UIVillageFrontend{"UIVillageFrontend"},
        SubpanelsContainer{"SubpanelsContainer"}, VillageHeader{"VillageHeader"},
        VillageOverlayUpperContainer{"VillageOverlayUpperContainer"}, AuthorizationContainer{"AuthorizationContainer"},
        ComicsContainer{"ComicsContainer"}, VillageIntroContainer{"VillageIntroContainer"};

    // ---- Groups of containers

    void TryShowAuthorization();
    void TryHideAuthorization();
    /// If it fails or is cancelled, the containers that were created remain until the village is hidden.
    Task ShowVillageFrontendAsync(base::CancellationToken token);
    Task HideVillageFrontendAsync();
    void ShowFrontend(); ///< the screens of a battle
    void HideFrontend();
    void ShowReplayFrontend();
    void HideReplayFrontend();
    void ShowVillageIntro() { VillageIntroContainer.Create(m_villageIntroCamera); }
    void HideVillageIntro();
    void ShowComicsContainer() { ComicsContainer.Create(m_comicsCamera); }
    void HideComicsContainer() { ComicsContainer.Free(); }
    void CreateDebugUI() { UIDebug.Create(m_uiCamera); }

    /// Hides the group of the login, a battle or a replay. Null if none of them is shown.
    std::function<void()> LastGroupDeInit;
    std::function<Task()> LastDisposeTask; ///< hides the village's group; null if there is none

    // ---- Blocking input, see UISpin

    static void BlockUI(UISpin::Mode mode = UISpin::Mode::Default, bool isLocked = false) {
        UISpin::Instance().BlockUI(mode, isLocked);
    }
    static void UnblockUI(bool unlock = false, bool checkLock = false) {
        UISpin::Instance().UnblockUI(unlock, checkLock);
    }
    static void IncreaseBlockUI(UISpin::Mode mode = UISpin::Mode::Default) { UISpin::Instance().IncreaseBlockUI(mode); }
    static void DecreaseBlockUI() { UISpin::Instance().DecreaseBlockUI(); }
    static bool IsUIBlock() {
        const UISpin* spin = UISpin::TryInstance();
        return spin && spin->IsUIBlock();
    }

    // ---- Rendering

    const Camera& UICamera() const noexcept { return m_uiCamera; }
    const Camera& MinimapCamera() const noexcept { return m_minimapCamera; }
    const Camera& HeaderCamera() const noexcept { return m_headerCamera; }
    void SetUICamera(Camera camera) { m_uiCamera = std::move(camera); }
    /// Lets the camera with this name render the canvas.
    void SetCameraToCanvas(engine::Canvas& canvas, std::string_view cameraName) const;
    /// The camera renders message boards until every caller that enabled it has disabled it again.
    void EnableMessageBoardCamera() { CountMessageBoardCamera(1); }
    void DisableMessageBoardCamera() { CountMessageBoardCamera(-1); }
    int32_t MbCameraEnableCounter() const noexcept { return m_mbCameraEnableCounter; }
    /// For screens that overlay the village: blurs it, disables its camera's input and hides its animated objects.
    void EnableOverlayPanelEffects(bool isEnabled);

    /// Changes the opacity of the overlay within `fadeTime` seconds, and then waits for `waitTime` seconds.
    void Fade(float from, float to, float fadeTime, float waitTime, Handler<> callback = nullptr);
    void FadeIn(float fadeTime, float waitTime, Handler<> callback = nullptr) {
        Fade(0, 1, fadeTime, waitTime, std::move(callback));
    }
    void FadeOut(float fadeTime, float waitTime, Handler<> callback = nullptr) {
        Fade(1, 0, fadeTime, waitTime, std::move(callback));
    }

    // ---- Miscellaneous

    const Common::ColorSettings& ColorSettings() const noexcept { return m_colorSettings; }
    // Settings from the template. May be null.
    const base::Ref<::ExperimentalUIConfig>& ExperimentalUIConfig() const noexcept { return _experimentalUIConfig; }
    const base::Ref<::NewsAnnouncerSettings>& NewsAnnouncerSettings() const noexcept { return _newsAnnouncerSettings; }
    const engine::Handle<Common::GamepadHelp>& GamepadHelp() const noexcept { return m_gamepadHelp; }
    BX::Core::Engine::UILegacy::ControlInput& ControlInput() const { return *m_controlInput; }
    /// Null outside of the village.
    static base::Ptr<IMessagesController> MessagesController() {
        return BX::Core::SingletonManual<IMessagesController>::Instance();
    }
    const Gamepad& JoystickInputController() const noexcept { return m_joystickInputController; }
    /// The input processors of the screens. Null without a JoystickInputController.
    Common::ProcessorPair* Processors() const noexcept { return m_processors.get(); }

    /// Shows an advert for which the player gets a reward. Meanwhile input is blocked and the game is muted.
    /// With `syncFrame`, the handlers are called in the frame after the end of the advert.
    static Duskel::Async::FireAndForget ShowAd(Handler<> onSuccess, bool syncFrame = false,
                                               Handler<> onFailure = nullptr);
    /// Always false: players aren't meant to distinguish bots from players.
    static constexpr bool IsValidLeagueToShowBotIcon() { return false; }
    static void Log(std::string_view message);
    RECORD(UIManager)

private:
    using RaycastClicker = BX::Core::Engine::UILegacy::RaycastClicker;

    Task InitAsync(engine::Handle<SoundManager> sounds, Gamepad gamepad,
                   engine::Handle<EffectManager> effects) override;
    Task DisposeAsync() override;
    void Tick() override { m_controlInput->Tick(); }
    void InitInput();
    void DeInitInput();

    void ShowBattleCameras(bool isBattle);
    void HideBattleGroup(std::initializer_list<ContainerSlot*> containers);
    void StopAllEffects();
    void ReleaseInput();
    void OnBlockChanged(bool isBlocked) { CountMessageBoardCamera(isBlocked ? 1 : -1); }
    void CountMessageBoardCamera(int32_t change);
    engine::Routine<> RunFade(float from, float to, float fadeTime, float waitTime, Handler<> callback);

    Camera m_headerCamera, m_comicsCamera, m_uiCamera, m_minimapCamera, m_villageIntroCamera, m_messageBoardCamera;
    Camera m_cameraIntro; // clears the screen while no other camera does; inactive from the first battle on
    engine::Handle<BX::Core::Engine::UILegacy::ControlInput> m_controlInput;
    RaycastClicker::Desc m_2dClickerDesc, m_messageBoardDesc, m_headerClickerDesc;
    engine::Handle<engine::SpriteRenderer> m_fadeSprite; // covers the whole screen
    Common::ColorSettings m_colorSettings;
    engine::Handle<Common::GamepadHelp> m_gamepadHelp; // null if there are no hints
    base::Ref<::NewsAnnouncerSettings> _newsAnnouncerSettings;
    base::Ref<::ExperimentalUIConfig> _experimentalUIConfig;

    BXList<base::Ref<BX::Core::Engine::UILegacy::IClicker>> m_clickers;
    int32_t m_mbCameraEnableCounter = 0;
    Gamepad m_joystickInputController;
    std::unique_ptr<Common::ProcessorPair> m_processors;
    engine::Handle<SoundManager> m_soundManager;
    engine::Handle<EffectManager> m_effectManager;
    Subscriptions m_subscriptions;
};

}

using ZR_Client::UI::UIManager;
