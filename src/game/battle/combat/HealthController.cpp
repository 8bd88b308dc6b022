/*
 * Tracks health within its limits and turns wounds into periodic hits. AddBleeding stores a wound,
 * and BleedingController::Tick sends its hits to the Punchable given in Init, which must therefore
 * be set before a wound is added. Health changes pass through SetCurrentHealth, which clamps the
 * value and raises the change event.
 */
#include "game/battle/combat/HealthController.h"

#include "base/DescribeWire.h"
#include "game/battle/session/TimeManager.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/Character.h"
#include "game/effects/formulas/HealthCalculator.h"

// Bleeding.

constexpr float BleedingPeriod = 1;

void BleedingController::Init(Punchable& punchable) { m_punchable = &punchable; }

void BleedingController::DeInit() { m_punchable = nullptr; }

PunchInfo BleedingController::CreateNewPunchInfo(float bleedingPowerPerSecond, int32_t enemyDBID) {
    if (!IsBleeding()) m_time = 0; // the first wound hits after a whole period
    PunchInfo punch;
    punch.m_enemyDBID = enemyDBID;
    punch.m_type = PunchType::Bleeding;
    // Damage of one hit; it equals the power per second because BleedingPeriod is 1.
    punch.m_damageDone = bleedingPowerPerSecond;
    return punch;
}

void BleedingController::AddBleeding(const PunchInfo& punch) {
    PunchInfo wound = CreateNewPunchInfo(punch.m_bleedingPower, punch.m_enemyDBID);
    wound.m_enemyAccountID = punch.m_enemyAccountID;
    Add(std::move(wound), punch.m_bleedingTime);
}

void BleedingController::AddBleeding(float bleedingPowerPerSecond, int32_t bleedingTime, const Character& owner) {
    PunchInfo wound = CreateNewPunchInfo(bleedingPowerPerSecond, owner.DBID);
    wound.m_enemyAccountID = owner.AccountID();
    Add(std::move(wound), bleedingTime);
}

void BleedingController::Add(PunchInfo punch, int32_t ticks) {
    // Wounds are not merged: each keeps its own count and deals its own hit. They share m_time, so
    // a later wound joins the rhythm already running.
    m_bleeding.Add({static_cast<float>(ticks), punch});
    EventBleedingStarted.SafeInvoke(*m_punchable, punch);
}

void BleedingController::Tick() {
    if (!m_punchable || !IsBleeding()) return;
    m_time += TimeManager::DeltaTime;
    if (m_time < BleedingPeriod) return;
    // Runs once for each full period and keeps the remainder. If m_time has reached 2.3, there are
    // two rounds and 0.3 is carried over.
    for (; m_time >= BleedingPeriod; m_time -= BleedingPeriod)
        for (int32_t i = 0; i < m_bleeding.Count(); i++) {
            // Spent wounds stay in the list until the rounds are over, so a wound with one tick
            // left hits once even when two rounds run.
            if (m_bleeding[i].m_tickNumber <= 0) continue;
            m_bleeding[i].m_tickNumber--;
            PunchInfo hit = m_bleeding[i].m_punchInfo; // a copy, because the hit can end all bleeding
            m_punchable->CallEventMPTakeHit(hit);
        }
    // Removal waits until all hits are dealt. The index stays put after RemoveAt, because the next
    // wound moves into that place.
    for (int32_t i = 0; i < m_bleeding.Count();)
        if (m_bleeding[i].m_tickNumber <= 0) {
            PunchInfo healed = std::move(m_bleeding[i].m_punchInfo);
            m_bleeding.RemoveAt(i);
            EventBleedingFinished.SafeInvoke(*m_punchable, healed);
        } else {
            i++;
        }
}

// Health.

HealthController::HealthController() : m_bleedingController(base::Make<BleedingController>()) {}

void HealthController::Init() {
    // DeInit removes these same handlers, so the two calls belong in pairs.
    m_bleedingController->EventBleedingStarted += Method<&HealthController::OnBleedingStarted>(this);
    m_bleedingController->EventBleedingFinished += Method<&HealthController::OnBleedingFinished>(this);
}

