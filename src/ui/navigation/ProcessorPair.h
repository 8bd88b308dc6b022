#pragma once

#include "ui/navigation/SimpleDirectionSelector.h"
#include "ui/navigation/UIBaseInputProcessor.h"
#include "ui/panels/UIBehaviour.h"

namespace ZR_Client::UI::Common {

/// The input processors of an area with its own navigation: Joystick for gamepads and the arrow keys, and Keyboard for
/// all other input, including touch and the mouse. Destroying the pair deinitialises them.
struct ProcessorPair final : IProcessorRegistrator {
    explicit ProcessorPair(JoystickInputController& input, const std::string& activateButton = GamepadAxis::ButtonA,
                           const std::string& axisX = GamepadAxis::SecondaryAxisX,
                           const std::string& axisY = GamepadAxis::SecondaryAxisY) {
        for (const auto& processor : {Joystick, Keyboard})
            processor->Init(input, base::Make<SimpleDirectionSelector>());
        Joystick->ActivateButton = activateButton;
        Joystick->AxisX = axisX;
        Joystick->AxisY = axisY;
    }
    ProcessorPair(const ProcessorPair&) = delete;
    ~ProcessorPair() override {
        for (const auto& processor : {Keyboard, Joystick}) processor->DeInit();
    }

    void RegisterOwner(const NavigablePanel& owner) override {
        for (const auto& processor : {Joystick, Keyboard}) processor->RegisterOwner(owner);
    }
    void DeregisterOwner(const NavigablePanel& owner) override {
        for (const auto& processor : {Keyboard, Joystick}) processor->DeregisterOwner(owner);
    }

    const base::Ref<UIBaseInputProcessor> Joystick = base::Make<UIJoystickProcessor>();
    const base::Ref<UIBaseInputProcessor> Keyboard = base::Make<UIKeyboardProcessor>();
};

/// For whole screens: uses the processors of UIManager, which are controlled by the primary stick.
class SimpleProcessorRegistrator final : public engine::Component, public IProcessorRegistrator {
public:
    void RegisterOwner(const NavigablePanel& owner) override;
    void DeregisterOwner(const NavigablePanel& owner) override;
    RECORD(SimpleProcessorRegistrator)
};

/// For panels that are controlled by a different stick.
class UniqueProcessorRegistrator final : public UIBehaviourBase, public IProcessorRegistrator {
public:
    void OnInit() override;
    void OnDeInit() override;
    void RegisterOwner(const NavigablePanel& owner) override;
    void DeregisterOwner(const NavigablePanel& owner) override;
    RECORD(UniqueProcessorRegistrator)

private:
    void OnCursorDeInited(CursorController&) { m_processors.reset(); }

    std::string m_axisX = "SecondaryAxisX", m_axisY = "SecondaryAxisY", m_activateButton = "ButtonA";
    std::unique_ptr<ProcessorPair> m_processors; // created on first use; they need the CursorController
};

}
