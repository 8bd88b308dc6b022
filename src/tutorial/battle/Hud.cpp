/*
 * Runs tutorial steps that change what the player sees and can use in battle, from single widgets
 * to plates above characters and the objective text. One-shot steps do their work in Do, while the
 * others act as long as they are shown and clean up in FinishHide, Release or Revert. Temporary
 * values go through helpers such as SetUntilEnd and RestoreAtEnd, so a step may end while its
 * effect lasts until the tutorial screen does. A restorer can therefore run long after its step,
 * so it holds only a handle or a value and checks that its object still exists. DESCRIBE lists the
 * configured fields of a step and leaves out its run-time state.
 */
#include "base/Describe.h"
#include "client/hud/feed/TutorialMessageContainerTarget.h"
#include "client/hud/frontend/UIFrontend.h"
#include "client/hud/header/UIBattleHeader.h"
#include "client/hud/joystick/JoystickPanel.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "engine/ui/Widget.h"
#include "game/battle/IMainManager.h"
#include "game/characters/CharacterManager.h"
#include "tutorial/steps/Bases.h"
#include "tutorial/steps/TutorialCharacterRespawnContainer.h"
#include "ui/locks/TutorialTargets.h"
#include "ui/manager/UIManager.h"

// Steps that show or hide parts of the battle HUD.

/// Enables or disables parts of the screen by key, including parts that appear while the step is running. The changes
/// last until the end of the tutorial screen.
class SetActiveHUDElementTutorialAction final : public TutorialAction {
public:
    /// DisableOnlyControl disables clicks and behaviours, but the element stays visible.
    INNER_ENUM(ActiveState, int32_t, DisableAll, DisableOnlyControl, DisableOnlyBehaviour, EnableAll, DisableOnlyView)

    void FinishHide() override {
        // Tracking goes on after StartHide and stops only here, so elements that appear while the
        // step is hiding still get the state.
        m_elements.Stop();
        m_currentUniqueKeys.Clear();
        TutorialAction::FinishHide();
    }

private:
    void OnShowing() override {
        m_alreadyCompleted = false;
        // Must be filled before tracking starts, because OnElement ignores keys that are in
        // neither list. A key that is in both lists counts as optional and is never waited for.
        m_currentUniqueKeys =
            m_uniqueKeys.FindAll([this](const auto& key) { return !m_uniqueOptionalKeys.Contains(key); });
        m_elements.Track(Method<&SetActiveHUDElementTutorialAction::OnElement>(this));
        // Without waiting, the step starts to hide at once, and elements are handled only until
        // FinishHide.
        if (!m_waitForAllElements) Complete();
    }
    void OnElement(std::string key, TutorialKeyTracker::Component component) {
        // A required key is removed after its first appearance, so a second one is dropped here.
        // Optional keys pass each time.
        if (!m_currentUniqueKeys.Contains(key) && !m_uniqueOptionalKeys.Contains(key)) return;
        // Listed keys must belong to TutorialSceneObjectTarget components, as the result of the
        // cast is dereferenced.
        ApplyState(*engine::As<TutorialSceneObjectTarget>(component->GetThis(key))->SceneObject());
        // Has no effect for an optional key, which was kept out of this list in OnShowing.
        m_currentUniqueKeys.Remove(key);
        if (m_currentUniqueKeys.empty() && m_waitForAllElements) Complete();
    }
    // Can be reached repeatedly: once the required keys are used up, each optional element that
    // appears calls it again. The flag is set before StartHide runs, so hiding starts once per
    // showing.
    void Complete() {
        if (!std::exchange(m_alreadyCompleted, true)) StartHide();
    }

