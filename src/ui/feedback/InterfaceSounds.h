#pragma once

#include "engine/ui/Selectable.h"
#include "ui/panels/UIBehaviour.h"

// The clicks of screens.

/// Sounds when its control is clicked, as long as its panel is shown.
class InterfaceSoundBehaviour final : public BX::Core::Engine::UILegacy::UIBehaviourBase {
public:
    void OnInit() override;
    /// Plays the sound, also for what is pressed without a finger.
    void Play() const;
    RECORD(InterfaceSoundBehaviour)

private:
    void OnAppearStart() override;

    std::string m_soundName;
};

/// The same for a button of a canvas. No template has one yet.
class ButtonInterfaceSound final : public BX::Core::Engine::UILegacy::UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(ButtonInterfaceSound)

private:
    engine::Handle<engine::Button> m_button;
    std::string m_soundName;
};
