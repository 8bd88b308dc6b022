#pragma once

#include "client/presentation/objects/location/BattleLocationRenderer.h"
#include "engine/physics/Collider2D.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/render/Terrain.h"
#include "engine/ui/Image.h"

#include <functional>

// Components that designers add to objects to change their materials or colours.

/// Has a material for each shader quality. BattleLocationRenderer selects it.
class DynamicMaterial : public engine::Component, public IDynamicMaterial {
public:
    struct ShaderQualityMaterialPair {
        ::ShaderQuality ShaderQuality{};
        base::Ref<engine::Material> Material;
        RECORD(ShaderQualityMaterialPair)
    };
    /// Does nothing if there is no material for this quality.
    void SetMaterialByShaderQuality(ShaderQuality quality) override;
    virtual void SetMaterial(base::Ref<engine::Material> material) = 0;
    RECORD(DynamicMaterial)

private:
    BXList<ShaderQualityMaterialPair> _shaderQualiyPairs;
};

/// Not used by any template yet.
class MeshRendererDynamicMaterial final : public DynamicMaterial {
public:
    void SetMaterial(base::Ref<engine::Material> material) override { _meshRenderer->Materials = {material}; }
    RECORD(MeshRendererDynamicMaterial)

private:
    engine::Handle<engine::MeshRenderer> _meshRenderer;
};

/// For a terrain, which is drawn in pieces. Not used by any template yet.
class TerrainDynamicMaterial final : public DynamicMaterial {
public:
    void SetMaterial(base::Ref<engine::Material> material) override;
    RECORD(TerrainDynamicMaterial)

private:
    engine::Handle<engine::Terrain> _terrain;
};

/// Gives the images, widgets or sprites below it copies of their materials, which can then be changed together. Not
/// used by any template yet.
class MaterialGroup final : public engine::Component {
public:
    /// MaskableGraphic stands for all widgets.
    INNER_FLAGS(ApplicationTargets, int32_t, Image = 1, MaskableGraphic = 2, SpriteRenderer = 4)

    void Init();
    /// Restores the original materials.
    void DeInit();
    void ForEachMaterial(const std::function<void(engine::Material& material)>& action) const;
    bool HasAnyFlag(ApplicationTargets flag) const { return (_applicationTargets & flag) != ApplicationTargets{}; }
    bool HasFlag(ApplicationTargets flag) const { return (_applicationTargets & flag) == flag; }
    RECORD(MaterialGroup)

private:
    using Material = base::Ref<engine::Material>;
    template <class Owner> struct Original {
        engine::Handle<Owner> Component;
        MaterialGroup::Material Material;
    };
    const Material& GetOrCreateCopy(const Material& original);

    ApplicationTargets _applicationTargets{};
    BXList<std::pair<Material, Material>> m_instances; // the original and its copy
    BXList<Original<engine::Widget>> m_widgets;
    BXList<Original<engine::SpriteRenderer>> m_sprites;
};

/// Gives the image of its object a material of its own.
class MaterialDuplicator final : public engine::Component {
public:
    void Init();
    void DeInit();
    RECORD(MaterialDuplicator)

private:
    void OnCreated() override {
        if (initOnAwake) Init();
    }
    void OnDestroyed() override {
        if (initOnAwake) DeInit();
    }

    bool initOnAwake = true; // otherwise its owner initialises it
    engine::Handle<engine::Image> m_image;
    base::Ref<engine::Material> m_sourceMaterial;
};

/// Colours the leaves of a tree. Not used by any template yet.
class TreeLeavesOptimizedPropertyBlock final : public engine::Component {
public:
    void SetColor(engine::Color color);
    RECORD(TreeLeavesOptimizedPropertyBlock)

private:
    void OnEnabled() override { UpdateColor(); }
    void UpdateColor() const;

    engine::Color m_color;
};

/// A dark surface that blocks touches of what is behind it. Its darkness and opacity can follow another sprite.
class SynchonizerSpritesColor final : public engine::Component {
public:
    /// If `syncSprite` is null, the surface follows no sprite. `isSyncPos` moves the surface's lower edge to the
    /// sprite's upper edge.
    void SetSyncSprite(engine::Handle<engine::SpriteRenderer> syncSprite, bool isSyncPos);
    void SyncPosition();
    /// Covers the whole screen.
    void SetScreenRect();
    void ResetToDefaultState();
    RECORD(SynchonizerSpritesColor)

private:
    void OnCreated() override;
    void OnLate() override;

    engine::Handle<engine::SpriteRenderer> m_sprite, m_syncSprite;
    engine::Handle<engine::BoxCollider2D> m_screenCollider;
    Vector3f m_defaultPosition, m_defaultBlackSpriteSize;
    Vector2f m_blockColliderSize;
};