    // Writes every part in both directions, so a state also switches on whatever it doesn't
    // disable. For example, DisableOnlyView gives isClickable = true, isRunning = true and
    // isVisible = false: colliders and behaviours are turned on, renderers and widgets off.
    void ApplyState(engine::SceneObject& element) const {
        using enum ActiveState;
        const bool isClickable = m_activeState != DisableAll && m_activeState != DisableOnlyControl;
        const bool isRunning = m_activeState == EnableAll || m_activeState == DisableOnlyView;
        const bool isVisible = m_activeState != DisableAll && m_activeState != DisableOnlyView;
        SetPartsOn<engine::Collider>(element, isClickable);
        SetPartsOn<engine::Collider2D>(element, isClickable);
        SetPartsOn<UIBehaviourBase>(element, isRunning);
        SetPartsOn<engine::Renderer>(element, isVisible);
        SetPartsOn<engine::Widget>(element, isVisible);
        // Effects have their own rule: only DisableAll deactivates them.
        SetEffectsActive(element, m_activeState != DisableAll);
    }
    // Includes inactive children, so that parts which are activated later already have the right
    // state.
    template <class T> void SetPartsOn(const engine::SceneObject& element, bool isOn) const {
        for (const auto& part : element.GetAllInChildren<T>(engine::Inactive::Included)) SetOnUntilEnd(*part, isOn);
    }
    // Matches anywhere in the name and is case-sensitive: "effect_tag_1" matches, "Effect_Tag"
    // doesn't.
    static bool IsEffectTag(std::string_view name) {
        return name.find("effect_tag") != name.npos || name.find("tag_effect") != name.npos;
    }
    // Visits all descendants, also those below a match. The name of the element itself isn't
    // tested.
    void SetEffectsActive(engine::SceneObject& element, bool isActive) const {
        for (int32_t i = 0; i < element.ChildCount(); ++i) {
            engine::SceneObject& part = element.Child(i);
            if (IsEffectTag(part.Name())) SetActiveUntilEnd(part, isActive);
            SetEffectsActive(part, isActive);
        }
    }
    RECORD(SetActiveHUDElementTutorialAction)

    bool m_waitForAllElements = true;         // ends when all elements have appeared, except for optional ones
    BXList<std::string> m_uniqueKeys;         // handled once
    BXList<std::string> m_uniqueOptionalKeys; // handled every time they appear
    ActiveState m_activeState{};

    TutorialKeyTracker m_elements; // until the step is hidden
    // Required keys that haven't appeared yet during this showing.
    BXList<std::string> m_currentUniqueKeys;
    bool m_alreadyCompleted = false;
};
DESCRIBE(SetActiveHUDElementTutorialAction, Base<TutorialAction>, m_waitForAllElements, m_uniqueKeys,
         m_uniqueOptionalKeys, m_activeState)

/// Makes a group of a canvas interactable while the rest is locked. Another step ends this one.
class InteractableTutorialAction : public TutorialAction {
public:
    RECORD(InteractableTutorialAction)

protected:
    // IgnoresParents exempts the group from locks on the groups above it. It is reset in
    // DeregisterTarget, whereas the interactable flag is handed to SetUntilEnd together with its
    // old value. Overrides must call this version, as it stores _target, which Release needs.
    virtual void RegisterTarget(TutorialCanvasGroupTarget& target) {
        _target = target;
        target.CanvasGroup()->IgnoresParents = true;
        engine::CanvasGroup& group = *target.CanvasGroup();
        SetUntilEnd(group, group.Interactable(), true, &engine::CanvasGroup::SetInteractable);
    }
    virtual void DeregisterTarget(TutorialCanvasGroupTarget& target) {
        target.CanvasGroup()->IgnoresParents = false;
        _target = nullptr;
    }

private:
    void OnShown() override {
        // The callback can run several times while the step is shown. The previous target is
        // released first, so at most one is registered, and a null target only releases.
        m_shownKeys.Track<TutorialCanvasGroupTarget>(_uniqueKey, [this](const auto& target) {
            Release();
            if (target) RegisterTarget(*target);
        });
    }
    // Calls the virtual method, so derived classes drop their subscriptions too. DeregisterTarget
    // clears _target, which makes a repeated call harmless.
    void Release() override {
        if (_target) DeregisterTarget(*_target);
    }

