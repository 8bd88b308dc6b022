/*
 * Shows the developer menu as a stack of pages, of which the last one is drawn. HasGui handles the
 * hotkey and the invisible button and tells whether OnGui has anything to draw; OnGui handles the
 * visible button and draws the page. Items change pages through PushMenu and PopMenu, while Toggle
 * goes back to the root. BuildRoot has to run before any of these, because the drawing code
 * expects a page on the stack.
 */
#include "devtools/menus/DebugMenu.h"

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "ui/measures/Screen.h"

namespace BX::Core::Engine {

using engine::DevGui;
using engine::Key;
using UILegacy::Screen;

// For example, a width of 0.34 on a screen 1000 pixels wide becomes 340 pixels.
DevGui::Rectangle OnGUIUtils::ConvertToScreenRect(const DevGui::Rectangle& fractions) {
    const auto width = float(Screen::Width()), height = float(Screen::Height());
    return {fractions.X * width, fractions.Y * height, fractions.Width * width, fractions.Height * height};
}

// The root is created directly and not added to another menu, so it has no "Back" item. It
// therefore stays at the bottom of the stack.
void DebugMenuPanel::BuildRoot() {
    m_root = base::Make<DebugSubMenu>(*this);
    PushMenu(*m_root);
}
void DebugMenuPanel::BuildExit() {
    m_root->Add("Exit", [] { engine::Application::Quit(); });
}

void DebugMenuPanel::PushMenu(DebugSubMenu& menu) {
    m_menustack.Add(base::Ref(&menu));
    m_scrollPosition = {};
}
// Needs a page above the root. Popping the root would leave the stack empty, and DrawMenu reads
// its last element without a check.
void DebugMenuPanel::PopMenu() {
    m_menustack.RemoveAt(m_menustack.size() - 1);
    m_scrollPosition = {};
}

// With the default values the limit is 0.01 + 0.33 = 0.34 of the screen width, which equals the
// width of the background.
bool DebugMenuPanel::Covers(Vector2f point) const {
    return m_enabled && point.X < (_contentPaddingX + _contentWidth) * float(Screen::Width());
}

/// Also checks the hotkey and the invisible button, because OnGui isn't called while there is nothing to draw.
bool DebugMenuPanel::HasGui() {
    const auto& keys = engine::Input::Current().Keys();
    const bool isHotkey = keys.IsHeld(Key::LeftAlt) && keys.WentDown(Key::D);
    // Only for the invisible button. The visible one is handled in OnGui, and checking it here too
    // could toggle the menu twice for one click.
    const bool isClicked = m_hideButton && IsToggleButtonClicked();
    if (isClicked || isHotkey) Toggle();
    return m_enabled || !m_hideButton;
}

DevGui::Rectangle DebugMenuPanel::ToggleButtonArea() const {
    return OnGUIUtils::ConvertToScreenRect({m_position.X / 100, m_position.Y / 100, m_size.X / 100, m_size.Y / 100});
}

/// True if the button was both pressed and released inside its area.
bool DebugMenuPanel::IsToggleButtonClicked() {
    const auto [pointer, isDown] = DevGui::CurrentPointer();
    const DevGui::Rectangle corner = ToggleButtonArea();
    const bool isInCorner = pointer.X >= corner.X && pointer.X < corner.X + corner.Width && pointer.Y >= corner.Y &&
                            pointer.Y < corner.Y + corner.Height;
    // Remembers the state for the next call, so that a press or release shows as a difference
    // between two calls. A press outside the area followed by a release inside isn't a click.
    const bool wasDown = std::exchange(m_isPointerDown, isDown);
    if (isDown && !wasDown) m_isToggleButtonPressed = isInCorner;
    return !isDown && wasDown && m_isToggleButtonPressed && isInCorner;
}

void DebugMenuPanel::OnGui(DevGui& gui) {
    if (!m_hideButton && gui.ButtonAt(ToggleButtonArea(), "D")) Toggle();
    if (!m_enabled) return;
    gui.Look.Depth = 70; // above the console
    try {
        DrawMenu(gui);
    } catch (const std::exception& error) {
        // Kept for the next DrawMenu, which shows it above the items until Toggle clears it. The
        // exception is passed on to the caller.
        m_failure = error.what();
        throw;
    }
}

void DebugMenuPanel::Toggle() {
    m_enabled = !m_enabled;
    m_failure.clear();
    m_menustack.Clear();
    PushMenu(*m_root);
}

void DebugMenuPanel::DrawMenu(DevGui& gui) {
    const auto height = float(Screen::Height()), width = float(Screen::Width());
    gui.Box(OnGUIUtils::ConvertToScreenRect({0, 0, _backgroundWidth, _backgroundHeight}));
    const auto area =
        gui.Area(OnGUIUtils::ConvertToScreenRect({_contentPaddingX, _contentPaddingY, _contentWidth, _contentHeight}));
    const auto view = gui.ScrollView(m_scrollPosition, _scrollbarWidth * width);
    // Rounded down to a whole size: 0.024 of 1080 pixels is 25.92, which gives 25.
    gui.Look.FontSize = std::floor(_labelFontSizeFactor * height);
    if (!m_failure.empty()) gui.Label("Failed: " + m_failure, {_buttonWidth * width, 0});
    gui.Look.FontSize = std::floor(_buttonFontSizeFactor * height);
    // A copy, not a reference into the stack, because a clicked item can push or pop pages while
    // this page is being drawn.
    const base::Ref<DebugSubMenu> menu = m_menustack[m_menustack.size() - 1];
    menu->DrawElements(gui, {_buttonWidth * width, _buttonHeight * height});
}

}
