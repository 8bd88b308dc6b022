#include "engine/render/Drawing.h"

#include "base/Unhandled.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/PictureEffect.h"
#include "engine/render/Quality.h"
#include "engine/render/ReflectionProbe.h"
#include "engine/render/SceneView.h"
#include "engine/render/Terrain.h"
#include "engine/render/Triangle.h"
#include "engine/render/gl/GraphicsCard.h"
#include "engine/routine/Time.h"
#include "engine/scene/IMover.h"
#include "engine/scene/SceneObject.h"

namespace engine {

struct Drawing::VisibleRenderer {
    int64_t Group;  // opaque first, then by sorting layer and order
    float Distance; // descending; negated for opaque objects, so that near ones come first and hide the rest
    int32_t Id;
    engine::Renderer* Renderer;
    bool operator<(const VisibleRenderer& other) const {
        if (Group != other.Group) return Group < other.Group;
        if (Distance != other.Distance) return Distance > other.Distance;
        return Id < other.Id;
    }
};

Drawing::Drawing(SDL_Window* window)
    : m_defaultAtmosphere(base::Make<Atmosphere>()), m_card(window ? std::make_unique<GraphicsCard>(window) : nullptr) {
}
Drawing::~Drawing() = default;

void Drawing::DrawFrame() {
    const bool isNew = std::exchange(m_frame, Time::Frame()) != Time::Frame(); // false if the same frame is drawn again
    if (isNew)
        for (ParticleSystem* particles : m_particles) particles->Advance(Time::FrameTime());
    // A copy, because subscribers to the cameras' events may add or remove cameras. It reuses the last frame's memory.
    std::vector<Handle<Camera>> cameras = std::exchange(m_drawnCameras, {});
    cameras.clear();
    const auto depthOf = [](const Handle<Camera>& camera) { return camera->Depth; };
    for (Camera* camera : m_cameras)
        cameras.insert(std::ranges::upper_bound(cameras, camera->Depth, {}, depthOf), *camera);
    if (DrawsPictures()) {
        if (isNew) UpdateReflectionProbes();
        m_card->BeginFrame();
    }
    for (const Handle<Camera>& camera : cameras)
        if (camera && camera->IsActiveAndEnabled()) base::Unhandled::RunVisual([&] { Draw(*camera); });
    m_drawnCameras = std::move(cameras);
}

void Drawing::Show() const {
    if (m_card) m_isHidden ? m_card->ShowLast() : m_card->Show();
}
void Drawing::Upload(const SceneObject& model) const {
    if (!DrawsPictures()) return;
    for (const auto& renderer : model.GetAllInChildren<MeshRenderer>(Inactive::Included))
        if (renderer->Mesh) m_card->Upload(*renderer->Mesh);
}

void Drawing::WarmUpShaders(std::string_view variant) const {
    if (m_card) m_card->WarmUpShaders(variant);
}
void Drawing::PrepareGui() const {
    if (m_card) m_card->PrepareGui();
}
void Drawing::DrawGui(ImDrawData& content) const {
    if (DrawsPictures()) m_card->DrawGui(content);
}
void Drawing::EndGui() const {
    if (m_card) m_card->EndGui();
}

/// Updates at most one probe per frame.
void Drawing::UpdateReflectionProbes() {
    bool hasDrawn = false;
    for (size_t i = 0; i < m_probes.size() && !hasDrawn; ++i)
        base::Unhandled::RunVisual([&] { hasDrawn = m_probes[++m_nextProbe % m_probes.size()]->DrawNextSide(); });
}

/// Returns how large a pixel is in the world.
static DrawList::Pixels PixelsOf(const Camera& camera) {
    const Transform& cameraTransform = camera.GetObject();
    const Matrix projection = camera.ProjectionMatrix();
    const bool isFlat = projection.At(3, 3) != 0; // orthographic: the size doesn't depend on the distance
    const Vector3f forward = cameraTransform.Forward();
    return {1 / (DrawList::Pixels::HalfHeight * projection.At(1, 1)),
            isFlat ? Plane{{}, 1} : Plane{forward, -Vector3f::Dot(forward, cameraTransform.Position())},
            cameraTransform.Position()};
}

/// `eye` is the camera's position. Distant trees have simpler meshes, and their shadows have to match what the camera
/// sees.
static DrawList::Pixels PixelsOf(const SceneView::ShadowMap& map, Vector3f eye) {
    const auto row = [&](int column) { return map.View.At(1, column); };
    return {1 / (DrawList::Pixels::HalfHeight * Vector3f(row(0), row(1), row(2)).magnitude()), Plane{{}, 1}, eye};
}

void Drawing::Draw(Camera& camera) {
    if (DrawsPictures() && m_card->ShowCached(camera)) return;
    camera.EventDraw.SafeInvoke(camera);
    CollectVisible(camera);
    if (DrawsPictures()) {
        if (!camera.m_list) camera.m_list = std::make_unique<DrawList>(m_pictures, m_glyphs);
        DrawList& list = *camera.m_list;
        list.Begin({camera.GetObject().Right(), camera.GetObject().Up()}, PixelsOf(camera), camera.FocusPoint);
        for (const Renderer* renderer : m_visibleRenderers) {
            if (renderer->SortingOrder > 0 && renderer->IsTransparent()) list.BeginAboveOutlines();
            renderer->Draw(list);
        }
        const SceneView view = ViewOf(camera);
        CollectCasters(camera, view);
        m_card->Draw(camera, view, {list, std::span(m_casters).first(view.ShadowMaps.size()), m_pictures, m_glyphs});
    }
    ApplyEffects(camera);
    if (DrawsPictures()) m_card->CachePicture(camera);
    camera.EventDrawn.SafeInvoke(camera);
}

Picture Drawing::ReadScreen() const { return m_card ? m_card->ReadScreen() : Picture(); }
Picture Drawing::ReadTarget(const Texture& target) const { return m_card ? m_card->ReadTarget(target) : Picture(); }

void Drawing::ApplyEffects(const Camera& camera) {
    if (!DrawsPictures()) return;
    const SceneObject& object = camera.GetObject();
    for (size_t i = 0; i < object.Components().size(); ++i) {
        Component& component = *object.Components()[i];
        if (auto* effect = dynamic_cast<IPostEffect*>(&component); effect && component.IsActiveAndEnabled())
            effect->OnPostProcess(m_card->GetPostEffectTarget(camera));
    }
}

const Atmosphere& Drawing::CurrentAtmosphere() const {
    const auto found = std::ranges::find_if(m_atmospheres.rbegin(), m_atmospheres.rend(),
                                            [](const SceneAtmosphere* scene) { return bool(scene->Atmosphere); });
    return found == m_atmospheres.rend() ? *m_defaultAtmosphere : *(*found)->Atmosphere;
}

void Drawing::Add(Renderer& renderer) { m_renderers.Add(renderer); }
void Drawing::Remove(Renderer& renderer) { m_renderers.Remove(renderer); }

void Drawing::CollectVisible(Camera& camera) {
    const auto planes = camera.Planes();
    const Affine view = camera.View();
    const int32_t frame = Time::Frame();
    const Vector3f eye = camera.GetObject().Position();
    float lowest = std::numeric_limits<float>::infinity();
    m_sortedRenderers.clear();
    for (Renderer* renderer : m_renderers) {
        const int32_t layer = renderer->GetObject().Layer();
        if (!camera.Layers.Has(layer)) continue;
        const Bounds box = renderer->Box();
        if (!CanSee(planes, box)) continue;
        if (const float reach = renderer->Reach();
            std::isfinite(reach) && Vector3f::Distance(box.ClosestPoint(eye), eye) > reach)
            continue;
        const Vector3f position = view.Point(box.Center);
        const float distance = position.Z, farthest = camera.LayerDistances[layer];
        if (farthest > 0 && (camera.AreDistancesSpherical ? position.magnitude() : distance) > farthest) continue;
        renderer->MarkSeen(frame);
        lowest = std::min(lowest, box.Center.Y - box.Extents.Y);
        const int64_t sorting = int64_t(renderer->SortingLayerNumber()) << 32;
        const bool isTransparent = renderer->IsTransparent();
        m_sortedRenderers.push_back({(int64_t(isTransparent) << 48) + sorting + renderer->SortingOrder,
                                     isTransparent ? distance : -distance, renderer->Id(), renderer});
    }
    std::sort(m_sortedRenderers.begin(), m_sortedRenderers.end());
    // A local list, because the events may draw other cameras, which overwrite m_visibleRenderers. The exchanges only
    // reuse memory.
    std::vector<Renderer*> visible = std::exchange(m_visibleRenderers, std::move(m_nestedRenderers));
    visible.clear();
    for (const VisibleRenderer& item : m_sortedRenderers) visible.push_back(item.Renderer);
    for (Renderer* renderer : visible) renderer->EventWillBeDrawn.SafeInvoke(camera);
    m_nestedRenderers = std::exchange(m_visibleRenderers, std::move(visible));
    m_lowestVisible = lowest;
}

// ---- The 3D scene

constexpr float ShadowMapDepth = 200; // in front of and behind its centre

/// The shadow map for the area in front of the camera, up to a distance. It moves in steps of whole texels, otherwise
/// the edges of shadows would crawl.
static SceneView::ShadowMap ShadowMapFor(const Camera& camera, Vector3f toSun, float distance) {
    constexpr int MapSide = 1024; // texels at the lowest resolution; the others are multiples of it
    const float reach = std::max(distance, 1.0f) / 2;
    const Transform& cameraTransform = camera.GetObject();
    const Quaternion lightRotation = Quaternion::LookRotation(-toSun);
    const Quaternion toLight = Inverse(lightRotation);
    Vector3f position = toLight * (cameraTransform.Position() + cameraTransform.Forward() * reach);
    const float step = 2 * reach / MapSide;
    position = {std::round(position.X / step) * step, std::round(position.Y / step) * step, position.Z};
    const Affine view{toLight * Vector3f::right, toLight * Vector3f::up, toLight * Vector3f::forward, -position};
    const float margin = std::max(0.09f, 1.25f * step);
    return {Matrix::Orthographic(reach, 1, -ShadowMapDepth, ShadowMapDepth) * Matrix::From(view), margin};
}

/// Each shadow map reaches two to three times as far as the previous one, so that the resolution of shadows is about
/// the same everywhere in the picture.
void Drawing::AddShadowMaps(const Camera& camera, SceneView& view) {
    static constexpr std::array<std::array<float, 4>, 4> Shares{
        {{1}, {0.33f, 1}, {0.14f, 0.38f, 1}, {0.07f, 0.2f, 0.47f, 1}}};
    const Quality& quality = Quality::Current();
    const int32_t count = std::clamp(quality.ShadowCascades, 1, 4);
    m_shadowMaps.clear();
    for (int32_t i = 0; i < count; ++i)
        m_shadowMaps.push_back(ShadowMapFor(camera, view.ToSun, quality.ShadowDistance * Shares[count - 1][i]));
    view.ShadowMaps = m_shadowMaps;
}

SceneView Drawing::ViewOf(const Camera& camera) {
    const Matrix projection = camera.ProjectionMatrix();
    const Transform& cameraTransform = camera.GetObject();
    const bool isFlat = projection.At(3, 3) != 0; // orthographic: all rays are parallel
    SceneView view{.WorldToPicture = projection * Matrix::From(camera.View()),
                   .Eye = cameraTransform.Position(),
                   .Forward = cameraTransform.Forward(),
                   .Right = isFlat ? Vector3f() : cameraTransform.Right() / projection.At(0, 0),
                   .Up = isFlat ? Vector3f() : cameraTransform.Up() / projection.At(1, 1),
                   .Aspect = camera.Aspect(),
                   .HasSky = camera.Clear == CameraClear::Sky,
                   .SkyTint = camera.SkyTint,
                   .HasFog = camera.HasFog,
                   .HasOutlines = camera.HasOutlines,
                   .FocusPoint = camera.FocusPoint,
                   .Atmosphere = base::Ref(&CurrentAtmosphere()),
                   .Time = float(Time::Game())};
    view.ToSun = view.Atmosphere->ToSun.normalized();
    view.Sun = view.Atmosphere->Sun;
    for (const WindZone* wind : m_winds) view.Wind += wind->GetObject().Forward() * wind->Strength;
    if (const Terrain* ground = Terrain::Active()) view.GrassWaving = ground->WavingGrassAmount;
    AddLights(camera, view);
    AddReflections(camera, view);
    return view;
}

void Drawing::AddReflections(const Camera& camera, SceneView& view) const {
    float nearest = std::numeric_limits<float>::infinity();
    for (const ReflectionProbe* probe : m_probes) {
        const float distance = (probe->GetObject().Position() - view.Eye).sqrMagnitude();
        const auto picture = probe->Picture();
        if (!picture || picture == camera.Target || distance >= nearest) continue;
        nearest = distance;
        view.ReflectionTexture = picture;
        view.ReflectionIntensity = probe->Intensity;
    }
}

void Drawing::AddLights(const Camera& camera, SceneView& view) {
    constexpr int32_t MaxFires = 8;
    const Quality& quality = Quality::Current();
    bool hasShadows = quality.Shadows != ShadowQuality::Off && quality.ShadowDistance > 0;
    m_fires.clear();
    for (const Light* light : m_lights) {
        if (!(light->Layers.Bits & camera.Layers.Bits)) continue;
        if (light->Kind == LightKind::Fire) {
            if (light->RenderMode != LightRenderMode::ForceVertex) // ForceVertex turns fires off
                m_fires.push_back({light->GetObject().Position(), light->Range, light->Color,
                                   light->RenderMode == LightRenderMode::ForcePixel});
            continue;
        }
        view.ToSun = -light->GetObject().Forward();
        view.Sun = light->Color;
        hasShadows = hasShadows && light->Shadows != ShadowQuality::Off;
    }
    if (hasShadows) AddShadowMaps(camera, view);
    const Vector3f middle = camera.GetObject().Position() + camera.GetObject().Forward() * 10;
    std::ranges::sort(m_fires, {}, [&](const SceneView::Fire& fire) {
        return std::pair(!fire.IsForced, (fire.Position - middle).sqrMagnitude());
    });
    const size_t count = std::clamp(quality.PixelLightCount, 0, MaxFires);
    view.Fires = std::span(m_fires).first(std::min(m_fires.size(), count));
}

static bool Touch(const Bounds& a, const Bounds& b) {
    const auto isNear = [&](float Vector3f::*axis) {
        return std::abs(a.Center.*axis - b.Center.*axis) <= a.Extents.*axis + b.Extents.*axis;
    };
    return isNear(&Vector3f::X) && isNear(&Vector3f::Y) && isNear(&Vector3f::Z);
}

/// Visits each triangle of the mesh that touches the box. All coordinates are in object space.
template <class Visitor> static void ForEachTriangleIn(const Bounds& box, const Mesh& mesh, const Visitor& visitor) {
    constexpr size_t GroupLength = 3 * Mesh::GroupSize;
    const Vector3f min = box.Min(), max = box.Max();
    for (size_t part = 0; part < mesh.Parts.size(); ++part) {
        const std::vector<uint32_t>& indices = mesh.Parts[part];
        const std::vector<Bounds>& groups = mesh.GroupBoxes(part);
        for (size_t group = 0; group < groups.size(); ++group) {
            if (!Touch(groups[group], box)) continue;
            const size_t end = std::min(indices.size(), (group + 1) * GroupLength);
            for (size_t i = group * GroupLength; i + 2 < end; i += 3) {
                std::array<Vector3f, 3> corners;
                for (size_t j = 0; j < 3; ++j) corners[j] = mesh.Vertices[indices[i + j]].Position;
                if (!IsOutside(corners, min, max)) visitor(corners);
            }
        }
    }
}

void Drawing::ForEachTriangle(const Bounds& box, const TriangleVisitor& visitor) const {
    for (const Renderer* renderer : m_renderers) {
        const auto* solid = dynamic_cast<const MeshRenderer*>(renderer);
        if (!solid || !solid->Mesh || !solid->Mesh->BindPoses.empty() || !solid->IsSolid()) continue;
        if (!Touch(solid->Box(), box) || solid->GetObject().GetInParents<IMover>()) continue;
        const Affine& toWorld = solid->GetObject().ToWorld();
        const Bounds localBox = Transformed(box, toWorld.Inverse()); // avoids transforming most triangles
        ForEachTriangleIn(localBox, *solid->Mesh, [&](std::array<Vector3f, 3> corners) {
            for (Vector3f& corner : corners) corner = toWorld.Point(corner);
            visitor(corners);
        });
    }
}

/// True if the shadow of the box may fall between the planes. `lowest` is the lowest height that it can fall to.
static bool CanShade(std::span<const Plane> planes, const Bounds& box, Vector3f toSun, float lowest) {
    const float drop = std::max(box.Center.Y + box.Extents.Y - lowest, 0.0f);
    const Vector3f fall = toSun * -std::min(ShadowMapDepth, drop / std::max(toSun.Y, 0.01f));
    const Bounds end{box.Center + fall, box.Extents};
    return std::ranges::all_of(planes, [&](const Plane& plane) {
        return CanSee({&plane, 1}, box) || CanSee({&plane, 1}, end);
    });
}

/// True if the box is inside all planes by at least a metre.
static bool LiesBetween(std::span<const Plane> planes, const Bounds& box) {
    return std::ranges::none_of(planes, [&](const Plane& plane) {
        const Plane outside{-plane.Normal, 1 - plane.Distance};
        return CanSee({&outside, 1}, box);
    });
}

/// Finds the renderers whose shadows are visible to the camera. Those completely inside a sharper shadow map are left
/// out of the others.
void Drawing::CollectCasters(const Camera& camera, const SceneView& view) {
    const auto cameraPlanes = camera.Planes();
    std::optional<std::array<Plane, 6>> sharperMapPlanes;
    while (m_casters.size() < view.ShadowMaps.size()) m_casters.emplace_back(m_pictures, m_glyphs);
    for (size_t i = 0; i < view.ShadowMaps.size(); ++i) {
        m_casters[i].Begin({}, PixelsOf(view.ShadowMaps[i], camera.GetObject().Position()));
        if (camera.m_list->Meshes().empty()) continue; // there is nothing that shadows could fall on
        const auto planes = PlanesOf(view.ShadowMaps[i].View);
        for (const Renderer* renderer : m_renderers) {
            if (!camera.Layers.Has(renderer->GetObject().Layer()) || !renderer->CastsShadow(view.ToSun)) continue;
            const Bounds box = renderer->Box();
            if (CanSee(planes, box) && CanShade(cameraPlanes, box, view.ToSun, m_lowestVisible) &&
                !(sharperMapPlanes && LiesBetween(*sharperMapPlanes, box)))
                renderer->Draw(m_casters[i]);
        }
        sharperMapPlanes = planes;
    }
}

}
