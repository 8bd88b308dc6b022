#pragma once

#include "core/math/Vector3f.h"
#include "ui/panels/UIBehaviour.h"

namespace BX::Core::Engine::UILegacy {

/// Makes its object follow the finger.
class UIDragBehaviour : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override;

    // Handlers of the control's events.

    virtual void EventControlDown();
    virtual void EventControlDownOnHoverIn() {}
    virtual void EventControlRelease();
    virtual void OnMove();
    RECORD(UIDragBehaviour)

protected:
    Vector3f m_lastPosition; // of the finger, in world space

private:
    Subscriptions m_moveSubscriptions;
};

}

using BX::Core::Engine::UILegacy::UIDragBehaviour;
