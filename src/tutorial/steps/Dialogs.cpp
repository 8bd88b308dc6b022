#include "app/sound/SoundItem.h"
#include "base/Describe.h"
#include "core/diagnostics/Guards.h"
#include "engine/input/Input.h"
#include "engine/routine/Time.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/targeting/Distributor.h"
#include "screens/shared/ChestLocks.h"
#include "tutorial/steps/Bases.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/devices/CursorController.h"
#include "ui/locks/TutorialAdapters.h"
#include "ui/locks/TutorialTargets.h"

// Steps that wait for the player to press something, show speech bubbles, hide objects or restrict what can be done.

using BX::Core::Engine::UILegacy::Control;

// ---- Waiting for input

/// Waits for a click or tap anywhere. Ignores input while a message board is open.
class ClickTutorialAction final : public TutorialAction {
    void OnShown() override { m_pressed = false; }
    void TickShown() override {
        const engine::Input& input = engine::Input::Current();
        if (CursorController::Instance().LastInputType() != CursorController::InputType::Touch)
            return UpdatePress(input.Mouse().WentDown(engine::MouseButton::Left),
                               input.Mouse().WentUp(engine::MouseButton::Left));
        const auto* const first = input.Touches().Find([](const auto& touch) { return touch.FingerId == 0; });
        if (first) UpdatePress(first->Phase == engine::TouchPhase::Began, first->HasEnded());
    }
    void UpdatePress(bool isDown, bool isUp) {
        m_pressed = m_pressed || isDown;
        if (isUp && std::exchange(m_pressed, false) && IsCanStartHide()) StartHide();
    }
    static bool IsCanStartHide() {
        const auto* const boards = UIMessageBoard::TryInstance();
        return !boards || !boards->CurrentMessage();
    }
    RECORD(ClickTutorialAction)

private:
    bool m_pressed = false;
};
DESCRIBE(ClickTutorialAction, Base<TutorialAction>)

/// Waits until the player clicks a control of this screen. Dragging doesn't count.
class ButtonTutorialAction final : public TutorialAction {
public:
    void Init() override {
        if (!m_control) m_control = GetObject().Get<Control>();
        m_moved = true; // a press that has already begun doesn't count
        m_touches.Add(m_control->EventDown, [this] { m_moved = false; });
        m_touches.Add(m_control->EventMove, [this] { m_moved = true; });
        m_touches.Add(m_control->EventClick, [this] {
            if (!m_moved && IsShown()) StartHide();
        });
        TutorialAction::Init();
    }
    void DeInit() override {
        m_touches.Clear();
        TutorialAction::DeInit();
    }
    RECORD(ButtonTutorialAction)

private:
    engine::Handle<Control> m_control; // null: the control on the same object
    bool m_moved = false;
    Subscriptions m_touches;
};
DESCRIBE(ButtonTutorialAction, Base<TutorialAction>, m_control)

/// Makes list items clickable, including those that scroll into view. This happens one frame late, after the input lock
/// has processed them.
class ScrollTutorialAction final : public TutorialActionWithHideSettings {
public:
    void Tick() override {
        for (const auto& control : std::exchange(m_controls, {}))
            if (control) Unlock(control->GetObject());
        TutorialActionWithHideSettings::Tick();
    }
    RECORD(ScrollTutorialAction)

private:
    void OnShown() override {
        m_shownKeys.Track([this](const std::string& key, const TutorialKeyTracker::Component& component) {
            if (!key.starts_with(m_uniqueKey) || !engine::As<TutorialScrollListAdapter>(component)) return;
            if (const auto target = engine::As<TutorialClickTarget>(component->GetThis(key)))
                m_controls.Add(target->Control());
        });
    }
    static void Unlock(const engine::SceneObject& object) {
        if (const auto collider = object.Get<engine::Collider>())
            collider->SetOn(true);
        else if (const auto collider2D = object.Get<engine::Collider2D>())
            collider2D->SetOn(true);
    }

    std::string m_uniqueKey; // the prefix of the items' keys
    BXList<engine::Handle<Control>> m_controls;
};
DESCRIBE(ScrollTutorialAction, Base<TutorialActionWithHideSettings>, m_uniqueKey)

