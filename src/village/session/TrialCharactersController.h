#pragma once

#include "village/Forward.h"

/// Heroes that players may try for a time.
class TrialCharactersController : public base::Object {
public:
    void Init(::VillageController& villageController, ::TutorialController& tutorialController) {}
    void Tick() {}
    void DeInit() {}
};
