#pragma once

#include "screens/shared/DisableBehaviours.h"

/// Locks a building that isn't in the game yet, on the village's main screen.
class LockBuildingBehaviour final : public DisableBehaviour {
public:
    void OnInit() override;
    void ShowLockMessage() const;
    RECORD(LockBuildingBehaviour)

protected:
    void OnEnabledControlClick() override;

private:
    VillageBuildingType m_buildingType = VillageBuildingType::Arsenal;
};
