#pragma once

#include "app/sound/SoundItem.h"
#include "app/texts/ColorSettings.h"
#include "engine/assets/Asset.h"
#include "engine/routine/Routine.h"
#include "screens/shared/subpanels/VillageBuildingSubpanel.h"
#include "ui/manager/UIServices.h"
#include "ui/touch/Control.h"

// Lets players put items into slots, either with two taps, first on the item and then on the slot, or by dragging them.
// An item is an IReplaceableObject, or an IDragObject if it can be dragged; a slot is an IDragTarget. Both are widgets.
// Both decide whether the item fits, and the stricter answer counts.
//
//     m_subscriptions.Add(Control()->EventClick, [this] { ReplaceController::Instance().SetObject(*this); });
//     m_subscriptions.Add(Control()->EventDown, [this] { StartDrag(); }); // see Draggable in Dragging.h

namespace ZR_Client::UI::Village {

using Common::ReplaceState;
struct IReplaceableTarget;
class DragPrimitive;
class DragPrimitiveSettings;

struct IReplaceableObject {
    virtual ~IReplaceableObject() = default;
    /// Moves the item to `target`, unless target->Place does that. Null means that the item is no longer waiting for a
    /// slot.
    virtual void ReplaceTo(const engine::Handle<IReplaceableTarget>& target) = 0;
    /// `target` is null if the player drops the item outside of all slots.
    virtual ReplaceState GetReplaceState(const engine::Handle<IReplaceableTarget>& target) const = 0;
};

struct IReplaceableTarget {
    virtual ~IReplaceableTarget() = default;
    /// `object` is null if the selected item can't be placed here.
    virtual void Place(const engine::Handle<IReplaceableObject>& object) = 0;
    virtual ReplaceState GetReplaceState(const engine::Handle<IReplaceableObject>& object) const = 0;
};

struct IDragObject : IReplaceableObject {
    virtual void OnDragStarted() = 0;
    virtual void OnDragFinished() = 0;
    virtual const engine::Handle<BX::Core::Engine::UILegacy::Control>& Control() const = 0;
};

/// A slot that accepts dragged items. So far, all slots do.
struct IDragTarget : IReplaceableTarget {};

/// Designers' settings: settings/Replacing.
class ReplaceSettings final : public engine::Asset {
public:
    float m_distanceForImmediatelyDrag = 0.01f; // horizontal, as a fraction of the screen width
    SoundItem m_startDragSound, m_draggingSound, m_finishDragSound;
    RECORD(ReplaceSettings)
};

/// The single instance works as long as the screens exist. Not used with gamepads, which have other ways to select
/// items.
class ReplaceController final : public base::Object, public IReplaceController, public IDragAndDrop {
public:
    using Object = engine::Handle<IReplaceableObject>;
    using Target = engine::Handle<IReplaceableTarget>;
    using DragObject = engine::Handle<IDragObject>;

    static ReplaceController& Instance();

    ActionNative<Object, Target, bool> EventSuccessReplaced; ///< the last argument is true if the item was dragged

    void Init(UIManager& owner) override;
    void DeInit() override;

    /// Selects the item that is waiting for a slot. Replaces the previous one.
    void SetObject(const Object& object);
    /// Moves the waiting item to this slot. `target` is null if the player has dropped the item outside of all slots.
    void SetTarget(const Target& target);

    /// Called when the player touches an item. Its picture starts to follow the finger after a while, or when the
    /// finger moves horizontally. The item is dropped where the finger is lifted; this also happens when the game is
    /// paused, which ends all touches.
    void StartDrag(const DragObject& object, const DragPrimitiveSettings& settings, Panel& initiator);
    /// Called by the panel where the drag started, before it is hidden.
    void TryStopDrag(Panel& initiator) override;
    /// Ends the drag as if the finger had been lifted.
    void StopDrag();
    bool IsDragInProgress(const Object& object) const;

private:
    engine::Routine<> WaitForDrag(DragObject object, engine::Handle<DragPrimitiveSettings> settings);
    void ShowDragged(const DragObject& object, const DragPrimitiveSettings& settings);
    void SubscribeToFinger(const DragObject& object);
    void ClearDrag();
    void OnPanelHideFinish();
    void NotifyReplaced(const Object& object, const Target& target, bool isDragged);

    engine::Handle<UIManager> m_owner;
    base::Ref<ReplaceSettings> m_settings;
    Object m_currentObject; // waiting for a slot
    engine::Handle<DragPrimitive> m_currentDragPrimitive;
    engine::RoutineHandle m_currentDragWaiter;
    engine::Handle<Panel> m_currentInitiator; // the panel where the drag started; null if there is no drag
    Subscriptions m_panelSubscriptions, m_fingerSubscriptions;
    BX::Core::Registered<IReplaceController, IDragAndDrop> m_registered{*this};
};

/// Returns the stricter answer of the two.
ReplaceState CombineReplaceStates(const ReplaceController::Object& object, const ReplaceController::Target& target);

}

using ZR_Client::UI::Common::ReplaceState;
using ZR_Client::UI::Village::IDragObject;
using ZR_Client::UI::Village::IDragTarget;
using ZR_Client::UI::Village::IReplaceableObject;
using ZR_Client::UI::Village::IReplaceableTarget;
using ZR_Client::UI::Village::ReplaceController;
