#pragma once

#include "base/Text.h"
#include "core/collections/BXList.h"
#include "core/events/Handler.h"
#include "engine/devgui/DevGui.h"

#include <functional>

namespace BX::Core::Engine {

class DebugSubMenu;

/// The menu as its rows see it.
struct IDebugMenu {
    virtual ~IDebugMenu() = default;
    virtual void Enable() = 0;
    virtual void Disable() = 0;
    /// Shows the rows of this one.
    virtual void PushMenu(DebugSubMenu& menu) = 0;
    virtual void PopMenu() = 0;
};

/// A row of the developers' menu: a button that does something.
class DebugMenuItem : public base::Object {
public:
    using Text = std::function<std::string()>; ///< asked each time the row is drawn
    using Condition = std::function<bool()>;   ///< the same: false turns the row grey, and nobody can press it

    DebugMenuItem(IDebugMenu& root, std::string name, Handler<> onClick, Condition validator = {});
    DebugMenuItem(IDebugMenu& root, std::string name, engine::Color color, Handler<> onClick, Condition validator = {});
    DebugMenuItem(IDebugMenu& root, Text name, Handler<> onClick, Condition validator = {});

    IDebugMenu& Parent;
    std::string Name;
    Text DynamicNameGetter; ///< gives the name anew
    Handler<> OnClickCallback;
    Condition Validator;
    engine::Color Color{1, 1, 1, 0.6f}; ///< tints the button

    /// The size of its button, in pixels.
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

/// Takes a line that the developer writes, with Return or "GO".
class DebugMenuTextField final : public DebugMenuItem {
public:
    DebugMenuTextField(IDebugMenu& root, std::string name, Handler<std::string> action, std::string text = "");
    void Draw(engine::DevGui& gui, Vector2f size) override;

private:
    const Handler<std::string> m_action;
    std::string m_text;
};

/// A row that opens others:
///
///     DebugSubMenu& menu = parent.AddMenu("Network", IsInBattle);
///     menu.Add("Cut the connection", [] { ... });
///     menu.Add([] { return "Frames: " + ...; });                                       // a label
///     menu.Add([] { return "Fog " + base::ToText(HasFog); }, [] { HasFog = !HasFog; }); // a button with a new name
class DebugSubMenu final : public DebugMenuItem {
public:
    /// The first one, whose rows the menu opens with.
    explicit DebugSubMenu(IDebugMenu& root) : DebugMenuItem(root, "", nullptr) {}
    DebugSubMenu(IDebugMenu& root, std::string name, Handler<> onOpen = nullptr, Condition validator = {});

    BXList<base::Ref<DebugMenuItem>> Elements;

    /// A menu gets a row that leads back, too.
    void Add(const base::Ref<DebugMenuItem>& item);
    void Add(std::string name, Handler<> action, Condition validator = {});
    void Add(Text label);
    void Add(Text name, Handler<> action, Condition validator = {});
    /// "Name True" or "Name False"; a click changes it.
    void AddSwitch(std::string name, bool& value);
    DebugSubMenu& AddMenu(std::string name, Condition validator = {}, Handler<> onOpen = nullptr);
    void Remove(const DebugMenuItem& item);
    /// The first row, which leads back, stays.
    void Clear();

    void DrawElements(engine::DevGui& gui, Vector2f size) const;
    void OnAction() override;
};

}

using BX::Core::Engine::DebugSubMenu;
