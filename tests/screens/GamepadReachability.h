#pragma once

#include "ui/manager/UIManager.h"
#include "ui/navigation/GamepadWidgets.h"
#include "ui/navigation/SimpleDirectionSelector.h"

#include <bitset>
#include <set>

/// Finds everything that a gamepad can reach on the current screen.
class GamepadReachability {
public:
    using Control = BX::Core::Engine::UILegacy::Control;

    /// Returns the widgets that can be pressed.
    static std::set<const Control*> FindReachable() {
        GamepadReachability reach;
        const auto& processor = *UIManager::Instance().Processors()->Joystick;
        if (!processor.PanelStack().empty()) reach.VisitFrom(processor.PanelStack().Last(), processor.CurrentItem());
        return std::move(reach.m_reachable);
    }

private:
    struct InputItems final : IInputContainer {
        explicit InputItems(const NavigablePanel& panel) {
            panel->HandleInputCollection(*this, /*isAdded*/ true);  // reports all items
            panel->HandleInputCollection(*this, /*isAdded*/ false); // ends the reports, but keeps the lists below
        }
        void OnSelectableRegistered(const NavigablePanel&, const Selectable& item) override {
            SelectableItems.Add(item);
        }
        void OnInputableRegistered(const NavigablePanel&, const Inputable& item) override { InputableItems.Add(item); }
        void OnSelectableDeregistered(const NavigablePanel&, const Selectable&) override {}
        void OnInputableDeregistered(const NavigablePanel&, const Inputable&) override {}

        BXList<Selectable> SelectableItems;
        BXList<Inputable> InputableItems;
    };

    static constexpr std::array<Vector3i, 4> DpadDirections = {{{-1, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, -1, 0}}};
    using ExitDirections = std::bitset<DpadDirections.size()>;

    /// Visits everything on the panel that the D-pad reaches from `start`. Returns the directions in which the D-pad
    /// leaves the panel.
    ExitDirections VisitFrom(const NavigablePanel& panel, const Selectable& start) {
        const InputItems items(panel);
        for (const Inputable& item : items.InputableItems) AddDirectlyUsable(item);
        BXList<Selectable> reached;
        if (start) reached.Add(start);
        ExitDirections panelExits;
        for (int32_t i = 0; i < reached.Count(); ++i) {
            const Selectable item = reached[i];
            const ExitDirections exits = item->IsAvailableForSelect() ? VisitItem(item) : ExitDirections().set();
            for (size_t direction = 0; direction < DpadDirections.size(); ++direction) {
                if (!exits[direction]) continue;
                const Selectable next =
                    SimpleDirectionSelector().GetNext(item, items.SelectableItems, DpadDirections[direction]);
                if (next == item) panelExits.set(direction);
                if (!reached.Contains(next)) reached.Add(next);
            }
        }
        return reached.empty() ? ExitDirections().set() : panelExits;
    }
    /// Visits an item and the items inside it. Returns the directions in which the D-pad leads out of it.
    ExitDirections VisitItem(const Selectable& item) {
        const auto* widget = dynamic_cast<const UIBehaviourBase*>(item.Get());
        if (!widget) return ExitDirections().set();
        m_reachable.insert(widget->Control().Get());
        m_reachable.insert(widget->GetObject().Get<Control>().Get()); // designers may have set another as Control()
        const auto part = GamepadSubpanelBehaviour::FindByFrame(item);
        return part ? VisitFrom(part, part->GetStartSelectableItem()) : ExitDirections().set();
    }
    /// Adds the widgets that have their own button, trigger or stick, so that the player doesn't have to select them.
    void AddDirectlyUsable(const Inputable& item) {
        using namespace ZR_Client::UI::Common;
        if (const auto* button = dynamic_cast<const InputableItem*>(item.Get());
            button && IsKnownButton(button->ButtonName()))
            m_reachable.insert(button->Control().Get());
        if (dynamic_cast<const GamepadCharacterRotator*>(item.Get())) // the stick turns the hero, as a finger does
            m_reachable.insert(dynamic_cast<const UIBehaviourBase&>(*item).GetObject().Parent()->Get<Control>().Get());
        const auto addTabs = [this](const auto* group) {
            if (!group) return;
            for (const auto& toggle : group->Toggles()) m_reachable.insert(toggle->Control().Get());
        };
        addTabs(dynamic_cast<const GamepadTabGroup*>(item.Get()));
        addTabs(dynamic_cast<const GamepadToggleGroup*>(item.Get()));
    }
    /// Players are only expected to know the buttons that go back or open the battle's menu. All others are shortcuts
    /// to widgets that the D-pad reaches too.
    static bool IsKnownButton(std::string_view button) {
        return button == "ButtonB" || button == "Escape" || button == "BattleMenu";
    }

    std::set<const Control*> m_reachable;
};