// ---- Speech bubbles

/// Shakes its object along a line with decreasing strength, and returns it to its position.
class DampingBehaviour final : public engine::Component {
public:
    void Play(Vector2f direction) {
        BX::Core::ComparableGuard::ShouldBeGreater(
            m_time, 0.0f, "m_time", {},
            "negative values are not supported. Please, setup this component or remove it.");
        m_direction = Vector3f(direction.X, direction.Y, 0).normalized();
        m_currentTime = m_time;
        m_currentAmplitude = m_amplitude;
        m_currentOffset = 0;
        m_lengthPerSecond = (m_amplitude + m_amplitude * 2 * float(m_count)) / m_time;
        m_forward = true;
        m_startPos = GetObject().Position();
        m_isDamping = true;
    }
    void Tick() {
        if (!m_isDamping) return;
        const float previousOffset = m_currentOffset, step = engine::Time::FrameTime() * m_lengthPerSecond;
        m_currentOffset += m_forward ? step : -step;
        if (std::abs(m_currentOffset) > m_currentAmplitude && (m_currentOffset > 0) == m_forward) ReverseSwing();
        GetObject().Move(m_direction * (m_currentOffset - previousOffset));
        m_currentTime -= engine::Time::FrameTime();
        if (m_currentTime <= 0) FinishDamping();
    }
    void FinishDamping() {
        if (std::exchange(m_isDamping, false)) GetObject().SetPosition(m_startPos);
    }
    RECORD(DampingBehaviour)

private:
    void ReverseSwing() {
        m_currentOffset = (m_forward ? 2 : -2) * m_currentAmplitude - m_currentOffset;
        m_currentAmplitude -= m_amplitude / (2 * float(m_count));
        m_forward = !m_forward;
    }

    float m_amplitude = 0.5f; // of the first swing
    int32_t m_count = 3;      // the number of swings back and forth
    float m_time = 0.15f;     // the total time in seconds

    Vector3f m_direction, m_startPos;
    float m_lengthPerSecond = 0, m_currentAmplitude = 0, m_currentOffset = 0;
    float m_currentTime = 0; // the remaining seconds
    bool m_forward = true, m_isDamping = false;
};
DESCRIBE(DampingBehaviour, Base<engine::Component>, m_amplitude, m_count, m_time)

/// A speech bubble that slides in, and slides out again when another step ends it.
class DialogTutorialAction final : public TutorialActionWithHideSettings {
public:
    void Init() override {
        m_startPos = GetObject().Position();
        m_damping = GetObject().Get<DampingBehaviour>();
        TutorialActionWithHideSettings::Init();
    }
    void Tick() override {
        TutorialActionWithHideSettings::Tick();
        if (m_damping) m_damping->Tick();
        if (IsShowing() || IsHiding()) GetObject().Move(m_translatePerSecond * engine::Time::FrameTime());
    }
    void FinishHide() override {
        MoveTo(m_startPos);
        TutorialActionWithHideSettings::FinishHide();
    }
    RECORD(DialogTutorialAction)

private:
    void OnShowing() override { m_translatePerSecond = SpeedTo(m_finishPos, ShowingTime()); }
    void OnShown() override {
        const Vector3f offset = m_finishPos - m_startPos;
        MoveTo(m_finishPos);
        m_shownSound.TryPlay(*this);
        if (m_damping && (offset.X != 0 || offset.Y != 0)) m_damping->Play({offset.X, offset.Y});
    }
    void Release() override {
        if (m_damping) m_damping->FinishDamping();
        m_translatePerSecond = SpeedTo(m_startPos, HidingTime());
    }
    Vector3f SpeedTo(Vector3f position, float seconds) const {
        const Vector3f offset = position - GetObject().Position();
        return seconds > 0 ? Vector3f(offset.X, offset.Y, 0) / seconds : Vector3f();
    }
    void MoveTo(Vector3f position) { GetObject().SetPosition({position.X, position.Y, GetObject().Position().Z}); }

    Vector3f m_finishPos; // the position while it is shown
    SoundItem m_shownSound;

