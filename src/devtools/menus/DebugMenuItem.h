#pragma once

#include "base/Text.h"
#include "core/collections/BXList.h"
#include "core/events/Handler.h"
#include "engine/devgui/DevGui.h"

#include <functional>

namespace BX::Core::Engine {

class DebugSubMenu;

/// The menu, as its items see it.
struct IDebugMenu {
    virtual ~IDebugMenu() = default;
    virtual void Enable() = 0;
    virtual void Disable() = 0;
    /// Shows the items of `menu`.
    virtual void PushMenu(DebugSubMenu& menu) = 0;
    virtual void PopMenu() = 0;
};

/// An item of the developer menu: a button with an action.
class DebugMenuItem : public base::Object {
public:
    using Text = std::function<std::string()>; ///< evaluated whenever the item is drawn
    using Condition = std::function<bool()>;   ///< evaluated whenever the item is drawn; false disables the button

    DebugMenuItem(IDebugMenu& root, std::string name, Handler<> onClick, Condition validator = {});
    DebugMenuItem(IDebugMenu& root, std::string name, engine::Color color, Handler<> onClick, Condition validator = {});
    DebugMenuItem(IDebugMenu& root, Text name, Handler<> onClick, Condition validator = {});

    IDebugMenu& Parent; ///< the whole developer menu, not the submenu that contains the item
    std::string Name;
    Text DynamicNameGetter; ///< provides the current name
    Handler<> OnClickCallback;
    Condition Validator;
    engine::Color Color{1, 1, 1, 0.6f}; ///< the tint of the button

    /// The size of the button is in pixels.
    virtual void Draw(engine::DevGui& gui, Vector2f size);
    virtual void OnAction();
};

/// A line of text.
class LabelItem final : public DebugMenuItem {
public:
    LabelItem(IDebugMenu& root, Text text) : DebugMenuItem(root, std::move(text), nullptr) {}
    void Draw(engine::DevGui& gui, Vector2f size) override;
    void OnAction() override {}
};

/// An input field for one line of text, submitted with Return or "GO".
class DebugMenuTextField final : public DebugMenuItem {
public:
    DebugMenuTextField(IDebugMenu& root, std::string name, Handler<std::string> action, std::string text = "");
    void Draw(engine::DevGui& gui, Vector2f size) override;

private:
    const Handler<std::string> m_action;
    std::string m_text;
};

/// An item that opens a submenu:
///
///     DebugSubMenu& menu = parent.AddMenu("Network", IsInBattle);
///     menu.Add("Cut the connection", [] { ... });
///     menu.Add([] { return "Frames: " + ...; });                                        // a label
///     menu.Add([] { return "Fog " + base::ToText(HasFog); }, [] { HasFog = !HasFog; }); // a dynamic name
class DebugSubMenu final : public DebugMenuItem {
public:
    /// The top level of the menu, which is shown first.
    explicit DebugSubMenu(IDebugMenu& root) : DebugMenuItem(root, "", nullptr) {}
    DebugSubMenu(IDebugMenu& root, std::string name, Handler<> onOpen = nullptr, Condition validator = {});

    BXList<base::Ref<DebugMenuItem>> Elements;

    /// If the item is a submenu, a "Back" item is added to it.
    void Add(const base::Ref<DebugMenuItem>& item);
    void Add(std::string name, Handler<> action, Condition validator = {});
    void Add(Text label);
    void Add(Text name, Handler<> action, Condition validator = {});
    /// Shows the name, which has to end with a space, and "True" or "False". A click toggles the value.
    void AddSwitch(std::string name, bool& value);
    DebugSubMenu& AddMenu(std::string name, Condition validator = {}, Handler<> onOpen = nullptr);
    void Remove(const DebugMenuItem& item);
    /// Removes all items except the first one, "Back".
    void Clear();

    void DrawElements(engine::DevGui& gui, Vector2f size) const;
    void OnAction() override;
};

}

using BX::Core::Engine::DebugSubMenu;
