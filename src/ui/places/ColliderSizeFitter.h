#pragma once

#include "engine/physics/Collider.h"
#include "engine/physics/Collider2D.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Rectangle.h"

namespace ZR_Client::UI::Common {

/// Lets fingers touch what a rectangle of a canvas covers: the box collider of its object has that size.
class RectangleFitter : public engine::Component {
public:
    RECORD(RectangleFitter)

protected:
    void OnEnabled() override;
    void OnFrame() override {
        if (m_transform) Fit(m_transform->Size());
    }
    /// In the object's own space.
    virtual void SetBox(Vector2f center, Vector2f size) const = 0;

private:
    void Fit(Vector2f size);

    engine::Handle<engine::Rectangle> m_transform;
    float m_left = 0, m_right = 0, m_top = 0, m_bottom = 0; // how far the box goes beyond it
    std::optional<engine::Rect> m_fitted;
};

/// No template has one yet.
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
