#pragma once

#include "client/village/BattlePassControllerClient.h"
#include "ui/panels/UIBehaviour.h"

/// Base class of widgets that show the player's battle pass and update with it.
class BattlePassWidget : public UIBehaviourBase {
public:
    void OnInit() override;
    virtual void UpdateInfo() = 0;
    static BattlePassControllerClient& BattlePassController();
    RECORD(BattlePassWidget)

private:
    void Refresh(); // calls UpdateInfo, unless the host hasn't sent the battle pass yet
};
