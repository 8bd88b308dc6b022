#pragma once

#include "screens/queue/QueuePlayers.h"
#include "screens/shared/VillagePanel.h"

/// The queue for the tutorial's battle: the player is alone, and bots fill the other slots.
class BattleQueuePanelTutorial final : public ZROverlayPanel {
public:
    void Show() override;
    void OnAcceptClick();
    RECORD(BattleQueuePanelTutorial)

private:
    using Place = engine::Handle<engine::SceneObject>;
    void ShowBots();
    void ShowSlots();

    engine::Handle<QueuePlayerConatiner> m_player;
    BXList<Place> m_playerTeamDummies, m_enemyTeamDummies; // one for each player of a team
    BXList<engine::Handle<engine::Image>> m_botsAvatars;
};
