#pragma once

#include "app/sound/SoundItem.h"
#include "engine/animation/Animation.h"
#include "screens/shared/VillagePanel.h"

namespace ZR_Client::UI::Village {

class AnimatedMenuBehaviour;

/// A panel with such menus, of which one is open at a time: the village's header derives from it.
class MenuHeader {
public:
    virtual ~MenuHeader() = default;
    const engine::Handle<AnimatedMenuBehaviour>& CurrentMenu() const noexcept { return m_currentMenu; }
    /// The one that was open closes.
    void SetCurrentMenu(engine::Handle<AnimatedMenuBehaviour> menu);
    /// Whether it comes or goes just now.
    bool IsCurrentMenuShowing() const;
    /// Calls back and closes it, unless it can't close now. Without one it only calls back.
    void HideCurrentMenu(const Handler<>& callback);

private:
    engine::Handle<AnimatedMenuBehaviour> m_currentMenu;
};

/// A row of buttons that folds out and in. Input is blocked while it moves, and the village's camera stands still while
/// it is open.
class AnimatedMenuBehaviour : public UIBehaviourBase {
public:
    ActionNative<AnimatedMenuBehaviour&, bool> EventStateChanged; ///< it begins to open, or to close
    ActionNative<bool> EventAnimationPlayed;                      ///< it is open, or closed

    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    bool IsMenuOpened() const noexcept { return m_isMenuOpened; }
    bool IsAnimPlaying() const;
    virtual bool IsCanHide() const { return !IsAnimPlaying(); }
    /// Opens or closes it. The template's button calls it. Nothing while this or another menu moves.
    void OnChangeMenuState();
    /// Closes it if it is open. When it can't close now, the callback isn't called either.
    void ExternalHide(const Handler<>& callback = nullptr);
    RECORD(AnimatedMenuBehaviour)

protected:
    /// The clip for the new state.
    virtual std::string GetAnimationName() const = 0;
    virtual void Show();
    virtual void Hide();
    // It has come to rest.
    virtual void OnWaitShow() {}
    virtual void OnWaitClose() {}
    /// Calls back, and OnWaitClose, when it doesn't move any more.
    void WaitClose(Handler<> callback);

private:
    void OnHideStart() override { FinishMove(); }
    void FinishMove();

    engine::Handle<engine::Animation> m_buttonsAnim;
    SoundItem m_showSound, m_hideSound;

    MenuHeader* m_villageHeaderPanel = nullptr; // none on other panels
    bool m_isMenuOpened = false;
    std::optional<UIBlock> m_move;        // while it moves
    std::optional<Handler<>> m_afterMove; // of whoever waits for its end
};

/// A part of a village's screen that comes and goes with a movement. The screen waits for it.
class AnimatedObjectBehaviour : public UIBehaviourBase, public IAnimatedObject {
public:
    void OnInit() override { FollowPanel(); }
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
