#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "devtools/menus/DebugMenuItem.h"

namespace BX::Core::Engine {

struct OnGUIUtils {
    /// Converts an area from fractions of the screen to pixels.
    static engine::DevGui::Rectangle ConvertToScreenRect(const engine::DevGui::Rectangle& fractions);
};

/// A column of buttons on top of the game. A small button in a corner of the screen opens and closes the menu, and so
/// does left Alt+D. The menu always opens with its first page. If an item fails, the error is shown above the items and
/// logged.
class DebugMenuPanel : public IDebugMenu, public engine::IDeveloperTool {
public:
    void Enable() override { m_enabled = true; }
    void Disable() override { m_enabled = false; }
    void PushMenu(DebugSubMenu& menu) override;
    void PopMenu() override;
    void OnGui(engine::DevGui& gui) override;
    bool HasGui() override;

    bool IsOpen() const noexcept { return m_enabled; }
    const DebugSubMenu& CurrentMenu() const { return *m_menustack[m_menustack.size() - 1]; }
    /// True if the menu covers a point of the screen, in pixels. Only the X coordinate is checked.
    bool Covers(Vector2f point) const;

protected:
    void BuildRoot();
    /// Adds the last item, which exits the game.
    void BuildExit();

    base::Ref<DebugSubMenu> m_root;

    // Set by designers, as fractions of the screen.
    float _backgroundHeight = 1, _backgroundWidth = 0.34f;
    float _contentPaddingX = 0.01f, _contentPaddingY = 0.03f, _contentHeight = 0.95f, _contentWidth = 0.33f;
    float _scrollbarWidth = 0.015f, _buttonHeight = 0.05f, _buttonWidth = 0.31f;
    float _buttonFontSizeFactor = 0.026f, _labelFontSizeFactor = 0.024f; // relative to the screen height
    // The button that opens the menu. Its position and size are in percent of the screen.
    bool m_hideButton = true; // makes it invisible, but it still works
    Vector2f m_position;
    Vector2f m_size{1, 1};

private:
    /// Opens the menu with its first page, or closes it.
    void Toggle();
    engine::DevGui::Rectangle ToggleButtonArea() const;
    bool IsToggleButtonClicked();
    void DrawMenu(engine::DevGui& gui);

    BXList<base::Ref<DebugSubMenu>> m_menustack;
    bool m_enabled = false;
    bool m_isPointerDown = false, m_isToggleButtonPressed = false;
    Vector2f m_scrollPosition;
    std::string m_failure; // the error of the last item that failed
};

/// The base class for the developer menu of a game. The derived class adds the items.
template <class T> class DebugMenu : public SingletonSceneObject<T>, public DebugMenuPanel {
public:
    /// False if there is no menu or it is closed.
    static bool IsPositionOverMenu(Vector2f point) {
        const T* const menu = SingletonSceneObject<T>::TryInstance();
        return menu && menu->Covers(point);
    }

protected:
    void Init() override {
        SingletonSceneObject<T>::Init();
        BuildRoot();
        engine::DevGui::Current().Add(static_cast<T&>(*this));
    }
};

}
