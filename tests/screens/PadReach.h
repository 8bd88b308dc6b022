#pragma once

#include "ui/manager/UIManager.h"
#include "ui/navigation/GamepadWidgets.h"
#include "ui/navigation/SimpleDirectionSelector.h"

#include <bitset>
#include <set>

/// Finds everything that a gamepad can reach on the current screen.
class PadReach {
public:
    using Control = BX::Core::Engine::UILegacy::Control;

    /// Returns the widgets that can be pressed.
    static std::set<const Control*> Find() {
        PadReach reach;
        const auto& processor = *UIManager::Instance().Processors()->Joystick;
        if (!processor.PanelStack().empty()) reach.Walk(processor.PanelStack().Last(), processor.CurrentItem());
        return std::move(reach.m_found);
    }

private:
    struct Items final : IInputContainer {
        explicit Items(const NavigablePanel& panel) {
            panel->HandleInputCollection(*this, true);
            panel->HandleInputCollection(*this, false);
        }
        void OnSelectableRegistered(const NavigablePanel&, const Selectable& item) override { Chosen.Add(item); }
        void OnInputableRegistered(const NavigablePanel&, const Inputable& item) override { Listening.Add(item); }
        void OnSelectableDeregistered(const NavigablePanel&, const Selectable&) override {}
        void OnInputableDeregistered(const NavigablePanel&, const Inputable&) override {}

        BXList<Selectable> Chosen;
        BXList<Inputable> Listening;
    };

    static constexpr std::array<Vector3i, 4> Cross = {{{-1, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, -1, 0}}};
    using Ways = std::bitset<Cross.size()>;

    /// Visits everything on the panel that the D-pad reaches from `start`. Returns the directions in which it leaves
    /// the panel.
    Ways Walk(const NavigablePanel& panel, const Selectable& start) {
        const Items items(panel);
        for (const Inputable& item : items.Listening) Press(item);
        BXList<Selectable> reached;
        if (start) reached.Add(start);
        Ways out;
        for (int32_t i = 0; i < reached.Count(); ++i) {
            const Selectable item = reached[i];
            const Ways ways = item->IsAvailableForSelect() ? Choose(item) : Ways().set();
            for (size_t way = 0; way < Cross.size(); ++way) {
                if (!ways[way]) continue;
                const Selectable next = SimpleDirectionSelector().GetNext(item, items.Chosen, Cross[way]);
                if (next == item) out.set(way);
                if (!reached.Contains(next)) reached.Add(next);
            }
        }
        return reached.empty() ? Ways().set() : out;
    }
    /// Selects an item, which may contain others. Returns the directions in which the D-pad leads on from it.
    Ways Choose(const Selectable& item) {
        const auto* widget = dynamic_cast<const UIBehaviourBase*>(item.Get());
        if (!widget) return Ways().set();
        m_found.insert(widget->Control().Get());
        m_found.insert(widget->GetObject().Get<Control>().Get());
        const auto part = GamepadSubpanelBehaviour::In(item);
        return part ? Walk(part, part->GetStartSelectableItem()) : Ways().set();
    }
    /// Presses an item by its own button or trigger.
    void Press(const Inputable& item) {
        using namespace ZR_Client::UI::Common;
        if (const auto* button = dynamic_cast<const InputableItem*>(item.Get());
            button && IsOnPad(button->ButtonName()))
            m_found.insert(button->Control().Get());
        if (dynamic_cast<const GamepadCharacterRotator*>(item.Get())) // its stick turns the hero, as fingers do
            m_found.insert(dynamic_cast<const UIBehaviourBase&>(*item).GetObject().Parent()->Get<Control>().Get());
        const auto step = [this](const auto* group) {
            if (!group) return;
            for (const auto& toggle : group->Toggles()) m_found.insert(toggle->Control().Get());
        };
        step(dynamic_cast<const GamepadTabGroup*>(item.Get()));
        step(dynamic_cast<const GamepadToggleGroup*>(item.Get()));
    }
    /// Players are only expected to know the back button. All other buttons are shortcuts to widgets that the D-pad
    /// reaches too.
    static bool IsOnPad(std::string_view button) {
        return button == "ButtonB" || button == "Escape" || button == "BattleMenu";
    }

    std::set<const Control*> m_found;
};
