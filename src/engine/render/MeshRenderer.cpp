#include "engine/render/MeshRenderer.h"

#include "base/Describe.h"
#include "engine/render/DrawList.h"
#include "engine/render/FlatLook.h"
#include "engine/render/Quality.h"
#include "engine/render/Terrain.h"
#include "engine/scene/SceneObject.h"

namespace engine {

DESCRIBE(MeshRenderer, Base<Renderer>, Mesh)
DESCRIBE(SkinnedMeshRenderer, Base<MeshRenderer>, Bones, RootBone)

Bounds MeshRenderer::Box() const {
    const Affine& toWorld = GetObject().ToWorld();
    return Mesh ? Transformed(Mesh->Box(), toWorld) : Bounds{toWorld.Origin, {}};
}

/// The renderer's own alpha takes precedence over that of its material.
bool MeshRenderer::IsTransparent() const {
    static const PropertyBlock::Key alpha("_Alpha");
    const Material* material = FirstMaterial();
    const float* ownAlpha = Block().Find<float>(alpha);
    const float* fallback = material ? material->Values.Find<float>(alpha) : nullptr;
    return (material && material->GetShader().IsTransparent) || (ownAlpha ? *ownAlpha : fallback ? *fallback : 1) < 1;
}

bool MeshRenderer::IsSolid() const {
    return !IsTransparent() && (!FirstMaterial() || FirstMaterial()->GetShader().Kind == ShaderKind::Lit);
}

/// Returns the renderer's own texture, or else that of its material.
static base::Ref<Texture> TextureOf(const Renderer& renderer, const Material& material, PropertyBlock::Key key) {
    const auto* rendererTexture = renderer.Block().Find<base::Ref<Texture>>(key);
    return rendererTexture ? *rendererTexture : material.TextureOf(key);
}

void MeshRenderer::DrawWith(DrawList& list, const engine::Mesh& mesh, size_t firstBone) const {
    const size_t boneCount = list.Bones().size() - firstBone;
    for (size_t part = 0; part < mesh.Parts.size(); ++part) {
        const Material* material = Materials.empty() ? nullptr : Materials[std::min(part, Materials.size() - 1)].Get();
        const ShaderKind kind = material ? material->GetShader().Kind : ShaderKind::Lit;
        if (kind == ShaderKind::Picture || kind == ShaderKind::Text) {
            DrawFlat(list, mesh, part, *material);
            continue;
        }
        MeshLook look = LookOf(material, Block());
        if (Highlight) {
            look.Outline = Line::Width;
            look.OutlineColor = Highlight->Color;
            look.OutlineShowsThrough = Highlight->ShowsThrough;
        }
        DrawList::MeshPart meshPart{base::Ref(&mesh), part,       firstBone, boneCount, look, kind,
                                    IsTransparent(),  IsInstanced};
        if (kind == ShaderKind::Water) {
            meshPart.Reflection = TextureOf(*this, *material, "_ReflectionTex");
            meshPart.Refraction = TextureOf(*this, *material, "_RefractionTex");
        }
        list.AddMesh(std::move(meshPart), KnownOcclusionRole());
    }
}

void MeshRenderer::DrawFlat(DrawList& list, const engine::Mesh& mesh, size_t part, const Material& material) const {
    static const PropertyBlock::Key mainTexture("_MainTex");
    const base::Ref<Texture> texture = TextureOf(*this, material, mainTexture);
    if (!texture && material.GetShader().Kind == ShaderKind::Picture) return;
    list.AddFlatMesh(GetObject().ToWorld(), mesh, part, texture.Get(), TintOf(Color{}, &material, Block()));
}

void MeshRenderer::Draw(DrawList& list) const {
    const Affine& toWorld = GetObject().ToWorld();
    if (!Mesh || toWorld.X == Vector3f()) return; // an object scaled to zero would cost as much as any other
    list.AddBone(toWorld);
    DrawWith(list, *Mesh, list.Bones().size() - 1);
}

// ---- Meshes with bones

Bounds SkinnedMeshRenderer::Box() const {
    if (!HasBones()) return MeshRenderer::Box();
    std::optional<Bounds> all;
    for (size_t i = 0; i < Bones.size(); ++i) {
        const Bounds& box = Mesh->BoneBoxes()[i];
        if (!Bones[i] || box.Extents.sqrMagnitude() == 0) continue;
        const Bounds moved = Transformed(box, Bones[i]->ToWorld());
        all ? all->Enclose(moved) : void(all = moved);
    }
    return all.value_or(Bounds{GetObject().Position(), {}});
}

const engine::Mesh& SkinnedMeshRenderer::MeshFor(const DrawList& list) const {
    // The distance, in pixels, below which vertices may be merged. A picture drawn at a lower resolution is blurred
    // anyway.
    const float maxPixels = Quality::Current().MaxRenderHeight > 0 ? 3 : 1;
    const float pixel = list.PixelScale().SizeAt(Box().Center);
    // The mesh's own height, since the box of a character that is lying down is flat.
    const float height = 2 * Mesh->Box().Extents.Y * GetObject().ToWorld().Y.magnitude();
    const engine::Mesh& mesh = UsesSimpleMeshAt(height, pixel) ? *SimpleMesh : *Mesh;
    const auto& steps = engine::Mesh::LodCellSizes;
    const auto step = std::ranges::upper_bound(steps, maxPixels * pixel / height) - steps.begin();
    return step == 0 ? mesh : mesh.GetLod(step - 1);
}

/// The terrain's PixelError also limits the error of simplified characters.
bool SkinnedMeshRenderer::UsesSimpleMeshAt(float height, float pixel) const {
    constexpr float SimpleMeshError = 0.05f; // as a fraction of the height
    return SimpleMesh && SimpleMesh->BindPoses.size() == Bones.size() && Terrain::Active() &&
           height * SimpleMeshError < Terrain::Active()->PixelError * pixel;
}

void SkinnedMeshRenderer::Draw(DrawList& list) const {
    if (!HasBones()) return MeshRenderer::Draw(list);
    const size_t first = list.Bones().size();
    for (size_t i = 0; i < Bones.size(); ++i)
        list.AddBone((Bones[i] ? Bones[i]->ToWorld() : GetObject().ToWorld()) * Mesh->BindPoses[i]);
    DrawWith(list, MeshFor(list), first);
}

}
