/*
 * Moves an object by the distance the touch has travelled since the last event. It listens to
 * moves only between press and release.
 */
#include "ui/bars/UIDragBehaviour.h"

#include "base/Describe.h"
#include "ui/touch/Control.h"

namespace BX::Core::Engine::UILegacy {

DESCRIBE(UIDragBehaviour, Base<UIBehaviourBase>)

void UIDragBehaviour::OnInit() {
    m_subscriptions.Add(Control()->EventDown, Method<&UIDragBehaviour::EventControlDown>(this));
    m_subscriptions.Add(Control()->EventDownOnHoverIn, Method<&UIDragBehaviour::EventControlDownOnHoverIn>(this));
    m_subscriptions.Add(Control()->EventRelease, Method<&UIDragBehaviour::EventControlRelease>(this));
}

void UIDragBehaviour::OnDeInit() { m_moveSubscriptions.Clear(); }

void UIDragBehaviour::EventControlDown() {
    // Drops a subscription left by an earlier press, so that there is never more than one.
    m_moveSubscriptions.Clear();
    m_moveSubscriptions.Add(Control()->EventMove, Method<&UIDragBehaviour::OnMove>(this));
    // Measuring from the point of the press keeps the object from jumping to the finger.
    m_lastPosition = Control()->Touch.WorldPosition;
}

void UIDragBehaviour::EventControlRelease() { m_moveSubscriptions.Clear(); }

void UIDragBehaviour::OnMove() {
    const Vector3f position = Control()->Touch.WorldPosition, offset = position - m_lastPosition;
    GetObject().Move({offset.X, offset.Y, 0});
    m_lastPosition = position;
}

}
