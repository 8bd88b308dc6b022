#pragma once

#include "engine/ui/Image.h"
#include "ui/panels/UIBehaviour.h"

/// Lets a button of the kit shine under the mouse and sink when it is pressed. Its pictures are named after the usual
/// one: "button_gold", "button_gold_hover", "button_gold_down".
class ButtonLook final : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(ButtonLook)

private:
    void Refresh();

    base::Ref<engine::Sprite> m_usual, m_shown;
};
