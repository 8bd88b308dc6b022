/*
 * Runs the clock of one character action and reports changes through the events of the character's
 * locomotion. Start sets the clock going, and Tick advances it by the frame time multiplied by the
 * speed, then wraps it or ends the task once it passes the length. The length comes from
 * CurrentArrow, so Init or SwitchAnimation has to set an arrow before the clock is used.
 */
#include "game/characters/animation/CharacterTask.h"

#include "game/battle/session/TimeManager.h"
#include "game/characters/CharacterHuman.h"
#include "game/characters/locomotion/CharacterLocomotion.h"
#include "logging/Logger.h"

CharacterTask::CharacterTask(CharacterLocomotion& locomotion, const CharacterTaskDesc& desc)
    : m_canBreak(desc.m_canBreak), m_locomotion(&locomotion), m_desc(&desc) {}

void CharacterTask::Init() {
    if (!m_desc->m_arrows.empty()) CurrentArrow = m_desc->m_arrows[0];
}
void CharacterTask::DeInit() {
    CurrentArrow = nullptr;
    m_locomotion = nullptr;
}

float CharacterTask::Length() const { return CurrentArrow->PositionZ().Duration(); }

void CharacterTask::SetTime(float value) {
    m_time = value;
    if (m_finished) m_startRequest.Time = value;
    m_locomotion->EventTaskTimeSet.SafeInvoke(*m_locomotion->Character, *this);
}

void CharacterTask::SetSpeed(float value) {
    m_speed = value;
    if (m_finished) m_startRequest.Speed = value;
    m_locomotion->EventTaskSpeedSet.SafeInvoke(*m_locomotion->Character, *this);
}

void CharacterTask::Start(float switchingTime, float speed, float startNormalizedTime) {
    m_finished = false;
    StartTime = TimeManager::Time;
    m_speed = speed;
    // The start is a fraction of the length: 0.25 of a 2-second animation begins at 0.5 seconds.
    m_time = startNormalizedTime * Length();
    if (m_locomotion->Character->RenderVisible())
        m_locomotion->EventTaskCrossFade.SafeInvoke(*m_locomotion->Character, *this, switchingTime);
}

void CharacterTask::Tick() {
    const float length = Length();
    m_time += TimeManager::DeltaTime * m_speed;
    if (m_time <= length) return;
    if (m_desc->m_type == CharacterTaskDesc::Type::Looped) {
        // Keeps the overshoot, so that the loop loses no time: with a length of 2, 2.1 becomes
        // 0.1.
        m_time = std::fmod(m_time, length);
    } else {
        m_time = length;
        m_finished = true;
    }
}

bool CharacterTask::CheckIfCanTransitFrom(int32_t zoneID) const {
    const AnimMarkers::TransitZone& zone = GetMarkers().GetTransits()[zoneID];
    const float time = NormalizedTime();
    return zone.m_startTime <= time && time <= zone.m_endTime;
}

void CharacterTask::SwitchAnimation(int32_t oldIndex, int32_t index, bool autoplay) {
    const auto& arrows = m_desc->m_arrows;
    // A task keeps its animation if its only tag has the number `oldIndex`. So far, no task has tags.
    if (EqualTagShift(oldIndex) || arrows.empty()) return;
    // An index outside the list falls back to the first arrow.
    const base::Ptr<const ICharacterArrow> arrow = arrows[index >= 0 && index < arrows.Count() ? index : 0];
    if (!arrow || arrow == CurrentArrow) return;
    // Read before CurrentArrow changes, because NormalizedTime divides by the length of the
    // current arrow. 1 of 2 seconds gives 0.5, which Start turns into 2 seconds for an arrow of 4.
    const float time = autoplay ? NormalizedTime() : 0;
    CurrentArrow = arrow;
    if (autoplay) Start(/*switchingTime*/ 0.3f, m_speed, time);
}

void CharacterTask::Log(const std::string& message) const {
    const CharacterHuman& character = *m_locomotion->Character;
    if (character.IsLocalPlayer())
        BX::Core::Logger::Log("Locomotion: " + base::ToText(character.UID()) + ". " + message);
}
