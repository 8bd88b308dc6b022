/*
 * Fills the pages for the input type, the camera and the battle buttons. Each page lists the
 * values of an enum as integers, looks up the picture and texts by that value, and marks the value
 * that is currently set. The first two pages change it through PlayerActions, the third writes it
 * to the profile directly. All three then save the misc settings, and the base class updates the
 * rows after Choose returns.
 */
#include "screens/options/ControlOptions.h"

#include "app/assets/AssetPathProvider.h"
#include "app/profile/Profile.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/actions/AccountActions.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/devices/CursorController.h"

DESCRIBE(SetControlTypeSubpanel, Base<ChoicesSubpanel>, m_stick)
DESCRIBE(SetCameraTypeSubpanel, Base<ChoicesSubpanel>)
DESCRIBE(SetJoystickPanelVariantsSubpanel, Base<ChoicesSubpanel>, m_trial)

static void Save() { Profile::Instance().SaveMiscSettings(); }

// The order of the result is the order of the rows. Names that share a number give one entry: 0,
// 1, 1, 2 becomes 0, 1, 2.
template <base::NamedEnum E> static BXList<int32_t> AllValues() {
    BXList<int32_t> all;
    for (const E value : base::EnumValues<E>())
        if (!all.Contains(int32_t(value))) all.Add(int32_t(value)); // some values have two names
    return all;
}

// ---- Input type

void SetControlTypeSubpanel::Show() {
    ChoicesSubpanel::Show();
    // Checked at each Show, because the player may have changed to another device since the last
    // one.
    m_stick->SetActive(CursorController::Instance().LastInputType() == CursorController::InputType::Touch);
}

BXList<int32_t> SetControlTypeSubpanel::GetChoices() const {
    BXList<int32_t> types = AllValues<InputType>();
    const CursorController::InputType input = CursorController::Instance().LastInputType();
    // Unless a gamepad was used last, only the types that fit the device remain. After touch input
    // the right side is true, so types that aren't touch types are removed. After other input it
    // is false, and the touch types are removed.
    types.RemoveAll([&](int32_t type) {
        if (input == CursorController::InputType::Gamepad) return false; // all are listed
        return IsTouchInput(InputType(type)) != (input == CursorController::InputType::Touch);
    });
    return types;
}

void SetControlTypeSubpanel::InitItem(ChoiceItem& item) const {
    item.SetLook(AssetPathProvider::ControlTypeIcon(item.Value), TextProvider::GetControlTypeName(item.Value),
                 TextProvider::GetControlTypeDescription(item.Value));
}
void SetControlTypeSubpanel::UpdateItem(ChoiceItem& item) const {
    // Only touch controls have to be chosen. Keyboards and gamepads always work.
    const auto type = InputType(item.Value);
    // A type that isn't a touch type gets neither the select button nor the mark, only the details
    // button, which opens the keyboard layout.
    item.SetChosen(type == PlayerSession().PlayerDesc.InputType, /*canBeChosen*/ IsTouchInput(type),
                   /*hasMore*/ !IsTouchInput(type));
}
void SetControlTypeSubpanel::Choose(int32_t value) {
    PlayerActions::ChangeInputType(InputType(value));
    Save();
}
void SetControlTypeSubpanel::ShowDetails(ChoiceItem&) {
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::KeyboardLayout);
}

// ---- Camera

BXList<int32_t> SetCameraTypeSubpanel::GetChoices() const { return AllValues<CameraInputType>(); }

void SetCameraTypeSubpanel::InitItem(ChoiceItem& item) const {
    // The description depends on the input device as well as on the camera type.
    const auto input = int32_t(CursorController::Instance().LastInputType());
    item.SetLook(AssetPathProvider::CameraTypeIcon(item.Value), TextProvider::GetCameraTypeName(item.Value),
                 TextProvider::GetCameraTypeDescription(item.Value, input));
}
void SetCameraTypeSubpanel::UpdateItem(ChoiceItem& item) const {
    item.SetChosen(CameraInputType(item.Value) == PlayerSession().PlayerDesc.CameraInputType);
}
void SetCameraTypeSubpanel::Choose(int32_t value) {
    PlayerActions::ChangeCameraInputType(CameraInputType(value));
    Save();
}

// ---- Battle buttons

void SetJoystickPanelVariantsSubpanel::Show() {
    ChoicesSubpanel::Show();
    m_trial->Refresh();
}

BXList<int32_t> SetJoystickPanelVariantsSubpanel::GetChoices() const { return AllValues<JoystickPanelVariant>(); }

void SetJoystickPanelVariantsSubpanel::InitItem(ChoiceItem& item) const {
    const auto variant = JoystickPanelVariant(item.Value);
    item.SetLook(AssetPathProvider::JoystickPanelVariantPreviewImage(variant),
                 TextProvider::GetJoystickPanelVariantName(variant),
                 TextProvider::GetJoystickPanelVariantDescription(variant));
}
void SetJoystickPanelVariantsSubpanel::UpdateItem(ChoiceItem& item) const {
    // Compares with the same profile field that Choose writes, so the mark moves with the next
    // UpdateItems.
    item.SetChosen(JoystickPanelVariant(item.Value) == Profile::Instance().MiscSettings.JoystickPanelVariant);
}
void SetJoystickPanelVariantsSubpanel::Choose(int32_t value) {
    // Stored before Refresh, so that a preview that reads the profile finds the new variant.
    Profile::Instance().MiscSettings.JoystickPanelVariant = JoystickPanelVariant(value);
    Save();
    m_trial->Refresh();
}
