#pragma once

#include "client/presentation/selection/BlinkEffectController.h"
#include "client/presentation/village/VillageBuildingRenderer.h"
#include "ui/locks/InputLocker.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/screens/PanelType.h"

/// Opens the screen of a building. The building flashes while the screen loads. Placed on the building's model in the
/// scene.
class VillageBuildingBehaviour final : public UIBehaviourBase, public IBlinkableRenderer, public ICustomLock {
public:
    void OnInit() override { m_blinkEffectController.Init(m_selectMaterial); }
    void OnDeInit() override { m_blinkEffectController.DeInit(); }
    void Tick() override;

    void ShowBuilding();
    /// Opens the screen without the flash. Returns false if another building is already being opened.
    bool ShowBuildingPanel();
    /// True if the tutorial has locked the building.
    bool Disabled() const;

    const BXList<engine::Handle<engine::Renderer>>& Renderers() const override { return m_building->Renderers(); }
    engine::Color BlinkColor() const override { return m_blinkColor; }
    float InvertBlinkTime() const override { return 1 / m_blinkTime; }
    RECORD(VillageBuildingBehaviour)

private:
    engine::Handle<VillageBuildingRenderer> m_building;
    PanelType m_panelType = PanelType::SmithPanel;
    std::string m_openSoundName = "click";
    std::string m_selectMaterial = "materials/selected/selected";
    engine::Color m_blinkColor{1, 0, 0, 1};
    float m_blinkTime = 1; // in seconds
    BlinkEffectController m_blinkEffectController;
};
