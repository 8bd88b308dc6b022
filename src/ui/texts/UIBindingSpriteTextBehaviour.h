#pragma once

#include "engine/render/SpriteRenderer.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/SpriteText.h"

namespace ZR_Client::UI {

/// Places another text or sprite directly after this object's own, however wide that is: for example, an icon after an
/// amount.
class UIBindingSpriteTextBehaviour : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnAppearFinish() { OnBoundsUpdate(); }
    void OnBoundsUpdate();
    RECORD(UIBindingSpriteTextBehaviour)

protected:
    using SpriteText = BX::Core::Engine::SpriteText;

    // The follower: the text if it is set, otherwise the sprite.
    engine::Handle<SpriteText> m_childSpriteText;
    engine::Handle<engine::SpriteRenderer> m_spriteRenderer;
    float m_offset = 0; // the gap, in world units
    bool m_isRightToLeft = false;

private:
    // The text or sprite on the same object as this component.
    engine::Handle<SpriteText> m_currentSpriteText;
    engine::Handle<engine::SpriteRenderer> m_currentSpriteRenderer;
};

}
