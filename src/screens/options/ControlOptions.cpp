#include "screens/options/ControlOptions.h"

#include "app/assets/AssetPathProvider.h"
#include "app/profile/Profile.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/deeds/AccountDeeds.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/devices/CursorController.h"

DESCRIBE(SetControlTypeSubpanel, Base<ChoicesSubpanel>, m_stick)
DESCRIBE(SetCameraTypeSubpanel, Base<ChoicesSubpanel>)
DESCRIBE(SetJoystickPanelVariantsSubpanel, Base<ChoicesSubpanel>, m_trial)

static void Save() { Profile::Instance().SaveMiscSettings(); }

template <base::NamedEnum E> static BXList<int32_t> AllOf() {
    BXList<int32_t> all;
    for (const E value : base::EnumValues<E>())
        if (!all.Contains(int32_t(value))) all.Add(int32_t(value)); // some values have two names
    return all;
}

// ---- Input type

void SetControlTypeSubpanel::Show() {
    ChoicesSubpanel::Show();
    m_stick->SetActive(CursorController::Instance().LastInputType() == CursorController::InputType::Touch);
}

BXList<int32_t> SetControlTypeSubpanel::Choices() const {
    BXList<int32_t> types = AllOf<InputType>();
    const CursorController::InputType input = CursorController::Instance().LastInputType();
    types.RemoveAll([&](int32_t type) {
        if (input == CursorController::InputType::Gamepad) return false;
        return IsTouchInput(InputType(type)) != (input == CursorController::InputType::Touch);
    });
    return types;
}

void SetControlTypeSubpanel::Describe(ChoiceItem& item) const {
    item.SetLook(AssetPathProvider::ControlTypeIcon(item.Value), TextProvider::GetControlTypeName(item.Value),
                 TextProvider::GetControlTypeDescription(item.Value));
}
void SetControlTypeSubpanel::ShowState(ChoiceItem& item) const {
    const auto type = InputType(item.Value);
    item.SetChosen(type == PlayersSession().PlayerDesc.InputType, IsTouchInput(type), !IsTouchInput(type));
}
void SetControlTypeSubpanel::Choose(int32_t value) {
    Deeds::ChangeInputType(InputType(value));
    Save();
}
void SetControlTypeSubpanel::ShowMore(ChoiceItem&) {
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::KeyboardLayout);
}

// ---- Camera

BXList<int32_t> SetCameraTypeSubpanel::Choices() const { return AllOf<CameraInputType>(); }

void SetCameraTypeSubpanel::Describe(ChoiceItem& item) const {
    const auto input = int32_t(CursorController::Instance().LastInputType());
    item.SetLook(AssetPathProvider::CameraTypeIcon(item.Value), TextProvider::GetCameraTypeName(item.Value),
                 TextProvider::GetCameraTypeDescription(item.Value, input));
}
void SetCameraTypeSubpanel::ShowState(ChoiceItem& item) const {
    item.SetChosen(CameraInputType(item.Value) == PlayersSession().PlayerDesc.CameraInputType);
}
void SetCameraTypeSubpanel::Choose(int32_t value) {
    Deeds::ChangeCameraInputType(CameraInputType(value));
    Save();
}

// ---- Battle buttons

void SetJoystickPanelVariantsSubpanel::Show() {
    ChoicesSubpanel::Show();
    m_trial->Refresh();
}

BXList<int32_t> SetJoystickPanelVariantsSubpanel::Choices() const { return AllOf<JoystickPanelVariant>(); }

void SetJoystickPanelVariantsSubpanel::Describe(ChoiceItem& item) const {
    const auto variant = JoystickPanelVariant(item.Value);
    item.SetLook(AssetPathProvider::JoystickPanelVariantPreviewImage(variant),
                 TextProvider::GetJoystickPanelVariantName(variant),
                 TextProvider::GetJoystickPanelVariantDescription(variant));
}
void SetJoystickPanelVariantsSubpanel::ShowState(ChoiceItem& item) const {
    item.SetChosen(JoystickPanelVariant(item.Value) == Profile::Instance().MiscSettings.JoystickPanelVariant);
}
void SetJoystickPanelVariantsSubpanel::Choose(int32_t value) {
    Profile::Instance().MiscSettings.JoystickPanelVariant = JoystickPanelVariant(value);
    Save();
    m_trial->Refresh();
}
