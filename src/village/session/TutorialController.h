#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/records/Tasks.h"
#include "game/data/records/Tutorial.h"
#include "village/Forward.h"

/// How far the player is in the tutorial, and what it has opened to him.
///
/// The tutorial has packages, and a package is a chain of screens. One package plays at a time: this says which, and
/// pays for each screen. What a screen shows is the business of whoever listens to EventTutorialScreenPlay; he ends it
/// with FinishTutorialScreen of the session.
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
    ActionNative<int32_t, int32_t> EventTutorialScreenPlay;

    void Init(const BXList<TutorialDataDesc>& tutorialData, const PlayerTasksDesc& tasksDesc,
              VillageSessionBase& villageSession);
    void DeInit();

    // ---- What plays

    const BXDictionary<int32_t, TutorialDataDesc>& TutorialData() const { return m_tutorialData; } ///< by package
    int32_t CurrentPackageID() const { return m_currentPackageID; }                                ///< or -1
    int32_t CurrentScreenID() const;                                                               ///< or -1
    const TutorialDataDesc* CurrentTutorialData() const { return m_tutorialData.Find(m_currentPackageID); }
    /// Throws KeyNotFoundException when none plays.
    const TutorialPackageDesc& CurrentTutorialPackageDesc() const;
    /// Where the player is in the package; null when he has finished it, or the balance has lost the screen.
    const TutorialScreenDesc* GetCurrentScreenDesc(int32_t packageID) const;
    bool CanStartNextScreen() const;

    /// Resumes what was interrupted, or else begins what the player has earned.
    void TryStartPackage();
    /// Shows the present screen. Behind the last one the package ends, and another one may begin.
    void PlayCurrentTutorialScreen();
    void FinishTutorialScreen();
    /// Whether he can begin one himself: none plays, or none that he has got anywhere in.
    bool IsFree() const;
    /// Whether the player can begin this one now. One that pays can't be played for its rewards again.
    bool CanPlayTutorialPackage(int32_t packageID) const;
    /// From its start. Does nothing unless he is free; one that waited then follows it.
    void PlayTutorialPackage(int32_t packageID);
    void SetCurrentPackageID(int32_t packageID);

    // ---- What he has behind him. A package that he never had counts as finished, where nothing else is said.

    bool HasTutorialPackage(int32_t packageID) const { return m_tutorialData.ContainsKey(packageID); }
    /// With `inProgress` the one that plays counts. Throws KeyNotFoundException for an unknown package.
    bool IsTutorialFinished(int32_t packageID, bool inProgress) const;
    /// With `includeInProgress` the screen that plays counts.
    bool IsScreenCompletedOrInProcess(int32_t packageID, int32_t screenID, bool includeInProgress) const;
    bool IsPackageCompletedOrInProgress(int32_t packageID, bool includeInProgress) const;
    bool IsGeneralTaskRewardTaken(int32_t taskId) const;
    static bool IsFirstBattle(int32_t packageID, int32_t screenID) {
        return packageID == FirstTutorialPackageID && screenID == FirstTutorialFirstBattleScreenID;
    }
    /// No package has a training battle.
    static bool HasTrainingBattlePackage(int32_t, int32_t& package) { return package = -1, false; }

    // ---- What is open to him

    bool IsArenaTypeAvailable(ArenaType type, int32_t playerLevel) const;
    bool IsBuildingAvailable(VillageBuildingType buildingType) const;
    /// It is open to him, or will be as soon as he takes the reward that waits for him.
    bool IsBuildingEarned(VillageBuildingType buildingType) const;
    /// By the records of somebody else.
    static bool IsBuildingAvailable(VillageBuildingType buildingType, const BXList<TutorialDataDesc>& records);

    bool IsFirstTutorialFinished() const { return IsTutorialFinished(FirstTutorialPackageID, false); }
    bool IsFirstTutorialPackagePlaying() const { return m_currentPackageID == FirstTutorialPackageID; }
    bool IsFirstTutorialBattleFinished() const {
        return IsScreenCompletedOrInProcess(FirstTutorialPackageID, FirstTutorialFirstBattleScreenID, false);
    }
    bool IsGreatHallCompleted() const { return IsTutorialFinished(GreatHallPackageID, false); }
    bool IsDiceThrowAvailable() const { return IsGreatHallCompleted() || m_currentPackageID == GreatHallPackageID; }
    bool IsTasksAvailable() const { return IsGreatHallCompleted(); }
    bool IsPassiveGlyphsAvailable() const {
        return IsScreenCompletedOrInProcess(OpenPassiveGlyphsTutorialPackageID, OpenPassiveGlyphsTutorialScreenID,
                                            false);
    }
    bool IsCardsAvailable() const { return IsPassiveGlyphsAvailable(); }
    bool IsDrakkarAvailable() const { return IsTutorialFinished(OpenDrakkarTutorialPackageID, false); }
    bool IsClanAvailable() const { return IsTutorialFinished(ClanTutorialPackageID, false); }
    bool IsOpenKnorrEquimmentTutorialFinihed() const {
        return IsTutorialFinished(OpenKnorrEquimmentTutorialPackageID, false);
    }
    static bool IsBattleWithRewardPlaying() { return false; }

private:
    bool IsEarned(const TutorialPackageDesc& package) const;
    void OnTaskRewardTaken(Tasks::Task& task, const BXList<RewardDesc>& rewards);

    base::Ptr<VillageSessionBase> m_session;
    Subscriptions m_subscriptions;
    BXDictionary<int32_t, TutorialDataDesc> m_tutorialData;
    int32_t m_currentPackageID = -1;
    /// Tasks whose rewards had been taken at the login: the task controller begins later than this one.
    BXList<int32_t> m_takenTasks;
};
