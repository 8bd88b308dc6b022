/*
 * Changes materials and colours on scene objects. The dynamic materials replace a material by
 * shader quality. MaterialGroup and MaterialDuplicator swap in copies on Init and put the
 * originals back on DeInit, so the two calls must come in pairs. The remaining components set a
 * colour directly: one through a renderer's property block, the other by copying it from another
 * sprite after each update.
 */
#include "client/presentation/utils/MaterialBehaviours.h"

#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "client/presentation/utils/PictureUtils.h"
#include "client/presentation/utils/ShaderUtils.h"
#include "core/diagnostics/Guards.h"
#include "engine/device/Screen.h"
#include "engine/render/TerrainPart.h"
#include "engine/scene/SceneObject.h"

using BX::Core::Engine::InitUtils;
using engine::Inactive;

DESCRIBE(DynamicMaterial::ShaderQualityMaterialPair, ShaderQuality, Material)
DESCRIBE(DynamicMaterial, Base<engine::Component>, _shaderQualiyPairs)
DESCRIBE(MeshRendererDynamicMaterial, Base<DynamicMaterial>, _meshRenderer)
DESCRIBE(TerrainDynamicMaterial, Base<DynamicMaterial>, _terrain)
DESCRIBE(MaterialGroup, Base<engine::Component>, _applicationTargets)
DESCRIBE(MaterialDuplicator, Base<engine::Component>, initOnAwake)
DESCRIBE(TreeLeavesOptimizedPropertyBlock, Base<engine::Component>, m_color)
DESCRIBE(SynchonizerSpritesColor, Base<engine::Component>, m_sprite, m_syncSprite, m_screenCollider)

void DynamicMaterial::SetMaterialByShaderQuality(ShaderQuality quality) {
    // If a quality is listed twice, the first entry wins.
    const auto pair = std::ranges::find(_shaderQualiyPairs, quality, &ShaderQualityMaterialPair::ShaderQuality);
    if (pair != _shaderQualiyPairs.end()) SetMaterial(pair->Material);
}

void TerrainDynamicMaterial::SetMaterial(base::Ref<engine::Material> material) {
    // Inactive pieces are included, so they have the right material when they are shown later.
    // Pieces of other kinds keep theirs.
    for (const auto& piece : _terrain->GetObject().GetAllInChildren<engine::TerrainPart>(Inactive::Included))
        if (piece->Kind == engine::TerrainPartKind::Ground) piece->Materials = {material};
}

// ---- Material groups

const MaterialGroup::Material& MaterialGroup::GetOrCreateCopy(const Material& original) {
    // Objects that shared a material also share its copy. Three images with the same material add
    // one entry to m_instances, and ForEachMaterial visits that copy once.
    for (const auto& [source, copy] : m_instances)
        if (source == original) return copy;
    m_instances.Add({original, ImageUtils::CopyOf(*original)});
    return m_instances.Last().second;
}

void MaterialGroup::Init() {
    InitUtils::ValidateInit(*this);
    for (const auto& widget : GetObject().GetAllInChildren<engine::Widget>(Inactive::Included)) {
        const bool isImage = bool(engine::As<engine::Image>(widget));
        // MaskableGraphic lets every widget through, images included; Image alone lets only images
        // through. With neither flag, the loop changes nothing.
        if (!HasFlag(ApplicationTargets::MaskableGraphic) && !(isImage && HasFlag(ApplicationTargets::Image))) continue;
        // Remembers the widget's own field, not the result of MaterialOf, so that DeInit puts back
        // exactly what was there.
        m_widgets.Add({widget, widget->Material});
        widget->Material = GetOrCreateCopy(ImageUtils::MaterialOf(*widget));
    }
    if (!HasFlag(ApplicationTargets::SpriteRenderer)) return;
    for (const auto& sprite : GetObject().GetAllInChildren<engine::SpriteRenderer>(Inactive::Included)) {
        // Only the first material of a sprite is replaced, so a sprite without materials has
        // nothing to copy or restore.
        if (sprite->Materials.empty()) continue;
        m_sprites.Add({sprite, sprite->Materials[0]});
        sprite->Materials[0] = GetOrCreateCopy(sprite->Materials[0]);
    }
}

