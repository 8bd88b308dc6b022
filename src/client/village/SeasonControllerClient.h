#pragma once

#include "client/village/BattlePassControllerClient.h"
#include "client/village/LeaderboardControllerClient.h"
#include "client/village/LeagueControllerClient.h"

/// The current season, with the player's battle pass and league. The host sends all three together, and is asked again
/// when the season ends.
class SeasonControllerClient final : public SeasonControllerBase {
public:
    using Token = base::CancellationToken;

    SeasonControllerClient();
    BattlePassControllerClient& BattlePass() const {
        return static_cast<BattlePassControllerClient&>(*BattlePassController);
    }
    LeagueControllerClient& League() const { return static_cast<LeagueControllerClient&>(*LeagueController); }
    const base::Ref<LeaderboardControllerClient> LeaderboardController;

    void Init(VillageSessionBase& session, const BattlePassDesc& battlePassDesc, const LeagueDesc& leagueDesc,
              const SeasonDesc& seasonDesc) override;
    void DeInit() override;
    /// Does nothing, because only the host saves the season.
    void Pack(VillageDesc&) const override {}

    int32_t SeasonNumber() const override { return m_seasonNumber; } ///< 0 before the host's first answer
    void SetSeasonNumber(int32_t number) override { m_seasonNumber = number; }
    base::DateTime FinishSeasonTime;
    base::TimeSpan TimeToSeasonEnd() const;
    bool NewSeasonViewed = false;    ///< the player has seen the message about the new season
    int32_t PreviousSeasonPlace = 0; ///< the player's place at the end of the previous season

    /// Gets the current state from the host. If it doesn't answer, an exception is thrown and nothing changes.
    Duskel::Async::Task<> Get(Token token);
    void Refresh(const ZR_MultiplayerCore::CmdGetSeasonAnswerDesc& answer);
    Duskel::Async::FireAndForget ViewNewSeason(Token token);

private:
    OnlineVillage& Session() const { return static_cast<OnlineVillage&>(*m_session); }

    int32_t m_seasonNumber = 0;
    TokenBehaviour m_token; // of the wait for the season's end
};
