/*
 * Builds the "Misc" branch of the developer menu, with tools for crashes, shaders, frame rate,
 * input, notifications, the profile and time. Most items call a service of the game directly.
 * Others change a field of the menu object: some send the new value to listeners through an event,
 * some leave it to be read later. Items that change the profile save it afterwards. The shader
 * warm-up also leaves a mark in the local preferences, so that a crash is still known after a
 * restart.
 */
#include "app/crashes/ZRCrashReporter.h"
#include "app/effects/EffectManager.h"
#include "app/loading/LoadingScreen.h"
#include "app/memory/MemoryManager.h"
#include "app/profile/Profile.h"
#include "app/utils/Assert.h"
#include "base/Format.h"
#include "client/IMainManagerClient.h"
#include "client/presentation/quality/QualityManager.h"
#include "client/workflow/ClientWorkflow.h"
#include "core/storage/ILocalPrefs.h"
#include "core/utils/CryptoUtils.h"
#include "devtools/menus/ZRDebugMenu.h"
#include "engine/render/Drawing.h"
#include "engine/resources/Scenes.h"
#include "engine/routine/Time.h"
#include "engine/scene/Scene.h"
#include "logging/Logger.h"
#include "services/analytics/Client.h"
#include "ui/devices/CursorController.h"
#include "ui/manager/UIManager.h"
#include "ui/measures/Screen.h"
#include "ui/places/AnchorWithMemoryBehaviour.h"
#include "ui/screens/BattleContainers.h"

using BX::Core::Logger;
using BX::Core::Engine::LocalPrefs;

/// Loads an empty scene, and leaves the village first if the player is there.
static Duskel::Async::FireAndForget LoadEmptyScene() {
    if (ZRDebugMenu::InVillageValidator()) {
        // The frontend is hidden completely before the village is disposed of, and both steps
        // finish before the effects are cleared and the new scene is requested.
        co_await UIManager::Instance().HideVillageFrontendAsync();
        co_await MainManager::Instance()->Workflow().DisposeVillage();
    }
    EffectManager::Instance().ClearAllEffects();
    // The load is only started here; the function ends without waiting for the scene.
    engine::Scenes::LoadAsync("loading");
}

/// A variant that crashes the game is skipped from then on.
static void WarmUpShaders(const std::string& variant) {
    // The key consists of this prefix and the 16 bytes of the MD5 hash, one character for each
    // byte. Its length thus doesn't depend on the variant's name, which can be long.
    std::string key = "failed_";
    for (const uint8_t byte : BX::Core::CryptoUtils::GetMD5(base::AsBytes(variant))) base::AppendCharacter(key, byte);
    // The key exists here only if an earlier warm-up of this variant set it and didn't get as far
    // as deleting it.
    if (LocalPrefs().HasKey(key)) return Logger::Log(variant + " skipped as failed!");
    Logger::Log(variant + " warmup begin");
    LocalPrefs().SetInt(key, 1);
    // The mark has to be saved before the warm-up, since a crash would lose unsaved preferences
    // and the variant would be tried again.
    LocalPrefs().Save();
    engine::Drawing::Current().WarmUpShaders(variant);
    // Reached only if the warm-up returned. The removal is saved as well, otherwise the variant
    // could be skipped in the next run.
    LocalPrefs().DeleteKey(key);
    LocalPrefs().Save();
    Logger::Log(variant + " warmup end");
}

void ZRDebugMenu::AddMiscMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Misc");
    AddCrashMenu(menu);
    AddDebugMainPanelMenu(menu);
    menu.Add([this] { return GetFrameRateText(); }, [this] { DoFrameRateLogic(); });
    menu.Add([this] { return base::Format("GUI Drag {0}", _dragActive); },
             [this] {
                 // The flag changes first, so that the listeners receive the new value. The
                 // profile is saved after they have been called.
                 _dragActive = !_dragActive;
                 ZR_Client::UI::Common::AnchorWithMemoryBehaviour::EventDragActive.SafeInvoke(_dragActive);
                 Profile::Instance().Save();
             });
    menu.Add("HideLoadingScreenView", [] { LoadingScreen::Instance().HideLoadingScreenView(); });
    AddConnectionMenu(menu);
    AddLoggerMenu(menu);
    AddInputMenu(menu);
    AddNotificationsMenu(menu);
    AddNetworkMenu(menu);
    AddOptimizationMenu(menu);
    AddProfileMenu(menu);
    AddRateUsParamsMenu(menu);
    AddSingletonUtilsMenu(menu);
    menu.Add("Load Empty Scene", [] { LoadEmptyScene(); });
    menu.Add("Shaders Warmup All", [] {
        Logger::Log("WarmupAllShaders begin");
        // Warms up everything in one call and sets no mark. A crash here doesn't cause anything to
        // be skipped next time.
        engine::Drawing::Current().WarmUpShaders();
        Logger::Log("WarmupAllShaders end");
    });
    menu.Add("Memory Cleanup",
             [] { MemoryManager::Instance().ReceivedMemoryWarning("Requested in the developer menu"); });
    // The number in the name is fixed when the menu is built, while the click goes through the
    // list as it is then.
    menu.Add(base::Format("Shaders Variants Warmup ({0})", _shadersForWarmup.Count()), [this] {
        for (const std::string& variant : _shadersForWarmup) WarmUpShaders(variant);
    });
    AddTimeScaleLogicMenu(menu);
    AddTimerTestMenu(menu);
    AddScreenMenu(menu);
}

