#pragma once

#include "screens/options/ChoicesSubpanel.h"
#include "screens/options/TouchTrial.h"

// Pages for the controls.

/// The touch controls. Players with a keyboard or gamepad can look up what the keys and buttons do, and try them out.
class SetControlTypeSubpanel final : public ChoicesSubpanel {
public:
    void Show() override;
    RECORD(SetControlTypeSubpanel)

private:
    BXList<int32_t> GetChoices() const override;
    void InitItem(ChoiceItem& item) const override;
    void UpdateItem(ChoiceItem& item) const override;
    void Choose(int32_t value) override;
    void ShowDetails(ChoiceItem& item) override;

    engine::Handle<engine::SceneObject> m_stick; // lets the player try the touch controls
};

/// How touch, mouse and stick control the camera.
class SetCameraTypeSubpanel final : public ChoicesSubpanel {
    RECORD(SetCameraTypeSubpanel)

private:
    BXList<int32_t> GetChoices() const override;
    void InitItem(ChoiceItem& item) const override;
    void UpdateItem(ChoiceItem& item) const override;
    void Choose(int32_t value) override;
};

/// The layout of the battle buttons on touch screens. Used from the next battle on.
class SetJoystickPanelVariantsSubpanel final : public ChoicesSubpanel {
public:
    void Show() override;
    RECORD(SetJoystickPanelVariantsSubpanel)

private:
    BXList<int32_t> GetChoices() const override;
    void InitItem(ChoiceItem& item) const override;
    void UpdateItem(ChoiceItem& item) const override;
    void Choose(int32_t value) override;

    engine::Handle<ButtonLayoutPreview> m_trial;
};
