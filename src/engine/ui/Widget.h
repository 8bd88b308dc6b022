#pragma once

#include "engine/render/FlatLook.h"
#include "engine/scene/Component.h"
#include "engine/ui/SizeWish.h"

namespace engine {

class DrawList;

/// What a canvas shows in a rectangle: a picture or a text. An object has one at most.
class Widget : public Component {
public:
    engine::Color Color;
    engine::Color StateColor;             // times the colour: how a button looks while it is pressed
    base::Ref<engine::Material> Material; // none: the usual look
    bool IsTarget = true;                 // fingers hit it, and not what lies behind

    /// How large it would be. The height may follow from the width.
    virtual SizeWish WishFor(int axis, float width) const { return {}; }
    virtual void Draw(DrawList& list, const Affine& toWorld, const Rect& area, float opacity) const = 0;
    /// Puts it on a canvas.
    void FillSample() override;
    RECORD(Widget)

protected:
    Tint TintWith(float opacity) const;
};

}
