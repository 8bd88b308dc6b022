#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/records/Tasks.h"
#include "game/data/records/Tutorial.h"
#include "village/Forward.h"

/// The player's progress in the tutorial, and what it has unlocked.
///
/// The tutorial consists of packages, and a package is a chain of screens. One package plays at a time. This class
/// chooses it, and gives the rewards of each screen. Listeners of EventTutorialScreenPlay show the screens, and end
/// them with VillageSessionBase::FinishTutorialScreen.
class TutorialController : public base::Object {
public:
    static constexpr int32_t FirstTutorialPackageID = 19;
    static constexpr int32_t FirstTutorialFirstBattleScreenID = 1;
    static constexpr int32_t FirstTutorialAfterBattleScreenID = 2;
    static constexpr int32_t GreatHallPackageID = 21;
    static constexpr int32_t OpenPassiveGlyphsTutorialPackageID = 5;
    static constexpr int32_t OpenPassiveGlyphsTutorialScreenID = 1;
    static constexpr int32_t OpenDrakkarTutorialPackageID = 5;
    static constexpr int32_t OpenKnorrEquimmentTutorialPackageID = 27;
    static constexpr int32_t EquipTutorialPackageID = 27;
    static constexpr int32_t ClanTutorialPackageID = 30;

    ActionNative<int32_t, int32_t> EventScreenFinished; ///< package, screen
    ActionNative<int32_t> EventPackageFinished;
    ActionNative<int32_t, int32_t> EventTutorialScreenPlay; ///< package, screen

    void Init(const BXList<TutorialDataDesc>& tutorialData, const PlayerTasksDesc& tasksDesc,
              VillageSessionBase& villageSession);
    void DeInit();

    // ---- The current package

    const BXDictionary<int32_t, TutorialDataDesc>& TutorialData() const { return m_tutorialData; } ///< by package
    int32_t CurrentPackageID() const { return m_currentPackageID; }                                ///< or -1
    int32_t CurrentScreenID() const;                                                               ///< or -1
    const TutorialDataDesc* CurrentTutorialData() const { return m_tutorialData.Find(m_currentPackageID); }
    /// Throws KeyNotFoundException if no package is playing.
    const TutorialPackageDesc& CurrentTutorialPackageDesc() const;
    /// The player's screen in the package. Null if the package is finished, or if the balance no longer has the screen.
    const TutorialScreenDesc* GetCurrentScreenDesc(int32_t packageID) const;
    bool CanStartNextScreen() const; ///< true if the current package has a screen to play

    /// Resumes an interrupted package, or else starts one that the player has earned.
    void TryStartPackage();
    /// Shows the current screen. After the last one, the package ends, and another one may start.
    void PlayCurrentTutorialScreen();
    /// Only called by VillageSessionBase.
    void FinishTutorialScreen();
    /// True if the player can start a package: there is no current one, or it has started by itself, and the player can
    /// postpone it. The first package of the tutorial can't be postponed.
    bool IsFree() const;
    /// True if the player can start this package now. Packages with rewards can't be repeated.
    bool CanPlayTutorialPackage(int32_t packageID) const;
    /// Plays the package from the start. Does nothing unless IsFree is true. The previous package continues afterwards.
    void PlayTutorialPackage(int32_t packageID);
    /// Also shows the package's current screen.
    void SetCurrentPackageID(int32_t packageID);

    // ---- Progress. Packages that the player never had count as finished, unless noted otherwise.

    bool HasTutorialPackage(int32_t packageID) const { return m_tutorialData.ContainsKey(packageID); }
    /// With `inProgress`, also true for the current package. Throws KeyNotFoundException for a package that the player
    /// never had.
    bool IsTutorialFinished(int32_t packageID, bool inProgress) const;
    /// With `includeInProgress`, also true for the current screen. Screen -1 is the end of the package.
    bool IsScreenCompletedOrInProcess(int32_t packageID, int32_t screenID, bool includeInProgress) const;
    bool IsPackageCompletedOrInProgress(int32_t packageID, bool includeInProgress) const;
    bool IsGeneralTaskRewardTaken(int32_t taskId) const;
    static bool IsFirstBattle(int32_t packageID, int32_t screenID) {
        return packageID == FirstTutorialPackageID && screenID == FirstTutorialFirstBattleScreenID;
    }
    /// No package has a training battle.
    static bool HasTrainingBattlePackage(int32_t, int32_t& package) { return package = -1, false; }

    // ---- Unlocked features

    bool IsArenaTypeAvailable(ArenaType type, int32_t playerLevel) const;
    bool IsBuildingAvailable(VillageBuildingType buildingType) const;
    /// True if the building is available, or will be as soon as the player claims a waiting reward.
    bool IsBuildingEarned(VillageBuildingType buildingType) const;
    /// Checks the progress of another player.
    static bool IsBuildingAvailable(VillageBuildingType buildingType, const BXList<TutorialDataDesc>& records);

    bool IsFirstTutorialFinished() const { return IsTutorialFinished(FirstTutorialPackageID, /*inProgress*/ false); }
    bool IsFirstTutorialPackagePlaying() const { return m_currentPackageID == FirstTutorialPackageID; }
    bool IsFirstTutorialBattleFinished() const {
        return IsScreenCompletedOrInProcess(FirstTutorialPackageID, FirstTutorialFirstBattleScreenID,
                                            /*includeInProgress*/ false);
    }
    bool IsGreatHallCompleted() const { return IsTutorialFinished(GreatHallPackageID, /*inProgress*/ false); }
    bool IsDiceThrowAvailable() const { return IsGreatHallCompleted() || m_currentPackageID == GreatHallPackageID; }
    bool IsTasksAvailable() const { return IsGreatHallCompleted(); }
    bool IsPassiveGlyphsAvailable() const {
        return IsScreenCompletedOrInProcess(OpenPassiveGlyphsTutorialPackageID, OpenPassiveGlyphsTutorialScreenID,
                                            /*includeInProgress*/ false);
    }
    /// The trader's cards come with the shrine.
    bool IsCardsAvailable() const { return IsBuildingAvailable(VillageBuildingType::Shrine); }
    bool IsDrakkarAvailable() const { return IsTutorialFinished(OpenDrakkarTutorialPackageID, /*inProgress*/ false); }
    bool IsClanAvailable() const { return IsTutorialFinished(ClanTutorialPackageID, /*inProgress*/ false); }
    bool IsOpenKnorrEquimmentTutorialFinihed() const {
        return IsTutorialFinished(OpenKnorrEquimmentTutorialPackageID, /*inProgress*/ false);
    }
    static bool IsBattleWithRewardPlaying() { return false; } ///< rewards belong to screens, not to battles

private:
    bool IsEarned(const TutorialPackageDesc& package) const;
    void OnTaskRewardTaken(Tasks::Task& task, const BXList<RewardDesc>& rewards);

    base::Ptr<VillageSessionBase> m_session;
    Subscriptions m_subscriptions;
    BXDictionary<int32_t, TutorialDataDesc> m_tutorialData;
    int32_t m_currentPackageID = -1;
    /// Tasks whose rewards had been claimed before login: this class is initialised before the task controller.
    BXList<int32_t> m_takenTasks;
};
