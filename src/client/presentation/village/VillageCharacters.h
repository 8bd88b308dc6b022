#pragma once

#include "app/effects/EffectInfo.h"
#include "client/presentation/characters/HeadLookController.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/animation/Animation.h"
#include "engine/resources/Resources.h"
#include "game/data/records/CharacterRecords.h"

// The people of the village.

/// Begins somewhere in the clip, so that not all move alike.
void PlayFromAnywhere(engine::Animation& animation, const std::string& clip);

/// Whether and how often they look at what interests them. Made by designers.
class VillageCharacterHeadLookSettings final : public engine::Asset {
public:
    // In seconds: how long somebody looks at it, or away.
    float MinCooldown() const noexcept { return _minCooldown; }
    float MaxCooldown() const noexcept { return _maxCooldown; }
    bool Enabled() const noexcept { return _enabled; }
    RECORD(VillageCharacterHeadLookSettings)

private:
    float _minCooldown = 3, _maxCooldown = 5;
    bool _enabled = false;
};

/// Stands at the root of everybody's template.
class VillageBuildingCharacterRenderer final : public engine::Component {
public:
    engine::Animation& Animation() const { return *m_animation; }
    /// Where effects on him appear.
    const engine::Handle<engine::SceneObject>& TagEffectSpawn() const noexcept { return m_tagEffectSpawn; }
    /// What he looks at now and then.
    void UpdateLookTarget(engine::Handle<engine::SceneObject> target) { m_lookTarget = std::move(target); }
    RECORD(VillageBuildingCharacterRenderer)

private:
    void OnCreated() override;
    void OnDestroyed() override;
    void OnFrame() override;
    void OnLate() override;

    engine::Handle<engine::Animation> m_animation;
    engine::Handle<engine::SceneObject> m_tagEffectSpawn;
    engine::Handle<HeadLookController> m_headLookController; // many have none
    base::Ref<VillageCharacterHeadLookSettings> m_headLookSettings;

    bool m_isLooking = false;
    engine::Handle<engine::SceneObject> m_lookTarget;
    float m_cooldownTimeLeft = 0;
};

/// Whom a slot shows: one of the great hall's own people, or a hero of the player.
ENUM(VillageCharacterType, int32_t, Premium = 1, Regular, Skald, Brynhildr, Hevding, Other = 2147483647)

/// A place in a building for somebody.
class VillageCharacterSlot final : public engine::Component {
public:
    void Init();
    void DeInit();
    void SetCharacter(VillageCharacterType type, base::Ref<ZR_Core::CharacterDesc> hero);
    /// Shows whom it is for, in place of whom it shows.
    void CreateCharacterRenderer();
    /// Loads his looks ahead: CreateCharacterRenderer needn't wait for them as long as somebody holds what has come.
    engine::LoadRequest<engine::SceneObject> LoadAsync() const {
        return engine::Resources::LoadAsync<engine::SceneObject>(TemplatePath());
    }
    void DestroyCharacterRenderer();

    VillageCharacterType CharacterType = VillageCharacterType::Other;
    base::Ref<ZR_Core::CharacterDesc> CharacterDesc; ///< the hero; none for the great hall's own people
    engine::Handle<VillageBuildingCharacterRenderer> CharacterRenderer; ///< while somebody is shown
    bool IsEmpty() const { return !CharacterRenderer; }
    engine::Animation& Animation() const { return CharacterRenderer->Animation(); }
    RECORD(VillageCharacterSlot)

private:
    std::string TemplateName() const;
    std::string TemplatePath() const { return "templates/characters/village/" + TemplateName(); }
    void StartAnimation();
    void PlayOwnClip();

    std::string m_animationName; // what a hero does here: "sit_1"
};

/// A smith of the smithy. Each has clips of his own: those of the first begin with "sm_1".
class SmithRenderer final : public engine::Component {
public:
    int32_t Index = 0; ///< his place in the smithy

    void Init();
    void DeInit();
    void PlayIdleAnimation();
    void PlayWorkingAnimation(bool randomStartTime);
    void PlayStopWorkingAnimation();
    /// The smith's clips call it at each stroke.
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

/// Works while the player's drakkar is upgraded.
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
