#pragma once

#include "screens/options/ChoicesSubpanel.h"
#include "screens/options/TouchTrial.h"

// How the player steers.

/// With which fingers. Those who have a keyboard or a gamepad can look up there what each key and button does, and try
/// them.
class SetControlTypeSubpanel final : public ChoicesSubpanel {
public:
    void Show() override;
    RECORD(SetControlTypeSubpanel)

private:
    BXList<int32_t> Choices() const override;
    void Describe(ChoiceItem& item) const override;
    void ShowState(ChoiceItem& item) const override;
    void Choose(int32_t value) override;
    void ShowMore(ChoiceItem& item) override;

    engine::Handle<engine::SceneObject> m_stick; // to try it, for fingers
};

/// What his fingers, mouse or stick do with the camera.
class SetCameraTypeSubpanel final : public ChoicesSubpanel {
    RECORD(SetCameraTypeSubpanel)

private:
    BXList<int32_t> Choices() const override;
    void Describe(ChoiceItem& item) const override;
    void ShowState(ChoiceItem& item) const override;
    void Choose(int32_t value) override;
};

/// Where the buttons lie under his thumb, from the next battle on.
class SetJoystickPanelVariantsSubpanel final : public ChoicesSubpanel {
public:
    void Show() override;
    RECORD(SetJoystickPanelVariantsSubpanel)

private:
    BXList<int32_t> Choices() const override;
    void Describe(ChoiceItem& item) const override;
    void ShowState(ChoiceItem& item) const override;
    void Choose(int32_t value) override;

    engine::Handle<ButtonsTrial> m_trial;
};
