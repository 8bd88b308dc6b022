#pragma once

#include "ui/devices/NavigationReference.h"
#include "ui/manager/UIServices.h"
#include "ui/screens/ZRPanelContainer.h"

struct VillageNavigationInfo {
    VillageBuildingType SelectedBuilding{}; ///< the building whose interior is shown
};

/// A screen of the village.
struct IVillagePanel : ZR_Client::UI::IAnimatedObjects {
    /// True if the player can move the camera while the screen is shown.
    virtual bool IsCameraActive() const = 0;
    /// True while the animated objects of the screen are shown.
    virtual bool IsAnimShow() const = 0;
    /// True if the screen belongs to a single building.
    virtual bool IsBuildingPanel() const = 0;
};

/// Shows the village's main screen and the screens of its buildings. Just before a screen appears, the scene switches
/// to the building's interior, or back to the village, if necessary.
class UIVillageFrontend final : public ZRPanelContainer<UIVillageFrontend>, public ZR_Client::UI::IAnimatedObjects {
public:
    /// Raised whenever a switch between panels ends. The current panel can be null.
    static inline ActionNative<engine::Handle<Panel>> EventPanelShown;

    VillageNavigationInfo Navigation;

    /// Null outside of the village.
    static UIVillageFrontend* Current();

    void DeInit() override;
    /// Returns false and does nothing if another screen is being opened.
    bool ShowBuildingPanel(PanelType type, VillageBuildingType building);
    void BackToFirstPanel(OnShown callback = nullptr) override;
    /// If the first panel is shown, only calls the callback.
    void BackToPanel(int32_t count, OnShown callback = nullptr) override;

    /// Each call needs its own ShowAllAnimatedObjects later.
    void HideAllAnimatedObjects() override;
    void ShowAllAnimatedObjects() override;
    RECORD(UIVillageFrontend)

private:
    enum class SceneChange { None, EnterBuilding, LeaveBuilding };

    void OnStartShowPanelAsync() override;
    void OnFinishShowPanelAsync(bool isAborted) override;
    engine::Routine<> ShowNextPanelAsync() override;
    IVillagePanel* VillagePanel() const { return dynamic_cast<IVillagePanel*>(CurrentPanel().Get()); }
    void SetCameraInput(bool isEnabled);
    void ChangeScene();

    // The disabled gamepad buttons. They are enabled again when the village is unloaded.
    base::Ref<ZR_Client::UI::NavigationReference> _navigation;

    SceneChange m_nextSceneChange = SceneChange::None; // applied when the next panel is shown
    VillageBuildingType m_building{};                  // the last building that was opened
    int32_t m_animatedObjectsHideCounter = 0;
};
