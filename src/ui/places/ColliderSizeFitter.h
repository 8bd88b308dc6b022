#pragma once

#include "engine/physics/Collider.h"
#include "engine/physics/Collider2D.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Rectangle.h"

namespace ZR_Client::UI::Common {

/// Gives the box collider of its object the size of a rectangle on a canvas, so that the whole rectangle can be
/// touched.
class RectangleFitter : public engine::Component {
public:
    RECORD(RectangleFitter)

protected:
    void OnEnabled() override;
    void OnFrame() override {
        if (m_transform) Fit(m_transform->Size());
    }
    /// In the local space of the object.
    virtual void SetBox(Vector2f center, Vector2f size) const = 0;

private:
    void Fit(Vector2f size);

    engine::Handle<engine::Rectangle> m_transform;
    float m_left = 0, m_right = 0, m_top = 0, m_bottom = 0; // how far the box extends beyond each side
    std::optional<engine::Rect> m_fittedBox;
};

/// Not used by any template yet.
class ColliderSizeFitter final : public RectangleFitter {
    RECORD(ColliderSizeFitter)
private:
    void SetBox(Vector2f center, Vector2f size) const override;
};

class ColliderSizeFitter2D final : public RectangleFitter {
    RECORD(ColliderSizeFitter2D)
private:
    void SetBox(Vector2f center, Vector2f size) const override;
};

}
