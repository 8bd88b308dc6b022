#include "screens/options/SwitchSubpanels.h"

#include "app/profile/Profile.h"
#include "base/Describe.h"

using ZR_Client::UI::Common::UISlideableToggleBehaviour;

DESCRIBE(VillageOptionsSubpanel, Base<Subpanel>, _playerTitleToggle, _snowEffectsToggle)
DESCRIBE(ParentalControlOptionsSubpanel, Base<Subpanel>, m_obsceneCensorEnabledToggle, m_goreEnabledToggle)

static MiscSettings& Settings() { return Profile::Instance().MiscSettings; }

/// Shows the current setting. Changes are applied and saved immediately.
static void Bind(Subscriptions& subscriptions, UISlideableToggleBehaviour& toggle, bool isOn, void (*set)(bool)) {
    toggle.SetInitialToggleValue(isOn);
    subscriptions.Add(toggle.EventToggleStateChanged, [set](bool isOnNow, UISlideableToggleBehaviour& switched) {
        set(isOnNow);
        switched.SetInitialToggleValue(isOnNow); // skips the animation
        Profile::Instance().SaveMiscSettings();
    });
}

void VillageOptionsSubpanel::OnInit() {
    Bind(m_subscriptions, *_playerTitleToggle, Settings().VillageTitleDisplayEnabled(),
         [](bool isOn) { Settings().SetVillageTitleDisplayEnabled(isOn); });
    Bind(m_subscriptions, *_snowEffectsToggle, Settings().VillageSnowEffectsEnabled(),
         [](bool isOn) { Settings().SetVillageSnowEffectsEnabled(isOn); });
}

void ParentalControlOptionsSubpanel::OnInit() {
    Bind(m_subscriptions, *m_obsceneCensorEnabledToggle, Settings().ObsceneCensorEnabled(),
         [](bool isOn) { Settings().SetObsceneCensorEnabled(isOn); });
    Bind(m_subscriptions, *m_goreEnabledToggle, Settings().BloodEnabled,
         [](bool isOn) { Settings().BloodEnabled = isOn; });
}
