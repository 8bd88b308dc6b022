#pragma once

#include "core/math/SmallVectors.h"
#include "core/utils/Singleton.h"
#include "engine/scene/Color.h"
#include "engine/scene/Component.h"

#include <memory>
#include <set>

namespace engine {

class DevGui;
class ErrorList;

/// A component that draws developer tools. It is called once per frame, after all cameras, while it is enabled and
/// added to the DevGui. Errors are logged and have no other effect.
struct IDeveloperTool {
    virtual ~IDeveloperTool() = default;
    virtual void OnGui(DevGui& gui) = 0;
    /// Called once per frame, before OnGui. A frame in which no tool has anything to show costs nothing.
    virtual bool HasGui() { return true; }
};

/// An immediate-mode GUI for menus, consoles and tables on top of the game. Its tools declare their content in every
/// frame:
///
///     void Cheats::OnStarted() { engine::DevGui::Current().Add(*this); }
///     void Cheats::OnGui(engine::DevGui& gui) {
///         const auto area = gui.Area({10, 10, 300, 200});
///         gui.Label("Gold: " + std::to_string(m_gold));
///         if (gui.Button("More")) m_gold += 1000;
///     }
///
/// Positions are in pixels from the upper left corner of the screen. Without a window everything works, but isn't
/// visible.
class DevGui {
public:
    DevGui();
    DevGui(const DevGui&) = delete;
    ~DevGui();
    static DevGui& Current() { return *BX::Core::SingletonManual<DevGui>::Instance(); }

    template <std::derived_from<Component> T> void Add(T& tool) { m_tools.push_back({Handle<IDeveloperTool>(tool)}); }
    /// Called by the application in each frame.
    void Run();

    /// The mouse or the first finger.
    struct Pointer {
        Vector2f Position;
        bool IsDown;
    };
    static Pointer CurrentPointer();

    // ---- The style of the following items. Each tool starts with these defaults.

    struct Style {
        bool IsEnabled = true; // false: greyed out, ignores clicks
        engine::Color Background{0.2f, 0.25f, 0.35f, 0.9f}, Text;
        float FontSize = 16;
        int32_t Depth = 0; // lower values are drawn on top
    };
    Style Look;

    // ---- Items at a fixed position on the screen

    struct Rectangle {
        float X = 0, Y = 0, Width = 0, Height = 0;
    };
    void Box(const Rectangle& rectangle);
    /// True in the frame in which the button is released.
    bool ButtonAt(const Rectangle& rectangle, const std::string& text);

    // ---- Automatic layout: items are stacked in an area, or placed side by side in a row of it. An area, row or view
    // ends when the returned object is destroyed.

    class Scope;
    [[nodiscard]] Scope Area(const Rectangle& rectangle);
    [[nodiscard]] Scope Row();
    /// Fills the rest of the area. The caller stores the scroll position, in pixels.
    [[nodiscard]] Scope ScrollView(Vector2f& position, float barWidth = 14);

    /// Labels and buttons with a size of 0 are as large as necessary.
    void Label(const std::string& text, Vector2f size = {});
    bool Button(const std::string& text, Vector2f size = {});
    /// Returns true if the player has changed the text. A width of 0 fills the rest of the line; a negative width
    /// leaves that much space free.
    bool TextField(const std::string& name, std::string& text, Vector2f size = {});
    /// The name of the text field with the keyboard focus, or empty. The field keeps the focus when the player presses
    /// Return.
    const std::string& FocusedField() const noexcept;

private:
    struct State;
    void UpdateErrorList();
    void Begin();
    void Show(IDeveloperTool& tool);
    void End();
    void BeginWindow(const Rectangle& rectangle, bool hasBackground);

    struct Entry {
        Handle<IDeveloperTool> Tool;
        bool IsShown = false; // in this frame
    };
    std::vector<Entry> m_tools;
    std::unique_ptr<State> m_state;                       // null until something is shown
    std::set<std::string> m_failures, m_previousFailures; // of tools, in this frame and the previous one
    base::Ref<ErrorList> m_errorList;                     // the latest errors in the log; null while hidden
    BX::Core::Registered<DevGui> m_registered{*this};
};

class [[nodiscard]] DevGui::Scope {
public:
    Scope(DevGui& gui, void (*end)(DevGui& gui)) noexcept : m_gui(gui), m_end(end) {}
    Scope(const Scope&) = delete;
    ~Scope() { m_end(m_gui); }

private:
    DevGui& m_gui;
    void (*const m_end)(DevGui& gui);
};

}
