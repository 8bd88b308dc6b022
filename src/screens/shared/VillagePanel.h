#pragma once

#include "ui/screens/UIVillageFrontend.h"
#include "ui/screens/ZRPanel.h"

/// A part of a village screen that appears and disappears with an animation.
struct IAnimatedObject {
    virtual ~IAnimatedObject() = default;
    virtual void PlayShow() = 0;
    virtual void PlayHide() = 0;
};

/// A village screen. Its animated objects appear and disappear with it. They are also hidden while something else needs
/// an unobstructed view.
class VillagePanel : public ZRPanel, public IVillagePanel {
public:
    void AddBehaviour(UIBehaviourBase& behaviour) override;
    void RemoveBehaviour(UIBehaviourBase& behaviour) override;
    void RemoveBehaviourImmediate(UIBehaviourBase& behaviour) override;
    void ShowFinish() override;

    bool IsCameraActive() const override { return m_isCameraActive; }
    bool IsBuildingPanel() const override { return false; }
    bool IsAnimShow() const override { return m_isAnimShow; }
    void ShowAllAnimatedObjects() override;
    void HideAllAnimatedObjects() override;
    bool IsAnimationInProgress() const;
    RECORD(VillagePanel)

private:
    void RemoveAnimated(const UIBehaviourBase& behaviour);

    bool m_isCameraActive = true;                              // whether the player can move the village's camera
    BXList<engine::Handle<UIBehaviourBase>> m_animatedObjects; // in order of registration
    bool m_isAnimShow = false;                                 // whether the animated objects are shown
};

/// A panel that covers everything else, such as the battle results. Enables the message boards' camera while it is
/// shown.
class ZROverlayPanel : public VillagePanel {
public:
    void Show() override;
    void HideFinish() override;
    void ForceState(bool isShown) override;
    RECORD(ZROverlayPanel)

protected:
    void Prepare(engine::Handle<engine::Camera> camera) override;
    void CleanUp() override;

private:
    void SetCameraNeeded(bool isNeeded);

    bool m_needsCamera = false;
};
