#include "engine/render/gl/GraphicsCard.h"

#include "base/Text.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/render/Camera.h"
#include "engine/render/Quality.h"
#include "engine/render/gl/GlContext.h"
#include "engine/render/gl/GuiPainter.h"
#include "engine/render/gl/Painter2D.h"
#include "engine/render/gl/PostEffectPainter.h"
#include "engine/render/gl/ScenePainter.h"

#include <SDL.h>

namespace engine {

namespace {
/// Everything that a picture depends on, apart from movement in the scene.
struct StaticView {
    explicit StaticView(const Camera& camera)
        : Camera(camera.Id()), WorldToPicture(camera.ProjectionMatrix() * Matrix::From(camera.View())),
          Quality(Quality::Current()) {}
    int32_t Camera;
    Matrix WorldToPicture;
    engine::Quality Quality;
    bool operator==(const StaticView&) const = default;
};
struct StaticPicture {
    StaticView View;
    GlTarget Picture;
};
}

struct GraphicsCard::State {
    explicit State(SDL_Window* window) : Window(window), Context(window) {}

    SDL_Window* const Window;
    const GlContext Context;
    int Interval = -1; // in refreshes of the display; -1 until the first picture
    GlTarget Screen{{1, 1}};
    Textures2D Textures;
    Painter2D Flat;
    std::optional<DepthTexture> Depths;       // created for the first soft content, which fades close to meshes
    std::optional<ScenePainter> Scene;        // created on demand; draws meshes and the sky
    std::optional<PostEffectPainter> Effects; // created for the first effect
    std::optional<GuiPainter> Gui;            // created on demand

    const GlTarget& TargetOf(const Camera& camera) {
        return camera.Target ? Textures.TargetOf(*camera.Target) : Screen;
    }

    std::optional<StaticPicture> Cached;

    bool IsWaiting = false; // true while a finished picture hasn't been shown yet
    void ShowLast() {
        if (!std::exchange(IsWaiting, false)) return;
        Screen.ShowInWindow();
        SDL_GL_SwapWindow(Window);
    }