    std::string _uniqueKey;
    engine::Handle<TutorialCanvasGroupTarget> _target;
};
DESCRIBE(InteractableTutorialAction, Base<TutorialAction>, _uniqueKey)

/// Waits until the player has used the control.
class ActivateInteractableTutorialAction final : public InteractableTutorialAction {
    // Either kind of control ends the step: a button by a click, a toggle by a change in either
    // direction. Other targets are made interactable but don't end it.
    void RegisterTarget(TutorialCanvasGroupTarget& target) override {
        InteractableTutorialAction::RegisterTarget(target);
        if (const auto* const button = dynamic_cast<TutorialButtonTarget*>(&target))
            m_uses.Add(button->Button()->EventClicked, [this] { StartHide(); });
        if (const auto* const toggle = dynamic_cast<TutorialToggleTarget*>(&target))
            m_uses.Add(toggle->Toggle()->EventChanged, [this](bool) { StartHide(); });
    }
    void DeregisterTarget(TutorialCanvasGroupTarget& target) override {
        // Dropped together with the target, so a control that has been replaced can no longer end
        // the step.
        m_uses.Clear();
        InteractableTutorialAction::DeregisterTarget(target);
    }
    RECORD(ActivateInteractableTutorialAction)

private:
    Subscriptions m_uses;
};
DESCRIBE(ActivateInteractableTutorialAction, Base<InteractableTutorialAction>)

// ---- Health bars and names above characters

static void ShowPlate(CharacterRenderer& fighter, bool hasBar, bool hasName) {
    // The renderer stores the opposite flags: hasBar = true and hasName = false give HideHealthBar
    // = false and HideName = true.
    fighter.HideHealthBar = !hasBar;
    fighter.HideName = !hasName;
}
// Shows both parts again, whatever their state was before the step. The handle is tested because
// the character may be gone by then.
static std::function<void()> MakePlateRestorer(CharacterRenderer& fighter) {
    return [fighter = engine::Handle<CharacterRenderer>(fighter)] {
        if (fighter) ShowPlate(*fighter, /*hasBar*/ true, /*hasName*/ true);
    };
}

class EnableAllCharactersHealthBar final : public InstantStep {
    void Do() override {
        // Covers the characters that exist at this moment. Those added later keep their own
        // settings.
        for (const auto& fighter : CharactersRenderer::Instance()->CharacterRenderers) {
            ShowPlate(*fighter, m_enable, m_enableName);
            RestoreAtEnd(MakePlateRestorer(*fighter));
        }
    }
    RECORD(EnableAllCharactersHealthBar)

private:
    bool m_enable = false, m_enableName = false;
};
DESCRIBE(EnableAllCharactersHealthBar, Base<InstantStep>, m_enable, m_enableName)

class EnableCharacterHealthBar final : public InstantStep {
    void Do() override {
        ShowPlate(*m_respawnContainer->CharacterRenderer(), m_enable, m_enableName);
        RestoreAtEnd(MakePlateRestorer(*m_respawnContainer->CharacterRenderer()));
    }
    RECORD(EnableCharacterHealthBar)

private:
    TutorialCharacter m_respawnContainer;
    bool m_enable = false, m_enableName = false;
};
DESCRIBE(EnableCharacterHealthBar, Base<InstantStep>, m_respawnContainer, m_enable, m_enableName)

