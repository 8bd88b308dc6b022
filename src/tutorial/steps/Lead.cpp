#include "base/Describe.h"
#include "engine/ui/Rectangle.h"
#include "tutorial/steps/Bases.h"
#include "tutorial/steps/Looks.h"
#include "tutorial/steps/OpenedControls.h"
#include "ui/devices/CursorController.h"
#include "ui/locks/TutorialTargets.h"
#include "ui/navigation/GamepadPanelBehaviour.h"
#include "ui/navigation/SelectableItem.h"

/// Leads the player over several widgets, on whichever screens they are, until another step ends it. An arrow points at
/// the last one of his way that is to be seen, and he can press no other. So who closes a board, goes back, or comes in
/// the middle of it is led on from there. templates/ui/tutorial/lead has what it shows:
///
///     { "name": "forge", "template": "templates/ui/tutorial/lead", "components": [{ "type": "LeadTutorialAction",
///           "m_way": [{ "m_key": "smithy_ways", "m_mouse": "tutorial_forge_ways" }, ...] }] }
class LeadTutorialAction final : public HoldStep {
public:
    struct Stop {
        std::string m_key;                       // of a TutorialClickTarget; both it and its control can be seen
        std::string m_while;                     // it counts only while there is this key, too; or none
        std::string m_mouse, m_touch, m_gamepad; // what he is told, as in TextForDevice
        RECORD(Stop)
    };

private:
    using Control = OpenedControls::Control;
    using GamepadBase = ZR_Client::UI::Common::GamepadBase;
    using GamepadPanelBehaviour = ZR_Client::UI::Common::GamepadPanelBehaviour;

    void Hold() override {
        m_shownKeys.Follow(
            [this](const std::string& key, const KeyWatch::Component& component) {
                const auto isMine = [&](const Stop& stop) { return stop.m_key == key || stop.m_while == key; };
                if (!m_way.Exists(isMine)) return;
                m_there.Set(key, engine::As<TutorialClickTarget>(component->GetThis(key)));
            },
            [this](const std::string& key, const KeyWatch::Component&) { m_there.Remove(key); });
    }
    void TickShown() override {
        const Stop* next = nullptr;
        for (const Stop& stop : m_way)
            if (IsThere(stop)) next = &stop;
        const engine::Handle<Control> control = next ? m_there[next->m_key]->Control() : nullptr;
        if (control != m_next) GoOn(control, next);
        if (!m_next) return;
        Point();
        if (CursorController::Instance().IsGamepadPresent()) Choose(m_next->GetObject());
    }
    void LetGo() override {
        GoOn(nullptr, nullptr);
        m_there.Clear();
    }

    bool IsThere(const Stop& stop) const {
        const auto* const target = m_there.Find(stop.m_key);
        return target && *target && (*target)->GetObject().IsActiveInHierarchy() && (*target)->Control() &&
               (*target)->Control()->GetObject().IsActiveInHierarchy() &&
               (stop.m_while.empty() || m_there.ContainsKey(stop.m_while));
    }
    /// While nothing of his way is to be seen, the last word stays.
    void GoOn(const engine::Handle<Control>& control, const Stop* stop) {
        if (m_next) m_opened.Restore(m_next);
        m_next = control;
        m_arrow->SetActive(bool(control));
        if (!control) return;
        m_opened.Open(*control);
        m_bubble->GetObject().SetActive(true);
        m_text->Say(stop->m_mouse, stop->m_touch, stop->m_gamepad);
    }

    /// Who has a gamepad needn't look for it. A part of a screen is chosen before what lies in it.
    static void Choose(const engine::SceneObject& widget) {
        const auto item = widget.Get<SelectableItem>();
        const auto owner = item ? GamepadOf(widget) : nullptr;
        if (!owner || item->State() != SelectionState::Idle) return;
        if (!engine::As<GamepadPanelBehaviour>(owner)) Choose(owner->GetObject());
        owner->SelectItem(item);
    }
    /// That of its part of the screen, or else of the screen, which may have it beside its parts.
    static engine::Handle<GamepadBase> GamepadOf(const engine::SceneObject& widget) {
        if (const auto part = widget.Parent() ? widget.Parent()->GetAbove<GamepadBase>() : nullptr) return part;
        for (auto above = widget.Parent(); above; above = above->Parent())
            if (const auto screen = above->GetBelow<GamepadPanelBehaviour>()) return screen;
        return nullptr;
    }

    /// What he reads stands on the other side.
    void Point() const {
        const auto widget = m_next->GetObject().Get<engine::Rectangle>();
        if (!widget) return m_arrow->SetPosition(m_next->GetObject().Position());
        const auto corners = widget->WorldCorners();
        const Vector3f middle = (corners[0] + corners[2]) * 0.5f;
        m_arrow->SetPosition(middle);
        const float side = middle.X > widget->Top().GetObject().Position().X ? 0 : 1;
        if (m_bubble->Pivot().X == side) return;
        const Vector2f place = m_bubble->AnchoredPosition();
        m_bubble->SetAnchorMin({side, m_bubble->AnchorMin().Y});
        m_bubble->SetAnchorMax({side, m_bubble->AnchorMax().Y});
        m_bubble->SetPivot({side, m_bubble->Pivot().Y});
        m_bubble->SetAnchoredPosition({-place.X, place.Y});
    }
    RECORD(LeadTutorialAction)

    BXList<Stop> m_way;
    engine::Handle<engine::SceneObject> m_arrow;
    engine::Handle<engine::Rectangle> m_bubble;
    engine::Handle<TextForDevice> m_text;

    BXDictionary<std::string, engine::Handle<TutorialClickTarget>> m_there; // by their keys
    engine::Handle<Control> m_next;
    OpenedControls m_opened;
};
DESCRIBE(LeadTutorialAction::Stop, m_key, m_while, m_mouse, m_touch, m_gamepad)
DESCRIBE(LeadTutorialAction, Base<HoldStep>, m_way, m_arrow, m_bubble, m_text)