    bool IsBegun = false; // true once this frame's picture is begun
    void Begin() {
        ShowLast();
        Screen.Use();
        glClearColor(0, 0, 0, 1);
        glClear(GL_COLOR_BUFFER_BIT);
        IsBegun = true;
    }
};

/// Returns the name of a software renderer, which may be behind another driver: "zink (llvmpipe (LLVM 15.0.6, 256
/// bits))". Otherwise empty.
static std::string_view SoftwareDriverIn(std::string_view renderer) {
    for (const std::string_view name : {"llvmpipe", "softpipe"})
        if (base::ToLower(renderer).find(name) != std::string::npos) return name;
    return {};
}

GraphicsCard::GraphicsCard(SDL_Window* window) : m_state(std::make_unique<State>(window)) {
    constexpr int32_t SimpleLevel = 1;
    const std::string_view name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    const std::string_view software = SoftwareDriverIn(name);
    DeviceFacts& facts = Device::Current().Facts;
    facts.Graphics = software.empty() ? name.substr(0, name.find(" (")) : software; // without the driver's versions
    facts.HasGraphicsChip = software.empty();
    if (!facts.HasGraphicsChip) Quality::SetLevel(SimpleLevel);
}
GraphicsCard::~GraphicsCard() = default;

void GraphicsCard::BeginFrame() {
    const Vector2i size = Screen::Current().Size();
    m_state->IsBegun = false;
    if (m_state->Screen.Size() == size) return;
    m_state->IsWaiting = false;
    m_state->Screen = GlTarget(size);
    m_state->Begin();
}

/// If this is false for all cameras, the window keeps its last picture, for example between a battle and the loading
/// screen after it.
static bool DrawsAnything(const Camera& camera, const DrawList& list) {
    const bool isFilled = camera.Clear == CameraClear::Color || camera.Clear == CameraClear::Sky;
    return !list.Runs().empty() || !list.Meshes().empty() || (isFilled && camera.Layers.Bits != 0);
}

void GraphicsCard::WarmUpShaders(std::string_view variant) {
    if (!m_state->Scene) m_state->Scene.emplace();
    m_state->Scene->WarmUp(variant);
}

void GraphicsCard::Upload(const Mesh& mesh) {
    if (!m_state->Scene) m_state->Scene.emplace();
    m_state->Scene->Upload(mesh);
}

/// Clears the part of the picture that the camera draws to.
static void Clear(const Camera& camera) {
    const Vector2i corner = camera.PixelCorner(), size = camera.PixelSize();
    glViewport(corner.X, corner.Y, size.X, size.Y);
    glScissor(corner.X, corner.Y, size.X, size.Y);
    glEnable(GL_SCISSOR_TEST);
    const bool isFilled = camera.Clear == CameraClear::Color || camera.Clear == CameraClear::Sky;
    const Color& color = camera.Background;
    glClearColor(color.Red * color.Opacity, color.Green * color.Opacity, color.Blue * color.Opacity, color.Opacity);
    if (camera.Clear != CameraClear::Nothing)
        glClear(GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT | (isFilled ? GL_COLOR_BUFFER_BIT : 0));
}

void GraphicsCard::Draw(const Camera& camera, const SceneView& view, const Content& content) {
    const DrawList& list = content.Visible;
    if (!camera.Target && !m_state->IsBegun && !DrawsAnything(camera, list)) return;
    m_state->Textures.Update(content.Pictures, content.Glyphs);
    const bool needsScene = !list.Meshes().empty() || view.HasSky;
    if (needsScene) {
        if (!m_state->Scene) m_state->Scene.emplace();
        m_state->Scene->DrawShadowMaps(view, content.Casters, m_state->Textures);
    }
    if (!camera.Target && !m_state->IsBegun) m_state->Begin();
    const GlTarget& target = m_state->TargetOf(camera);
    target.Use();
    Clear(camera);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    if (needsScene) m_state->Scene->Draw(view, list, target, m_state->Textures);

    const bool needsDepths = list.HasSoft() && camera.HasDepths && !list.Meshes().empty();
    if (needsDepths) {
        if (!m_state->Depths) m_state->Depths.emplace();
        m_state->Depths->CopyFrom(target);
    }
    if (list.HasSoft()) m_state->Flat.SetDepths(needsDepths ? &*m_state->Depths : nullptr, camera.ProjectionMatrix());
    m_state->Flat.Upload(list);
    size_t drawnRuns = 0;
    const auto drawFlat = [&](size_t end) {
        m_state->Flat.Draw(list, drawnRuns, end, view.WorldToPicture, m_state->Textures);
        drawnRuns = std::max(drawnRuns, end);
    };
    for (size_t i = 0; i < list.Meshes().size(); ++i) {
        const DrawList::MeshPart& part = list.Meshes()[i];
        if (!part.IsTransparent || part.Look.Tint.Opacity <= 0) continue;
        drawFlat(part.RunsBefore);
        m_state->Scene->DrawTransparent(list, i);
    }
    drawFlat(list.RunsBelowOutlines());
    if (view.HasOutlines && list.HasOutlines()) {
        if (camera.Clear == CameraClear::Nothing) glClear(GL_STENCIL_BUFFER_BIT); // otherwise, Clear(camera) did that
        m_state->Scene->DrawOutlines(view, list, target);
    }
    drawFlat(list.Runs().size());
    glDisable(GL_SCISSOR_TEST);
}

bool GraphicsCard::ShowCached(const Camera& camera) {
    const auto& cached = m_state->Cached;
    if (!camera.IsStatic || !cached) return false;
    const GlTarget& target = m_state->TargetOf(camera);
    if (cached->Picture.Size() != target.Size() || cached->View != StaticView(camera)) return false;
    if (!camera.Target) {
        m_state->ShowLast();
        m_state->IsBegun = true;
    }
    cached->Picture.CopyTo(target);
    return true;
}

void GraphicsCard::CachePicture(const Camera& camera) {
    auto& cached = m_state->Cached;
    if (!camera.IsStatic) {
        if (cached && cached->View.Camera == camera.Id()) cached.reset();
        return;
    }
    const GlTarget& target = m_state->TargetOf(camera);
    cached.emplace(StaticView(camera), GlTarget(target.Size(), /*hasDepthBuffer*/ false));
    target.CopyTo(cached->Picture);
}

PostEffectTarget& GraphicsCard::GetPostEffectTarget(const Camera& camera) {
    if (!m_state->Effects) m_state->Effects.emplace(m_state->Textures);
    m_state->Effects->Begin(m_state->TargetOf(camera), camera.ProjectionMatrix());
    return *m_state->Effects;
}

void GraphicsCard::PrepareGui() {
    if (!m_state->Gui) m_state->Gui.emplace();
}
void GraphicsCard::DrawGui(ImDrawData& content) const {
    m_state->ShowLast();
    m_state->Screen.Use();
    m_state->Gui->Draw(content);
}
void GraphicsCard::EndGui() { m_state->Gui.reset(); }

void GraphicsCard::ShowLast() { m_state->ShowLast(); }

/// With a software renderer, this would have to wait for the picture. So the game continues, and the picture is shown
/// before the next one begins.
void GraphicsCard::Show() {
    m_state->ShowLast();
    if (const int interval = Quality::Current().VerticalSync; std::exchange(m_state->Interval, interval) != interval)
        SDL_GL_SetSwapInterval(interval);
    m_state->IsWaiting = true;
    if (Device::Current().Facts.HasGraphicsChip)
        m_state->ShowLast();
    else
        glFlush();
    GlProgram::ReleaseCompiler(); // frees its memory if this frame has compiled programs
}

Picture GraphicsCard::ReadScreen() const { return m_state->Screen.Read(); }
Picture GraphicsCard::ReadTarget(const Texture& target) const { return m_state->Textures.TargetOf(target).Read(); }

}
