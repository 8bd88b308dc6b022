#pragma once

#include "client/battle/PlayersHero.h"
#include "ui/panels/Panel.h"

/// Lets a screen of the battle fade, by the canvas group of its object, while the player's hero makes his finishing
/// move. Its buttons still work.
class ClearView final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override { m_hero.Stop(); }
    void Tick() override;
    RECORD(ClearView)

private:
    bool _showsOutcome = false; // it comes back when the battle is decided

    PlayersHero m_hero;
};
