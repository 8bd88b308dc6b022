#include "ui/kit/ButtonLook.h"

#include "app/assets/SpriteLoading.h"
#include "base/Describe.h"
#include "ui/touch/Control.h"

DESCRIBE(ButtonLook, Base<UIBehaviourBase>)

void ButtonLook::OnInit() {
    for (ActionNative<>* event :
         {&Control()->EventHoverIn, &Control()->EventHoverOut, &Control()->EventDown, &Control()->EventPostRelease})
        m_subscriptions.Add(*event, Method<&ButtonLook::Refresh>(this));
}

void ButtonLook::Refresh() {
    const auto image = GetObject().Get<engine::Image>();
    if (image->Sprite != m_shownSprite) m_defaultSprite = image->Sprite; // other code has changed the picture
    const std::string state = Control()->Pressed() ? "_down" : Control()->Hover() ? "_hover" : "";
    const bool isKitButton = m_defaultSprite && m_defaultSprite->Name().starts_with("button_");
    if (!isKitButton) return;
    m_shownSprite =
        state.empty() ? m_defaultSprite : SpriteLoading::LoadSprite("gui/kit/" + m_defaultSprite->Name() + state);
    image->Sprite = m_shownSprite;
}
