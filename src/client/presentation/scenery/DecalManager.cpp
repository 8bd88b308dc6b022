/*
 * Puts blood stains on the ground after hits and recycles the projectors that draw them.
 * CreateBloodDecal decides by chance how many stains a hit leaves and queues them with growing
 * delays; CreateDecalOnTerrain then places each one. A projector moves from m_idleStains to
 * m_stains and, once it is the oldest and room is needed, back again, either directly or by way of
 * m_disappearing. Tick has to run regularly, because it does the fading and returns the projectors
 * that have faded out. Init must come before the first stain, and DeInit drops everything.
 */
#include "client/presentation/scenery/DecalManager.h"

#include "app/utils/ColorExt.h"
#include "base/Describe.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharacterQuality.h"
#include "core/diagnostics/Assert.h"
#include "core/utils/RandomUtils.h"
#include "engine/render/Terrain.h"
#include "engine/resources/Resources.h"
#include "engine/routine/Time.h"
#include "engine/scene/Scene.h"
#include "engine/template/Instantiate.h"

using BX::Core::RandomUtils;

DESCRIBE(DecalManager::BloodTypeParameters, m_chanceGeneration, m_minCountDecals, m_maxCountDecals, m_countBigDecals,
         m_delayTime, m_minRadiusOffSet, m_maxRadiusOffSet)
DESCRIBE(DecalManager, m_decalsTemplatePath, m_decalProjectorOffset, m_decalProjectorScale, m_cullingAngle,
         m_meshOffset, m_weakBloodParameters, m_strongBloodParameters, m_bloodFromPartParameters, m_disappearingTime,
         m_appearingTime)

static const DecalsQuality& Decals() { return CharacterQuality().Decals; }

void DecalManager::Init() {
    m_root = engine::Scene::Create("Decals");
    while (m_idleStains.Count() < Decals().DecalPoolSize) ReleaseProjector(CreateProjector());
    const auto texture = engine::Resources::Load<engine::Texture>(m_decalsTemplatePath);
    if (!texture) return;
    // The four small pictures form a square to the right of the large one. For a height of 256,
    // the large one is 256 wide and the small ones, 128 each, start at x = 256 and 384 and y = 0
    // and 128, so the texture has to be twice as wide as high.
    const int32_t large = texture->Size().Y, small = large / 2; // the large decal is as high as the texture
    const Vector2i corners[] = {{0, 0}, {large, 0}, {large + small, 0}, {large, small}, {large + small, small}};
    for (size_t i = 0; i < m_pictures.size(); i++) {
        m_pictures[i] = base::Make<engine::Sprite>(texture);
        m_pictures[i]->Corner = corners[i];
        m_pictures[i]->Size = i == 0 ? Vector2i{large, large} : Vector2i{small, small};
    }
}

void DecalManager::DeInit() {
    if (m_root) engine::Destroy(*m_root);
    // Also tells actions that are still queued by CreateBloodDecal to do nothing.
    m_root = nullptr;
    m_stains.Clear();
    m_idleStains.Clear();
    m_appearing.Clear();
    m_disappearing.Clear();
    m_pictures = {};
}

int32_t DecalManager::GetUVRectangleIndexByDecalType(DecalType decalType) {
    switch (decalType) {
    case DecalType::Big: return 0;
    // Picks one of the pictures 1 to 4, which relies on the upper bound being exclusive.
    case DecalType::Small: return RandomUtils::GetRandomNumber(1, 5);
    }
    BX::Core::Assert::Throw("Unknown DecalType " + base::EnumText(decalType));
    return -1;
}

// ---- Adding decals

static Vector3f RandomOffset(float minRadius, float maxRadius) {
    // Turns the forward direction about the vertical axis, so the offset lies in a level ring
    // between the two radii.
    const float angle = RandomUtils::GetRandomNumber(0.0f, 360.0f);
    return Quaternion::AngleAxis(angle, Vector3f::up) * Vector3f::forward *
           RandomUtils::GetRandomNumber(minRadius, maxRadius);
}