// ---- Crash tests

void ZRDebugMenu::AddCrashMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Crash");
    // This item and the next two only set a flag. The click handler returns normally, and the
    // failure isn't triggered inside the menu's drawing code.
    menu.Add("Do Crash!", [this] { m_doCrash = true; });
    menu.Add("Do Memory Crash!", [this] { _doMemoryCrash = true; });
    menu.Add("Do Infinite Cycle!", [this] { _doInfiniteCycle = true; });
    menu.Add("Do SaveClientCrashLog!", [] { ZRCrashReporter::Instance().SaveClientCrashLog("test from debug menu"); });
    menu.Add("Crash log size - 64 k", [] { ZRCrashReporter::Instance().SetMaximumLogLength(64'000); });
    menu.Add("Crash log size - 1 M", [] { ZRCrashReporter::Instance().SetMaximumLogLength(1'000'000); });
}

// ---- Display

void ZRDebugMenu::AddDebugMainPanelMenu(Menu& parent) {
    parent.Add("Debug Panel ON|OFF", [] {
        // The first click creates the debug UI and stops there. Later clicks switch its widgets.
        if (!UIManager::UIDebug) return UIManager::Instance().CreateDebugUI();
        const auto& panel = UIManager::UIDebug.Instance()->CurrentPanel();
        // The container may show another panel by now, and switching the children of that one
        // would disturb an unrelated screen.
        if (!panel || panel->Name().find("DebugMainPanel") == std::string::npos)
            return BX::Core::Engine::Assert::Throw("Current panel is not DebugMainPanel!");
        engine::SceneObject& object = panel->GetObject();
        // Inverts each child separately and doesn't set a common state: with the first child on
        // and the second off, the click turns the first off and the second on.
        for (int32_t i = 0; i < object.ChildCount(); i++) object.Child(i).SetActive(!object.Child(i).IsActive());
        // When the panel opened, it skipped inactive widgets.
        for (const auto& behaviour : object.GetAllInChildren<UIBehaviourBase>()) panel->AddBehaviour(*behaviour);
    });
}

// Steps through 1, 3, 5, 10, 15 and 30, then starts again at 1. A rate of 0 also leads to 1, and a
// rate that isn't in the table, such as 60, leads to 30.
static int32_t NextFrameRate(int32_t rate) {
    constexpr std::pair<int32_t, int32_t> Steps[] = {{0, 1}, {30, 1}, {1, 3}, {3, 5}, {5, 10}, {10, 15}};
    const auto* const step = std::ranges::find(Steps, rate, &std::pair<int32_t, int32_t>::first);
    return step == std::end(Steps) ? 30 : step->second;
}
// Uses the same function as the click, so the announced rate is the one that will be set: at 30
// the text ends with "30 => 1".
std::string ZRDebugMenu::GetFrameRateText() const {
    if (!_framerateManager) return "FrameRate Add Manager";
    const int32_t rate = _framerateManager->FrameRate;
    return base::Format("FrameRate Change {0} => {1}", rate, NextFrameRate(rate));
}
// The first click only adds the manager and leaves its rate unchanged; each further click moves
// one step on. The scene must contain the "Launcher" object, as the result of the search is used
// without a check.
void ZRDebugMenu::DoFrameRateLogic() {
    if (_framerateManager)
        _framerateManager->FrameRate = NextFrameRate(_framerateManager->FrameRate);
    else
        _framerateManager = engine::Scene::Find("Launcher")->Add<FramerateManager>();
}

void ZRDebugMenu::AddScreenMenu(Menu& parent) {
    parent.AddMenu("Screen").Add("ForceResolutionChange",
                                 [] { BX::Core::Engine::UILegacy::Screen::CheckResolutionChange(); });
}

// ---- Input

void ZRDebugMenu::AddInputMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Input");
    // The last entry has no type, and choosing it ends the forcing.
    constexpr std::pair<const char*, std::optional<CursorController::InputType>> Kinds[] = {
        {"MouseKeyboard", CursorController::InputType::MouseKeyboard},
        {"Gamepad", CursorController::InputType::Gamepad},
        {"Touch", CursorController::InputType::Touch},
        {"None", std::nullopt}};
    for (const auto& [name, kind] : Kinds)
        menu.Add(base::Format("Force Input: {0} ", name),
                 [kind] { CursorController::Instance().ForcedInputType = kind; });
    // Makes the handlers for both items below. The flag says whether the blocking rules apply, so
    // true disables the buttons and false enables them.
    const auto apply = [this](bool isApplied) {
        return [this, isApplied] {
            for (auto& rule : _attackBlockRules) rule.Apply(isApplied);
        };
    };
    menu.Add("Disable Attack Buttons", apply(true));
    menu.Add("Enable Attack Buttons", apply(false));
}

void ZRDebugMenu::AddNotificationsMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Notifications Push & Local");
    menu.Add([] { return "\nPush Token: " + Profile::Instance().DeviceInfoSettings.PushToken; });
    menu.Add("Force Push Notification registration",
             [] { CallIfRegistered(&BX::Analytics::Client::IPushNotifications::RegisterRemoteNotification); });
    // Shared by the label and the click, so the log shows the same text as the button.
    const auto text = [] {
        return "Hack clear only Profile.AndroidLocalNotifications " +
               base::ToText(Profile::Instance().MiscSettings.LocalNotificationIdentifiers.Count());
    };
    menu.Add(text, [text] {
        // Logged before the list is cleared, because the text reads the current count and would
        // show 0 afterwards.
        Logger::Log(text());
        Profile::Instance().MiscSettings.LocalNotificationIdentifiers.Clear();
        Profile::Instance().Save();
    });
}

