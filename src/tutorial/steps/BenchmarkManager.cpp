/*
 * Runs the screen of a benchmark battle from loading to the return to the village. The manager
 * creates the screen inactive, plays it when the game is shown, ticks it, and destroys it in
 * DeInit. The last step of the screen saves or reverts the pending graphics settings and then
 * loads the village. BenchmarkFrameRate shows the measured rate separately.
 */
#include "tutorial/steps/BenchmarkManager.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/presentation/quality/QualityManager.h"
#include "client/workflow/ClientWorkflow.h"
#include "client/workflow/MainManager.h"
#include "core/storage/ILocalPrefs.h"
#include "engine/resources/Resources.h"
#include "engine/template/Instantiate.h"
#include "ui/boards/UIMessageBoard.h"

DESCRIBE(BenchmarkManager, Base<ZR_Client::Shared::BenchmarkManager>)
DESCRIBE(BenchmarkFrameRate, Base<UIBehaviourBase>, m_label)
DESCRIBE(BenchmarkConfirmationTutorialAction, Base<TutorialAction>)

// ---- The screen

void BenchmarkManager::Init() {
    ZR_Client::Shared::BenchmarkManager::Init();
    m_subscriptions.Add(MainManager::Instance()->EventClientGameShown,
                        Method<&BenchmarkManager::OnClientGameShown>(this));
}

void BenchmarkManager::DeInit() {
    // Unsubscribing first keeps the event from playing a screen that is being destroyed. The base
    // class goes last, mirroring Init.
    m_subscriptions.Clear();
    StopAllRoutines();
    UnloadBenchmarkScreen();
    ZR_Client::Shared::BenchmarkManager::DeInit();
}

// Never suspends. The co_return is there only to make this a coroutine, as the base class
// requires.
engine::Routine<> BenchmarkManager::LoadBenchmarkAsync() {
    const auto source = engine::Resources::Load<engine::SceneObject>(BenchmarkScreenPath);
    engine::SceneObject& screen = engine::Instantiate(*source, {.Parent = GetObject()});
    screen.SetActive(false);
    _benchmarkScreen = screen.Get<TutorialScreenPlayer>();
    co_return;
}

void BenchmarkManager::OnClientGameShown() {
    // The handle is null if no benchmark screen has been loaded.
    if (_benchmarkScreen) _benchmarkScreen->Play();
}

void BenchmarkManager::Tick() {
    if (_benchmarkScreen) _benchmarkScreen->Tick();
}

/// Also restores the previous graphics settings if the player has left the battle without answering whether to keep the
/// new ones.
void BenchmarkManager::UnloadBenchmarkScreen() {
    // Clearing the handle first makes a second call return early and keeps Tick away from the
    // destroyed screen.
    const auto screen = std::exchange(_benchmarkScreen, nullptr);
    if (!screen) return;
    screen->Stop();
    engine::DestroyNow(screen->GetObject());
    // The quality manager may not exist at this point, for example during shutdown.
    if (QualityManager::Inited()) QualityManager::Instance().RevertPendingSettings(/*loadSavedSettings*/ true);
}

// ---- Frame rate

void BenchmarkFrameRate::OnInit() {
    // Tick drives the counter, and the label changes only when the counter reports a new value.
    m_subscriptions.Add(m_counter.EventFPSChanged, [this] { Show(); });
}

void BenchmarkFrameRate::Show() const {
    m_label->SetText(
        StringExt::SetMessageArgs(StringExt::Translate("lbl_benchmark_rate"), base::ToText(m_counter.FPS, "F0")));
}

// ---- The last step. It never hides itself; the return to the village ends the screen

void BenchmarkConfirmationTutorialAction::OnShown() {
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ApplyBenchmarkSettings,
                                           {.FirstButtonCallback = [this] { Answer(/*isConfirmed*/ true); },
                                            .SecondButtonCallback = [this] { Answer(/*isConfirmed*/ false); }});
}

void BenchmarkConfirmationTutorialAction::Answer(bool isConfirmed) {
    UIMessageBoard::Instance().HidePanel();
    StartRoutine(ConfirmationRoutine(isConfirmed));
}

engine::Routine<> BenchmarkConfirmationTutorialAction::ConfirmationRoutine(bool isConfirmed) {
    // The settings are still pending during this wait. If the screen is unloaded now,
    // UnloadBenchmarkScreen reverts them, even if the player chose to keep them.
    co_await engine::Seconds(0.5f);
    QualityManager& quality = QualityManager::Instance();
    if (isConfirmed) {
        quality.SavePendingSettings();
        BX::Core::Engine::LocalPrefs().Save(); // so that a crash can't lose the settings
    } else {
        quality.RevertPendingSettings(/*loadSavedSettings*/ true);
    }
    // Has to follow the save or revert, because unloading the screen reverts whatever is still
    // pending.
    MainManager::Instance()->Workflow().LoadVillageAfterTutorial();
}
