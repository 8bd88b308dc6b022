#pragma once

#include "game/battle/combat/Capabilities.h"
#include "game/battle/session/ITarget.h"
#include "game/effects/EffectTypeInfo.h"

namespace ZR_Core {

/// Which effect to start, for which characters and when. Sent over the network.
struct EffectActivateDesc : SharedRecord, IConfigurationPoint {
    CharacterEffectCategory ManualCategory{}; // used to look up the description if there is no direct one
    CharacterEffectType EffectType = NoEffect;
    int32_t EffectLevel = -1;
    uint32_t EffectUID = 0;
    uint32_t OwnerUID = NoUID; // 0 once the owner has died or left
    int32_t OwnerAccountID = -1;
    uint32_t TargetUID = NoUID;
    float ActivateTime = 0;
    const base::Ref<EffectBalanceDesc>& DirectBalanceDesc() const { return m_directBalanceDesc; }
    /// Also sets the type.
    void SetDirectBalanceDesc(base::Ref<EffectBalanceDesc> desc);
    virtual void WriteTo(base::BinaryWriter& writer) const;
    virtual void ReadFrom(base::BinaryReader& reader);
    RECORD(EffectActivateDesc)

    /// The settings of the effect, defined by designers.
    base::Ref<const EffectBalanceDesc> BalanceDesc() const;
    virtual bool IsSyncData() const { return false; }

private:
    base::Ref<EffectBalanceDesc> m_directBalanceDesc;
};

/// An effect that is running on another machine, as sent to players who join. Families of effects add their own
/// members.
struct EffectSyncData : EffectActivateDesc {
    RECORD(EffectSyncData)
    bool IsSyncData() const override { return true; }
};

}

/// Copies members of an effect to its SyncData, or back, so that each effect lists them only once.
///
///     copy(m_stepLeft, data.StepLeft);
struct EffectStateCopy {
    bool RestoresEffect = false;
    template <class T> void operator()(T& member, T& data) const {
        if (RestoresEffect)
            member = data;
        else
            data = member;
    }
};

/// Responds to the proposals of effects. Implemented by the battle session.
struct ICharacterEffectListener;

/// An ability, buff, debuff, aura, spell or bonus while it acts on a character. The effect manager creates, updates and
/// removes it. Call Finish to end it.
class CharacterEffect : public base::Object, public IConfigurationInitable {
public:
    using ActivateDesc = ZR_Core::EffectActivateDesc;
    using SyncData = ZR_Core::EffectSyncData;

    static inline bool DebugEffects = false;

    ActionNative<CharacterEffect&, FinishMode, float> EventMPFinished;

    /// Returns this effect as one of the interfaces that it offers, or null.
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
    ::CharacterEffectType CharacterEffectType() const { return m_typeInfo->Type; }
    ::CharacterEffectCategory CharacterEffectCategory() const { return m_typeInfo->Category; }
    ::TargetSelectionType TargetSelectionType() const { return m_typeInfo->TargetSelectionType; }
    ActivateDesc& CurActivateDesc() const { return *m_activateDesc; }
    const EffectBalanceDesc& Desc() const { return *m_desc; }
    bool Finished() const { return m_finished; }
    /// The start time, in battle time.
    float ActivationTime() const { return m_activateDesc->ActivateTime; }

    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    virtual void Tick() {}
    /// An effect that is created from this data, with Init and then ApplySyncData, continues where this one is.
    virtual base::Ref<SyncData> ToSyncData();
    virtual void ApplySyncData(SyncData& data) { CopyState(data, {.RestoresEffect = true}); }
    /// Called after the effect has been added to or removed from its target.
    virtual void HandleEffectChange(bool added);

    /// Ends the effect if every machine notices the reason by itself; otherwise proposes to end it.
    void Finish(FinishMode removeMode);
    void DeregisterImmediately(FinishMode removeMode);
    /// Called when the battle has decided that the effect ends.
    virtual void OnFinished(FinishMode removeMode, float finishTime);

    void SetListener(ICharacterEffectListener& listener);
    void RemoveListener();

    /// Called when the owner dies or leaves the battle. An effect on another character can go on without them.
    void ClearOwner();

    /// The bonus of the owner's other effects to the power of this ability.
    float GetBonusPower() const;
    void Log(const std::string& msg) const;
    static void Log(const Character& character, const std::string& msg);
    std::string ToString() const;

    /// Why the owner can't activate an effect with this description now. Effect classes with additional reasons hide
    /// this function.
    static ActivationFailReason CantActivateReason(const EffectBalanceDesc& desc, const CharacterHuman& owner);

protected:
    virtual void* FindCapability(uint32_t index) { return nullptr; }
    /// Copies the members that are sent as they are. Anything that has to be looked up again needs ToSyncData and
    /// ApplySyncData.
    virtual void CopyState(SyncData& data, EffectStateCopy copy) {}
    /// Subscribes the listener to the proposals of the effect, or unsubscribes it.
    virtual void ChangeListener(ICharacterEffectListener& listener, bool isSet);
    template <class... A>
    static void SetSubscribed(ActionNative<A...>& event, std::type_identity_t<Handler<A...>> handler, bool isSet) {
        isSet ? event += handler : event -= handler;
    }

    /// True for a new effect, false for the copy of one that is already running on another machine.
    bool IsNew() const { return !m_activateDesc->IsSyncData(); }
    const EffectTypeInfo& TypeInfo() const { return *m_typeInfo; }
    template <class T> const T& DescAs() const { return static_cast<const T&>(*m_desc); }
    /// Starts another effect of the same owner. Returns null if the target is protected from it.
    base::Ptr<CharacterEffect> Cast(base::Ref<EffectBalanceDesc> desc, uint32_t targetUID, float activateTime) const;
    /// True if the effect was activated at least `seconds` ago.
    bool HasPassed(float seconds) const;
    /// If a hit forces the owner to react now, ends the effect and returns true. Always returns false on clients of an
    /// online battle.
    bool BreakIfHit();

    uint64_t m_capabilities = 0;
    base::Ptr<CharacterHuman> m_owner;
    base::Ptr<CharacterHuman> m_target;

private:
    void FinishDuplicates();
    void OnOwnerDead(Character& character, const PunchInfo& punch);
    bool IsOnOtherCharacter() const;

    bool m_finished = false;
    const EffectTypeInfo* m_typeInfo = nullptr;
    base::Ref<ActivateDesc> m_activateDesc;
    base::Ref<const EffectBalanceDesc> m_desc;
    base::Ptr<ICharacterEffectListener> m_listener;
};
