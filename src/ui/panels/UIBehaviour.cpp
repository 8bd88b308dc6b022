/*
 * Drives the life of widgets: Prepare marks one as initialised, OnInit and OnDeInit run the
 * derived class's code, and CleanUp removes the subscriptions. UIBehaviourBase adds an owner
 * panel, whose show and hide events reach the widget through Appear and Disappear. These share
 * m_hasAppeared, which keeps their callbacks in pairs.
 */
#include "ui/panels/UIBehaviour.h"

#include "app/assets/SpriteLoading.h"
#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "base/RecordType.h"
#include "ui/panels/FirstError.h"
#include "ui/panels/Panel.h"
#include "ui/touch/Control.h"

namespace BX::Core::Engine {

DESCRIBE(UIBehaviour, Base<engine::Component>)

void UIBehaviour::Init() {
    Prepare();
    OnInit();
}

void UIBehaviour::DeInit() {
    FirstError errors;
    errors.Try([&] { OnDeInit(); });
    errors.Try([&] { CleanUp(); });
    errors.Throw();
}

void UIBehaviour::Prepare() { InitUtils::ValidateInit(*this); }

void UIBehaviour::CleanUp() {
    m_subscriptions.Clear();
    InitUtils::ValidateDeInit(*this);
}

void UIBehaviour::SetSprite(const SpriteTarget& target, const std::string& spritePath) {
    SpriteLoading::SetSprite(target, spritePath);
}

bool UIBehaviour::IsInited() const { return InitUtils::IsInited(const_cast<UIBehaviour*>(this)); }

}

namespace BX::Core::Engine::UILegacy {

DESCRIBE(UIBehaviourBase, Base<UIBehaviour>, m_control)

void UIBehaviourBase::Init(UILegacy::Panel& owner) {
    // Comes first because it throws on a second Init, before the owner is replaced.
    Prepare();
    SetInProggres(false);
    if (!m_control) m_control = GetObject().Get<UILegacy::Control>();
    m_panel = owner;
    OnInit();
}

void UIBehaviourBase::CleanUp() {
    // Runs while m_panel is still set, so OnHideStart can use it. Handlers of EventDeInited can
    // too, as it is reset last.
    Disappear();
    UIBehaviour::CleanUp();
    EventDeInited.SafeInvoke(*this);
    m_panel = nullptr;
}

bool UIBehaviourBase::HasTick() const {
    // The cast holds because Callbacks<UIBehaviourBase> supplies a WidgetCallback table for widget
    // classes.
    return static_cast<const WidgetCallback*>(AsRecord().Type.Traits().Callbacks)->HasTick;
}

void UIBehaviourBase::SetInProggres(bool isInProgress) {
    if (m_inProgress == isInProgress) return;
    EventOnInProgressChange.SafeInvoke(isInProgress);
    m_inProgress = isInProgress;
}

void UIBehaviourBase::SubscribeToPanel() {
    m_subscriptions.Add(m_panel->EventAppearStart, Method<&UIBehaviourBase::Appear>(this));
    // For a widget that is added after EventAppearStart.
    m_subscriptions.Add(m_panel->EventAppearFinish, Method<&UIBehaviourBase::Appear>(this));
    m_subscriptions.Add(m_panel->EventHideStart, Method<&UIBehaviourBase::Disappear>(this));
    if (IsVisible(m_panel->State())) Appear();
}

void UIBehaviourBase::Appear() {
    // EventAppearStart turns the flag from false to true and calls OnAppearStart;
    // EventAppearFinish then finds true and does nothing.
    if (!std::exchange(m_hasAppeared, true)) OnAppearStart();
}

void UIBehaviourBase::Disappear() {
    if (!std::exchange(m_hasAppeared, false)) return;
    OnHideStart();
    m_shownSubscriptions.Clear();
}

}
