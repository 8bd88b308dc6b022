#pragma once

#include "engine/ui/Selectable.h"
#include "ui/panels/UIBehaviour.h"

// Sounds for clicks.

/// Plays a sound when its control is clicked while the panel is shown.
class InterfaceSoundBehaviour final : public BX::Core::Engine::UILegacy::UIBehaviourBase {
public:
    void OnInit() override;
    /// Also called by code that simulates a click.
    void Play() const;
    RECORD(InterfaceSoundBehaviour)

private:
    void OnAppearStart() override;

    std::string m_soundName;
};

/// Plays a sound when a canvas button is clicked. Not used by any template yet.
class ButtonInterfaceSound final : public BX::Core::Engine::UILegacy::UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(ButtonInterfaceSound)

private:
    engine::Handle<engine::Button> m_button;
    std::string m_soundName;
};
