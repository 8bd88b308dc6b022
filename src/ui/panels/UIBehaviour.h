#pragma once

#include "app/assets/SpriteTarget.h"
#include "core/events/Event.h"
#include "engine/scene/SceneObject.h"

namespace BX::Core::Engine {

/// A part of a screen. The engine only makes it: its owner starts and ends it, with Init and DeInit. They call OnInit
/// and OnDeInit, which have nothing to do unless a class overrides them.
class UIBehaviour : public engine::Component {
public:
    /// Throws ArgumentException when it was started already.
    void Init();
    void DeInit();
    bool IsInited() const;

    /// Puts the picture of a path there, now.
    static void SetSprite(const SpriteTarget& target, const std::string& spritePath);
    RECORD(UIBehaviour)

protected:
    virtual void OnInit() {}
    virtual void OnDeInit() {}
    void Prepare();
    /// After OnDeInit, even if that failed. For bases of many classes, which call that of their own base.
    virtual void CleanUp();

    Subscriptions m_subscriptions; ///< they end after OnDeInit
};

}

namespace BX::Core::Engine::UILegacy {

class Control;
class Panel;

/// A widget of a panel, which starts it, gives it a Tick in each frame and ends it:
///
///     class Bell : public UIBehaviourBase {
///     public:
///         void OnInit() override { m_subscriptions.Add(Panel()->EventAppearFinish, Method<&Bell::Ring>(this)); }
///         RECORD(Bell)
///     };
///
/// What it subscribes to this way ends by itself.
class UIBehaviourBase : public UIBehaviour {
public:
    using CallbackFamily = UIBehaviourBase;

    ActionNative<UIBehaviourBase&> EventDeInited;
    ActionNative<bool> EventOnInProgressChange; ///< comes before the change

    void Init(UILegacy::Panel& owner);
    /// In each frame in which the panel is shown. Only classes that override it cost time.
    virtual void Tick() {}
    bool HasTick() const;
    virtual void Check() {}

    /// Something runs that must not be cut off: the panel waits for its end before it finishes to show or hide, and
    /// before it lets go of the widget.
    bool InProggres() const noexcept { return m_inProgress; }
    void SetInProggres(bool isInProgress);

    /// None while it has no owner.
    const engine::Handle<UILegacy::Panel>& Panel() const noexcept { return m_panel; }
    /// What fingers touch of it: that of its own object, unless designers chose another. None for many widgets.
    const engine::Handle<UILegacy::Control>& Control() const noexcept { return m_control; }
    RECORD(UIBehaviourBase)

protected:
    void CleanUp() override;
    /// Called from OnInit: from now on OnAppearStart and OnHideStart tell when the panel comes and goes. Each
    /// OnAppearStart has its OnHideStart, also when the widget ends before the panel hides.
    void FollowPanel();
    virtual void OnAppearStart() {}
    virtual void OnHideStart() {}

    Subscriptions m_shownSubscriptions; ///< they end after OnHideStart

private:
    void Appear();
    void Disappear();

    engine::Handle<UILegacy::Panel> m_panel;
    engine::Handle<UILegacy::Control> m_control;
    bool m_inProgress = false;
    bool m_hasAppeared = false;
};

/// A widget that starts and ends others by itself, as a list does with its items. The panel leaves those alone.
struct UIBehaviourOwner {
    virtual ~UIBehaviourOwner() = default;
    virtual BXList<engine::Handle<UIBehaviourBase>> OwnBehaviours() const = 0;
};

}

using BX::Core::Engine::UIBehaviour;
using BX::Core::Engine::UILegacy::UIBehaviourBase;
using BX::Core::Engine::UILegacy::UIBehaviourOwner;

/// What the engine knows of a class of components, and whether its widgets tick.
struct WidgetCallback : engine::Callback {
    bool HasTick;
};
template <> struct base::RecordAccess::Callbacks<UIBehaviourBase> {
    template <class T> static consteval const engine::Callback* Of() { return &Table<T>; }

private:
    template <class C> static consteval bool IsOverridden(void (C::*)()) { return !std::same_as<C, UIBehaviourBase>; }
    template <class T>
    static constexpr WidgetCallback Table{*Callbacks<engine::Component>::Of<T>(), IsOverridden(&T::Tick)};
};
