#pragma once

#include "client/battle/session/IBattleVillage.h"
#include "client/battle/session/SingleBattleSession.h"
#include "game/battle/bots/BotGenerator.h"

/// Every battle on this device: of the tutorial, for training and for measuring. It does what queue and host do for the
/// others: brings the player and bots for all other places, with their ships. The player is in Team2.
class TutorialBattleSession final : public SingleBattleSession {
public:
    using SingleBattleSession::SingleBattleSession;

    std::unique_ptr<ZR_Core::BotGenerator> BotGenerator;

    void Init() override;
    void GameBegin() override;
    bool TutorialSpawnMode() const override;
    /// Tells analytics how it ended. The first battle of the tutorial is decided so: the player's team has won,
    /// whatever happens, and all that is left to do is to sail home.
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
    int32_t m_maxSlots = 1; // of each player
    bool m_waitsForPlayer = false;
};
