#pragma once

#include "core/utils/Singleton.h"
#include "engine/render/DrawList.h"
#include "engine/render/GlyphSheet.h"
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

/// Lets the cameras draw what they see. Without a window nothing is drawn, and all else happens: what is visible, and
/// what cameras and renderers are told. The application takes it through each frame.
class Drawing final : public ITargetReader {
public:
    /// Throws InvalidOperationException when the machine can't draw; its text is for the player.
    explicit Drawing(SDL_Window* window);
    Drawing(const Drawing&) = delete;
    ~Drawing() override;
    static Drawing& Current() { return *BX::Core::SingletonManual<Drawing>::Instance(); }

    /// While nobody sees the window, all goes on as without one.
    void SetHidden(bool isHidden);
    void DrawFrame();
    /// Everything that was drawn since.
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
    /// Tells the triangles of all solid meshes that touch the box, in the world. What bends or has a Body is left out.
    using SeeTriangle = std::function<void(const std::array<Vector3f, 3>& triangle)>;
    void ForEachTriangle(const Bounds& box, const SeeTriangle& see) const;

    /// Makes what is otherwise made in the frame that needs it first: "Plain", "PlainPatches", "Snow" and "SnowPatches"
    /// for solid things, or all of them.
    void WarmUpShaders(std::string_view variant = {}) const;

    /// Brings the meshes of a model to the graphics card: otherwise the frame does so that shows it first.
    void Upload(const SceneObject& model) const;

    // What the DevGui calls, see GraphicsCard.
    void PrepareGui() const;
    void DrawGui(ImDrawData& content) const;
    void EndGui() const;

    GlyphSheet& Glyphs() noexcept { return m_glyphs; }
    /// The light and fog of the scene.
    const Atmosphere& Air() const;
    /// What the window shows, or a camera has drawn into its target. Empty without a window.
    Picture ReadScreen() const;
    Picture ReadTarget(const Texture& target) const override;

private:
    /// A renderer that the camera sees, with what its place in the order depends on.
    struct Seen;
    bool IsSeen() const noexcept { return m_card && !m_isHidden; }
    void ApplyEffects(const Camera& camera);
    void CollectSeen(Camera& camera);
    SceneView ViewOf(const Camera& camera);
    void AddLights(const Camera& camera, SceneView& view);
    void AddSunMaps(const Camera& camera, SceneView& view);
    void AddSurroundings(const Camera& camera, SceneView& view) const;
    void LookAround();
    void CollectCasters(const Camera& camera, const SceneView& view);

    GlyphSheet m_glyphs;
    PictureSheets m_pictures;
    std::vector<DrawList> m_casters; // of shadows, for each map of the sun
    const base::Ref<const Atmosphere> m_clearDay;
    std::vector<Camera*> m_cameras;
    Roster<Renderer> m_renderers;
    std::vector<Light*> m_lights;
    std::vector<WindZone*> m_winds;
    std::vector<ParticleSystem*> m_particles;
    std::vector<SceneAtmosphere*> m_atmospheres;
    std::vector<ReflectionProbe*> m_probes;
    size_t m_nextProbe = 0;
    int32_t m_frame = -1;                // that was drawn last
    std::vector<Renderer*> m_seen;       // by the camera that draws
    std::vector<Renderer*> m_seenWithin; // memory for one that draws meanwhile, as for a mirror
    float m_lowestSeen = 0;              // of their boxes, in the world

    // What one camera after the other uses. They keep their memory.
    std::vector<Seen> m_sorted;
    std::vector<SceneView::Fire> m_fires;
    std::vector<SceneView::SunMap> m_sunMaps;
    std::vector<Handle<Camera>> m_drawnCameras;

    const std::unique_ptr<GraphicsCard> m_card;
    bool m_isHidden = false;
    BX::Core::Registered<Drawing, ITargetReader> m_registered{*this};
};

}
