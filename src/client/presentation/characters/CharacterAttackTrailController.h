#pragma once

#include "app/effects/GraphicEffect.h"
#include "core/collections/BXDictionary.h"
#include "game/characters/animation/CharacterTask.h"

class CharacterRendererHuman;

/// Shows a trail during an attack if the character has a unique weapon or an effect that adds trails. The trail ends in
/// a burst when the attack lands.
class CharacterAttackTrailController {
public:
    struct TrailSettings {
        std::string Animation;                   // the name of the task
        float TimeMark = 0;                      // the fraction of the task after which the trail begins
        engine::Handle<engine::SceneObject> Tag; // where it begins
        GraphicEffect AlternativeTrail;
        bool UseAlternativeTrail = false;
        RECORD(TrailSettings)
    };
    struct IAttackTrailSet {
        virtual ~IAttackTrailSet() = default;
        /// Null for a task without a trail.
        virtual TrailSettings* FindTrailSettings(std::string_view taskName) = 0;
        virtual bool Contains(const TrailSettings& settings) const = 0;
    };

    void Init(CharacterRendererHuman& renderer);
    void DeInit();
    void Tick();
    void OnTaskStarted(CharacterTask& task);
    void OnCharacterPunch(const PunchInfo& punch);
    /// Replaces the character's own trails. If several sets have been added, only the first one is used.
    void AddReplacementSet(IAttackTrailSet& set) { _replacementSets.Add(&set); }
    void RemoveReplacementSet(IAttackTrailSet& set);
    RECORD(CharacterAttackTrailController)

private:
    TrailSettings* Find(std::string_view taskName);

    GraphicEffect _trailEffect;
    BXList<TrailSettings> _trailAnimationSettings; // at most one per task

    BXDictionary<std::string, TrailSettings*> _trailSettingsByAnimation;
    BXList<base::Ptr<IAttackTrailSet>> _replacementSets;
    engine::Handle<CharacterRendererHuman> _renderer;
    base::Ptr<CharacterTask> _currentTask;
    TrailSettings* _currentTrailSettings = nullptr;
    GraphicEffect::PlayedEffect _currentTrailEffect;
    bool _trailStarted = false;
};
