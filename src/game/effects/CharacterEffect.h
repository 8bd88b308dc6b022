#pragma once

#include "game/battle/session/ITarget.h"
#include "game/effects/Capabilities.h"

ENUM(TargetSelectionType, int32_t, None, Owner, Target)

/// Why an effect ended. All of AlreadySyncedAll follow from what every peer sees by itself; the others are decided once
/// for all.
FLAGS(EffectFinishMode, int32_t, Normal = 1, Duplicated = 2, CharacterDied = 4, DrakkarBreaked = 8,
      EffectDeregistered = 16, CharacterDeregistered = 32, BreakedByHit = 128, BreakedByAbility = 192,
      BreakedByDispel = 256, BreakedAll = 448, AlreadySyncedAll = 62)

/// Why something can't be activated now; nothing when it can.
FLAGS(ActivationFailReason, int32_t, EmptyStack = 1, OwnerDead = 2, OwnerDoesNotExist = 4, Cooldown = 8,
      Interaction = 16, DelayedCooldown = 32, PerformingAnimatedAbility = 64, HasAnimatedEffect = 128,
      HasSuperAbilityEffect = 256, BlockedByEffect = 512, Stunned = 1024, PerformingAttack = 2048, UnderAttack = 4096,
      HitDrop = 8192, UsingTorch = 16384, NotInInvisibleZone = 32768, WillBeDispelled = 65536, TooFarAway = 131072,
      PerformingRobbing = 262144, NoBurningFireplaceNearby = 524288, BlockedByBotSettings = 1048576,
      BlockedByMapSettings = 2097152, Silenced = 4194304, DisabledGlyphButtonMask = 3997703,
      DisabledAbilityButtonMask = 3473446)

namespace ZR_Core {

/// Which effect to start, for whom and when. It travels.
struct EffectActivateDesc : SharedRecord, IConfigurationPoint {
    CharacterEffectCategory ManualCategory{}; // where its description is looked up when it has no direct one
    CharacterEffectType EffectType = CharacterEffectType::None;
    int32_t EffectLevel = -1;
    uint32_t EffectUID = 0;
    uint32_t OwnerUID = NoUID; // 0 for no owner
    int32_t OwnerAccountID = -1;
    uint32_t TargetUID = NoUID;
    float ActivateTime = 0;
    const base::Ref<EffectBalanceDesc>& DirectBalanceDesc() const { return m_directBalanceDesc; }
    /// Sets the type too.
    void SetDirectBalanceDesc(base::Ref<EffectBalanceDesc> desc);
    WIRE_RECORD(EffectActivateDesc)

    /// What designers decide about the effect.
    base::Ref<const EffectBalanceDesc> BalanceDesc() const;
    virtual bool IsSyncData() const { return false; }

private:
    base::Ref<EffectBalanceDesc> m_directBalanceDesc;
};

/// An effect that runs elsewhere, as it travels to those who join. Families of effects add what they need.
struct EffectSyncData : EffectActivateDesc {
    WIRE_RECORD(EffectSyncData)
    bool IsSyncData() const override { return true; }
};

}

/// Answers what effects propose. The battle session is one.
struct ICharacterEffectListener;

/// An ability, buff, debuff, aura, spell or bonus while it acts on a character. The effect manager makes, ticks and
/// removes it; it ends by Finish.
class CharacterEffect : public base::Object, public IConfigurationInitable {
public:
    using FinishMode = EffectFinishMode;
    using ActivateDesc = ZR_Core::EffectActivateDesc;
    using SyncData = ZR_Core::EffectSyncData;

    static inline bool DebugEffects = false;

    ActionNative<CharacterEffect&, FinishMode, float> EventMPFinished;

    /// This effect as something that it offers, or null.
    template <class I> I* As() {
        using effects::Capabilities;
        if (!(m_capabilities & Capabilities::Bit<I>)) return nullptr;
        return static_cast<I*>(FindCapability(Capabilities::Index<I>));
    }
    template <class I> const I* As() const { return const_cast<CharacterEffect*>(this)->As<I>(); }
    template <class I> bool Offers() const { return m_capabilities & effects::Capabilities::Bit<I>; }

    uint32_t UID() const { return m_activateDesc->EffectUID; }
    base::Ptr<CharacterHuman> Owner() const { return m_owner; }
    base::Ptr<CharacterHuman> Target() const { return m_target; }
    ::CharacterEffectType CharacterEffectType() const;
    ::CharacterEffectCategory CharacterEffectCategory() const;
    ::TargetSelectionType TargetSelectionType() const;
    ActivateDesc& CurActivateDesc() const { return *m_activateDesc; }
    const EffectBalanceDesc& Desc() const { return *m_desc; }
    bool Finished() const { return m_finished; }

    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    virtual void Tick() {}
    virtual base::Ref<SyncData> ToSyncData();
    virtual void ApplySyncData(SyncData& rd) {}
    /// It has joined or left the effects of its target.
    virtual void HandleEffectChange(bool added);

    /// Ends it, or proposes that.
    void Finish(FinishMode removeMode);
    void DeregisterImmediately(FinishMode removeMode);
    /// The battle has decided that it ends.
    virtual void OnFinished(FinishMode removeMode, float finishTime);

    void SetListener(ICharacterEffectListener& listener);
    void RemoveListener();

    /// What his other effects add to the power of this ability.
    float GetBonusPower() const;
    void Log(const std::string& msg) const;
    static void Log(const Character& character, const std::string& msg);
    std::string ToString() const;

protected:
    virtual void* FindCapability(uint32_t index) { return nullptr; }
    template <class T> const T& DescAs() const { return static_cast<const T&>(*m_desc); }

    uint64_t m_capabilities = 0;
    base::Ptr<CharacterHuman> m_owner;
    base::Ptr<CharacterHuman> m_target;
    base::Ptr<ICharacterEffectListener> m_listener;

private:
    void FinishDuplicates();
    void OnOwnerDead(Character& character, const PunchInfo& punch);

    bool m_finished = false;
    base::Ref<ActivateDesc> m_activateDesc;
    base::Ref<const EffectBalanceDesc> m_desc;
};

constexpr bool HasTargetFlag(EffectFinishMode baseMode, EffectFinishMode flag) { return (baseMode & flag) == flag; }
