#pragma once

#include "game/battle/world/InteractiveObject.h"

namespace ZR_Core::Interactive {

struct GrailInfo : InteractiveObjectInfo {
    Vector3f Position;
    uint32_t CharacterUID = NoUID;
    int32_t DBID = 0;
    int32_t AccountID = 0;
    int32_t GoldCount = 0;
    int32_t SilverCount = 0;
    uint8_t CurrentState = 0;
    WIRE_RECORD(GrailInfo)
};

/// The priest's treasure. The priest carries it until it is dropped. It then goes to the first character that picks it
/// up.
class Grail : public InteractiveObject {
public:
    INNER_ENUM(State, int32_t, Initial, AttachedToPriest, Dropped, GrailReceive)

    Grail();
    /// The grail of the battle, or null if there is none.
    static base::Ptr<Grail> FindInBattle();

    ActionNative<Grail&> EventChangeStatus;
    ActionNative<Grail&> EventChangePosition;
    uint32_t CharacterUID = NoUID; ///< of the priest, and later of the hero that has picked the grail up
    int32_t DBID = INT32_MAX;      ///< of that hero
    int32_t AccountID = INT32_MAX; ///< of that hero's player
    State CurrentState = State::Initial;
    int32_t GoldCount = 0;
    int32_t SilverCount = 0;
    bool IsEnabled() const { return IsAttachedToPriest() || IsDropped(); }
    bool IsAttachedToPriest() const { return CurrentState == State::AttachedToPriest; }
    bool IsDropped() const { return CurrentState == State::Dropped; }
    bool IsInitial() const { return CurrentState == State::Initial; }

    void AttachToPriest(uint32_t characterUID);
    void Drop(Vector3f position);
    void GrailReceive(CharacterHuman& character);

    void EndProcessInteract(CharacterHuman& character, bool isSuccess) override;
    int32_t GetInteractTask(const CharacterHuman& character, const CharacterTaskIDsHuman& id) const override;
    bool IsPossibleToInteractBy(const Character& character) const override;
    base::Ref<InteractiveObjectInfo> GetSyncData() const override;
    void ApplySyncData(const InteractiveObjectInfo& info) override;
};

}
