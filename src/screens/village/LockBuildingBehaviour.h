#pragma once

#include "screens/shared/DisableBehaviours.h"

/// Marks a building on the village's main screen that isn't in the game yet.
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
