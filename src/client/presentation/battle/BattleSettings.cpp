/*
 * Starts and stops an arena's ambient sounds as a group, each at its own position, with m_playing
 * recording whether they run.
 */
#include "client/presentation/battle/BattleSettings.h"

#include "base/Describe.h"

DESCRIBE(BattleSettings::BattleSoundPoint, m_soundPosition, m_sound)
DESCRIBE(BattleSettings, Base<engine::Component>, DirectionLight, m_embientPositions)

void BattleSettings::PlayEmbientSounds(bool) {
    if (std::exchange(m_playing, true)) return;
    for (BattleSoundPoint& point : m_embientPositions) point.m_sound.Play(*this, point.m_soundPosition);
}
void BattleSettings::StopEmbientSounds() {
    // OnDisabled may already have stopped them; a second call finds false and returns.
    if (!std::exchange(m_playing, false)) return;
    for (BattleSoundPoint& point : m_embientPositions) point.m_sound.Stop();
}
