#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "game/characters/respawn/CharacterRespawnData.h"
#include "game/data/kinds/CharacterKinds.h"

#include <limits>

namespace ZR_Core {
struct BattleLevelDesc;
struct BattleSettingsDesc;
}
namespace ZR_Core::Rob {
class RobBuilding;
}

/// Tracks the slots in the players' lineups: which character is in each one, when it died, and when the next one can
/// spawn.
class RespawnControllerBase : public base::Object {
public:
    /// The time of something that hasn't happened yet, such as the death of a character.
    static constexpr float NoTime = std::numeric_limits<float>::lowest();

    struct SlotInfo {
        int32_t Index = 0;
        float DeadTime = NoTime;
        uint32_t CharacterUID = NoUID;
        float RespawnTime = -1; // when the reserved character spawns
        int32_t DrakarCharacterDBID = -1;
        CompanionMode SelectedAIMode = CompanionMode::Aggressive;
        base::Ptr<::DrakarCharacter> DrakarCharacter; // set while the slot is taken; not sent
        WIRE_RECORD(SlotInfo)
        std::string ToString() const;
    };
    using Slots = BXList<SlotInfo>;

    /// The slots of an account, for players who join the battle.
    struct SyncData {
        int32_t AccountID = -1;
        RespawnControllerBase::Slots Slots;
        WIRE_RECORD(SyncData)
    };

    ActionNative<DrakarCharacter&, int32_t> EventSlotReserved; ///< with the index of the slot

    virtual void Init(BattleSessionBase& session, BattleController& battleController,
                      const ZR_Core::BattleSettingsDesc& battleSettings);
    virtual void DeInit();

    SyncData ToSyncData(int32_t accountID) const { return {accountID, m_slots[accountID]}; }
    void ApplySyncData(const SyncData& syncData);

    /// The caller has to check that the slot is free and that its respawn time has come.
    void ReserveCharacterSlot(int32_t accountID, DrakarCharacter& character, int32_t slotIndex);
    /// In battle time.
    float GetRespawnTime(int32_t accountID, int32_t slotIndex) const;
    float GetRemainingRespawnTime(int32_t accountID, int32_t slotIndex) const;
    /// The account's current respawn delay.
    float GetTotalRespawnTime(int32_t accountID) const;
    /// Lets the next characters spawn immediately.
    void ResetRespawnTime(int32_t accountID);
    bool IsAnyRespawnSlotAvailable(int32_t accountID) const;
    /// Throws Exception if there is none.
    int32_t GetFreeRespawnSlot(int32_t accountID) const;
    float GetMinRemainingRespawnTimerTime(int32_t accountID) const;
    bool HasValidSlot(int32_t accountID, int32_t slotIndex) const;
    bool IsSlotOccupied(int32_t accountID, int32_t slotIndex) const;
    bool HasDeathTimer(int32_t accountID, int32_t slotIndex) const { return Slot(accountID, slotIndex).DeadTime > 0; }
    /// True if the character has a slot, whether it has spawned yet or not.
    bool IsPlayerSetToSpawn(int32_t accountID, const DrakarCharacter& character) const;
    void ModifySlotPlayerAIMode(int32_t accountID, int32_t slotIndex, CompanionMode mode);
    base::Ptr<CharacterHuman> GetCharacterTry(int32_t accountID, int32_t slotIndex) const;
    int32_t FindCharacterRespawnSlot(const Character& character) const { return FindSlot(character).Index; }

protected:
    /// Account 0 is used for NPCs.
    virtual bool NeedProcess(int32_t accountID) const { return accountID != 0; }
    virtual void OnCharacterDead(Character& character, const PunchInfo& punch);
    virtual void OnSlotReserved(int32_t accountID, int32_t slotIndex) = 0;
    virtual void OnSessionInfoPlayerRemoved(SessionInfoPlayer& player);
    SlotInfo& Slot(int32_t accountID, int32_t slotIndex) { return m_slots[accountID][slotIndex]; }
    const SlotInfo& Slot(int32_t accountID, int32_t slotIndex) const { return m_slots[accountID][slotIndex]; }

    base::Ptr<BattleController> m_battleController;
    const ZR_Core::BattleSettingsDesc* m_battleSettings = nullptr;

private:
    void OnSessionInfoPlayerAdded(SessionInfoPlayer& player);
    void OnCharacterRegistered(CharacterHuman& character);
    void OnCharacterDeregistered(CharacterHuman& character);
    const SlotInfo& FindSlot(const Character& character) const;
    SlotInfo& FindSlot(const Character& character) {
        return const_cast<SlotInfo&>(std::as_const(*this).FindSlot(character));
    }

    BXDictionary<int32_t, Slots> m_slots; // by account
};

/// The respawn controller on the side where the battle logic runs. It also creates characters: those of players when
/// their respawn time comes, and the guards of houses.
class RespawnControllerServer : public RespawnControllerBase {
public:
    /// Factors for the health and damage of a team. Each is multiplied by the session factor.
    struct CharacterRespawnModificator {
        float TotalDamage = 1;
        float RPGDamage = 1;
        float BaseHealth = 1;
        float RPGHealth = 1;
        float ChestHealth = 1;
        float HelmetHealth = 1;
        float ShieldHealth = 1;
        float SessionFactor = 1;

        /// Returns a copy with the session factor multiplied into the others and reset to 1.
        CharacterRespawnModificator Clone() const;
        /// Makes bots weaker for new players.
        void SetupDifficultyModificator(const ZR_Core::BattleLevelDesc& level, int32_t averageTotalBattles);
        void ResetDifficultyModificator() { SessionFactor = 1; }
    };

    ActionNative<CharacterRespawnData&> EventStartRespawn;
    CharacterRespawnModificator Team1Modificators;
    CharacterRespawnModificator Team2Modificators;

    void Init(BattleController& battleController, const ZR_Core::BattleSettingsDesc& battleSettings);
    void DeInit() override;
    void Tick();
    void RespawnNPC(CharacterRespawnData& data) { EventStartRespawn.SafeInvoke(data); }
    void OnScenarioRespawnNPC(CharacterRespawnData& data) { RespawnNPC(data); }
    /// The NPC has the strength that the balance defines for this battle, but no position yet. Heroes that appear
    /// as NPCs have the strength of NPCCharacterType::Guardian.
    static CharacterRespawnData NewNPC(CharacterViewType viewType);
    /// Picks a random character from those waiting in the player's ship. Throws Exception if there are none.
    static DrakarCharacter& GetRandomDrakarCharacter(const SessionInfoPlayer& player);

protected:
    void OnSlotReserved(int32_t accountID, int32_t slotIndex) override { m_queue.push_back({accountID, slotIndex}); }
    void OnSessionInfoPlayerRemoved(SessionInfoPlayer& player) override;

private:
    struct Reservation {
        int32_t AccountID;
        int32_t SlotIndex;
    };
    using RespawnControllerBase::Init; // prevents a warning that the other Init hides it
    void RespawnPlayer(int32_t accountID, const SlotInfo& slot);
    int32_t AverageTotalBattles();
    void OnBuildingRegistered(RobBuilding& building);
    void OnBuildingDeregistered(RobBuilding& building);
    void OnRequestSpawnGuardian(RobBuilding& building, CharacterViewType viewType);

    std::vector<Reservation> m_queue;
    int32_t m_averageTotalBattles = -1; // calculated on first use
};
