/*
 * Narrows the player's input to what the tutorial currently wants, or waits for a certain input.
 * The button steps follow one path: a key is tracked while the step is shown, the target found for
 * it is registered, its control is unlocked, and an event of that control starts the hiding.
 * Release undoes the registration. The locking steps set state on shared game objects in Apply and
 * take it back in Revert. The instant steps have no such pair, so they leave their undo to
 * SetUntilEnd or RestoreAtEnd, which act at the end of the tutorial screen.
 */
#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/hud/lineup/BattleCharacterSlotBehaviour.h"
#include "client/input/InputController.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/objects/breakables/BreakablesRenderer.h"
#include "client/presentation/objects/interactives/InteractivObjectsRenderer.h"
#include "client/presentation/objects/interactives/ObjectiveRenderers.h"
#include "client/presentation/village/VillageRenderer.h"
#include "engine/routine/Time.h"
#include "tutorial/battle/Ships.h"
#include "tutorial/steps/Bases.h"
#include "tutorial/steps/TutorialCharacterRespawnContainer.h"
#include "tutorial/steps/UnlockedControls.h"
#include "ui/locks/TutorialTargets.h"

// Steps that control which input is allowed.

// ---- Waiting for a certain button. All others are locked.

class ControlTutorialAction : public TutorialAction {
public:
    RECORD(ControlTutorialAction)

protected:
    void OnShown() override {
        // The callback can run again while the step is shown, and with a null target. The old
        // control is therefore restored before the next one is unlocked, so at most one target is
        // registered at a time.
        m_shownKeys.Track<TutorialClickTarget>(Key(), [this](const auto& target) {
            if (m_target) DeregisterTarget(*m_target);
            if (target) RegisterTarget(*target);
        });
    }
    void Release() override {
        // There is nothing to undo if no target was found, or if the last one has already been
        // deregistered.
        if (m_target) DeregisterTarget(*m_target);
    }

    // Overrides call this first and then add their event to m_targetEvents, so that
    // DeregisterTarget removes it again without further code.
    virtual void RegisterTarget(TutorialClickTarget& target) {
        m_target = target;
        m_unlockedControls.Unlock(*target.Control());
    }
    // Must undo all that RegisterTarget did, overrides included, because it also runs when the
    // target changes in the middle of the step. The events are dropped first, so the old control
    // can no longer end the step.
    virtual void DeregisterTarget(TutorialClickTarget& target) {
        m_targetEvents.Clear();
        m_unlockedControls.Restore(target.Control());
        m_target = nullptr;
    }
    /// Evaluated when the step is shown.
    virtual std::string Key() const { return m_uniqueKey; }

    UnlockedControls m_unlockedControls;
    Subscriptions m_targetEvents; // while the control is unlocked

private:
    std::string m_uniqueKey;
    // The target whose control is unlocked at the moment, null if there is none.
    engine::Handle<TutorialClickTarget> m_target;
};
DESCRIBE(ControlTutorialAction, Base<TutorialAction>, m_uniqueKey)

class ActivateControlTutorialAction : public ControlTutorialAction {
public:
    RECORD(ActivateControlTutorialAction)

private:
    // A double click target brings a second control, which has to be unlocked as well. The step
    // still ends on EventClick of the main control.
    void RegisterTarget(TutorialClickTarget& target) override {
        ControlTutorialAction::RegisterTarget(target);
        m_targetEvents.Add(target.Control()->EventClick, [this] { StartHide(); });
        if (const auto* const doubleTarget = dynamic_cast<TutorialDoubleClickTarget*>(&target))
            m_unlockedControls.Unlock(*doubleTarget->DoubleClickControl());
    }
    // Goes in the reverse order of RegisterTarget: the second control is restored before the base
    // class forgets the target.
    void DeregisterTarget(TutorialClickTarget& target) override {
        if (const auto* const doubleTarget = dynamic_cast<TutorialDoubleClickTarget*>(&target))
            m_unlockedControls.Restore(doubleTarget->DoubleClickControl());
        ControlTutorialAction::DeregisterTarget(target);
    }
};
DESCRIBE(ActivateControlTutorialAction, Base<ControlTutorialAction>)

/// Part of the key depends on the state of the game.
class ActivateControlCombineKeyTutorialAction final : public ActivateControlTutorialAction {
    // The two parts are simply joined: "slot_" and "2" would give "slot_2". Since the key is read
    // once, a later change of the game's state doesn't move the step to another button.
    std::string Key() const override { return ActivateControlTutorialAction::Key() + _tutorialKey->Key(); }
    RECORD(ActivateControlCombineKeyTutorialAction)

private:
    engine::Handle<TutorialKeyBase> _tutorialKey;
};
DESCRIBE(ActivateControlCombineKeyTutorialAction, Base<ActivateControlTutorialAction>, _tutorialKey)

