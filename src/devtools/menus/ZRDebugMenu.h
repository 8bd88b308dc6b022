#pragma once

#include "app/settings/ServerSettings.h"
#include "async/TaskTracker.h"
#include "devtools/menus/DebugMenu.h"
#include "engine/routine/Routine.h"
#include "net/connections/ClientNetworkConnection.h"
#include "ui/devices/NavigationReference.h"
#include "ui/diagnostics/DiagnosticWidgets.h"

class BattleRenderer;
class DetectLeaks;
class FramerateManager;

/// The developer menu of this game. Its items are defined in the source files named after them:
///
///     Change Server   ServerMenus.cpp
///     Battle          BattleMenus.cpp
///     Village         VillageMenus.cpp
///     Misc            MiscMenus.cpp, LoggerMenu.cpp, SingletonMenu.cpp
///       Optimization  OptimizationMenus.cpp, SceneMenus.cpp
///
/// Players normally don't see it: it is disabled in the template, and enabled when a developer logs in.
class ZRDebugMenu final : public BX::Core::Engine::DebugMenu<ZRDebugMenu>, public ITimerSwitches {
public:
    /// False, unless somebody enables the menu in the template. Then players see it too.
    bool IsForAllPlayers() const noexcept { return m_isForAllPlayers; }
    bool FightRadiusEnable = false;
    /// Prevents showing and hiding the village screens at the same time.
    BX::Core::Asynchrony::TaskTracker VillageFrontendTaskTracker;
    /// All servers, in the order of the menu.
    const BXList<base::Ref<ServerSettings>>& Servers() const;
    void SortServers();
    RECORD(ZRDebugMenu)

    // ---- Conditions for items

    static bool InBattleValidator();
    static bool InVillageValidator();
    static bool InVillageOrTutorialValidator();
    /// The renderer of the current battle, for items that change how it looks. Throws InvalidOperationException if
    /// there is no battle.
    static BattleRenderer& GetBattleRenderer();

    /// A menu that gives the player free heroes, if the host allows it. The game doesn't show it.
    static void AddCharactersMenu(DebugSubMenu& parent);

private:
    using Menu = DebugSubMenu;

    void Init() override;
    void DeInit() override;
    void OnFrame() override;
    bool TimerPause() const override { return m_isTimerPaused; }

    void AddServerMenu(Menu& parent);
    void AddChangeServerMenu(Menu& parent);
    static void AddInfoMenu(Menu& parent);
    static std::string PlayerInfo();
    static std::string DeviceInfo();
    void AddConnectionMenu(Menu& parent);
    static void AddNetworkMenu(Menu& parent);
    Duskel::Async::FireAndForget AddDummyConnection();

    void AddBattleMenu(Menu& parent);
    static void AddCameraMenu(Menu& parent);
    void AddMagnetMenu(Menu& parent);
    static void AddExperimentalMenu(Menu& parent);
    static std::string MoveFlags();
    static std::string SceneVersionDrawer();

    void AddVillageMenu(Menu& parent);
    static void AddBattleGroupMenu(Menu& parent);
    static void AddBattleHostPingsMenu(Menu& parent);
    static void AddBattleStartMenu(Menu& parent);
    static void AddReplaysMenu(Menu& parent);
    static void AddComicsMenu(Menu& parent);
    static void AddSocialMenu(Menu& parent);
    static void AddFacebookMenu(Menu& parent);
    void AddVillageUIVillageFrontendMenu(Menu& parent);
    Duskel::Async::FireAndForget SwitchVillageFrontend(bool isShown);

    void AddMiscMenu(Menu& parent);
    static void AddNotificationsMenu(Menu& parent);
    void AddCrashMenu(Menu& parent);
    static void AddDebugMainPanelMenu(Menu& parent);
    std::string GetFrameRateText() const;
    void DoFrameRateLogic();
    void AddInputMenu(Menu& parent);
    static void AddProfileMenu(Menu& parent);
    static void AddRateUsParamsMenu(Menu& parent);
    static void AddTimeScaleLogicMenu(Menu& parent);
    void AddTimerTestMenu(Menu& parent);
    static void AddScreenMenu(Menu& parent);
    void AddLoggerMenu(Menu& parent);
    void AddBundleTests(Menu& menu);
    engine::Routine<> TestLocalBundleLoad();
    static engine::Routine<> TestBundleLoad(std::string url);
    static void AddSingletonUtilsMenu(Menu& parent);

    void AddOptimizationMenu(Menu& parent);
    void AddOptimizationMemoryMenu(Menu& parent);
    static void AddBattleOptimizationMenu(Menu& parent);
    static void AddOptimizationStaticEnvironmentMenu(Menu& parent);
    static void AddVillageOptimizationMenu(Menu& parent);
    static void AddShadowsMenu(Menu& parent);
    static void AddOptimizationOtherMenu(Menu& parent);
    static void AddOptimizationCameraMenu(Menu& parent);
    static void AddOptimizationLightMenu(Menu& parent);
    static void AddIPhoneXMenu(Menu& parent);
    static void AddOptimizationRenderersMenu(Menu& parent);

    // Set by designers.
    base::Ref<ServerSettingsContainer> m_serverSettingsContainer;
    BXList<ZR_Client::UI::NavigationRuleContainer> _attackBlockRules; // block the attack buttons
    BXList<std::string> _testBundleUrls;                              // archives of comics to test
    BXList<std::string> _shadersForWarmup;                            // see Drawing::WarmUpShaders

    bool m_isForAllPlayers = false;

    // Deliberate crashes, triggered in the next frame.
    bool m_doCrash = false, _doMemoryCrash = false, _doInfiniteCycle = false;
    BXList<std::vector<int32_t>> _arrays;

    bool _isLoadingLocalBundle = false;
    std::string _localBundleLoadResult = "Not loaded yet";

    float _magnetSpeed = 1;
    bool _physicRendererEnable = true;
    bool _dragActive = false;
    bool _timerTestEnable = false;
    bool m_isTimerPaused = false;
    engine::Handle<FramerateManager> _framerateManager;
    engine::Handle<DetectLeaks> _detectLeacks;
    BXList<base::Ref<BX::Network::ClientNetworkConnection>> _clientNetworkConnections;
    std::optional<BX::Core::Registered<ITimerSwitches>> m_registered;
};
