#pragma once

#include "core/math/SmallVectors.h"
#include "core/utils/Singleton.h"
#include "engine/input/KeysAndButtons.h"
#include "engine/scene/Color.h"
#include "engine/scene/Component.h"

#include <memory>
#include <set>

namespace engine {

class DevGui;
class ErrorList;

/// A component that draws tools for developers: once a frame, over the picture of all cameras, while it is switched on
/// and known to the DevGui. An error that leaves it stands in the log, and ends nothing.
struct IDeveloperTool {
    virtual ~IDeveloperTool() = default;
    virtual void OnGui(DevGui& gui) = 0;
    /// Asked once a frame, before it would draw. A frame in which no tool has anything to show costs nothing.
    virtual bool HasGui() { return true; }
};

/// Menus, consoles and tables over the game, which say in each frame anew what there is to see:
///
///     void Cheats::OnStarted() { engine::DevGui::Current().Add(*this); }
///     void Cheats::OnGui(engine::DevGui& gui) {
///         const auto area = gui.Area({10, 10, 300, 200});
///         gui.Label("Gold: " + std::to_string(m_gold));
///         if (gui.Button("More")) m_gold += 1000;
///     }
///
/// Places are in pixels, here from the upper left corner of the screen. A size of 0 means as much as it needs. Without
/// a window all of it works, and nobody sees it.
class DevGui {
public:
    DevGui();
    DevGui(const DevGui&) = delete;
    ~DevGui();
    static DevGui& Current() { return *BX::Core::SingletonManual<DevGui>::Instance(); }

    template <std::derived_from<Component> T> void Add(T& tool) { m_tools.push_back({Handle<IDeveloperTool>(tool)}); }
    /// The application calls it in each frame.
    void Run();

    /// The mouse, or the first finger.
    struct Pointer {
        Vector2f At;
        bool IsDown;
    };
    static Pointer PointerNow();

    // ---- How everything looks from now on. Each tool begins with these.

    struct Style {
        bool IsEnabled = true; // false: it is grey, and takes no clicks
        engine::Color Background{0.2f, 0.25f, 0.35f, 0.9f}, Text;
        float FontSize = 16;
        int32_t Depth = 0; // what has a smaller one lies above
    };
    Style Look;

    // ---- At a place of the screen

    struct Place {
        float X = 0, Y = 0, Width = 0, Height = 0;
    };
    void Box(const Place& place);
    /// True in the frame in which somebody lets go of it.
    bool ButtonAt(const Place& place, const std::string& text);

    // ---- One below the other in an area, or side by side in a row of it. Each ends with the object that it gives.

    class Scope;
    [[nodiscard]] Scope Area(const Place& place);
    [[nodiscard]] Scope Row();
    /// Takes the rest of the area. The position, in pixels, is kept by the caller.
    [[nodiscard]] Scope ScrollView(Vector2f& position, float barWidth = 14);

    void Label(const std::string& text, Vector2f size = {});
    bool Button(const std::string& text, Vector2f size = {});
    /// True when the player has changed the text. Without a width it takes the rest of the line; a negative one leaves
    /// so much of that free.
    bool TextField(const std::string& name, std::string& text, Vector2f size = {});

    // ---- Keys

    /// The text field that gets what is typed. Empty when none does.
    const std::string& FocusedField() const noexcept;
    /// True when the key went down in this frame and nobody has taken it yet. Text fields don't see it then.
    bool TakeKey(Key key);

private:
    struct State;
    void UpdateErrorList();
    void Begin();
    void Show(IDeveloperTool& tool);
    void End();
    void BeginWindow(const Place& place, bool hasBackground);

    struct Entry {
        Handle<IDeveloperTool> Tool;
        bool IsShown = false; // in this frame
    };
    std::vector<Entry> m_tools;
    std::unique_ptr<State> m_state;                     // none until there is a tool
    std::set<std::string> m_failures, m_failuresBefore; // of this frame and the last
    base::Ref<ErrorList> m_errorList;                   // while it is shown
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
