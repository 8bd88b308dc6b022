#pragma once

#include "engine/render/SpriteRenderer.h"
#include "ui/bars/UIProgressBarBase.h"

namespace BX::Core::Engine::UILegacy {

/// A progress bar with a sprite in the scene or an image on a canvas. Init throws AssertionException if it has neither.
class UIProgressBarBehaviour : public UIProgressBarBase {
public:
    void UpdateProgress() override;
    RECORD(UIProgressBarBehaviour)

protected:
    engine::SpriteRenderer& Renderer();

    engine::Handle<engine::SpriteRenderer> m_progressBar; // null: the sprite on the same object
    engine::Handle<engine::Image> m_image;                // used instead on a canvas

private:
    engine::Handle<engine::SpriteRenderer> m_renderer; // the sprite in use
};

}

using BX::Core::Engine::UILegacy::UIProgressBarBehaviour;
