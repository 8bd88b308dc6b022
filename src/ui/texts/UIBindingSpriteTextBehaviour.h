#pragma once

#include "engine/render/SpriteRenderer.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/SpriteText.h"

namespace ZR_Client::UI {

/// Keeps a text or sprite right behind that of its own object, whose width changes: an icon after an amount.
class UIBindingSpriteTextBehaviour : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnAppearFinish() { OnBoundsUpdate(); }
    void OnBoundsUpdate();
    RECORD(UIBindingSpriteTextBehaviour)

protected:
    using SpriteText = BX::Core::Engine::SpriteText;

    // What follows: the text, or else the sprite.
    engine::Handle<SpriteText> m_childSpriteText;
    engine::Handle<engine::SpriteRenderer> m_spriteRenderer;
    float m_offset = 0; // the gap, in the world
    bool m_isRightToLeft = false;

private:
    // What it follows.
    engine::Handle<SpriteText> m_currentSpriteText;
    engine::Handle<engine::SpriteRenderer> m_currentSpriteRenderer;
};

}
