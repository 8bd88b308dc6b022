#pragma once

#include "client/village/Forward.h"
#include "village/session/SeasonControllers.h"

class LeagueControllerClient : public LeagueControllerBase {
public:
    void Init(VillageSessionClient& session) { m_session = &session; }
    void DeInit() { m_session = nullptr; }

    int32_t Trophies() const override { return m_trophies; }
    void SetTrophies(int32_t trophies) override {
        m_trophies = trophies;
        EventTrophiesChanged.SafeInvoke();
    }
    int64_t TotalBattles() const override;

private:
    base::Ptr<VillageSessionClient> m_session;
    int32_t m_trophies = 0;
};
