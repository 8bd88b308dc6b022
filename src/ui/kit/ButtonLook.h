#pragma once

#include "engine/ui/Image.h"
#include "ui/panels/UIBehaviour.h"

/// Changes the picture of a UI kit button while the mouse is over it or it is pressed. The picture names are derived
/// from the default one: "button_gold", "button_gold_hover", "button_gold_down".
class ButtonLook final : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(ButtonLook)

private:
    void Refresh();

    base::Ref<engine::Sprite> m_defaultSprite, m_shownSprite;
};
