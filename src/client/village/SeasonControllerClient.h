#pragma once

#include "client/village/BattlePassControllerClient.h"
#include "client/village/LeagueControllerClient.h"

/// The present season, with the player's battle pass and league.
class SeasonControllerClient : public SeasonControllerBase {
public:
    SeasonControllerClient() {
        SeasonControllerBase::BattlePassController = BattlePassController;
        SeasonControllerBase::LeagueController = LeagueController;
    }
    const base::Ref<BattlePassControllerClient> BattlePassController = base::Make<BattlePassControllerClient>();
    const base::Ref<LeagueControllerClient> LeagueController = base::Make<LeagueControllerClient>();

    void Init(VillageSessionBase& session, const BattlePassDesc& battlePassDesc, const LeagueDesc& leagueDesc,
              const SeasonDesc& seasonDesc) override;
    void DeInit() override;
    int32_t SeasonNumber() const override { return m_seasonNumber; }
    void SetSeasonNumber(int32_t number) override { m_seasonNumber = number; }
    /// Only the host stores it.
    void Pack(VillageDesc&) const override {}

private:
    int32_t m_seasonNumber = 0;
};
