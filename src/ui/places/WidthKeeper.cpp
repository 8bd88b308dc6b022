#include "ui/places/WidthKeeper.h"

#include "base/Describe.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"

namespace BX::Core::Engine {

DESCRIBE(WidthKeeper, Base<engine::Component>, _narrowestAspect)

void WidthKeeper::OnCreated() {
    m_orthographicSize = GetObject().Get<engine::Camera>()->OrthographicSize;
    OnFrame();
}

void WidthKeeper::OnFrame() { GetObject().Get<engine::Camera>()->OrthographicSize = m_orthographicSize / Share(); }

float WidthKeeper::Share() const {
    return std::min(GetObject().Get<engine::Camera>()->Aspect() / _narrowestAspect, 1.0f);
}

}
