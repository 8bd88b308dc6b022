#pragma once

#include "client/village/Forward.h"
#include "village/session/SeasonControllers.h"

class BattlePassControllerClient : public BattlePassControllerBase {
public:
    void Init(VillageSessionClient& session) {}
    void DeInit() {}

    int32_t Medals = 0;

    bool IsPremium() const override { return m_isPremium; }
    void SetPremium() override { m_isPremium = true; }
    int32_t BattleVictoryMedalCount() const override;
    void AddMedals(int32_t count, MedalsGainReason) override { Medals += count; }

private:
    bool m_isPremium = false;
};