void MaterialGroup::DeInit() {
    InitUtils::ValidateDeInit(*this);
    // Widgets and sprites may have been destroyed since Init, hence the checks on the handles.
    for (const auto& [widget, material] : m_widgets)
        if (widget) widget->Material = material;
    for (const auto& [sprite, material] : m_sprites)
        if (sprite) sprite->Materials[0] = material;
    m_widgets.Clear();
    m_sprites.Clear();
    m_instances.Clear();
}

void MaterialGroup::ForEachMaterial(const std::function<void(engine::Material&)>& action) const {
    for (const auto& [original, copy] : m_instances) action(*copy);
}

void MaterialDuplicator::Init() {
    InitUtils::ValidateInit(*this);
    m_image = GetObject().Get<engine::Image>();
    BX::Core::ReferenceTypeGuard::ShouldNotBeNull(m_image, "Image");
    // Has to be saved before the next line overwrites it, as DeInit restores the image from here.
    m_sourceMaterial = m_image->Material;
    m_image->Material = ImageUtils::CopyOf(*ImageUtils::MaterialOf(*m_image));
}
void MaterialDuplicator::DeInit() {
    InitUtils::ValidateDeInit(*this);
    if (m_image) m_image->Material = m_sourceMaterial;
    m_image = nullptr;
    m_sourceMaterial = nullptr;
}

// ---- Colours

void TreeLeavesOptimizedPropertyBlock::SetColor(engine::Color color) {
    m_color = color;
    UpdateColor();
}
void TreeLeavesOptimizedPropertyBlock::UpdateColor() const {
    engine::PropertyBlock& block = GetObject().Get<engine::Renderer>()->Block();
    // Clearing drops any other property set in this block, so the colour is the only override
    // left. The material itself isn't touched, and other objects that use it keep their colour.
    block.Clear();
    block.SetColor(ShaderUtils::ColorID, m_color);
}

void SynchonizerSpritesColor::OnCreated() {
    // These three values are what ResetToDefaultState returns to, so they are read before
    // SetScreenRect can change them.
    m_defaultPosition = GetObject().LocalPosition();
    m_defaultBlackSpriteSize = m_sprite->GetObject().LocalScale();
    m_blockColliderSize = m_screenCollider->Size;
}
void SynchonizerSpritesColor::OnLate() {
    if (m_syncSprite) m_sprite->Color = m_syncSprite->Color;
}
void SynchonizerSpritesColor::SetSyncSprite(engine::Handle<engine::SpriteRenderer> syncSprite, bool isSyncPos) {
    m_syncSprite = std::move(syncSprite);
    if (m_syncSprite && isSyncPos) SyncPosition();
}
void SynchonizerSpritesColor::SyncPosition() {
    Vector3f position = m_sprite->GetObject().Position();
    // Adding both half heights puts the edges together. If the other sprite is at 2 with a half
    // height of 1, and the surface has a half height of 3, the centre goes to 6 and both edges
    // meet at 3. m_syncSprite must be set; SetSyncSprite checks this before it calls.
    position.Y = m_syncSprite->GetObject().Position().Y + m_sprite->Box().Extents.Y + m_syncSprite->Box().Extents.Y;
    m_sprite->GetObject().SetPosition(position);
}
void SynchonizerSpritesColor::SetScreenRect() {
    const int32_t height = engine::Screen::Current().Size().Y;
    // The division is between integers: a height of 1080 gives 27, and 750 gives 18. The scale
    // below divides as float, so 1080 gives 36.
    m_screenCollider->Size.Y = float(height / 40); // more than enough: the screen shows about 7 world units
    Vector3f position = GetObject().LocalPosition();
    position.Y = 0; // the middle of the camera's view, where the parent is
    GetObject().SetLocalPosition(position);
    Vector3f scale = m_sprite->GetObject().LocalScale();
    scale.Y = float(height) / 30;
    m_sprite->GetObject().SetLocalScale(scale);
}
void SynchonizerSpritesColor::ResetToDefaultState() {
    GetObject().SetLocalPosition(m_defaultPosition);
    m_sprite->GetObject().SetLocalScale(m_defaultBlackSpriteSize);
    m_screenCollider->Size = m_blockColliderSize;
    // From here on OnLate copies no colour, and the sprite keeps the last one it got.
    m_syncSprite = nullptr;
}
