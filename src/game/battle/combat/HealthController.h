#pragma once

#include "base/Record.h"
#include "core/events/Event.h"
#include "game/battle/combat/IHealthCalculator.h"
#include "game/battle/combat/Punchable.h"

#include <functional>
#include <memory>

/// Turns wounds into hits, one per second for each wound.
class BleedingController : public base::Object {
public:
    ActionNative<Punchable&, PunchInfo&> EventBleedingStarted;
    ActionNative<Punchable&, PunchInfo&> EventBleedingFinished;

    void Init(Punchable& punchable);
    void DeInit();
    void Tick();
    /// Adds the bleeding that a hit causes. It lasts `punch.m_bleedingTime` seconds.
    void AddBleeding(const PunchInfo& punch);
    void AddBleeding(float bleedingPowerPerSecond, int32_t bleedingTime, const Character& owner);
    /// Ends all bleeding without raising events.
    void ClearBleeding() { m_bleeding.Clear(); }
    bool IsBleeding() const { return !m_bleeding.empty(); }

private:
    struct Bleeding {
        float m_tickNumber = 0; // hits left
        PunchInfo m_punchInfo;  // proposed again every second
    };
    PunchInfo CreateNewPunchInfo(float bleedingPowerPerSecond, int32_t enemyDBID);
    void Add(PunchInfo punch, int32_t ticks);

    float m_time = 0;
    base::Ptr<Punchable> m_punchable;
    BXList<Bleeding> m_bleeding;
};

/// The health of one object, and its bleeding. It never kills: after reducing health, the caller checks IsDead.
class HealthController : public base::Object {
public:
    HealthController();

    /// The change, and the hit that caused it or null.
    ZRAction<HealthController&, float, base::Ptr<const PunchInfo>> EventHealthChange;
    ZRAction<Punchable&, PunchInfo&> EventBleedingStarted;
    ZRAction<Punchable&, PunchInfo&> EventBleedingFinished;
    ActionNative<HealthController&> EventHealthControllerInited;

    void Init();
    virtual void DeInit();
    void Tick();

    virtual float MaxHealth() const { return m_maxHealth; }
    float CurrentHealth() const { return m_curHealth; }
    bool IsFull() const { return m_curHealth >= MaxHealth(); }
    float HealthRatio() const { return m_curHealth / MaxHealth(); }
    float GetCurrentHealthInPercent() const { return m_curHealth / MaxHealth() * 100; }
    bool IsAlive() const { return m_curHealth > 0; }
    bool IsDead() const { return m_curHealth <= 0; }

    /// Doesn't raise a change event.
    void SetInitialValue(float curHealth) { SetInitialValue(curHealth, MaxHealth()); }
    void SetInitialValue(float curHealth, float maxHealth);
    virtual void SetCurrentHealth(float value, float initialDelta, base::Ptr<const PunchInfo> punch);
    /// Has no effect on dead characters.
    void IncreaseHealth(float value);
    virtual void DecreaseHealth(float value, base::Ptr<const PunchInfo> punch);

    virtual bool IsCharacterHealth() const { return false; }
    virtual bool IsDrakarHealth() const { return false; }
    virtual bool IsBreakableHealth() const { return false; }

    virtual void StartBleeding(const PunchInfo& punch) { m_bleedingController->AddBleeding(punch); }
    virtual void StartBleeding(float power, int32_t time, const Character& owner) {
        m_bleedingController->AddBleeding(power, time, owner);
    }
    void ClearBleeding() { m_bleedingController->ClearBleeding(); }
    bool IsBleeding() const { return m_bleedingController->IsBleeding(); }

    bool GodMode = false;       ///< can be healed but not hurt
    float MinHealthPercent = 0; ///< lower limit, as a fraction of the maximum
    std::unique_ptr<IHealthCalculator> Calculator;

protected:
    void OnBleedingStarted(Punchable& target, PunchInfo& punch) { EventBleedingStarted.SafeInvoke(target, punch); }
    void OnBleedingFinished(Punchable& target, PunchInfo& punch) { EventBleedingFinished.SafeInvoke(target, punch); }

    float m_maxHealth = 1500;
    float m_curHealth = 1500;
    const base::Ref<BleedingController> m_bleedingController;

private:
    bool m_heathValueInited = true; // false during SetInitialValue
};

class CharacterHealthController : public HealthController {
public:
    /// A health change, logged to compare client and host.
    struct HealthLogInfo {
        float CurrentHealth = 0;
        float MaxHealth = 0;
        float CalculatedDelta = 0; // what was applied
        float InitialDelta = 0;    // what was requested
        WIRE_RECORD(HealthLogInfo)
    };

    explicit CharacterHealthController(Character& character);

    ActionNative<Character&, float> EventIncreaseHealth;
    ActionNative<Character&, HealthLogInfo> EventLoggingHealthCallstacks;

    void DeInit() override;
    float MaxHealth() const override { return m_getMaxHealth(); }
    float CalcMaxHealth() const { return Calculator->TotalHealth(); }
    /// Lets the tutorial show a fixed maximum.
    void SetMaxHealthFunc(std::function<float()> function) { m_getMaxHealth = std::move(function); }
    void SetCurrentHealth(float value, float initialDelta, base::Ptr<const PunchInfo> punch) override;
    bool IsCharacterHealth() const override { return true; }
    /// Used by healing effects to propose the healing.
    void CallEventIncreaseHealth(float healthCount);

    base::Ptr<Character> CharacterOwner;

private:
    std::function<float()> m_getMaxHealth;
};

class DrakarHealthController : public HealthController {
public:
    explicit DrakarHealthController(Drakar& drakar);
    bool IsDrakarHealth() const override { return true; }

    const base::Ptr<Drakar> DrakarOwner;
};
