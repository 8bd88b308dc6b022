#pragma once

#include "ui/manager/UIManager.h"
#include "ui/navigation/GamepadWidgets.h"
#include "ui/navigation/SimpleDirectionSelector.h"

#include <set>

/// Goes with a gamepad wherever it leads on the screen that has its input now.
class PadReach {
public:
    using Control = BX::Core::Engine::UILegacy::Control;

    /// What it can press there.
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

    void Walk(const NavigablePanel& panel, const Selectable& start) {
        const Items items(panel);
        for (const Inputable& item : items.Listening) Press(item);
        BXList<Selectable> way;
        if (start) way.Add(start);
        for (int32_t i = 0; i < way.Count(); ++i) {
            const Selectable item = way[i];
            if (item->IsAvailableForSelect()) Choose(item);
            for (const int32_t x : {-1, 0, 1})
                for (const int32_t y : {-1, 0, 1})
                    if (const Selectable next = SimpleDirectionSelector().GetNext(item, items.Chosen, {x, y, 0});
                        !way.Contains(next))
                        way.Add(next);
        }
    }
    /// What is chosen may be the frame of others.
    void Choose(const Selectable& item) {
        const auto* widget = dynamic_cast<const UIBehaviourBase*>(item.Get());
        if (!widget) return;
        m_found.insert(widget->Control().Get());
        m_found.insert(widget->GetObject().Get<Control>().Get());
        const auto part = widget->GetObject().Get<GamepadSubpanelBehaviour>();
        if (!part) return;
        Selectable start = part->GetStartSelectableItem();
        for (const Selectable& other : Items(part).Chosen) // a list begins with its first entry
            if (!start && other->IsAvailableForSelect()) start = other;
        Walk(part, start);
    }
    /// Presses something by a button or trigger of its own.
    void Press(const Inputable& item) {
        using namespace ZR_Client::UI::Common;
        if (const auto* button = dynamic_cast<const InputableItem*>(item.Get());
            button && IsOnPad(button->ButtonName()))
            m_found.insert(button->Control().Get());
        if (dynamic_cast<const GamepadCharacterRotator*>(item.Get())) // its stick does what fingers do around it
            m_found.insert(dynamic_cast<const UIBehaviourBase&>(*item).GetObject().Parent()->Get<Control>().Get());
        const auto step = [this](const auto* group) {
            if (!group) return;
            for (const auto& toggle : group->Toggles()) m_found.insert(toggle->Control().Get());
        };
        step(dynamic_cast<const GamepadTabGroup*>(item.Get()));
        step(dynamic_cast<const GamepadToggleGroup*>(item.Get()));
    }
    static bool IsOnPad(std::string_view button) {
        return button.starts_with("Button") || button == "Escape" || button == "BattleMenu";
    }

    std::set<const Control*> m_found;
};
