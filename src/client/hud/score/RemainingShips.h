#pragma once

#include "engine/ui/Image.h"
#include "ui/panels/Panel.h"

/// A row of ships, one for each player of a team: first those that are still intact, then the burning and burned ones.
class RemainingShips final : public UIBehaviourBase {
public:
    void Tick() override;
    RECORD(RemainingShips)

private:
    bool _isEnemy = false;
    BXList<engine::Handle<engine::Image>> _ships;
    base::Ref<engine::Sprite> _afloat, _burned;
};