void HealthController::DeInit() {
    m_bleedingController->EventBleedingStarted -= Method<&HealthController::OnBleedingStarted>(this);
    m_bleedingController->EventBleedingFinished -= Method<&HealthController::OnBleedingFinished>(this);
}

void HealthController::Tick() {
    if (IsDead())
        ClearBleeding();
    else
        m_bleedingController->Tick();
}

void HealthController::SetInitialValue(float curHealth, float maxHealth) {
    // While the flag is off, god mode cannot block the value and EventHealthChange stays silent;
    // listeners get EventHealthControllerInited instead.
    m_heathValueInited = false;
    m_maxHealth = maxHealth;
    SetCurrentHealth(curHealth, curHealth, nullptr);
    m_heathValueInited = true;
    EventHealthControllerInited.SafeInvoke(*this);
}

void HealthController::SetCurrentHealth(float value, float initialDelta, base::Ptr<const PunchInfo> punch) {
    if (GodMode && m_heathValueInited && value <= m_curHealth) return; // the first value is set even in god mode
    // The floor is applied last, so it wins over a lower value. With a maximum of 200 and
    // MinHealthPercent at 0.1, a value of -15 ends up as 20.
    const float health = Mathf::Max(Mathf::Min(value, MaxHealth()), MinHealthPercent * MaxHealth());
    if (health == m_curHealth) return;
    // The event carries the change after clamping: going from 190 to 220 with a maximum of 200
    // reports 10, not 30.
    const float delta = health - m_curHealth;
    m_curHealth = health;
    if (m_heathValueInited) EventHealthChange.SafeInvoke(*this, delta, punch);
}

void HealthController::IncreaseHealth(float value) {
    // Healing does not bring back a character whose health is already 0.
    if (m_curHealth > 0) SetCurrentHealth(m_curHealth + value, value, nullptr);
}

void HealthController::DecreaseHealth(float value, base::Ptr<const PunchInfo> punch) {
    if (!GodMode) SetCurrentHealth(m_curHealth - value, -value, punch);
}

// ---- The health of characters and ships

DESCRIBE_WIRE(CharacterHealthController::HealthLogInfo, CurrentHealth, MaxHealth, CalculatedDelta, InitialDelta)

CharacterHealthController::CharacterHealthController(Character& character)
    : CharacterOwner(&character), m_getMaxHealth([this] { return CalcMaxHealth(); }) {
    m_bleedingController->Init(character);
    Calculator = std::make_unique<CharacterHealthCalculator>(character);
}

void CharacterHealthController::DeInit() {
    // SetCurrentHealth checks for this null and then skips the logging event.
    CharacterOwner = nullptr;
    m_bleedingController->DeInit();
    HealthController::DeInit();
}

void CharacterHealthController::SetCurrentHealth(float value, float initialDelta, base::Ptr<const PunchInfo> punch) {
    const float previousHealth = m_curHealth;
    m_maxHealth = MaxHealth();
    HealthController::SetCurrentHealth(value, initialDelta, punch);
    // Raised even if health stayed the same. It pairs the real change with the requested one, so
    // clamped or blocked changes show up as a difference between the two.
    if (CharacterOwner && !CharacterOwner->IsNPC())
        EventLoggingHealthCallstacks.SafeInvoke(*CharacterOwner,
                                                {m_curHealth, MaxHealth(), m_curHealth - previousHealth, initialDelta});
}

void CharacterHealthController::CallEventIncreaseHealth(float healthCount) {
    // Only announces the increase and leaves m_curHealth alone. It dereferences the owner, so it
    // must not be called after DeInit.
    EventIncreaseHealth.SafeInvoke(*CharacterOwner, healthCount);
}

DrakarHealthController::DrakarHealthController(Drakar& drakar) : DrakarOwner(&drakar) {
    m_bleedingController->Init(drakar);
}