/// Shows or hides the health bar of the hero that the player controls, even after a switch to another hero. All others
/// keep their bars.
class EnablePlayerHealthBar final : public OverrideStep {
    void Apply() override {
        const auto fighters = CharactersRenderer::Instance();
        // Subscribed while the step is shown, so a switch of hero moves the setting to the new
        // one.
        m_shownSubscriptions.Add(fighters->EventPlayerRendererChanged,
                                 [this](base::Ptr<CharacterRendererHuman> player) {
                                     // Must come before SetPlayer, which overwrites the pointer to
                                     // the previous hero. This happens even if m_processOnHide is
                                     // false.
                                     Restore();
                                     SetPlayer(player.Get());
                                 });
        SetPlayer(fighters->PlayerRenderer().Get());
    }
    void Revert() override {
        // If m_processOnHide is false, the plate stays as it is until the restorer from SetPlayer
        // runs.
        if (m_processOnHide) Restore();
        m_playerRenderer = nullptr;
    }
    RECORD(EnablePlayerHealthBar)

private:
    // Accepts null when there is no player character; Restore then does nothing. Each hero that
    // gets the setting also gets its own restorer for the end of the screen.
    void SetPlayer(CharacterRenderer* player) {
        m_playerRenderer = player;
        if (!m_playerRenderer) return;
        ShowPlate(*m_playerRenderer, m_enable, m_enableName);
        RestoreAtEnd(MakePlateRestorer(*m_playerRenderer));
    }
    void Restore() const {
        if (m_playerRenderer) ShowPlate(*m_playerRenderer, /*hasBar*/ true, /*hasName*/ true);
    }

    bool m_enable = false, m_enableName = false;
    bool m_processOnHide = true; // restore the health bar when this step ends, not only at the end of the screen
    engine::Handle<CharacterRenderer> m_playerRenderer;
};
DESCRIBE(EnablePlayerHealthBar, Base<OverrideStep>, m_enable, m_enableName, m_processOnHide)

/// Hides all characters, shows them normally, or makes them visible from everywhere.
class EnableAllCharactersTutorialAction final : public InstantStep {
public:
    INNER_ENUM(EnableType, int32_t, DisableAll, EnableNormal, EnableForceDetected)

private:
    void Do() override {
        // Written for each character on every run, so EnableNormal and DisableAll both clear what
        // an earlier EnableForceDetected has set.
        for (const auto& character : Battle().CharacterManager->Objects)
            character->ForceDetected = m_enableType == EnableType::EnableForceDetected;
        SetActiveUntilEnd(*CharactersRenderer::Instance()->CharactersHolder(), m_enableType != EnableType::DisableAll);
    }
    RECORD(EnableAllCharactersTutorialAction)

    EnableType m_enableType{};
};
DESCRIBE(EnableAllCharactersTutorialAction, Base<InstantStep>, m_enableType)

// ---- Parts of the screen

class EnableMinimapTutorialAction final : public InstantStep {
    void Do() override { SetOnUntilEnd(*UIManager::Instance().MinimapCamera(), m_enable); }
    RECORD(EnableMinimapTutorialAction)

private:
    bool m_enable = false;
};
DESCRIBE(EnableMinimapTutorialAction, Base<InstantStep>, m_enable)

/// Throws std::bad_cast if another panel is shown.
static JoystickPanel& PlayerControls() { return dynamic_cast<JoystickPanel&>(*Frontend()->CurrentPanel()); }

/// Makes the list of heroes open automatically.
class EnableShowChoiceListTutorialAction final : public InstantStep {
    void Do() override {
        JoystickPanel& controls = PlayerControls();
        // The current value is read before the change and passed along as the one to return to.
        // The lambda is needed because this is a plain field without a setter.
        SetUntilEnd(controls, controls.EnableForceShowCharacterChoiceList, m_enable,
                    [](JoystickPanel& panel, bool isEnabled) { panel.EnableForceShowCharacterChoiceList = isEnabled; });
    }
    RECORD(EnableShowChoiceListTutorialAction)

private:
    bool m_enable = false;
};
DESCRIBE(EnableShowChoiceListTutorialAction, Base<InstantStep>, m_enable)

class EnableRespawnControlsTutorialAction final : public InstantStep {
    // Works only while the joystick panel is the current one.
    void Do() override { PlayerControls().EnableRespawnControls(); }
    RECORD(EnableRespawnControlsTutorialAction)
};
DESCRIBE(EnableRespawnControlsTutorialAction, Base<InstantStep>)

class ShowBattleCharactersPanelTutorialAction final : public InstantStep {
    void Do() override { Frontend()->ShowBattleCharactersPanel(/*delay*/ 0); }
    RECORD(ShowBattleCharactersPanelTutorialAction)
};
DESCRIBE(ShowBattleCharactersPanelTutorialAction, Base<InstantStep>)

