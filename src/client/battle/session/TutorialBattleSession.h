#pragma once

#include "client/battle/session/IBattleVillage.h"
#include "client/battle/session/SingleBattleSession.h"
#include "game/battle/bots/BotGenerator.h"

/// All battles on this device: tutorial, training and benchmarks. Does what the queue and the host do for other
/// battles: adds the player, fills both teams with bots, and adds the ships. The player is in Team2.
class TutorialBattleSession final : public SingleBattleSession {
public:
    using SingleBattleSession::SingleBattleSession;

    std::unique_ptr<ZR_Core::BotGenerator> BotGenerator;

    void Init() override;
    void GameBegin() override;
    bool TutorialSpawnMode() const override;
    /// Reports the results to analytics and to the village. In the first battle of the tutorial, this also decides the
    /// battle: the player's team wins, whatever happens, and only has to sail home.
    void LogBattleResults(bool isBattleWithRewards, bool firstTutorial = false);

protected:
    void OnSessionStateChanged() override;
    void TickBattleFinishing() override;

private:
    void AddLocalPlayer();
    void AddBots();
    void AddFixedBots();
    void NameBots();

    IBattleVillage::Player m_player;
    int32_t m_maxSlots = 1;        // for heroes, per player
    bool m_waitsForPlayer = false; // the battle is won, but lasts until the player has sailed home
};