class ControlDownTutorialAction final : public ControlTutorialAction {
    // Needs no DeregisterTarget of its own, because the base class clears the subscription
    // together with the target.
    void RegisterTarget(TutorialClickTarget& target) override {
        ControlTutorialAction::RegisterTarget(target);
        m_targetEvents.Add(target.Control()->EventDown, [this] { StartHide(); });
    }
    RECORD(ControlDownTutorialAction)
};
DESCRIBE(ControlDownTutorialAction, Base<ControlTutorialAction>)

class ControlReleaseTutorialAction final : public ControlTutorialAction {
    // Differs from ControlDownTutorialAction only in the event that ends the step.
    void RegisterTarget(TutorialClickTarget& target) override {
        ControlTutorialAction::RegisterTarget(target);
        m_targetEvents.Add(target.Control()->EventRelease, [this] { StartHide(); });
    }
    RECORD(ControlReleaseTutorialAction)
};
DESCRIBE(ControlReleaseTutorialAction, Base<ControlTutorialAction>)

/// Waits for several movement commands. If the player doesn't move, a picture of the stick is shown.
class JoystickUsageTutorialAction final : public TutorialAction {
    void OnShown() override {
        // The step can't continue with an old count. A delay of 0 counts as already elapsed, so
        // the picture may appear in the first tick without input instead of after _delayForShow.
        _delayTimeLeft = _accumulatedMoveDelta = 0;
        m_shownSubscriptions.Add(PlayerInput().EventPlayerMoved, [this](Vector3f direction) {
            _accumulatedMoveDelta += direction.magnitude(); // always 1
        });
        m_shownKeys.Track<TutorialMarkerTarget>(
            _joystickDummyKey,
            [this](const auto& marker) {
                _dummyObject->SetActive(true);
                // Without a marker, the picture appears where it was last placed.
                if (marker) _dummyObject->SetPosition(marker->Tag()->Position());
            },
            [this] { _dummyObject->SetActive(false); });
    }
    // Input hides the picture and starts the delay anew; ticks without input use it up. With a
    // delay of 1 and frames of 0.25 seconds, the picture returns in the fourth idle frame.
    void TickShown() override {
        const InputController& input = PlayerInput();
        if (input.IsJoystickShown || input.LastDirection() != Vector3f::zero) {
            _dummyObject->SetActive(false);
            _delayTimeLeft = _delayForShow;
        } else {
            if (_delayTimeLeft > 0) _delayTimeLeft -= engine::Time::FrameTime();
            if (_delayTimeLeft <= 0) _dummyObject->SetActive(true);
        }
        // The comparison is strict: with a threshold of 3, the third command gives 3 and the step
        // goes on, while the fourth ends it.
        if (_accumulatedMoveDelta > _successfullDeltaThreshold) StartHide();
    }
    RECORD(JoystickUsageTutorialAction)

private:
    float _delayForShow = 1, _delayTimeLeft = 0; // seconds without input until the picture reappears
    float _successfullDeltaThreshold = 3;        // the step ends after more than this many movement commands
    std::string _joystickDummyKey;
    engine::Handle<engine::SceneObject> _dummyObject; // the picture
    float _accumulatedMoveDelta = 0;
};
// The remaining delay and the accumulated movement aren't listed here, as they are running state
// that OnShown resets.
DESCRIBE(JoystickUsageTutorialAction, Base<TutorialAction>, _delayForShow, _successfullDeltaThreshold,
         _joystickDummyKey, _dummyObject)

// ---- Locking input

class LockBattleInputTutorialAction final : public OverrideStep {
public:
    // None locks nothing, but Apply still zeroes the movement and clears both flags.
    INNER_ENUM(LockType, int32_t, None, Move, Interact, All)

private:
    void Apply() override {
        InputController& input = PlayerInput();
        // Comes before the type is looked at, so the movement is also zeroed when only interaction
        // gets locked.
        input.SetMove(0, 0);
        input.LockMove = m_lockType == LockType::Move || m_lockType == LockType::All;
        input.LockInteract = LocksInteract();
        if (LocksInteract()) SetAutoAttack(false);
    }
    // Both flags are cleared whatever the type, but auto attack is switched on only for the types
    // for which Apply switched it off.
    void Revert() override {
        PlayerInput().LockMove = PlayerInput().LockInteract = false;
        if (LocksInteract()) SetAutoAttack(true);
    }
    // Apply and Revert both ask this, which keeps their changes to auto attack paired. The type
    // must therefore stay the same between them.
    bool LocksInteract() const { return m_lockType == LockType::Interact || m_lockType == LockType::All; }
    static void SetAutoAttack(bool isOn) {
        // Without a player character there is nothing to switch, and the call does nothing.
        if (const auto player = PlayerInput().Player()) player->Locomotion().ModeNormal->SetEnableAutoAttack(isOn);
    }
    RECORD(LockBattleInputTutorialAction)

