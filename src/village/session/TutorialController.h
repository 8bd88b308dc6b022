#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/records/Tasks.h"
#include "game/data/records/Tutorial.h"
#include "village/Forward.h"

/// How far the player is in the tutorial, and what it has opened to him.
class TutorialController : public base::Object {
public:
    static constexpr int32_t FirstTutorialPackageID = 19;

    ActionNative<int32_t, int32_t> EventScreenFinished; ///< package, screen
    ActionNative<int32_t> EventPackageFinished;
    ActionNative<int32_t, int32_t> EventTutorialScreenPlay;

    void Init(const BXList<TutorialDataDesc>& tutorialData, const PlayerTasksDesc& tasksDesc,
              VillageSessionBase& villageSession);
    void DeInit();

    const BXDictionary<int32_t, TutorialDataDesc>& TutorialData() const { return m_tutorialData; } ///< by package

    void FinishTutorialScreen();
    void PlayTutorialPackage(int32_t packageID);

    /// Throws KeyNotFoundException for an unknown package.
    bool IsTutorialFinished(int32_t packageID, bool inProgress) const;
    bool IsPackageCompletedOrInProgress(int32_t packageID, bool includeInProgress) const;
    bool IsBuildingAvailable(VillageBuildingType buildingType) const;

private:
    BXDictionary<int32_t, TutorialDataDesc> m_tutorialData;
};
