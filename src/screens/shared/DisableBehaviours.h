#pragma once

#include "engine/physics/Collider2D.h"
#include "screens/shared/IBuildingBubble.h"
#include "ui/panels/UIBehaviour.h"

// Widgets that lock a button of the village until the player has reached a certain point.

/// Locked until SetEnabled(true) is called. The button has two controls: its own, on the same object as this
/// widget, and m_enabledControl on top, which forwards input to the first one while the button is unlocked.
class DisableBehaviour : public UIBehaviourBase {
public:
    void OnInit() override { SubscribeToPanel(); }
    void OnDeInit() override { SetEnabled(true); } // nothing could unlock the button later
    void SetEnabled(bool value);
    /// Explains why the button is locked.
    virtual void OnShowPrompt() {}
    RECORD(DisableBehaviour)

protected:
    void OnAppearStart() override;
    /// Called for clicks on the covering control, whether the button is locked or not.
    virtual void OnEnabledControlClick();
    bool IsEnabled() const noexcept { return m_enabled; }

    // One is shown while unlocked, the other while locked.
    engine::Handle<engine::SceneObject> m_enabledDummy, m_disabledDummy;

private:
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_enabledControl;
    bool m_enabled = false;
};

/// Unlocked when a certain tutorial screen starts.
class TutorialDisableBehaviourBase : public DisableBehaviour {
public:
    void OnInit() override;
    virtual int32_t TutorialPackageID() const = 0;
    virtual int32_t TutorialScreenID() const = 0;
    bool IsTutorialConditionsComplete() const noexcept { return IsEnabled(); }
    RECORD(TutorialDisableBehaviourBase)

protected:
    virtual bool ShouldBeUnlocked() const;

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

/// Returns the text of the task that has to be completed before the lesson starts.
std::string GetRequiredTaskText(int32_t tutorialPackage);

/// Unlocked with a building. Until then, a click shows the task that unlocks it.
class TutorialDisableBuildingBehaviour : public TutorialDisableBehaviourBase {
public:
    int32_t TutorialPackageID() const override; ///< -1 if no lesson unlocks the building; -1 counts as finished
    int32_t TutorialScreenID() const override;
    void OnShowPrompt() override;
    /// Shows the task that unlocks the building.
    static void ShowRequiredTask(VillageBuildingType building);
    RECORD(TutorialDisableBuildingBehaviour)

protected:
    void OnEnabledControlClick() override;
    bool ShouldBeUnlocked() const override;

    VillageBuildingType m_buildingType = VillageBuildingType::Arsenal;
};

/// Locks the bubble above a building on the main screen of the village.
class TutorialDisableBubbleBuildingBehaviour final : public TutorialDisableBuildingBehaviour {
public:
    void OnInit() override;
    RECORD(TutorialDisableBubbleBuildingBehaviour)
};

/// Unlocked when the player has claimed the reward of a task.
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

/// Unlocks the bubble above a building on the main screen when the player gets a certain task.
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