    LockType m_lockType = LockType::All;
};
DESCRIBE(LockBattleInputTutorialAction, Base<OverrideStep>, m_lockType)

/// Prevents the player from turning the camera in battle.
class LockCameraInputTutorialAction final : public OverrideStep {
    void Apply() override { BattleRenderer::Instance().CameraManager().EnableInput(false); }
    void Revert() override { BattleRenderer::Instance().CameraManager().EnableInput(true); }
    RECORD(LockCameraInputTutorialAction)
};
DESCRIBE(LockCameraInputTutorialAction, Base<OverrideStep>)

/// Ignores taps on the battlefield.
class LockPlayerTapsTutorialAction final : public OverrideStep {
    void Apply() override { PlayerInput().EnableTaps = false; }
    void Revert() override { PlayerInput().EnableTaps = true; }
    RECORD(LockPlayerTapsTutorialAction)
};
DESCRIBE(LockPlayerTapsTutorialAction, Base<OverrideStep>)

/// If several steps lock the same building, it stays locked until all of them have ended.
class LockBuildingsTutorialAction final : public OverrideStep {
    void Apply() override { LockedBuildings().AddRange(_buildingTypes); }
    // The list serves as a counter. Two steps that lock the same type leave two entries, and each
    // Revert takes out one, so the type is gone only after the second. For this, _buildingTypes
    // must not change between Apply and Revert.
    void Revert() override {
        if (!VillageRenderer::Instance()) return; // the player has left the village
        for (const VillageBuildingType type : _buildingTypes) LockedBuildings().Remove(type);
    }
    // Returns the renderer's own list, not a copy, and needs an existing VillageRenderer. That is
    // why Revert checks for one first.
    static BXList<VillageBuildingType>& LockedBuildings() {
        return VillageRenderer::Instance()->VillageBuildingsRenderer->DisableBuildingTypes;
    }
    RECORD(LockBuildingsTutorialAction)

private:
    BXList<VillageBuildingType> _buildingTypes;
};
DESCRIBE(LockBuildingsTutorialAction, Base<OverrideStep>, _buildingTypes)

/// Sets which characters and objects the player can target with a tap, until the end of the tutorial screen.
class EnableManualTargetingTutorialAction final : public InstantStep {
    // Affects only what exists when the step runs; objects that appear later keep their own
    // setting.
    void Do() override {
        const BattleRenderer& battle = BattleRenderer::Instance();
        for (const auto& ship : ShipsAt(_drakarPointNames)) Enable(*ship, _enableDrakkarTargeting);
        for (const auto& renderer : battle.BreakablesRenderer->Renderers()) {
            const IBreakablePoint& point = *renderer->BreakableBase()->Desc;
            // Type and team must both match. With no teams listed, no breakable object is changed.
            if (point.BreakableType() == _breakableType && _breakableTeams.Contains(point.TeamID()))
                Enable(*renderer, _enableBreakableTargeting);
        }
        for (const auto& container : _characterContainers)
            if (const auto renderer = container->CharacterRenderer()) Enable(*renderer, _enableCharacterTargeting);
        // Ships, breakable objects and characters are left alone if their lists are empty.
        // Fireplaces have no list, so they need this switch of their own.
        if (!_switchFireplaceTargeting) return;
        for (const auto& renderer : battle.InteractivObjectsRenderer->Renderers())
            if (dynamic_cast<const FireplaceRenderer*>(renderer.Get())) Enable(*renderer, _enableFireplaceTargeting);
    }
    // The targets store the opposite, a prohibition, so the flag is inverted: enabling passes
    // false. The present value goes along as the one to return to.
    template <class T> void Enable(T& target, bool isEnabled) const {
        SetUntilEnd(target, target.CannotBeTargetedManually(), !isEnabled, &T::SetCannotBeTargetedManually);
    }
    RECORD(EnableManualTargetingTutorialAction)

private:
    // The flags for enabling start as false, so a step that only names its targets forbids tapping
    // them.
    bool _enableDrakkarTargeting = false;
    BXList<std::string> _drakarPointNames;
    bool _enableBreakableTargeting = false;
    BreakableViewType _breakableType = BreakableViewType::Gate;
    BXList<TeamType> _breakableTeams;
    bool _enableCharacterTargeting = false;
    BXList<TutorialCharacter> _characterContainers;
    bool _switchFireplaceTargeting = false; // false: fireplaces are unchanged
    bool _enableFireplaceTargeting = false;
};
DESCRIBE(EnableManualTargetingTutorialAction, Base<InstantStep>, _enableDrakkarTargeting, _drakarPointNames,
         _enableBreakableTargeting, _breakableType, _breakableTeams, _enableCharacterTargeting, _characterContainers,
         _switchFireplaceTargeting, _enableFireplaceTargeting)

