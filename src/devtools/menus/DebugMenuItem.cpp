/*
 * Implements the items of the developer menu and the submenus that contain them. A submenu draws
 * its elements in order; an element draws its own button and runs its action in the same call when
 * pressed. For a submenu that action opens it as a page of the whole menu, which each item knows
 * as its parent. A submenu gets its "Back" item when it is added to another one, so it should be
 * added before it is filled.
 */
#include "devtools/menus/DebugMenuItem.h"

#include "base/Format.h"
#include "engine/input/Input.h"

namespace BX::Core::Engine {

DebugMenuItem::DebugMenuItem(IDebugMenu& root, std::string name, Handler<> onClick, Condition validator)
    : Parent(root), Name(std::move(name)), OnClickCallback(std::move(onClick)), Validator(std::move(validator)) {}
DebugMenuItem::DebugMenuItem(IDebugMenu& root, std::string name, engine::Color color, Handler<> onClick,
                             Condition validator)
    : DebugMenuItem(root, std::move(name), std::move(onClick), std::move(validator)) {
    Color = color;
}
// The name stays empty until the first Draw, which takes it from the getter.
DebugMenuItem::DebugMenuItem(IDebugMenu& root, Text name, Handler<> onClick, Condition validator)
    : DebugMenuItem(root, "", std::move(onClick), std::move(validator)) {
    DynamicNameGetter = std::move(name);
}

// Changes the shared style for this button only. The style is restored before the action runs, so
// neither the action nor an exception it throws affects the look of later items.
void DebugMenuItem::Draw(engine::DevGui& gui, Vector2f size) {
    const engine::DevGui::Style previousStyle = gui.Look;
    gui.Look.IsEnabled = !Validator || Validator();
    if (DynamicNameGetter) Name = DynamicNameGetter();
    gui.Look.Background = previousStyle.Background * Color;
    const bool isPressed = gui.Button(Name, size);
    gui.Look = previousStyle;
    if (isPressed) OnAction();
}

void DebugMenuItem::OnAction() {
    if (OnClickCallback) OnClickCallback();
}

// Calls the getter without a check, so a label must be created with a text function.
void LabelItem::Draw(engine::DevGui& gui, Vector2f) { gui.Label(DynamicNameGetter()); }

DebugMenuTextField::DebugMenuTextField(IDebugMenu& root, std::string name, Handler<std::string> action,
                                       std::string text)
    : DebugMenuItem(root, std::move(name), /*onClick*/ nullptr), m_action(std::move(action)), m_text(std::move(text)) {}

void DebugMenuTextField::Draw(engine::DevGui& gui, Vector2f size) {
    // Identifies the field for the focus check below. It is derived from the name, so fields need
    // different names.
    const std::string field = "TextField_" + Name;
    // Label, input field and "GO" share the width equally: 300 pixels give 100 each.
    const Vector2f cell{size.X / 3, size.Y};
    const auto& keys = engine::Input::Current().Keys();
    // Return counts only while this field has the focus, so that other fields don't send their
    // text too.
    bool isSent =
        gui.FocusedField() == field && (keys.WentDown(engine::Key::Return) || keys.WentDown(engine::Key::KeypadEnter));
    {
        const auto row = gui.Row();
        gui.Label(Name, cell);
        gui.TextField(field, m_text, cell);
        isSent |= gui.Button("GO", cell);
    }
    // The text is emptied before the action starts, so the field is clear even if the action
    // throws.
    if (isSent) m_action(std::exchange(m_text, ""));
}

// ---- Menus

DebugSubMenu::DebugSubMenu(IDebugMenu& root, std::string name, Handler<> onOpen, Condition validator)
    : DebugMenuItem(root, std::move(name) + "...", std::move(onOpen), std::move(validator)) {}

void DebugSubMenu::Add(const base::Ref<DebugMenuItem>& item) {
    Elements.Add(item);
    constexpr engine::Color Black{0, 0, 0, 1};
    // "Back" becomes the first element of a submenu that is still empty, and Clear relies on this
    // position. It isn't a submenu itself, so the nested call ends here.
    if (auto* const menu = dynamic_cast<DebugSubMenu*>(item.Get()))
        menu->Add(base::Make<DebugMenuItem>(Parent, "Back", Black, [&root = Parent] { root.PopMenu(); }));
}
void DebugSubMenu::Add(std::string name, Handler<> action, Condition validator) {
    Add(base::Make<DebugMenuItem>(Parent, std::move(name), std::move(action), std::move(validator)));
}
void DebugSubMenu::Add(Text label) { Add(base::Make<LabelItem>(Parent, std::move(label))); }
void DebugSubMenu::Add(Text name, Handler<> action, Condition validator) {
    Add(base::Make<DebugMenuItem>(Parent, std::move(name), std::move(action), std::move(validator)));
}
// Both lambdas keep a reference to the value, which therefore has to outlive the item.
void DebugSubMenu::AddSwitch(std::string name, bool& value) {
    Add([name = std::move(name), &value] { return base::Format("{0}{1}", name, value); }, [&value] { value = !value; });
}
// Returns a reference to the new element, ready to be filled. It already contains "Back", because
// Add runs first.
DebugSubMenu& DebugSubMenu::AddMenu(std::string name, Condition validator, Handler<> onOpen) {
    const auto menu = base::Make<DebugSubMenu>(Parent, std::move(name), std::move(onOpen), std::move(validator));
    Add(menu);
    return *menu;
}

// Compares addresses, not names. An item that isn't a direct element is ignored.
void DebugSubMenu::Remove(const DebugMenuItem& item) {
    Elements.RemoveAll([&](const auto& element) { return element == &item; });
}
void DebugSubMenu::Clear() {
    // With four elements this removes three, starting at index 1. The check avoids a removal from
    // an empty list.
    if (Elements.Count() > 1) Elements.RemoveRange(1, Elements.Count() - 1); // keeps "Back"
}

/// Items can change the menu while it is drawn; the changes show in the next frame.
void DebugSubMenu::DrawElements(engine::DevGui& gui, Vector2f size) const {
    // Loops over a copy of the list, since adding or removing elements would otherwise disturb the
    // running loop.
    for (const auto& element : BXList(Elements)) element->Draw(gui, size);
}

// The callback runs before the page opens, so it can still fill or change the submenu.
void DebugSubMenu::OnAction() {
    DebugMenuItem::OnAction();
    Parent.PushMenu(*this);
}

}
