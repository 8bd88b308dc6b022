#pragma once

#include "screens/shared/DisableBehaviours.h"

/// Marks a building that isn't in the game yet, on the main screen of the village.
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