// ---- The lineup

/// Until the end of the tutorial screen, allows or forbids the effect that marks a slot as ready to use.
class SetActiveCharacterSlotEffectTutorialAction final : public InstantStep {
    void Do() override {
        // The key's target must already exist when the step runs, and its object must carry a
        // BattleCharacterSlotBehaviour.
        const auto& object = *TutorialKeyTracker::Find<TutorialSceneObjectTarget>(m_targetKey).SceneObject();
        auto& slot = *object.Get<BattleCharacterSlotBehaviour>();
        SetUntilEnd(slot, slot.IsEffectEnabledExternal(), m_enabled,
                    &BattleCharacterSlotBehaviour::SetIsEffectEnabledExternal);
    }
    RECORD(SetActiveCharacterSlotEffectTutorialAction)

private:
    std::string m_targetKey;
    bool m_enabled = false;
};
DESCRIBE(SetActiveCharacterSlotEffectTutorialAction, Base<InstantStep>, m_targetKey, m_enabled)

/// CustomSorting: until the end of the tutorial screen, the player can only choose from one hero of each listed type,
/// in the order of the list. DefaultSorting: the player can choose from all heroes again.
class SetCharacterSortingTutorialAction final : public InstantStep {
public:
    // Counting starts at 1, so DefaultSorting is 2, and a value of 0 is neither of them and leads
    // to the exception in OnShowing.
    INNER_ENUM(SortingType, int32_t, CustomSorting = 1, DefaultSorting)

private:
    // Works in OnShowing rather than in Do, so the list is already sorted before the step's
    // showing time has passed.
    void OnShowing() override {
        const auto& list = *TutorialKeyTracker::Find<TutorialSceneObjectTarget>(m_choiceBehaviourKey).SceneObject();
        // Inactive objects are included so that the list is found even while it is hidden.
        const auto choice = list.GetInChildren<UIBattleAIChoiceBehaviour>(engine::Inactive::Included);
        switch (m_sortingType) {
        // Needs no undo, because this is the state that the custom case returns to as well.
        case SortingType::DefaultSorting: return choice->SetDefaultSorter();
        case SortingType::CustomSorting:
            // The list may be gone by the end of the screen, so the handle is tested again at that
            // time.
            RestoreAtEnd([choice] {
                if (choice) choice->SetDefaultSorter();
            });
            // The sorter keeps its own copy of the order and must not capture the step.
            return choice->SetCustomSorter([order = m_sortingOrder](auto& heroes) { Sort(heroes, order); });
        }
        // Both cases above return, so only a value outside the enumeration gets here.
        throw base::NotImplementedException("Unknown SetCharacterSortingTutorialAction.SortingType " +
                                            base::EnumText(m_sortingType));
    }
    /// Static, because the sorter outlives the step.
    static void Sort(BXList<base::Ptr<DrakarCharacter>>& heroes, const BXList<CharacterViewType>& order) {
        // Takes the first hero found for each entry. With the order B, A and the heroes A1, B1,
        // A2, C1, the result is B1, A1: A2 is the second of its type, and C1 isn't listed. A type
        // without a hero is skipped, and a type listed twice yields the same hero twice.
        BXList<base::Ptr<DrakarCharacter>> sorted;
        for (const CharacterViewType type : order)
            if (const auto* const hero =
                    heroes.Find([type](const auto& candidate) { return candidate->Type() == type; }))
                sorted.Add(*hero);
        // Replaced only after the loop, because each entry searches the complete list from its
        // start.
        heroes = std::move(sorted);
    }
    RECORD(SetCharacterSortingTutorialAction)

    std::string m_choiceBehaviourKey;
    SortingType m_sortingType = SortingType::CustomSorting;
    // Used only for CustomSorting. If it is empty, the player has no hero to choose from.
    BXList<CharacterViewType> m_sortingOrder;
};
DESCRIBE(SetCharacterSortingTutorialAction, Base<InstantStep>, m_choiceBehaviourKey, m_sortingType, m_sortingOrder)
