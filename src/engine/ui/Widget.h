#pragma once

#include "engine/render/FlatLook.h"
#include "engine/scene/Component.h"
#include "engine/ui/SizeHint.h"

namespace engine {

class DrawList;

/// A picture or text that is drawn in a rectangle on a canvas. An object can only have one widget.
class Widget : public Component {
public:
    engine::Color Color;
    engine::Color StateColor;             // multiplied by the colour; shows the state of a control
    base::Ref<engine::Material> Material; // null: the default look
    bool IsTarget = true;                 // receives touches instead of the objects behind it

    /// The size it requests. The height may depend on the width.
    virtual SizeHint SizeHintFor(int axis, float width) const { return {}; }
    virtual void Draw(DrawList& list, const Affine& toWorld, const Rect& area, float opacity) const = 0;
    /// For generated templates: adds the canvas that the widget needs, if there is none.
    void FillSample() override;
    RECORD(Widget)

protected:
    Tint TintWith(float opacity) const;
};

}
