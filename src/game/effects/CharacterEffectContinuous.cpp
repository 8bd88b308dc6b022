/*
 * Ends an effect once its described time, lengthened by a pause for robbing, has run out. Init
 * decides whether the effect can pause and subscribes to the target's robbing events, which drive
 * m_pause; Duration adds the pause, and Tick ends the effect when the sum has passed. DeInit drops
 * the subscriptions.
 */
#include "game/effects/CharacterEffectContinuous.h"

#include "base/DescribeWire.h"
#include "game/characters/CharacterHuman.h"
#include "game/effects/InBattle.h"

using namespace effects;

DESCRIBE_WIRE(CharacterEffectContinuous::SyncData, Base<CharacterEffect::SyncData>, PauseDuration)

void RobbingPause::Reset(bool isRobbing) {
    IsPaused = isRobbing;
    m_start = Now();
}

void RobbingPause::End() {
    // Must be read while IsPaused is still true. Once it is cleared, GetCurrentPauseDuration
    // returns the stored value instead of the time since m_start.
    PauseDuration = GetCurrentPauseDuration();
    IsPaused = false;
}

float RobbingPause::GetCurrentPauseDuration() const { return IsPaused ? Now() - m_start : PauseDuration; }

void CharacterEffectContinuous::Init(IConfigurationPoint& point) {
    CharacterEffect::Init(point);
    m_canPause = Desc().InteractType == ZR_Core::CharacterEffectInteractType::Pause && !IsPermanent();
    if (!m_canPause) return;
    auto& mode = *m_target->Locomotion().ModeNormal;
    m_subscriptions.Add(mode.EventRobbingStart, Method<&CharacterEffectContinuous::OnRobbingStart>(this));
    m_subscriptions.Add(mode.EventRobbingHouseLeave, Method<&CharacterEffectContinuous::OnRobbingHouseLeave>(this));
    m_pause.Reset(m_target->StateIsRobbing());
}

void CharacterEffectContinuous::DeInit() {
    m_subscriptions.Clear();
    CharacterEffect::DeInit();
}

// Grows with the clock during a pause, and stays put after it: with a described 10 s and a pause
// from second 4 to 7, it returns 13.
float CharacterEffectContinuous::Duration() const {
    return DescAs<ZR_Core::ContinuousEffectDesc>().Duration + GetCurrentPauseDuration();
}

bool CharacterEffectContinuous::IsPermanent() const {
    using enum ::CharacterEffectCategory;
    const auto category = CharacterEffectCategory();
    return category == SpellGlyph || category == DrakkarHead || category == Card || category == PassiveAbility;
}

void CharacterEffectContinuous::Tick() {
    if (!IsPermanent() && !IsPaused() && IsTimeOver()) Finish(FinishMode::Normal);
}

void CharacterEffectContinuous::CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) {
    copy(m_pause.PauseDuration, static_cast<SyncData&>(data).PauseDuration);
}
