#include "base/Describe.h"
#include "engine/routine/Time.h"
#include "engine/ui/Rectangle.h"
#include "tutorial/steps/Arrows.h"
#include "tutorial/steps/Bases.h"
#include "tutorial/steps/BubbleComponents.h"
#include "tutorial/steps/UnlockedControls.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/devices/CursorController.h"
#include "ui/locks/TutorialTargets.h"
#include "ui/navigation/GamepadPanelBehaviour.h"
#include "ui/navigation/SelectableItem.h"

/// Guides the player across several widgets, on any number of screens, until another step ends it. An arrow points at
/// the last visible widget of the path, and all others are locked. So if the player closes a board, goes back or starts
/// in the middle, the guide continues from there. The template templates/ui/tutorial/lead contains the arrow and the
/// speech bubble:
///
///     { "name": "forge", "template": "templates/ui/tutorial/lead", "components": [{ "type": "GuideTutorialAction",
///           "m_way": [{ "m_key": "smithy_ways", "m_mouse": "tutorial_forge_ways" }, ...] }] }
class GuideTutorialAction final : public OverrideStep {
public:
    struct Stop {
        std::string m_key;                       // of a TutorialClickTarget; it and its control must be visible
        std::string m_while;                     // optional: this key must exist too
        BXList<std::string> m_or;                // keys of other widgets that the player may press
        std::string m_mouse, m_touch, m_gamepad; // the texts, as in TextForDevice
        RECORD(Stop)
    };

private:
    using Control = UnlockedControls::Control;
    using GamepadBase = ZR_Client::UI::Common::GamepadBase;
    using GamepadPanelBehaviour = ZR_Client::UI::Common::GamepadPanelBehaviour;

    void Apply() override {
        m_shownKeys.Track(
            [this](const std::string& key, const TutorialKeyTracker::Component& component) {
                const auto usesKey = [&](const Stop& stop) {
                    return stop.m_key == key || stop.m_while == key || stop.m_or.Contains(key);
                };
                if (!m_way.Exists(usesKey)) return;
                m_targets.Set(key, engine::As<TutorialClickTarget>(component->GetThis(key)));
            },
            [this](const std::string& key, const TutorialKeyTracker::Component&) { m_targets.Remove(key); });
    }
    void TickShown() override {
        const bool isShortage = IsShortageShown();
        const Stop* const next = isShortage ? nullptr : NextStop();
        const auto control = next ? ControlOf(next->m_key) : nullptr;
        const auto others = next ? OthersOf(*next) : BXList<engine::Handle<Control>>();
        if (control != m_nextControl || others != m_otherControls) UpdateTarget(control, others, next);
        if (!std::exchange(m_wasShortageShown, isShortage) && isShortage) m_text->SetTexts("tutorial_shortage", "", "");
        if (!m_nextControl) return;
        m_unlockedControls.Unlock(*m_nextControl); // a reopened screen may have locked it again
        for (const auto& other : m_otherControls) m_unlockedControls.Unlock(*other);
        PlaceArrow();
        if (CursorController::Instance().IsNavigating()) SelectForGamepad(m_nextControl->GetObject());
    }
    void Revert() override {
        UpdateTarget(nullptr, {}, nullptr);
        m_targets.Clear();
        m_lastStop = nullptr;
    }

    /// True while a board says that the player lacks something. They decide themselves whether to spend gold on it.
    static bool IsShortageShown() {
        const auto* const boards = UIMessageBoard::TryInstance();
        const auto* const board =
            boards ? dynamic_cast<const ZRMessageBoardPanel*>(boards->CurrentMessage().Get()) : nullptr;
        return board && base::EnumText(board->MessageType()).starts_with("NotEnough");
    }

