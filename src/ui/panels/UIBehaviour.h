#pragma once

#include "app/assets/SpriteTarget.h"
#include "core/events/Event.h"
#include "engine/scene/SceneObject.h"

namespace BX::Core::Engine {

/// A part of a screen. The engine only creates it: its owner initialises and deinitialises it with Init and DeInit,
/// which call OnInit and OnDeInit.
class UIBehaviour : public engine::Component {
public:
    /// Throws ArgumentException if it is initialised already.
    void Init();
    void DeInit();
    bool IsInited() const;

    /// Loads the image at this path and displays it immediately.
    static void SetSprite(const SpriteTarget& target, const std::string& spritePath);
    RECORD(UIBehaviour)

protected:
    virtual void OnInit() {}
    virtual void OnDeInit() {}
    void Prepare(); ///< marks this as initialised, before OnInit
    /// Called after OnDeInit, even if that has failed. For base classes; overrides must call the base implementation.
    virtual void CleanUp();

    Subscriptions m_subscriptions; ///< removed after OnDeInit
};

}

namespace BX::Core::Engine::UILegacy {

class Control;
class Panel;

/// A widget of a panel. The panel initialises it, calls its Tick every frame, and deinitialises it:
///
///     class Bell : public UIBehaviourBase {
///     public:
///         void OnInit() override { m_subscriptions.Add(Panel()->EventAppearFinish, Method<&Bell::Ring>(this)); }
///         RECORD(Bell)
///     };
///
/// Subscriptions that are added this way are removed automatically.
class UIBehaviourBase : public UIBehaviour {
public:
    using CallbackFamily = UIBehaviourBase; // selects the Callbacks at the end of this file

    ActionNative<UIBehaviourBase&> EventDeInited;
    ActionNative<bool> EventOnInProgressChange; ///< raised before the change

    void Init(UILegacy::Panel& owner);
    /// Called every frame while the panel is shown. Only classes that override it cost time.
    virtual void Tick() {}
    bool HasTick() const;
    virtual void Check() {} ///< nothing calls this at the moment

    /// True while something runs that must not be interrupted: the panel waits for its end before it is fully shown or
    /// hidden, and before it removes the widget.
    bool InProggres() const noexcept { return m_inProgress; }
    void SetInProggres(bool isInProgress);

    /// Null while the widget has no owner.
    const engine::Handle<UILegacy::Panel>& Panel() const noexcept { return m_panel; }
    /// The control that receives the widget's touches: the one on its own object, unless designers have set another.
    /// Null for widgets without touch input.
    const engine::Handle<UILegacy::Control>& Control() const noexcept { return m_control; }
    RECORD(UIBehaviourBase)

protected:
    void CleanUp() override;
    /// Widgets must call this in OnInit if they need OnAppearStart and OnHideStart, which are called when the panel is
    /// shown and hidden. Each OnAppearStart is followed by an OnHideStart, even if the widget is deinitialised first.
    void SubscribeToPanel();
    virtual void OnAppearStart() {}
    virtual void OnHideStart() {}

    Subscriptions m_shownSubscriptions; ///< removed after OnHideStart

private:
    void Appear();
    void Disappear();

    engine::Handle<UILegacy::Panel> m_panel;
    engine::Handle<UILegacy::Control> m_control;
    bool m_inProgress = false;
    bool m_hasAppeared = false;
};

/// A widget that initialises and deinitialises other widgets itself, as a list does with its items. The panel ignores
/// those.
struct UIBehaviourOwner {
    virtual ~UIBehaviourOwner() = default;
    virtual BXList<engine::Handle<UIBehaviourBase>> OwnBehaviours() const = 0;
};

}

using BX::Core::Engine::UIBehaviour;
using BX::Core::Engine::UILegacy::UIBehaviourBase;
using BX::Core::Engine::UILegacy::UIBehaviourOwner;

/// The engine's callbacks of a widget class, and whether the class overrides Tick.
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
