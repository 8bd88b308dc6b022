#pragma once

#include "engine/text/TextMesh.h"
#include "game/battle/robbing/RobBuilding.h"
#include "ui/bars/UIProgressBarBehaviour.h"

/// Above the door of a building that is being robbed: the remaining time.
class RobBuildingBarBehaviour final : public UIProgressBarBehaviour {
public:
    void SetRobBuilding(RobBuilding& building);
    void Tick() override;
    void OnDeInit() override;
    RECORD(RobBuildingBarBehaviour)

private:
    base::Ptr<RobBuilding> m_robBuilding;
};

/// Stands on the battlefield where a player has put a signal on the map, and shows the player's name.
class ActionMarkerBehaviour final : public UIBehaviourBase {
public:
    void SetName(const std::string& name) { m_name->SetText(name); }
    RECORD(ActionMarkerBehaviour)

private:
    engine::Handle<engine::TextMesh> m_name;
};
