#pragma once

#include "app/sound/SoundItem.h"
#include "engine/animation/Animation.h"
#include "screens/shared/VillagePanel.h"

namespace ZR_Client::UI::Village {

class AnimatedMenuBehaviour;

/// A panel with animated menus, of which only one is open at a time. Base class of the village's header.
class MenuHeader {
public:
    virtual ~MenuHeader() = default;
    const engine::Handle<AnimatedMenuBehaviour>& CurrentMenu() const noexcept { return m_currentMenu; }
    /// Closes the previous menu.
    void SetCurrentMenu(engine::Handle<AnimatedMenuBehaviour> menu);
    /// True while the menu is opening or closing.
    bool IsCurrentMenuShowing() const;
    /// Calls `callback` and closes the menu. Does nothing if the menu can't be closed now. If no menu is open, only
    /// calls `callback`.
    void HideCurrentMenu(const Handler<>& callback);

private:
    engine::Handle<AnimatedMenuBehaviour> m_currentMenu;
};

/// A row of buttons that can be expanded. Blocks input while it is moving, and the village's camera while it is open.
class AnimatedMenuBehaviour : public UIBehaviourBase {
public:
    /// Invoked when the menu starts to open (true) or close (false).
    ActionNative<AnimatedMenuBehaviour&, bool> EventStateChanged;
    /// Invoked when the menu has finished opening (true) or closing (false).
    ActionNative<bool> EventAnimationPlayed;

    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    bool IsMenuOpened() const noexcept { return m_isMenuOpened; }
    bool IsAnimPlaying() const;
    virtual bool IsCanHide() const { return !IsAnimPlaying(); }
    /// Opens or closes the menu. Called by the template's button. Does nothing while this or another menu is moving.
    void OnChangeMenuState();
    /// Calls `callback`, and then closes the menu if it is open. Does nothing if the menu can't be closed now.
    void ExternalHide(const Handler<>& callback = nullptr);
    RECORD(AnimatedMenuBehaviour)

protected:
    /// Returns the clip for the new state.
    virtual std::string GetAnimationName() const = 0;
    virtual void Show();
    virtual void Hide();
    virtual void OnWaitShow() {} ///< called when the menu has finished opening
    /// Calls `callback` and OnWaitClose when the menu has stopped moving.
    void WaitClose(Handler<> callback);
    virtual void OnWaitClose() {}

private:
    void OnHideStart() override { FinishMove(); }
    void FinishMove();

    engine::Handle<engine::Animation> m_buttonsAnim;
    SoundItem m_showSound, m_hideSound;

    MenuHeader* m_villageHeaderPanel = nullptr; // null on other panels
    bool m_isMenuOpened = false;
    std::optional<UIBlock> m_move;           // set while the menu is moving
    std::optional<Handler<>> m_moveCallback; // set by WaitClose
};

/// A part of a village screen that appears and disappears with an animation. The screen waits for it.
class AnimatedObjectBehaviour : public UIBehaviourBase, public IAnimatedObject {
public:
    void OnInit() override { SubscribeToPanel(); }
    void Tick() override;
    void PlayShow() override { Play(m_showAnimName, m_showSound); }
    void PlayHide() override { Play(m_hideAnimName, m_hideSound); }
    RECORD(AnimatedObjectBehaviour)

private:
    void OnAppearStart() override { PlayShow(); }
    void OnHideStart() override { PlayHide(); }
    void Play(const std::string& clip, SoundItem& sound);

    engine::Handle<engine::Animation> m_animation;
    std::string m_showAnimName, m_hideAnimName;
    SoundItem m_showSound, m_hideSound;
};

}

using ZR_Client::UI::Village::AnimatedMenuBehaviour;
using ZR_Client::UI::Village::AnimatedObjectBehaviour;
