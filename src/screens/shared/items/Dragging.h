#pragma once

#include "engine/render/SpriteRenderer.h"
#include "engine/ui/Image.h"
#include "screens/shared/items/ReplaceController.h"

namespace ZR_Client::UI::Village {

/// The appearance of an item while it is dragged.
class DragPrimitiveSettings final : public engine::Component {
public:
    const std::string& TemplatePath() const noexcept { return m_templatePath; }
    base::Ref<engine::Sprite> Background() const { return GetSprite(m_background, m_backgroundImage); }
    base::Ref<engine::Sprite> Icon() const { return GetSprite(m_icon, m_iconImage); }
    float TimeToShow() const noexcept { return m_timeToShow; }
    RECORD(DragPrimitiveSettings)

private:
    static base::Ref<engine::Sprite> GetSprite(const engine::Handle<engine::SpriteRenderer>& renderer,
                                               const engine::Handle<engine::Image>& image);

    std::string m_templatePath = "templates/ui/village/dragged";
    engine::Handle<engine::SpriteRenderer> m_background, m_icon;
    engine::Handle<engine::Image> m_backgroundImage, m_iconImage; // used if there are no renderers
    float m_timeToShow = 0.5f;                                    // seconds after the touch
};

/// The dragged picture. Follows the finger above all screens, and its colour shows whether the item can be dropped
/// where the finger is.
class DragPrimitive final : public engine::Component {
public:
    void Init(const engine::Handle<IDragObject>& object, const DragPrimitiveSettings& settings);
    void DeInit();
    const engine::Handle<IDragObject>& Object() const noexcept { return m_object; }
    const engine::Handle<IDragTarget>& Target() const noexcept { return m_target; }
    RECORD(DragPrimitive)

private:
    void OnFrame() override;
    void OnMove();
    void UpdateIndication();

    engine::Handle<engine::Image> m_background, m_icon;
    engine::Handle<engine::Image> m_indication;
    engine::Handle<engine::SceneObject> m_particlesDummy; // particles in the colour of m_indication

    engine::Handle<IDragObject> m_object;
    engine::Handle<IDragTarget> m_target;
    Subscriptions m_subscriptions;
};

/// A part of a slot that accepts items for the slot. Not used by any template yet.
class DragTargetDelegate final : public engine::Component, public IDragTarget {
public:
    void Place(const engine::Handle<IReplaceableObject>& object) override { m_target->Place(object); }
    ReplaceState GetReplaceState(const engine::Handle<IReplaceableObject>& object) const override {
        return m_target->GetReplaceState(object);
    }
    const engine::Handle<IDragTarget>& DragTarget() const noexcept { return m_target; }
    RECORD(DragTargetDelegate)

private:
    void OnCreated() override {
        m_target = GetObject().Parent()->GetInParents<IDragTarget>(engine::Inactive::Included);
    }

    engine::Handle<IDragTarget> m_target;
};

/// A target for items that should be removed from their slot.
class DragTargetForRemove final : public engine::Component, public IDragTarget {
public:
    void Place(const engine::Handle<IReplaceableObject>&) override {} // the item's ReplaceTo removes it
    ReplaceState GetReplaceState(const engine::Handle<IReplaceableObject>& object) const override;
    RECORD(DragTargetForRemove)
};

/// A widget that can be dragged. Call StartDrag when the player touches it.
///
///     class RuneScrollItem final : public Draggable<ZRScrollListItem> { ... };
template <class Widget, class DragObject = IDragObject> class Draggable : public Widget, public DragObject {
public:
    using ReplaceState = Common::ReplaceState;

    /// By default, the item can be dropped on any slot but can't be removed.
    ReplaceState GetReplaceState(const engine::Handle<IReplaceableTarget>& target) const override {
        return target && !engine::As<DragTargetForRemove>(target) ? ReplaceState::CanBePlaced : ReplaceState::Neutral;
    }
    void OnDragStarted() override {}
    void OnDragFinished() override {}
    const engine::Handle<BX::Core::Engine::UILegacy::Control>& Control() const override { return Widget::Control(); }

protected:
    void StartDrag() { ReplaceController::Instance().StartDrag(*this, *m_dragSettings, *this->Panel()); }

    engine::Handle<DragPrimitiveSettings> m_dragSettings;
};

/// A double click triggers another control. Not used by any template yet.
class DoubleClickBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(DoubleClickBehaviour)

private:
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_activateControl;
};

}

using ZR_Client::UI::Village::Draggable;
using ZR_Client::UI::Village::DragPrimitiveSettings;
