#pragma once

#include "engine/physics/Collider2D.h"
#include "screens/shared/IBuildingBubble.h"
#include "ui/panels/UIBehaviour.h"

// Widgets that keep a button of the village out of reach until the player has come so far. Designers put one beside the
// control that the screen listens to, and lay another control over it: what fingers do there is passed on once it is
// open.

/// Is locked until somebody opens it.
class DisableBehaviour : public UIBehaviourBase {
public:
    void OnInit() override { FollowPanel(); }
    void OnDeInit() override { SetEnabled(true); }
    void SetEnabled(bool value);
    /// Why it is locked.
    virtual void OnShowPrompt() {}
    RECORD(DisableBehaviour)

protected:
    void OnAppearStart() override;
    /// A click on the control that lies over it, open or not.
    virtual void OnEnabledControlClick();
    bool IsEnabled() const noexcept { return m_enabled; }

    engine::Handle<engine::SceneObject> m_enabledDummy, m_disabledDummy; // shown when it is open, and when it is locked

private:
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_enabledControl;
    bool m_enabled = false;
};

/// Opens when a screen of the tutorial begins.
class TutorialDisableBehaviourBase : public DisableBehaviour {
public:
    void OnInit() override;
    virtual int32_t TutorialPackageID() const = 0;
    virtual int32_t TutorialScreenID() const = 0;
    bool IsTutorialConditionsComplete() const noexcept { return IsEnabled(); }
    RECORD(TutorialDisableBehaviourBase)

protected:
    virtual bool IsOpen() const; ///< to the player, as things are now

private:
    void UpdateStateOnTutorialChanges();
};

class TutorialDisableBehaviour final : public TutorialDisableBehaviourBase {
public:
    int32_t TutorialPackageID() const override { return m_packageID; }
    int32_t TutorialScreenID() const override { return m_screenID; }
    RECORD(TutorialDisableBehaviour)

private:
    int32_t m_packageID = 1, m_screenID = 1;
};

/// What the player has to do for a lesson to begin.
std::string TaskBefore(int32_t tutorialPackage);

/// Opens with a building. Until then a click tells which task leads there.
class TutorialDisableBuildingBehaviour : public TutorialDisableBehaviourBase {
public:
    int32_t TutorialPackageID() const override; ///< or -1, which counts as finished
    int32_t TutorialScreenID() const override;
    void OnShowPrompt() override;
    /// Which task leads there.
    static void TellTask(VillageBuildingType building);
    RECORD(TutorialDisableBuildingBehaviour)

protected:
    void OnEnabledControlClick() override;
    bool IsOpen() const override;

    VillageBuildingType m_buildingType = VillageBuildingType::Arsenal;
};

/// The same for the sign over the building, on the main screen of the village.
class TutorialDisableBubbleBuildingBehaviour final : public TutorialDisableBuildingBehaviour {
public:
    void OnInit() override;
    RECORD(TutorialDisableBubbleBuildingBehaviour)
};

/// Opens when the player has taken the reward of a task.
class TaskDisableBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override { SetEnabled(true); }
    RECORD(TaskDisableBehaviour)

private:
    void UpdateEnable();
    void SetEnabled(bool value) const;

    int32_t _requaredTask = -1;
    engine::Handle<engine::Collider2D> _collider;
    engine::Handle<engine::SceneObject> _enabledDummy;
};

/// Opens a building's sign, on the main screen of the village, when the player gets a task.
class TutorialTaskDisableBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override;
    RECORD(TutorialTaskDisableBehaviour)

private:
    void UpdateEnable();
    void SetEnabled(bool value) const;

    int32_t _requaredTask = -1;
    VillageBuildingType _buildingType = VillageBuildingType::Arsenal;
    engine::Handle<engine::Collider2D> _collider;
    engine::Handle<IBuildingBubble> _bubble;
};
