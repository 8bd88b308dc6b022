#pragma once

#include "ui/bars/UIProgressBarBehaviour.h"
#include "ui/lists/UIScrollableArea.h"

namespace BX::Core::Engine::UILegacy {

/// A slider that the player drags. Its value is 0 at the left or upper end, and 1 at the other.
class UISliderBehaviour : public UIProgressBarBehaviour {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    virtual void OnEventDown() { m_dragEnabled = true; }
    virtual void OnEventRelease() { m_dragEnabled = false; }
    virtual void OnEventHoverOut() { m_dragEnabled = false; }
    RECORD(UISliderBehaviour)

protected:
    void Drag();

    Axes m_scrollAxes = Axes::XAxis;

private:
    bool m_dragEnabled = false;
};

}

using BX::Core::Engine::UILegacy::UISliderBehaviour;
