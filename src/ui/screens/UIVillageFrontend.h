#pragma once

#include "ui/manager/UIServices.h"
#include "ui/devices/NavigationReference.h"
#include "ui/screens/ZRPanelContainer.h"

/// What the player has gone into.
struct VillageNavigationInfo {
    VillageBuildingType SelectedBuilding{}; ///< whose interior the scene shows
};

/// A screen of the village.
struct IVillagePanel : ZR_Client::UI::IAnimatedObjects {
    /// While it is there, the player can move the camera.
    virtual bool IsCameraActive() const = 0;
    virtual bool IsAnimShow() const = 0;
    /// It is that of one building.
    virtual bool IsBuildingPanel() const = 0;
};

/// The village's main screen and those of its buildings. The scene goes into a building and out of it just before the
/// screen shows.
class UIVillageFrontend final : public ZRPanelContainer<UIVillageFrontend>, public ZR_Client::UI::IAnimatedObjects {
public:
    /// At the end of each switch. The panel may be none.
    static inline ActionNative<engine::Handle<Panel>> EventPanelShown;

    VillageNavigationInfo Navigation;

    /// None where there is no village.
    static UIVillageFrontend* Current();

    void DeInit() override;
    /// False while another screen is on its way: then nothing happens.
    bool ShowBuildingPanel(PanelType type, VillageBuildingType building);
    void BackToFirstPanel(OnShown callback = nullptr) override;
    /// Nothing lies behind the first panel.
    void BackToPanel(int32_t count, OnShown callback = nullptr) override;

    // Counted: as often as they were hidden, they have to be shown.
    void HideAllAnimatedObjects() override;
    void ShowAllAnimatedObjects() override;
    RECORD(UIVillageFrontend)

private:
    enum class Scene { Stays, GoesIn, GoesOut };

    void OnStartShowPanelAsync() override;
    void OnFinishShowPanelAsync(bool isAborted) override;
    engine::Routine<> ShowNextPanelAsync() override;
    IVillagePanel* VillagePanel() const { return dynamic_cast<IVillagePanel*>(CurrentPanel().Get()); }
    void SetCameraInput(bool isEnabled);
    void ChangeScene();

    base::Ref<ZR_Client::UI::NavigationReference> _navigation; // its blocks end with the village

    Scene m_nextScene = Scene::Stays; // when the next panel shows
    VillageBuildingType m_building{}; // that was opened last
    int32_t m_animatedObjectsHideCounter = 0;
};