// ---- The profile

void ZRDebugMenu::AddProfileMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Profile");
    menu.Add("Save Profile!", [] { Profile::Instance().Save(); });
    menu.Add("Clear Profile!", [] {
        Profile::Instance().Reset();
        // Stores the reset profile at once. Without this, the old data would remain in storage
        // until the next save.
        Profile::Instance().Save();
    });
}

void ZRDebugMenu::AddRateUsParamsMenu(Menu& parent) {
    // The function runs whenever the label is drawn, so the values follow the profile while the
    // page is open.
    parent.AddMenu("Rate us params").Add([] {
        const MiscSettings& settings = Profile::Instance().MiscSettings;
        return base::Format("DidPlayerAlreadyRateUs = {0}. DidPlayerChooseNoThanks = {1}. WinsInRowCount = {2}. "
                            "LastRateUsMessageShowTime {3}",
                            settings.DidPlayerAlreadyRateUs, settings.DidPlayerChooseNoThanks, settings.WinsInRowCount,
                            settings.LastRateUsMessageShowTime);
    });
}

// ---- Time

void ZRDebugMenu::AddTimeScaleLogicMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Time Scale");
    // Each handler keeps its own copy of the factor. The entry for 1 brings back normal speed.
    for (const int scale : {1, 3, 5, 7})
        menu.Add(base::Format("Time Scale - {0}", scale), [scale] { engine::Time::SetScale(float(scale)); });
}

/// The controls of the stopwatch on the debug panel.
void ZRDebugMenu::AddTimerTestMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Timer test");
    const auto onOff = [](bool isOn) { return isOn ? "on" : "off"; };
    menu.Add([=, this] { return std::string("Timer test: ") + onOff(_timerTestEnable); });
    menu.Add([=, this] { return std::string("Timer Pause: ") + onOff(m_isTimerPaused); });
    menu.Add("Timer test on/off", [this] {
        _timerTestEnable = !_timerTestEnable;
        // Listeners receive the new state, since the flag has already changed.
        EventTimerEnable.SafeInvoke(_timerTestEnable);
    });
    // Unlike the other two controls this raises no event. The stopwatch has to read the field to
    // notice the pause.
    menu.Add("Timer start/pause", [this] { m_isTimerPaused = !m_isTimerPaused; });
    // Leaves both flags as they are, so a reset neither starts nor pauses the stopwatch by itself.
    menu.Add("Timer reset", [this] { EventTimerReset.SafeInvoke(); });
}
