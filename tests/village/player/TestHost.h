#pragma once

#include "core/events/Event.h"
#include "game/data/records/BattleRecords.h"
#include "game/data/records/VillageRecords.h"
#include "village/challenges/ChallengeSeasons.h"
#include "village/player/IPlayerClient.h"

/// Carries out a player's actions in a test, and also decides their results as the village host would: it numbers new
/// items and heroes, chooses tasks and battles at random, and runs the challenges. All random numbers come from
/// RandomUtils, so tests with a seed are reproducible.
class TestHost final : public IPlayerClient {
public:
    /// To replace another host, start with its last ID.
    explicit TestHost(VillageSessionBase& village, int32_t lastID = 100'000);

    int32_t LastID() const { return m_lastID; }
    /// Tests call this after TestVillage::AdvanceTime, so that new days, seasons and challenges begin.
    void Tick();

    void Fight() override;
    void Hire(const StoreCharacterInfo& hero) override;
    void ThrowDice(int32_t hero) override;
    void UnpackSacks(CraftingResourceType type, int32_t count) override;
    void Enchant(int32_t item, CharacterEffectType glyph) override;
    void BuyCard(int32_t storeCard, CardCostType currency) override;
    void UseCard(int32_t card, const CardDataForApply* choice) override;
    void ExchangeDailyTask(int32_t task) override;
    void JoinChallenge(int32_t challenge) override;

private:
    void AddItem(const EquipmentItemDesc& item, bool hasReservedSlot);
    void AddHero(CharacterType type, int32_t level, const std::string& name, bool onDrakkar, int32_t trialShareID = 0);
    void StartDay();
    RaidProgressListDesc MakeRaids() const;
    template <class F> void ChangeAds(F change);
    void UpdateChallenges();
    void AddChallengeScore(int32_t valor);

    int32_t m_lastID;
    base::DateTime m_day;
    ChallengeSeasonDesc m_season;
    Subscriptions m_subscriptions;
};
