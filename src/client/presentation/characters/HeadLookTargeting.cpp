#include "base/Describe.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "client/presentation/objects/doors/DoorRenderers.h"
#include "core/utils/RandomUtils.h"
#include "engine/routine/Time.h"
#include "game/battle/IMainManager.h"
#include "game/battle/loot/LootObject.h"
#include "game/battle/world/InteractiveObject.h"
#include "game/characters/CharacterHelper.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/TargetTerrain.h"

DESCRIBE(CharacterRendererHeadLookSettings, Base<engine::Asset>, _minCooldown, _maxCooldown, _targetUpdateTime,
         _characterTargetingRadius, _corpseTargetingRadius, _lootTargetingRadius, _doorTargetingRadius)

using Settings = CharacterRendererHeadLookSettings;

// All distances in this file are squared.

static float SqrDistance(const Character& character, const ITarget& target) {
    return (character.Position() - target.Position()).sqrMagnitude();
}
static const Character* AsCharacter(const base::Ref<ITarget>& target) {
    return dynamic_cast<const Character*>(target.Get());
}
static engine::Handle<engine::SceneObject> HeadOf(const Character& character) {
    const auto view = CharactersRenderer::Instance()->GetRenderer<CharacterRenderer>(character);
    return view ? view->TagHead : nullptr;
}

void HeadLookTargeting::Tick(const CharacterHuman& character, const Settings& settings,
                             HeadLookController& controller) {
    const float seconds = engine::Time::FrameTime();
    if (m_cooldownLeft > 0) m_cooldownLeft -= seconds;
    if (m_targetUpdateTimeLeft > 0) m_targetUpdateTimeLeft -= seconds;
    if (IsRetargetingRequired(character, settings)) Update(character, settings, controller);
}

void HeadLookTargeting::ClearTarget(HeadLookController& controller) {
    m_target = nullptr;
    controller.SetTarget(nullptr);
}

static bool IsTooFar(const CharacterHuman& character, const base::Ref<ITarget>& target, const Settings& settings) {
    const float distance = SqrDistance(character, *target);
    if (const Character* const other = AsCharacter(target))
        return distance >
               (other->Dead() ? settings.CorpseTargetingSqrRadius() : settings.CharacterTargetingSqrRadius());
    if (dynamic_cast<const LootObject*>(target.Get())) return distance > settings.LootTargetingSqrRadius();
    return dynamic_cast<const RobDoorTarget*>(target.Get()) && distance > settings.DoorTargetingSqrRadius();
}

/// True if the character's target is an enemy who is near enough to look at.
static bool IsEnemyNear(const CharacterHuman& character, const Settings& settings) {
    const base::Ref<ITarget>& enemy = character.Target();
    return AsCharacter(enemy) && enemy->IsValid() &&
           SqrDistance(character, *enemy) <= settings.CharacterTargetingSqrRadius();
}

/// A character looks constantly at the enemy it fights, and at anything else only for a while (TimedLook). After that,
/// it looks at nothing for a while (TimedIgnore).
bool HeadLookTargeting::IsRetargetingRequired(const CharacterHuman& character, const Settings& settings) const {
    if (!m_target || !m_target->IsValid()) return m_targetUpdateTimeLeft <= 0;
    if (m_targeting != TargetingType::TimedIgnore && IsTooFar(character, m_target, settings)) return true;
    if (m_targeting == TargetingType::Constant) return character.Target() != m_target;
    return m_cooldownLeft <= 0 || IsEnemyNear(character, settings);
}

void HeadLookTargeting::Update(const CharacterHuman& character, const Settings& settings,
                               HeadLookController& controller) {
    m_targetUpdateTimeLeft = settings.TargetUpdateTime();
    const auto startCooldown = [&] {
        m_cooldownLeft = BX::Core::RandomUtils::GetRandomNumber(settings.MinCooldown(), settings.MaxCooldown());
    };
    if (IsEnemyNear(character, settings)) {
        m_targeting = TargetingType::Constant;
        m_target = character.Target();
        controller.SetTarget(HeadOf(*AsCharacter(m_target)));
        return;
    }
    if (m_targeting == TargetingType::TimedLook && m_target && m_target->IsValid()) {
        // The character has looked long enough, or the target is too far away.
        m_targeting = TargetingType::TimedIgnore;
        startCooldown();
        controller.SetTarget(nullptr);
        return;
    }
    const LookTarget found = FindTarget(character, settings);
    if (found.Target) {
        m_targeting = TargetingType::TimedLook;
        m_target = found.Target;
        startCooldown();
        controller.SetTarget(found.Object);
    } else if (m_target) {
        ClearTarget(controller);
    }
}

/// The nearest door of a building that isn't being robbed and hasn't been.
static engine::Handle<DoorRenderer> FindDoor(const CharacterHuman& character, float limit) {
    engine::Handle<DoorRenderer> nearest;
    for (const auto& door : BattleRenderer::Instance().DoorRenderers->Renderers) {
        const float distance = (door->TagFlag().Position() - character.Position()).sqrMagnitude();
        if (distance >= limit || door->Building().IsRobbed() || door->Building().IsRobbing()) continue;
        nearest = door;
        limit = distance;
    }
    return nearest;
}

HeadLookTargeting::LookTarget HeadLookTargeting::FindTarget(const CharacterHuman& character, const Settings& settings) {
    base::Ref<CharacterHuman> nearest;
    float minimum = std::numeric_limits<float>::max();
    for (const auto& other : GameProgram().BattleController()->CharacterManager->Objects) {
        const float distance = SqrDistance(character, *other);
        const float limit =
            other->Dead() ? settings.CorpseTargetingSqrRadius() : settings.CharacterTargetingSqrRadius();
        if (distance >= std::min(limit, minimum) || CharacterHelper::CharactersAreAlly(character, *other)) continue;
        nearest = other;
        minimum = distance;
    }
    if (nearest) return {nearest, HeadOf(*nearest)};

    base::Ref<LootObject> loot;
    minimum = settings.LootTargetingSqrRadius();
    for (const auto& other : GameProgram().BattleController()->InteractivObjectManager->Objects) {
        const auto found = base::As<LootObject>(other);
        if (!found || SqrDistance(character, *found) >= minimum) continue;
        loot = found;
        minimum = SqrDistance(character, *found);
    }
    const BattleRenderer& battle = BattleRenderer::Instance();
    if (const auto view = loot ? battle.TryGetRenderer<RendererObject>(*loot) : nullptr)
        return {loot, engine::Handle<engine::SceneObject>(view->GetObject())};

    if (const auto door = FindDoor(character, settings.DoorTargetingSqrRadius()))
        return {base::Make<RobDoorTarget>(door->Building()), engine::Handle<engine::SceneObject>(door->TagFlag())};
    return {};
}
