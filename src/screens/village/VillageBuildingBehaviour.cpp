#include "screens/village/VillageBuildingBehaviour.h"

#include "app/sound/SoundManager.h"
#include "base/Describe.h"
#include "client/presentation/village/VillageBuildingsRenderer.h"
#include "ui/manager/UIManager.h"
#include "ui/panels/FirstError.h"
#include "ui/screens/UIVillageFrontend.h"

DESCRIBE(VillageBuildingBehaviour, Base<UIBehaviourBase>, m_building, m_panelType, m_openSoundName, m_selectMaterial,
         m_blinkColor, m_blinkTime)

void VillageBuildingBehaviour::Tick() {
    if (m_blinkEffectController.Blink()) m_blinkEffectController.Tick();
}

/// Input is unblocked when the next screen appears.
void VillageBuildingBehaviour::ShowBuilding() {
    UIManager::BlockUI(UISpin::Mode::BlinkSelectedBuilding);
    if (SoundManager::Inited())
        SoundManager::Instance().PlayAudioClip(SoundLevel::InterfaceLevel, m_openSoundName, /*parentTransform*/ nullptr,
                                               /*followTransform*/ false, /*item*/ nullptr);
    m_blinkEffectController.StartBlink(engine::Handle<IBlinkableRenderer>(this, this));
    FirstError errors;
    bool isPanelOpening = false;
    errors.Try([&] { isPanelOpening = ShowBuildingPanel(); });
    if (!isPanelOpening) UIManager::UnblockUI();
    errors.Throw();
}

bool VillageBuildingBehaviour::ShowBuildingPanel() {
    auto* const screens = UIVillageFrontend::Current();
    return screens && screens->ShowBuildingPanel(m_panelType, m_building->VillageBuilding().BuildingType());
}

bool VillageBuildingBehaviour::Disabled() const {
    return m_building->VillageBuildingsRenderer().DisableBuildingTypes.Contains(
        m_building->VillageBuilding().BuildingType());
}
