#pragma once

#include "app/sound/SoundItem.h"
#include "app/texts/ColorSettings.h"
#include "engine/assets/Asset.h"
#include "engine/routine/Routine.h"
#include "screens/shared/halves/VillageBuildingSubpanel.h"
#include "ui/manager/UIServices.h"
#include "ui/touch/Control.h"

// Players put things into slots with two taps, first on the thing and then on the slot, or drag them there. A thing is
// an IReplaceableObject, one that can be dragged an IDragObject; a slot is an IDragTarget. Both are widgets, and both
// are asked: the stricter answer counts.
//
//     m_subscriptions.Add(Control()->EventClick, [this] { ReplaceController::Instance().SetObject(*this); });
//     m_subscriptions.Add(Control()->EventDown, [this] { StartDrag(); }); // of a Draggable: Dragging.h

namespace ZR_Client::UI::Village {

using Common::ReplaceState;
struct IReplaceableTarget;
class DragPrimitive;
class DragPrimitiveSettings;

struct IReplaceableObject {
    virtual ~IReplaceableObject() = default;
    /// Called when it has gone there. None: it no longer waits for a slot.
    virtual void ReplaceTo(const engine::Handle<IReplaceableTarget>& target) = 0;
    /// None: the player has let it go over nothing.
    virtual ReplaceState GetReplaceState(const engine::Handle<IReplaceableTarget>& target) const = 0;
};

struct IReplaceableTarget {
    virtual ~IReplaceableTarget() = default;
    /// None: what was offered can't go there.
    virtual void Place(const engine::Handle<IReplaceableObject>& object) = 0;
    virtual ReplaceState GetReplaceState(const engine::Handle<IReplaceableObject>& object) const = 0;
};

struct IDragObject : IReplaceableObject {
    virtual void OnDragStarted() = 0;
    virtual void OnDragFinished() = 0;
    virtual const engine::Handle<BX::Core::Engine::UILegacy::Control>& Control() const = 0;
};

struct IDragTarget : IReplaceableTarget {};

/// What designers set: settings/Replacing.
class ReplaceSettings final : public engine::Asset {
public:
    float m_distanceForImmediatelyDrag = 0.01f; // sideways, as a share of the screen's width
    SoundItem m_startDragSound, m_draggingSound, m_finishDragSound;
    RECORD(ReplaceSettings)
};

/// There is one, as long as the screens are there. With a gamepad in his hands the player chooses in other ways.
class ReplaceController final : public base::Object, public IReplaceController, public IDragAndDrop {
public:
    using Object = engine::Handle<IReplaceableObject>;
    using Target = engine::Handle<IReplaceableTarget>;
    using DragObject = engine::Handle<IDragObject>;

    static ReplaceController& Instance();

    ActionNative<Object, Target, bool> EventSuccessReplaced; ///< and whether it was dragged there

    void Init(UIManager& owner) override;
    void DeInit() override;

    /// From now on this object waits for a slot, in place of the one before.
    void SetObject(const Object& object);
    /// The slot for what waits, or none.
    void SetTarget(const Target& target);

    /// A finger is on it. Its picture follows the finger once that has stayed for a while, or has moved sideways. Where
    /// the finger goes, the thing is dropped; so it is in a pause of the game, which takes all fingers away.
    void StartDrag(const DragObject& object, const DragPrimitiveSettings& settings, Panel& initiator);
    /// The panel from which he drags calls it before it has hidden itself.
    void TryStopDrag(Panel& initiator) override;
    /// Ends the drag as if the finger had gone.
    void StopDrag();
    bool IsDragInProgress(const Object& object) const;

private:
    engine::Routine<> WaitForDrag(DragObject object, engine::Handle<DragPrimitiveSettings> settings);
    void ShowDragged(const DragObject& object, const DragPrimitiveSettings& settings);
    void FollowFinger(const DragObject& object);
    void Forget();
    void OnPanelHideFinish();
    void Tell(const Object& object, const Target& target, bool isDragged);

    engine::Handle<UIManager> m_owner;
    base::Ref<ReplaceSettings> m_settings;
    Object m_currentObject; // waits for a slot
    engine::Handle<DragPrimitive> m_currentDragPrimitive;
    engine::RoutineHandle m_currentDragWaiter;
    engine::Handle<Panel> m_currentInitiator; // where the drag began; none while there is none
    Subscriptions m_panelSubscriptions, m_fingerSubscriptions;
    BX::Core::Registered<IReplaceController, IDragAndDrop> m_registered{*this};
};

/// The stricter answer of the two.
ReplaceState StateOf(const ReplaceController::Object& object, const ReplaceController::Target& target);

}

using ZR_Client::UI::Common::ReplaceState;
using ZR_Client::UI::Village::IDragObject;
using ZR_Client::UI::Village::IDragTarget;
using ZR_Client::UI::Village::IReplaceableObject;
using ZR_Client::UI::Village::IReplaceableTarget;
using ZR_Client::UI::Village::ReplaceController;
