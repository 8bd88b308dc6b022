#pragma once

#include "app/effects/EffectInfo.h"
#include "client/presentation/characters/HeadLookController.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/animation/Animation.h"
#include "engine/resources/Resources.h"
#include "game/data/records/CharacterRecords.h"

// The characters of the village.

/// Starts at a random time of the clip, so that not all characters move alike.
void PlayFromRandomTime(engine::Animation& animation, const std::string& clip);

/// Whether and how often characters look at their target. Made by designers.
class VillageCharacterHeadLookSettings final : public engine::Asset {
public:
    // In seconds: how long a character looks at the target, or away from it.
    float MinCooldown() const noexcept { return _minCooldown; }
    float MaxCooldown() const noexcept { return _maxCooldown; }
    bool Enabled() const noexcept { return _enabled; }
    RECORD(VillageCharacterHeadLookSettings)

private:
    float _minCooldown = 3, _maxCooldown = 5;
    bool _enabled = false;
};

/// On the root of every character's template.
class VillageBuildingCharacterRenderer final : public engine::Component {
public:
    engine::Animation& Animation() const { return *m_animation; }
    /// The position of effects on the character.
    const engine::Handle<engine::SceneObject>& TagEffectSpawn() const noexcept { return m_tagEffectSpawn; }
    /// Sets what the character looks at now and then.
    void UpdateLookTarget(engine::Handle<engine::SceneObject> target) { m_lookTarget = std::move(target); }
    RECORD(VillageBuildingCharacterRenderer)

private:
    void OnCreated() override;
    void OnDestroyed() override;
    void OnFrame() override;
    void OnLate() override;

    engine::Handle<engine::Animation> m_animation;
    engine::Handle<engine::SceneObject> m_tagEffectSpawn;
    engine::Handle<HeadLookController> m_headLookController; // null for many characters
    base::Ref<VillageCharacterHeadLookSettings> m_headLookSettings;

    bool m_isLooking = false;
    engine::Handle<engine::SceneObject> m_lookTarget;
    float m_cooldownTimeLeft = 0;
};

/// The person in a slot. Skald, Brynhildr and Hevding are the great hall's own people. Everybody else is Other;
/// Premium and Regular aren't in use.
ENUM(VillageCharacterType, int32_t, Premium = 1, Regular, Skald, Brynhildr, Hevding, Other = 2147483647)

/// A position for a character in a building.
class VillageCharacterSlot final : public engine::Component {
public:
    void Init();
    void DeInit();
    void SetCharacter(VillageCharacterType type, base::Ref<ZR_Core::CharacterDesc> hero);
    /// Shows the character that the slot is for, and removes the previous one.
    void CreateCharacterRenderer();
    /// Preloads the character's model: CreateCharacterRenderer doesn't have to wait for it while the caller keeps the
    /// result.
    engine::LoadRequest<engine::SceneObject> LoadAsync() const {
        return engine::Resources::LoadAsync<engine::SceneObject>(TemplatePath());
    }
    void DestroyCharacterRenderer();

    VillageCharacterType CharacterType = VillageCharacterType::Other;
    /// The hero. Null for the great hall's own people, and if there are fewer heroes than slots.
    base::Ref<ZR_Core::CharacterDesc> CharacterDesc;
    engine::Handle<VillageBuildingCharacterRenderer> CharacterRenderer; ///< null while the slot is empty
    bool IsEmpty() const { return !CharacterRenderer; }
    engine::Animation& Animation() const { return CharacterRenderer->Animation(); }
    RECORD(VillageCharacterSlot)

private:
    std::string TemplateName() const;
    std::string TemplatePath() const { return "templates/characters/village/" + TemplateName(); }
    void StartAnimation();
    void PlaySlotClip();

    std::string m_animationName; // the clip of heroes in this slot, without the hero's prefix: "talk"
};

/// A smith of the smithy. Each has its own clips: those of the first begin with "sm_1".
class SmithRenderer final : public engine::Component {
public:
    int32_t Index = 0; ///< slot in the smithy

    void Init();
    void DeInit();
    void PlayIdleAnimation();
    void PlayWorkingAnimation(bool randomStartTime);
    void PlayStopWorkingAnimation();
    /// Called by the smith's clips at each stroke.
    void PlayHammerSparksEffect();
    RECORD(SmithRenderer)

private:
    std::string Clip(const char* suffix) const;

    float m_workEndCrossfadeTime = 0.5f;
    engine::Handle<engine::SceneObject> m_hammerSparksSpawnPoint;
    std::string m_hammerSparksEffectName = "smith_hammer_work";

    base::Ref<EffectInfo::Reference> m_hammerSparksEffect;
    engine::Handle<engine::Animation> m_animationComponent;
};

/// Works while the player's ship is being upgraded.
class ShipmanRenderer final : public engine::Component {
public:
    void Init();
    void DeInit();
    void PlayWorkingAnimation(bool randomTime) { Play("shp_work", randomTime, m_idleToWorkCrossfade); }
    void PlayIdleAnimation(bool randomTime) { Play("shp_idle", randomTime, m_workToIdleCrossfade); }
    RECORD(ShipmanRenderer)

private:
    void Play(const std::string& clip, bool randomTime, float crossfade);

    float m_idleToWorkCrossfade = 0.1f, m_workToIdleCrossfade = 0.1f;
    engine::Handle<engine::Animation> m_animation;
    ViewSubscriptions m_subscriptions;
};
