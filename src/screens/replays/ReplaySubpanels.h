#pragma once

#include "client/hud/minimap/MiniMapSubpanel.h"
#include "client/hud/result/StatisticsSubpanel.h"
#include "ui/screens/SubpanelContainer.h"

/// The menu of a replay, with the players and the result, or the map. At the end of the replay, it also has a button
/// that returns to the village.
class ReplaySubpanels final : public SubpanelContainer {
public:
    void ShowStatisticsSubpanel(bool endOfTheBattle);
    void ShowMinimapSubpanel();
    void OnFinishReplayButtonClick();
    RECORD(ReplaySubpanels)

private:
    engine::Handle<engine::SceneObject> _holder; // parent of the current subpanel
    engine::Handle<StatisticsSubpanel> _statisticsSubpanel;
    engine::Handle<MiniMapSubpanel> _minimapSubpanel;
    engine::Handle<engine::SceneObject> _toTheVillageButton;
};