    /// Returns null unless the control is visible.
    engine::Handle<Control> ControlOf(const std::string& key) const {
        const auto* const target = m_targets.Find(key);
        if (!target || !*target || !(*target)->GetObject().IsActiveInHierarchy()) return nullptr;
        const auto control = (*target)->Control();
        return control && CanPointAt(control->GetObject()) ? control : nullptr;
    }
    BXList<engine::Handle<Control>> OthersOf(const Stop& stop) const {
        BXList<engine::Handle<Control>> others;
        for (const std::string& key : stop.m_or)
            if (const auto control = ControlOf(key)) others.Add(control);
        return others;
    }
    bool IsReachable(const Stop& stop) const {
        return ControlOf(stop.m_key) && (stop.m_while.empty() || m_targets.ContainsKey(stop.m_while));
    }
    /// Returns the last reachable stop. Before it goes back to an earlier one, it returns null for a moment, because
    /// the widget of the next stop may not be visible yet.
    const Stop* NextStop() {
        constexpr float TimeToComeBack = 0.5f; // seconds
        const Stop* next = nullptr;
        for (const Stop& stop : m_way)
            if (IsReachable(stop)) next = &stop;
        m_lostTime = next < m_lastStop ? m_lostTime + engine::Time::FrameTime() : 0;
        if (next < m_lastStop && m_lostTime < TimeToComeBack) return nullptr;
        return m_lastStop = next;
    }
    /// The text stays while no widget of the path is visible.
    void UpdateTarget(const engine::Handle<Control>& control, BXList<engine::Handle<Control>> others,
                      const Stop* stop) {
        m_otherControls.Add(m_nextControl);
        for (const auto& unlocked : m_otherControls)
            if (unlocked) m_unlockedControls.Restore(unlocked);
        m_nextControl = control;
        m_otherControls = std::move(others);
        m_arrow->SetActive(bool(control));
        if (!control) return;
        m_arrow->SetEulerAngles({0, 0, (*m_targets.Find(stop->m_key))->IsFromBelow() ? 180.0f : 0.0f});
        m_bubble->SetActive(true);
        m_text->SetTexts(stop->m_mouse, stop->m_touch, stop->m_gamepad);
    }

    /// Selects the widget for gamepads. A part of a screen is selected before the widgets in it.
    static void SelectForGamepad(const engine::SceneObject& widget) {
        const auto item = widget.Get<SelectableItem>();
        const auto owner = item ? GamepadOf(widget) : nullptr;
        if (!owner || item->State() != SelectionState::Idle) return;
        if (!engine::As<GamepadPanelBehaviour>(owner)) SelectForGamepad(owner->GetObject());
        owner->SelectItem(item);
    }
    /// The gamepad behaviour of the widget's part of the screen, or else that of the whole screen, which can be on a
    /// sibling object.
    static engine::Handle<GamepadBase> GamepadOf(const engine::SceneObject& widget) {
        if (const auto part = widget.Parent() ? widget.Parent()->GetInParents<GamepadBase>() : nullptr) return part;
        for (auto ancestor = widget.Parent(); ancestor; ancestor = ancestor->Parent())
            if (const auto screen = ancestor->GetInChildren<GamepadPanelBehaviour>()) return screen;
        return nullptr;
    }

    void PlaceArrow() const {
        const auto widget = m_nextControl->GetObject().Get<engine::Rectangle>();
        if (!widget) return m_arrow->SetPosition(m_nextControl->GetObject().Position());
        const auto corners = widget->WorldCorners();
        m_arrow->SetPosition((corners[0] + corners[2]) * 0.5f);
    }
    RECORD(GuideTutorialAction)

    BXList<Stop> m_way;
    engine::Handle<engine::SceneObject> m_arrow, m_bubble;
    engine::Handle<TextForDevice> m_text;

    BXDictionary<std::string, engine::Handle<TutorialClickTarget>> m_targets; // by key
    const Stop* m_lastStop = nullptr;
    float m_lostTime = 0; // seconds
    bool m_wasShortageShown = false;
    engine::Handle<Control> m_nextControl;
    BXList<engine::Handle<Control>> m_otherControls;
    UnlockedControls m_unlockedControls;
};
DESCRIBE(GuideTutorialAction::Stop, m_key, m_while, m_or, m_mouse, m_touch, m_gamepad)
DESCRIBE(GuideTutorialAction, Base<OverrideStep>, m_way, m_arrow, m_bubble, m_text)