/// Pauses the battle messages.
class SetMessageContainerPausedTutorialAction final : public InstantStep {
    void Do() override {
        // The container must already be present under this key, because the step doesn't wait for
        // it to appear.
        HUDMessageContainer& messages =
            *TutorialKeyTracker::Find<TutorialMessageContainerTarget>(m_containerKey).Container();
        SetUntilEnd(messages, messages.IsPaused, m_isPaused,
                    [](HUDMessageContainer& container, bool isPaused) { container.IsPaused = isPaused; });
    }
    RECORD(SetMessageContainerPausedTutorialAction)

private:
    std::string m_containerKey;
    bool m_isPaused = false;
};
DESCRIBE(SetMessageContainerPausedTutorialAction, Base<InstantStep>, m_containerKey, m_isPaused)

// ---- Objectives

using ZR_Client::MinimapTasks::MinimapTaskType;

// Needs a running battle. Code that may run later must check BattleRenderer::TryInstance() first.
static auto& Objectives() { return BattleRenderer::Instance().MinimapTaskController(); }
/// An empty text hides the line.
static void ShowObjective(const std::string& text, const base::Ref<engine::Sprite>& icon) {
    const auto* const header = UIManager::UIBattleHeader.As<UIBattleHeader>();
    // Does nothing if there is no battle header or it has no message board.
    if (const auto line = header ? header->GetTaskMessageBoard() : nullptr)
        line->ShowTaskMessage(text, icon, /*timer*/ nullptr);
}

// Reads the objective when it is called, not when the result runs, so call it before
// StopCurrentTask. With no current objective the type is None and the restorer does nothing.
static std::function<void()> MakeObjectiveRestorer() {
    const auto current = Objectives().CurrentMinimapTask();
    return [type = current ? current->MinimapTaskSettings.MinimapTaskType() : MinimapTaskType::None] {
        // The battle may have ended before the tutorial screen does, and Objectives() must not be
        // reached then.
        if (BattleRenderer::TryInstance() && type != MinimapTaskType::None) Objectives().SetNextTask(type);
    };
}

/// Shows a text instead of the battle's objectives until the end of the tutorial screen.
class ShowTaskTutorialAction final : public InstantStep {
    void Do() override {
        // Has to precede StopCurrentTask, or the objective to return to would be lost.
        RestoreAtEnd(MakeObjectiveRestorer());
        Objectives().StopCurrentTask();
        ShowObjective(m_taskText, m_taskIcons);
    }
    RECORD(ShowTaskTutorialAction)

private:
    std::string m_taskText;
    base::Ref<engine::Sprite> m_taskIcons;
};
DESCRIBE(ShowTaskTutorialAction, Base<InstantStep>, m_taskText, m_taskIcons)

/// Shows a text, and then one of the battle's objectives. If none is specified, the text replaces the current objective
/// until the end of the tutorial screen.
class ShowTaskWithEffectTutorialAction final : public OverrideStep {
    // The battle's objective isn't stopped yet; that happens in Revert.
    void Apply() override { ShowObjective(m_taskText, m_taskIcons); }
    void Revert() override {
        // With None, the current objective is remembered, stopped, and set again at the end of the
        // screen. With a specific type, that one follows immediately and nothing is remembered.
        if (_minimapTaskType == MinimapTaskType::None) RestoreAtEnd(MakeObjectiveRestorer());
        Objectives().StopCurrentTask();
        if (_minimapTaskType != MinimapTaskType::None) Objectives().SetNextTask(_minimapTaskType);
    }
    RECORD(ShowTaskWithEffectTutorialAction)

private:
    std::string m_taskText;
    base::Ref<engine::Sprite> m_taskIcons;
    MinimapTaskType _minimapTaskType{};
};
DESCRIBE(ShowTaskWithEffectTutorialAction, Base<OverrideStep>, m_taskText, m_taskIcons, _minimapTaskType)
