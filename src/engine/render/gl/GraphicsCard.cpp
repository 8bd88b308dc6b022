#include "engine/render/gl/GraphicsCard.h"

#include "engine/app/Window.h"
#include "engine/device/Screen.h"
#include "engine/render/Camera.h"
#include "engine/render/gl/FlatPainter.h"
#include "engine/render/gl/GlContext.h"

#include <SDL.h>

namespace engine {

struct GraphicsCard::State {
    explicit State(SDL_Window* window) : Window(window), Context(window) {}

    SDL_Window* const Window;
    const GlContext Context;
    GlTarget Screen{{1, 1}};
    FlatTextures Textures;
    FlatPainter Flat;
};

GraphicsCard::GraphicsCard(Window& window) : m_state(std::make_unique<State>(window.Native())) {}
GraphicsCard::~GraphicsCard() = default;

void GraphicsCard::BeginFrame() {
    const Vector2i size = Screen::Current().Size();
    if (m_state->Screen.Size() != size) m_state->Screen = GlTarget(size);
    m_state->Screen.Use();
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
}

/// The part of the picture that the camera draws, as it has to be before.
static void Clear(const Camera& camera) {
    const Vector2i corner = camera.PixelCorner(), size = camera.PixelSize();
    glViewport(corner.X, corner.Y, size.X, size.Y);
    glScissor(corner.X, corner.Y, size.X, size.Y);
    glEnable(GL_SCISSOR_TEST);
    const bool isFilled = camera.Clear == CameraClear::Color || camera.Clear == CameraClear::Sky;
    const Color& color = camera.Background;
    glClearColor(color.Red * color.Opacity, color.Green * color.Opacity, color.Blue * color.Opacity, color.Opacity);
    if (camera.Clear != CameraClear::Nothing) glClear(GL_DEPTH_BUFFER_BIT | (isFilled ? GL_COLOR_BUFFER_BIT : 0));
}

void GraphicsCard::Draw(const Camera& camera, const DrawList& list, PictureSheets& pictures, GlyphSheet& glyphs) {
    m_state->Textures.Update(pictures, glyphs);
    const GlTarget& target = camera.Target ? m_state->Textures.TargetOf(*camera.Target) : m_state->Screen;
    target.Use();
    Clear(camera);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    m_state->Flat.Draw(list, camera.ProjectionMatrix() * Matrix::From(camera.View()), m_state->Textures);
    glDisable(GL_SCISSOR_TEST);
}

void GraphicsCard::Show() {
    m_state->Screen.ShowInWindow();
    SDL_GL_SwapWindow(m_state->Window);
}

Picture GraphicsCard::ReadScreen() const { return m_state->Screen.Read(); }
Picture GraphicsCard::ReadTarget(const Texture& target) const { return m_state->Textures.TargetOf(target).Read(); }

}