    Vector3f m_startPos, m_translatePerSecond;
    engine::Handle<DampingBehaviour> m_damping; // null: no shaking on arrival
};
DESCRIBE(DialogTutorialAction, Base<TutorialActionWithHideSettings>, m_finishPos, m_shownSound)

// ---- Showing and hiding objects

class EnableObjectTutorialAction final : public InstantStep {
    void Do() override { m_objectForEnable->SetActive(true); }
    RECORD(EnableObjectTutorialAction)

private:
    engine::Handle<engine::SceneObject> m_objectForEnable;
};
DESCRIBE(EnableObjectTutorialAction, Base<InstantStep>, m_objectForEnable)

class DisableObjectTutorialAction final : public InstantStep {
    void Do() override { m_objectForDisable->SetActive(false); }
    RECORD(DisableObjectTutorialAction)

private:
    engine::Handle<engine::SceneObject> m_objectForDisable;
};
DESCRIBE(DisableObjectTutorialAction, Base<InstantStep>, m_objectForDisable)

/// Hides widgets as soon as they appear, until the end of the tutorial screen. Waits until all of them have appeared.
class DisableTargetUniqueTutorialAction final : public TutorialAction {
public:
    void FinishHide() override {
        m_keyTracker.Stop();
        _itemsToDisable.Clear();
        TutorialAction::FinishHide();
    }
    RECORD(DisableTargetUniqueTutorialAction)

private:
    struct Item {
        std::string Key;
        TutorialKeyTracker::Component Component;
        bool operator==(const Item&) const = default;
    };
    void OnShowing() override {
        _currentlyDisabled.clear();
        m_keyTracker.Track(
            [this](const std::string& key, const TutorialKeyTracker::Component& component) {
                if (_uniqueKeys.Contains(key)) _itemsToDisable.Add({key, component});
            },
            [this](const std::string& key, const TutorialKeyTracker::Component& component) {
                _itemsToDisable.Remove({key, component});
            });
    }
    void TickShown() override {
        while (!_itemsToDisable.empty()) {
            const Item item = _itemsToDisable.Last();
            _itemsToDisable.RemoveAt(_itemsToDisable.size() - 1);
            _currentlyDisabled.insert(item.Key);
            SetActiveUntilEnd(item.Component->GetObject(), false);
            if (_currentlyDisabled.size() == std::set(_uniqueKeys.begin(), _uniqueKeys.end()).size())
                return StartHide();
        }
    }

    BXList<std::string> _uniqueKeys;
    BXList<Item> _itemsToDisable; // to hide in the next frame
    std::set<std::string> _currentlyDisabled;
    TutorialKeyTracker m_keyTracker; // until the step is hidden
};
DESCRIBE(DisableTargetUniqueTutorialAction, Base<TutorialAction>, _uniqueKeys)

// ---- Restrictions

class DisableChestScrollingTutorialAction final : public OverrideStep {
    void Apply() override { ChestLocks::IsScrollingDisabled = true; }
    void Revert() override { ChestLocks::IsScrollingDisabled = false; }
    RECORD(DisableChestScrollingTutorialAction)
};
DESCRIBE(DisableChestScrollingTutorialAction, Base<OverrideStep>)

class DisableChestSelectionTutorialAction final : public OverrideStep {
    void Apply() override { ChestLocks::IsSelectionDisabled = true; }
    void Revert() override { ChestLocks::IsSelectionDisabled = false; }
    RECORD(DisableChestSelectionTutorialAction)
};
DESCRIBE(DisableChestSelectionTutorialAction, Base<OverrideStep>)

/// Sets how many AI-controlled characters can attack the same target at once. Only affects targets that join the battle
/// later.
class TutorialOverrideMaxActiveOpponents final : public InstantStep {
    void Do() override { Battle().Distributor->OverrideMaxActiveOpponents(m_maxActiveOpponents); }
    RECORD(TutorialOverrideMaxActiveOpponents)

private:
    int32_t m_maxActiveOpponents = 7;
};
DESCRIBE(TutorialOverrideMaxActiveOpponents, Base<InstantStep>, m_maxActiveOpponents)
