#pragma once

#include "screens/shared/BuildingPanel.h"

/// Where heroes feast, and are hired.
class GreatHallPanel final : public BuildingPanel {
public:
    void OnInit() override;
    RECORD(GreatHallPanel)

private:
    static void WelcomeHero(CharacterType type);
};
