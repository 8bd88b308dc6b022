/*
 * Starts a trail effect once per attack and adds a burst to it when the attack lands.
 * OnTaskStarted resets the state and looks up the settings of the new task, Tick plays the trail
 * once the task has passed its time mark, and OnCharacterPunch ends it if the punch belongs to the
 * same task. The settings are held by plain pointers, into the character's own list or into a
 * replacement set.
 */
#include "client/presentation/characters/CharacterAttackTrailController.h"

#include "base/Describe.h"
#include "client/presentation/characters/CharacterRendererHuman.h"

DESCRIBE(CharacterAttackTrailController::TrailSettings, Animation, TimeMark, Tag, AlternativeTrail, UseAlternativeTrail)
DESCRIBE(CharacterAttackTrailController, _trailEffect, _trailAnimationSettings)

void CharacterAttackTrailController::Init(CharacterRendererHuman& renderer) {
    _renderer = renderer;
    _trailEffect.TryInit();
    for (TrailSettings& settings : _trailAnimationSettings) {
        if (settings.UseAlternativeTrail) settings.AlternativeTrail.TryInit();
        // Points into the list, which therefore mustn't grow or shrink before DeInit.
        _trailSettingsByAnimation.Add(settings.Animation, &settings);
    }
}

void CharacterAttackTrailController::DeInit() {
    for (TrailSettings& settings : _trailAnimationSettings)
        if (settings.UseAlternativeTrail) settings.AlternativeTrail.TryDeInit();
    _replacementSets.Clear();
    _trailSettingsByAnimation.Clear();
    _trailEffect.TryDeInit();
    _currentTrailEffect = nullptr;
    _currentTrailSettings = nullptr;
    _currentTask = nullptr;
    _renderer = nullptr;
}

CharacterAttackTrailController::TrailSettings* CharacterAttackTrailController::Find(std::string_view taskName) {
    // If the set has no trail for this task, there is none: the character's own table isn't asked.
    if (!_replacementSets.empty()) return _replacementSets[0]->FindTrailSettings(taskName);
    TrailSettings* const* const found = _trailSettingsByAnimation.Find(taskName);
    return found ? *found : nullptr;
}

void CharacterAttackTrailController::OnTaskStarted(CharacterTask& task) {
    _trailStarted = false;
    _currentTrailEffect = nullptr;
    _currentTrailSettings = Find(task.GetName());
    _currentTask = _currentTrailSettings ? &task : nullptr;
}

void CharacterAttackTrailController::RemoveReplacementSet(IAttackTrailSet& set) {
    _replacementSets.Remove(&set);
    // The pointer would dangle if the set were destroyed. A trail that is already playing goes on
    // and can still burst.
    if (_currentTrailSettings && set.Contains(*_currentTrailSettings)) _currentTrailSettings = nullptr;
}

void CharacterAttackTrailController::Tick() {
    if (_trailStarted || !_currentTask || !_currentTrailSettings || !_renderer->Character().IsRegistered()) return;
    TrailSettings& settings = *_currentTrailSettings;
    if (_currentTask->NormalizedTime() <= settings.TimeMark) return;
    // Set before the checks below, so a character that is hidden at the time mark doesn't get a
    // late trail when it reappears.
    _trailStarted = true;
    const bool hasTrail = _renderer->Character().HasUniqueWeapon || !_replacementSets.empty();
    if (!_renderer->IsRenderVisible() || !hasTrail) return;
    GraphicEffect& trail = settings.UseAlternativeTrail ? settings.AlternativeTrail : _trailEffect;
    _currentTrailEffect = trail.PlayEffectInPos(settings.Tag->Position(), settings.Tag->Rotation());
}

/// Adds a burst to the trail when the attack lands.
void CharacterAttackTrailController::OnCharacterPunch(const PunchInfo& punch) {
    if (!_trailStarted || !_currentTask || punch.m_attackTaskId != _currentTask->GetID()) return;
    // Taken out of the field, so that an attack that lands several times bursts only once.
    const auto trail = std::exchange(_currentTrailEffect, nullptr);
    if (trail && trail->IsValid() && trail->Source()->CustomParticleSet())
        trail->Source()->CustomParticleSet()->PlaySimulated();
}
