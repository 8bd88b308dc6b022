/*
 * Opens and closes animated button menus, and plays the clips of screen parts that come and go.
 * OnChangeMenuState starts a move, lets Show or Hide do their part and holds a UIBlock; Tick
 * watches the animation, and FinishMove releases the block and reports the end. Menus on a
 * MenuHeader register there, so that opening one closes the previous one.
 */
#include "screens/shared/AnimatedMenus.h"

#include "base/Describe.h"

namespace ZR_Client::UI::Village {

DESCRIBE(AnimatedMenuBehaviour, Base<UIBehaviourBase>, m_buttonsAnim, m_showSound, m_hideSound,
         OPERATION(OnChangeMenuState))
DESCRIBE(AnimatedObjectBehaviour, Base<UIBehaviourBase>, m_animation, m_showAnimName, m_hideAnimName, m_showSound,
         m_hideSound)

// ---- Menu header

void MenuHeader::SetCurrentMenu(engine::Handle<AnimatedMenuBehaviour> menu) {
    if (menu != m_currentMenu && m_currentMenu) m_currentMenu->ExternalHide();
    // Assigned last, because closing the old menu makes its Hide reset the current menu to null,
    // which would wipe out the new one.
    m_currentMenu = std::move(menu);
}

bool MenuHeader::IsCurrentMenuShowing() const { return m_currentMenu && m_currentMenu->IsAnimPlaying(); }

void MenuHeader::HideCurrentMenu(const Handler<>& callback) {
    if (m_currentMenu)
        m_currentMenu->ExternalHide(callback);
    else
        callback.SafeInvoke();
}

// ---- Menu

void AnimatedMenuBehaviour::OnInit() {
    m_isMenuOpened = false;
    m_villageHeaderPanel = dynamic_cast<MenuHeader*>(Panel().Get());
    SubscribeToPanel();
}

void AnimatedMenuBehaviour::OnDeInit() {
    m_move.reset();
    // Hide doesn't run when an open menu is torn down, so the camera gets its input back here.
    if (m_isMenuOpened) CallIfRegistered(&IVillageCamera::SetInputEnabled, true);
}

void AnimatedMenuBehaviour::OnChangeMenuState() {
    // Does nothing while this menu or the header's current one is moving.
    if (IsAnimPlaying() || (m_villageHeaderPanel && m_villageHeaderPanel->IsCurrentMenuShowing())) return;
    // Flipped before Hide, which clears the header's current menu and thereby calls ExternalHide
    // on this same menu; a flag that was still true could let it toggle again.
    m_isMenuOpened = !m_isMenuOpened;
    m_buttonsAnim->Play(GetAnimationName());
    m_isMenuOpened ? Show() : Hide();
    m_move.emplace();
    EventStateChanged.SafeInvoke(*this, m_isMenuOpened);
}

bool AnimatedMenuBehaviour::IsAnimPlaying() const { return m_buttonsAnim->IsMoving(); }

void AnimatedMenuBehaviour::ExternalHide(const Handler<>& callback) {
    if (!IsCanHide()) return;
    callback.SafeInvoke();
    if (m_isMenuOpened) OnChangeMenuState();
}

void AnimatedMenuBehaviour::Show() {
    m_showSound.TryPlay(*this);
    CallIfRegistered(&IVillageCamera::SetInputEnabled, false);
    if (m_villageHeaderPanel) m_villageHeaderPanel->SetCurrentMenu(*this);
}
void AnimatedMenuBehaviour::Hide() {
    m_hideSound.TryPlay(*this);
    CallIfRegistered(&IVillageCamera::SetInputEnabled, true);
    if (m_villageHeaderPanel) m_villageHeaderPanel->SetCurrentMenu(nullptr);
}

void AnimatedMenuBehaviour::WaitClose(Handler<> callback) {
    m_moveCallback = std::move(callback);
    // A menu at rest gets no further FinishMove from Tick, so the callback is run at once.
    if (!m_move) FinishMove();
}

void AnimatedMenuBehaviour::Tick() {
    if (m_move && !IsAnimPlaying()) FinishMove();
}

void AnimatedMenuBehaviour::FinishMove() {
    if (m_move) {
        m_move.reset();
        EventAnimationPlayed.SafeInvoke(m_isMenuOpened);
        if (m_isMenuOpened) OnWaitShow();
    }
    // The member is emptied before the call, so the callback runs once and may itself register the
    // next one through WaitClose.
    if (const auto callback = std::exchange(m_moveCallback, std::nullopt)) {
        callback->SafeInvoke();
        OnWaitClose();
    }
}

// ---- Objects that appear and disappear with their screen

void AnimatedObjectBehaviour::Play(const std::string& clip, SoundItem& sound) {
    m_animation->Play(clip);
    sound.TryPlay(*this);
    SetInProggres(true);
}

void AnimatedObjectBehaviour::Tick() {
    // The clip's end is polled here; until then the progress flag set by Play stays on.
    if (InProggres() && !m_animation->IsMoving()) SetInProggres(false);
}

}
