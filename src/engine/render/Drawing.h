#pragma once

#include "core/utils/Singleton.h"
#include "engine/render/DrawList.h"
#include "engine/render/GlyphAtlas.h"
#include "engine/render/SceneView.h"
#include "engine/scene/Roster.h"

struct ImDrawData;
struct SDL_Window;

namespace engine {

class Atmosphere;
class Camera;
class GraphicsCard;
class Light;
class ParticleSystem;
class ReflectionProbe;
class Renderer;
class SceneAtmosphere;
class WindZone;

/// Draws the scene with all cameras. Without a window nothing is drawn, but everything else works as usual: visibility,
/// and the events of cameras and renderers. The application calls it in each frame.
class Drawing final : public ITargetReader {
public:
    /// Throws InvalidOperationException, with a message for the player, if the machine lacks the graphics support.
    explicit Drawing(SDL_Window* window);
    Drawing(const Drawing&) = delete;
    ~Drawing() override;
    static Drawing& Current() { return *BX::Core::SingletonManual<Drawing>::Instance(); }

    /// While this is set, frames aren't drawn, and everything works as if there were no window.
    void SetHidden(bool isHidden) { m_isHidden = isHidden; }
    void DrawFrame();
    /// Shows the finished frame in the window. With a software renderer, it appears during the next frame, even if that
    /// one isn't drawn.
    void Show() const;
    void Draw(Camera& camera);

    void Add(Camera& camera) { m_cameras.push_back(&camera); }
    void Remove(Camera& camera) { std::erase(m_cameras, &camera); }
    void Add(Renderer& renderer);
    void Remove(Renderer& renderer);
    void Add(Light& light) { m_lights.push_back(&light); }
    void Remove(Light& light) { std::erase(m_lights, &light); }
    void Add(WindZone& wind) { m_winds.push_back(&wind); }
    void Remove(WindZone& wind) { std::erase(m_winds, &wind); }
    void Add(SceneAtmosphere& atmosphere) { m_atmospheres.push_back(&atmosphere); }
    void Remove(SceneAtmosphere& atmosphere) { std::erase(m_atmospheres, &atmosphere); }

    void Add(ReflectionProbe& probe) { m_probes.push_back(&probe); }
    void Remove(ReflectionProbe& probe) { std::erase(m_probes, &probe); }

    void Add(ParticleSystem& particles) { m_particles.push_back(&particles); }
    void Remove(ParticleSystem& particles) { std::erase(m_particles, &particles); }

    const std::vector<Camera*>& Cameras() const noexcept { return m_cameras; }
    using TriangleVisitor = std::function<void(const std::array<Vector3f, 3>& triangle)>;
    /// Visits each triangle of the opaque meshes that touches the box. All coordinates are in world space. Skips meshes
    /// with bones and objects that move by themselves.
    void ForEachTriangle(const Bounds& box, const TriangleVisitor& visitor) const;

    /// Compiles shaders for opaque objects in advance instead of in the first frame that needs them. `variant` is
    /// "Plain", "PlainPatches", "Snow" or "SnowPatches", or empty for all four. Patches are small differences in the
    /// brightness of the ground.
    void WarmUpShaders(std::string_view variant = {}) const;

    /// Uploads the meshes of a model to the graphics card in advance instead of in the first frame that shows it.
    void Upload(const SceneObject& model) const;

    // Called by DevGui, see GraphicsCard.
    void PrepareGui() const;
    void DrawGui(ImDrawData& content) const;
    void EndGui() const;

    GlyphAtlas& Glyphs() noexcept { return m_glyphs; }
    /// The current light and fog of the scene.
    const Atmosphere& CurrentAtmosphere() const;
    /// Returns the content of the window, or of a camera's target texture. Empty if there is no window.
    Picture ReadScreen() const;
    Picture ReadTarget(const Texture& target) const override;

private:
    /// A renderer that the camera sees, with its sort key.
    struct VisibleRenderer;
    bool DrawsPictures() const noexcept { return m_card && !m_isHidden; }
    void ApplyEffects(const Camera& camera);
    void CollectVisible(Camera& camera);
    SceneView ViewOf(const Camera& camera);
    void AddLights(const Camera& camera, SceneView& view);
    void AddShadowMaps(const Camera& camera, SceneView& view);
    void AddReflections(const Camera& camera, SceneView& view) const;
    void UpdateReflectionProbes();
    void CollectCasters(const Camera& camera, const SceneView& view);

    GlyphAtlas m_glyphs;
    SpriteAtlas m_pictures;
    std::vector<DrawList> m_casters; // the shadow casters for each shadow map
    const base::Ref<const Atmosphere> m_defaultAtmosphere;
    std::vector<Camera*> m_cameras;
    Roster<Renderer> m_renderers;
    std::vector<Light*> m_lights;
    std::vector<WindZone*> m_winds;
    std::vector<ParticleSystem*> m_particles;
    std::vector<SceneAtmosphere*> m_atmospheres;
    std::vector<ReflectionProbe*> m_probes;
    size_t m_nextProbe = 0;
    int32_t m_frame = -1;                      // the last one drawn
    std::vector<Renderer*> m_visibleRenderers; // to the current camera
    std::vector<Renderer*> m_nestedRenderers;  // memory for a nested camera, such as a mirror's
    float m_lowestVisible = 0;                 // the bottom of the lowest visible box

    // Temporary lists, kept to reuse their memory. All cameras share them, one after the other.
    std::vector<VisibleRenderer> m_sortedRenderers;
    std::vector<SceneView::Fire> m_fires;
    std::vector<SceneView::ShadowMap> m_shadowMaps;
    std::vector<Handle<Camera>> m_drawnCameras;

    const std::unique_ptr<GraphicsCard> m_card;
    bool m_isHidden = false;
    BX::Core::Registered<Drawing, ITargetReader> m_registered{*this};
};

}
