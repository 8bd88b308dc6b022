#pragma once

#include "game/battle/combat/Capabilities.h"
#include "game/battle/session/ITarget.h"
#include "game/effects/EffectKinds.h"

namespace ZR_Core {

/// Which effect to start, for whom and when. It travels.
struct EffectActivateDesc : SharedRecord, IConfigurationPoint {
    CharacterEffectCategory ManualCategory{}; // where its description is looked up when it has no direct one
    CharacterEffectType EffectType = NoEffect;
    int32_t EffectLevel = -1;
    uint32_t EffectUID = 0;
    uint32_t OwnerUID = NoUID; // 0 for no owner
    int32_t OwnerAccountID = -1;
    uint32_t TargetUID = NoUID;
    float ActivateTime = 0;
    const base::Ref<EffectBalanceDesc>& DirectBalanceDesc() const { return m_directBalanceDesc; }
    /// Sets the type too.
    void SetDirectBalanceDesc(base::Ref<EffectBalanceDesc> desc);
    virtual void WriteTo(base::BinaryWriter& writer) const;
    virtual void ReadFrom(base::BinaryReader& reader);
    RECORD(EffectActivateDesc)

    /// What designers decide about the effect.
    base::Ref<const EffectBalanceDesc> BalanceDesc() const;
    virtual bool IsSyncData() const { return false; }

private:
    base::Ref<EffectBalanceDesc> m_directBalanceDesc;
};

/// An effect that runs elsewhere, as it travels to those who join. Families of effects add what they need.
struct EffectSyncData : EffectActivateDesc {
    RECORD(EffectSyncData)
    bool IsSyncData() const override { return true; }
};

}

/// Copies members of an effect into its SyncData, or back: one list of them serves both ways.
///
///     copy(m_stepLeft, data.StepLeft);
struct EffectStateCopy {
    bool IsBack = false;
    template <class T> void operator()(T& member, T& data) const {
        if (IsBack)
            member = data;
        else
            data = member;
    }
};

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
    ::CharacterEffectType CharacterEffectType() const { return m_kind->Type; }
    ::CharacterEffectCategory CharacterEffectCategory() const { return m_kind->Category; }
    ::TargetSelectionType TargetSelectionType() const { return m_kind->TargetSelectionType; }
    ActivateDesc& CurActivateDesc() const { return *m_activateDesc; }
    const EffectBalanceDesc& Desc() const { return *m_desc; }
    bool Finished() const { return m_finished; }
    /// When it began, on the clock of the battle.
    float ActivationTime() const { return m_activateDesc->ActivateTime; }

    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    virtual void Tick() {}
    /// An effect that is made from it goes on where this one is: Init, then ApplySyncData.
    virtual base::Ref<SyncData> ToSyncData();
    virtual void ApplySyncData(SyncData& rd) { CopyState(rd, {.IsBack = true}); }
    /// Called when it has joined or left the effects of its target.
    virtual void HandleEffectChange(bool added);

    /// Ends it, or proposes that.
    void Finish(FinishMode removeMode);
    void DeregisterImmediately(FinishMode removeMode);
    /// The battle has decided that it ends.
    virtual void OnFinished(FinishMode removeMode, float finishTime);

    void SetListener(ICharacterEffectListener& listener);
    void RemoveListener();

    /// The owner has left. The effect stays on others.
    void ForgetOwner();

    /// What his other effects add to the power of this ability.
    float GetBonusPower() const;
    void Log(const std::string& msg) const;
    static void Log(const Character& character, const std::string& msg);
    std::string ToString() const;

    /// Why the owner can't activate an effect of this description now. Effect classes with more reasons hide it.
    static ActivationFailReason CantActivateReason(const EffectBalanceDesc& desc, const CharacterHuman& owner);

protected:
    virtual void* FindCapability(uint32_t index) { return nullptr; }
    /// Copies what travels as it is. Whatever has to be looked up again needs ToSyncData and ApplySyncData.
    virtual void CopyState(SyncData& data, EffectStateCopy copy) {}
    /// Subscribes the listener to what the effect proposes, or ends that.
    virtual void ChangeListener(ICharacterEffectListener& listener, bool isSet);
    template <class... A>
    static void Change(ActionNative<A...>& event, std::type_identity_t<Handler<A...>> handler, bool isSet) {
        isSet ? event += handler : event -= handler;
    }

    /// True for a new effect, false for the copy of one that runs elsewhere already.
    bool IsNew() const { return !m_activateDesc->IsSyncData(); }
    const EffectKind& Kind() const { return *m_kind; }
    template <class T> const T& DescAs() const { return static_cast<const T&>(*m_desc); }
    /// Starts another effect of the same owner; none when the target is protected from it.
    base::Ptr<CharacterEffect> Cast(base::Ref<EffectBalanceDesc> desc, uint32_t targetUID, float activateTime) const;
    /// Whether so many seconds have passed since the activation.
    bool HasPassed(float seconds) const;
    /// Where it is decided: true when the owner must react to a hit now, which ends the effect.
    bool IsBrokenByHit();

    uint64_t m_capabilities = 0;
    base::Ptr<CharacterHuman> m_owner;
    base::Ptr<CharacterHuman> m_target;

private:
    void FinishDuplicates();
    void OnOwnerDead(Character& character, const PunchInfo& punch);
    bool IsOnSomebodyElse() const;

    bool m_finished = false;
    const EffectKind* m_kind = nullptr;
    base::Ref<ActivateDesc> m_activateDesc;
    base::Ref<const EffectBalanceDesc> m_desc;
    base::Ptr<ICharacterEffectListener> m_listener;
};
