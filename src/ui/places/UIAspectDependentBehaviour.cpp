/*
 * Switches an object on or off by the screen's aspect ratio, and acts only when the ratio changes.
 * The stored ratio starts at -1, which no screen has, so the first call always applies.
 */
#include "ui/places/UIAspectDependentBehaviour.h"

#include "base/Describe.h"
#include "ui/measures/Screen.h"

namespace BX::Core::Engine {

DESCRIBE(UIAspectDependentBehaviour, Base<UIBehaviourBase>, _minAspectRatioToEnable)

void UIAspectDependentBehaviour::OnInit() { Tick(); }

void UIAspectDependentBehaviour::Tick() {
    const float ratio = static_cast<float>(UILegacy::Screen::Width()) / static_cast<float>(UILegacy::Screen::Height());
    if (Mathf::IsNear(ratio, _currentAspectRatio)) return;
    _currentAspectRatio = ratio;
    GetObject().SetActive(_minAspectRatioToEnable < ratio);
}

}
