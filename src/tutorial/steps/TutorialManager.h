#pragma once

#include "app/singletons/SingletonSceneObjectManual.h"
#include "async/TaskTracker.h"
#include "base/Cancellation.h"
#include "client/ITutorialFlow.h"
#include "core/utils/ITickable.h"
#include "tutorial/steps/ITutorialManager.h"
#include "tutorial/steps/TutorialScreenPlayer.h"
#include "ui/locks/InputLocker.h"
#include "ui/locks/TutorialComponentsContainer.h"
#include "ui/locks/TutorialTargets.h"

namespace ZR_Core {

/// A finished tutorial screen. If the host can't be notified of a battle's end, the profile stores it for the next
/// login.
struct TutorialSaveData {
    int32_t PackageID = -1;
    int32_t ScreenID = -1;
    std::optional<ZR_Core::TutorialBattleData> TutorialBattleData; // set for training battles
    RECORD(TutorialSaveData)
};

}

/// Takes the player through the tutorial. A lesson (package) consists of screens. The village's TutorialController
/// determines the next screen. This class loads it from a template (templates/tutorial/tutorial_screen_19_2 for screen
/// 2 of package 19), plays it in the village or in a battle, and reports to the host when it has ended. The tutorial
/// continues only after the host has answered.
///
/// Lessons that start automatically wait until nothing else needs the player's attention; MessagesController decides
/// when that is.
///
/// If a screen is missing or fails, it is skipped until the next login, and the player can enter the village.
class TutorialManager final : public BX::Core::Engine::SingletonSceneObjectManual<TutorialManager>,
                              public BX::Core::ITickable,
                              public ITutorialManager,
                              public ZR_Client::ITutorialFlow {
public:
    template <class T = void> using Task = Duskel::Async::Task<T>;

    // ---- The current screen

    engine::Handle<TutorialScreenPlayer> CurrentScreen() const override { return m_screen; }
    int32_t CurrentPackageID() const override { return m_packageID; }
    int32_t CurrentScreenID() const override { return m_screenID; }
    bool IsPackagePlaying() const override { return m_packageID != -1 && m_screenID != -1; }
    BattleMode CurrentBattleMode() const;
    ArenaType CurrentArenaType() const override;
    ::InputLocker& InputLocker() override { return *m_locker; }
    const ::TutorialSettings& TutorialSettings() const noexcept { return m_tutorialSettings; }
    BXList<AvatarType> BotAvatars() const override { return m_tutorialSettings.TutorialBattle3BotsAvatars(); }
    bool IsBlockingBuildingAccess() const override { return m_screen && m_screen->BlockingBuildingAccess(); }
    bool TutorialSpawnModeEnabled() const override { return m_screen && m_screen->TutorialSpawnModeEnabled(); }

    // ---- Progress. While the player has no village, all features are available.

    bool IsRunesAvailable() const override;
    bool IsMaterialsAvailable() const override;
    bool IsCardsAvailable() const override;
    bool IsFirstTutorialPackagePlaying() const;
    bool IsFirstTutorialBattleFinished() const;
    static bool IsArenaTypeAvailable(ArenaType type);

    // ---- Scene changes

    /// Called after each login. Never fails. Completes when the first required screen has been loaded, if there is one.
    Task<> LoadTutorialAsync() override;
    bool ShouldLoadTutorialBattle() const override;
    void LoadCurrentTutorialBattle() override;
    void PlayTutorialInVillage() override;
    void PlayTutorialInBattle(BattleMode battleMode) override;
    void OnLoadingScreenHidden() override { EventLoadingScreenHidden.SafeInvoke(); }
    bool CanBeginLesson() const override { return !m_hasHadLesson; }
    bool BeginLesson() override { return !std::exchange(m_hasHadLesson, true); }
    bool TryBeginWaitingLesson() override;
    bool TryBeginNewLesson() override { return m_isLessonNew && TryBeginWaitingLesson(); }
    void DelayLoadVillage(BattleMode battleMode, std::function<void()> load) override;
    void DelayLoadBattle(BattleMode battleMode, std::function<void()> load) override;
    void UnsubscribeFromController() override;
    void UnloadTutorial() override;

    Task<> FinishTutorialScreenAsync(TutorialScreenPlayer& screen, bool force,
                                     std::optional<ZR_Core::TutorialBattleData> battle) override;
    void Postpone(TutorialScreenPlayer& screen) override;
    void Decline(TutorialScreenPlayer& screen) override;
    RECORD(TutorialManager)

private:
    using TutorialSaveData = ZR_Core::TutorialSaveData;

    Task<> InitAsync() override;
    Task<> DisposeAsync() override;
    void Tick() override;

    void SubscribeToController();
    void OnTutorialScreenFinished(int32_t packageID, int32_t screenID);
    void OnTutorialPackageFinished(int32_t packageID);
    void OnScreenDue(int32_t packageID, int32_t screenID);
    Duskel::Async::FireAndForget PlayTutorialScreenAsync(int32_t packageID, int32_t screenID);
    Task<> LoadTutorialScreenPlayerAsync(int32_t packageID, int32_t screenID);
    void PlayTutorial();
    void OnFinishTutorial();
    void UnloadCurrentScreenPlayer();
    void CloseScreen();
    void CloseBrokenScreen();

    void DelayLoadScene(BattleMode battleMode, TutorialSceneType sceneType, std::function<void()> load);
    void LoadDelayedScene();

    Task<> ReportFinishAsync(TutorialSaveData finished);
    Task<std::exception_ptr> SendFinishTutorialScreenAsync(TutorialSaveData finished);
    Task<bool> SendSavedFinishAsync();
    static void SaveToProfile(const TutorialSaveData& finished);

    std::string m_templatePathPrefix = "templates/tutorial/tutorial_screen_";
    ::TutorialSettings m_tutorialSettings;

    base::Ref<::InputLocker> m_locker;
    base::Ref<TutorialComponentsContainer> m_components;
    base::CancellationSource m_requests;
    BX::Core::Asynchrony::TaskTracker m_loading; // the screen that is being loaded
    engine::Handle<TutorialScreenPlayer> m_screen;
    int32_t m_packageID = -1, m_screenID = -1; // of the current screen, kept until the host has confirmed its end
    TutorialSceneType m_currentSceneType = TutorialSceneType::None; // the current location of the player
    std::function<void()> m_delayedLoad;                            // changes the scene when the screen has ended
    bool m_isLessonWaiting = false;
    bool m_isLessonNew = false;      // the player hasn't been invited to it yet
    bool m_isLessonDeclined = false; // waits until the next return to the village
    bool m_hasHadLesson = false;     // since the last return to the village
    int32_t m_paidSilver = 0;        // since the lesson began or continued; a notice at its end says how much
    bool m_isSubscribed = false;
    Subscriptions m_controllerEvents;
    std::optional<BX::Core::Registered<ITutorialManager, ZR_Client::ITutorialFlow>> m_registered;
};
