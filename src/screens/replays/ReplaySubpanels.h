#pragma once

#include "client/hud/minimap/MiniMapSubpanel.h"
#include "client/hud/result/StatisticsSubpanel.h"
#include "ui/screens/SubpanelContainer.h"

/// The menu of a recorded battle: its players and result, or its map. At the end it has the way back to the village.
class ReplaySubpanels final : public SubpanelContainer {
public:
    void ShowStatisticsSubpanel(bool endOfTheBattle);
    void ShowMinimapSubpanel();
    void OnFinishReplayButtonClick();
    RECORD(ReplaySubpanels)

private:
    engine::Handle<engine::SceneObject> _holder; // of the one that is shown
    engine::Handle<StatisticsSubpanel> _statisticsSubpanel;
    engine::Handle<MiniMapSubpanel> _minimapSubpanel;
    engine::Handle<engine::SceneObject> _toTheVillageButton;
};
