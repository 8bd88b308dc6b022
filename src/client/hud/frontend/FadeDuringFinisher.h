#pragma once

#include "client/battle/LocalHeroTracker.h"
#include "ui/panels/Panel.h"

/// Fades out a screen of the battle, using the canvas group of its object, during the finishing move of the player's
/// hero. Its buttons still work.
class FadeDuringFinisher final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override { m_hero.Stop(); }
    void Tick() override;
    RECORD(FadeDuringFinisher)

private:
    bool _showsOutcome = false; // reappears when the battle is decided

    LocalHeroTracker m_hero;
};
