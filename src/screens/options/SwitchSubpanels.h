#pragma once

#include "ui/screens/Subpanel.h"
#include "ui/toggles/UISlideableToggleBehaviour.h"

// Pages with a few switches.

class VillageOptionsSubpanel final : public Subpanel {
public:
    void OnInit() override;
    RECORD(VillageOptionsSubpanel)

private:
    engine::Handle<ZR_Client::UI::Common::UISlideableToggleBehaviour> _playerTitleToggle, _snowEffectsToggle;
};

class ParentalControlOptionsSubpanel final : public Subpanel {
public:
    void OnInit() override;
    RECORD(ParentalControlOptionsSubpanel)

private:
    engine::Handle<ZR_Client::UI::Common::UISlideableToggleBehaviour> m_obsceneCensorEnabledToggle, m_goreEnabledToggle;
};