void DecalManager::CreateBloodDecal(const BloodTypeParameters& parameters, const ObjectHandle& transform,
                                    bool isAtStartPosition) {
    const DecalsQuality& quality = Decals();
    // A pool size of 0 must be refused here, since CreateDecalOnTerrain would still place one
    // stain.
    if (!BattleRenderer::BloodEnabled() || quality.DecalPoolSize == 0 || !transform) return;
    // One draw decides for the whole hit. A chance of 0.5 with a coefficient of 0.5 lets about a
    // quarter of the hits leave stains.
    if (RandomUtils::GetRandomNumber(0.0f, 1.0f) > parameters.m_chanceGeneration * quality.ChanceGenerationCoef) return;
    // The 1 is added so that the maximum itself can be drawn.
    const int32_t count = RandomUtils::GetRandomNumber(parameters.m_minCountDecals, parameters.m_maxCountDecals + 1);
    // Big stains come first, so the limit cuts the small ones: with 8 drawn, a limit of 5 and 1
    // big stain, 1 big and 4 small ones remain.
    for (int32_t i = 0; i < std::min(count, quality.DecalsLimit); i++) {
        const DecalType type = i < parameters.m_countBigDecals ? DecalType::Big : DecalType::Small;
        const Vector3f offset =
            i == 0 ? Vector3f() : RandomOffset(parameters.m_minRadiusOffSet, parameters.m_maxRadiusOffSet);
        const Vector3f startPosition = transform->Position();
        // The delay is given in milliseconds and grows with each stain: 100 gives 0.1, 0.2 and 0.3
        // seconds.
        BattleRenderer::Instance().DelayRendererController.AddAction(
            float((i + 1) * parameters.m_delayTime) / 1000,
            [this, transform, offset, startPosition, isAtStartPosition, type] {
                // By now the manager may have been shut down or the object may be gone. The object
                // is only needed if the stain follows its present position.
                if (m_root && (isAtStartPosition || transform))
                    CreateDecalOnTerrain((isAtStartPosition ? startPosition : transform->Position()) + offset, type);
            });
    }
}

// Makes room before adding. The loop matters when the player switches to a preset with a smaller
// pool: going from 20 stains to a limit of 10 removes 11, and the new one is the tenth.
void DecalManager::CreateDecalOnTerrain(Vector3f point, DecalType type) {
    while (m_stains.Count() > 0 && m_stains.Count() >= Decals().DecalPoolSize) RemoveOldest();
    const Stain stain = AcquireProjector();
    // Without an active terrain, the stain keeps the height it was given.
    if (const auto terrain = engine::Terrain::Active()) point.Y = terrain->HeightAt(point);
    stain->GetObject().SetPosition(point + Vector3f::up * m_decalProjectorOffset);
    stain->GetObject().SetEulerAngles({0, RandomUtils::GetRandomNumber(0.0f, 360.0f), 0});
    stain->Size = m_decalProjectorScale;
    stain->CullingAngle = m_cullingAngle;
    stain->Offset = m_meshOffset;
    stain->Sprite = m_pictures[size_t(GetUVRectangleIndexByDecalType(type))];
    const bool isFading = Decals().UseAlphaInDecals;
    // Alpha is set in both cases, because a reused projector may still be transparent from fading
    // out.
    stain->Color = ColorExt::SetAlpha(stain->Color, isFading ? 0 : 1);
    if (isFading) m_appearing.Add({stain, 0});
    m_stains.Add(stain);
}

DecalManager::Stain DecalManager::CreateProjector() const {
    return engine::Scene::Create("stain", m_root).Add<engine::Projector>();
}
DecalManager::Stain DecalManager::AcquireProjector() {
    if (m_idleStains.empty()) return CreateProjector(); // the old ones may still be fading out
    const Stain stain = m_idleStains.Last();
    m_idleStains.RemoveAt(m_idleStains.Count() - 1);
    stain->GetObject().SetActive(true);
    return stain;
}

// ---- Removing decals

void DecalManager::RemoveOldest() {
    // New stains are added at the end, so the first is the oldest.
    const Stain stain = m_stains[0];
    m_stains.RemoveAt(0);
    // A stain that is still appearing must leave that list, or Tick would fade it in and out at
    // once.
    m_appearing.RemoveAll([&](const Fading& fading) { return fading.Projector == stain; });
    if (Decals().UseAlphaInDecals)
        m_disappearing.Add({stain, m_disappearingTime});
    else
        ReleaseProjector(stain);
}

void DecalManager::ReleaseProjector(const Stain& stain) {
    stain->GetObject().SetActive(false);
    m_idleStains.Add(stain);
}

void DecalManager::Tick() {
    // LifeTime is the progress towards full visibility, so it counts up for appearing stains and
    // down for disappearing ones. With 3 of 4 seconds left, the alpha is 0.75.
    const auto fade = [](BXList<Fading>& decals, float seconds, float duration) {
        for (Fading& fading : decals) {
            fading.LifeTime += seconds;
            const float fraction = std::clamp(fading.LifeTime / duration, 0.0f, 1.0f);
            fading.Projector->Color = ColorExt::SetAlpha(fading.Projector->Color, fraction);
        }
    };
    fade(m_disappearing, -engine::Time::FrameTime(), m_disappearingTime);
    fade(m_appearing, engine::Time::FrameTime(), m_appearingTime);
    // The test also hands the projector back, so it has to run exactly once for each entry.
    m_disappearing.RemoveAll([&](const Fading& fading) {
        if (fading.LifeTime <= 0) ReleaseProjector(fading.Projector);
        return fading.LifeTime <= 0;
    });
    // Only the fading ends here; the stain stays in m_stains until RemoveOldest takes it.
    m_appearing.RemoveAll([&](const Fading& fading) { return fading.LifeTime >= m_appearingTime; });
}
