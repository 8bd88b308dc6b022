#pragma once

#include "engine/render/SpriteRenderer.h"
#include "ui/bars/UIProgressBarBase.h"

namespace BX::Core::Engine::UILegacy {

/// A bar of a sprite, in the scene or on a canvas. Init throws AssertionException when there is none.
class UIProgressBarBehaviour : public UIProgressBarBase {
public:
    void UpdateProgress() override;
    RECORD(UIProgressBarBehaviour)

protected:
    engine::SpriteRenderer& Renderer();

    engine::Handle<engine::SpriteRenderer> m_progressBar; // that of its own object, unless designers chose another
    engine::Handle<engine::Image> m_image;                // in its place, on a canvas

private:
    engine::Handle<engine::SpriteRenderer> m_renderer;
};

}

using BX::Core::Engine::UILegacy::UIProgressBarBehaviour;
