#pragma once

#include "client/battle/ViewRegistrySubscriber.h"
#include "engine/ui/Image.h"
#include "game/battle/world/Drakar.h"
#include "ui/panels/Panel.h"

/// A row of ships, one for each player of a team: the burned ones, and those that are still intact.
class RemainingShips final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override;
    RECORD(RemainingShips)

private:
    void Update();

    bool _isEnemy = false;
    BXList<engine::Handle<engine::Image>> _ships;
    base::Ref<engine::Sprite> _afloat, _burned;
    ViewRegistrySubscriber<Drakar> m_drakkars;
};
