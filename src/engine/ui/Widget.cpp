/*
 * Completes a generated sample with the rectangles and canvas a widget needs, and combines
 * colours, material and opacity into a tint.
 */
#include "engine/ui/Widget.h"

#include "base/Describe.h"
#include "engine/render/FlatLook.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Rectangle.h"

namespace engine {

DESCRIBE(Widget, Base<Component>, Color, Material, IsTarget)

void Widget::FillSample() {
    SceneObject* object = &GetObject();
    for (;; object = &*object->Parent()) {
        if (!object->Get<Rectangle>()) object->Add<Rectangle>();
        // Leaves `object` at the root, which is where the canvas belongs.
        if (!object->Parent()) break;
    }
    if (!object->Get<Canvas>()) object->Add<Canvas>();
}

Tint Widget::TintWith(float opacity) const {
    Tint tint = TintOf(Color * StateColor, Material.Get());
    tint.Color.Opacity *= opacity;
    return tint;
}

}
