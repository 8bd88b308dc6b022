#include "screens/options/TouchTrial.h"

#include "base/Describe.h"
#include "engine/resources/Resources.h"
#include "engine/template/Instantiate.h"
#include "engine/ui/Image.h"
#include "engine/ui/Rectangle.h"
#include "ui/screens/PanelType.h"
#include "ui/screens/PanelTypeExt.h"

DESCRIBE(PracticeStick, Base<JoystickThumb>)
DESCRIBE(ButtonLayoutPreview, Base<UIBehaviourBase>, m_buttonPrototype, m_scale, m_names)

void PracticeStick::OnInit() {
    JoystickThumb::OnInit();
    m_restPosition = Stick().LocalPosition();
}

void PracticeStick::EventControlDown() {
    const Vector3f finger = Control()->Touch.WorldPosition;
    Stick().SetPosition({finger.X, finger.Y, Stick().Position().Z});
    JoystickThumb::EventControlDown();
    BeginTravel();
}

void PracticeStick::EventControlRelease() {
    JoystickThumb::EventControlRelease();
    m_down = false;
    GetObject().SetLocalPosition({});
    Stick().SetLocalPosition(m_restPosition);
}

/// Copies the layout of the battle screen.
void ButtonLayoutPreview::Refresh() {
    for (const auto& button : std::exchange(m_buttons, {})) {
        Panel()->TryRemoveBehavioursImmediate(*button);
        engine::Destroy(*button);
    }
    const std::string path = PanelTypeExt::GetPanelPath(PanelType::JoystickPanel, "UIFrontend");
    const auto screen = engine::Resources::Load<engine::SceneObject>(path);
    for (const std::string& name : m_names) AddButton(*screen->Find("actions/" + name));
}

void ButtonLayoutPreview::AddButton(const engine::SceneObject& original) {
    engine::SceneObject& button = engine::Instantiate(*m_buttonPrototype, {.Parent = GetObject()});
    button.SetName(original.Name());
    const auto from = original.Get<engine::Rectangle>(), to = button.Get<engine::Rectangle>();
    const auto scaled = [this](Vector2f offset) { return Vector2f{offset.X * m_scale, offset.Y * m_scale}; };
    to->SetAnchoredPosition(scaled(from->AnchoredPosition()));
    to->SetSizeDelta(scaled(from->SizeDelta()));
    if (const auto background = original.Get<engine::Image>(); background && background->Sprite)
        button.Get<engine::Image>()->Sprite = background->Sprite;
    const auto icon = original.Find("icon");
    const auto picture = icon ? icon->Get<engine::Image>() : nullptr;
    if (picture && picture->Sprite) button.Find("icon")->Get<engine::Image>()->Sprite = picture->Sprite;
    m_buttons.Add(button);
    Panel()->AddBehaviours(button);
}
