#include "screens/shared/ItemSelector.h"

#include "base/Describe.h"
#include "ui/devices/CursorController.h"
#include "ui/lists/UIScrollList.h"

namespace ZR_Client::UI::Village {

DESCRIBE(ItemSelector, Base<UIBehaviourBase>, m_listItem, m_root, m_animation, m_doSelectedAnimName,
         m_doUnselectedAnimName, m_orderInLayerDelta)
DESCRIBE(TaskArrow, Base<UIBehaviourBase>, m_anim)

void ItemSelector::OnInit() {
    if (!m_root && m_listItem) m_root = m_listItem->GetObject();
    if (m_root) m_renderers = m_root->GetAllBelow<engine::Renderer>(engine::Inactive::Included);
}

void ItemSelector::OnEnabled() {
    if (IsInited()) Select();
}
void ItemSelector::OnDisabled() {
    if (IsInited()) Unselect();
}

void ItemSelector::Select() {
    if (m_listItem) Move();
    if (m_animation && !m_doSelectedAnimName.empty()) m_animation->Play(m_doSelectedAnimName);
    Raise(true);
}

void ItemSelector::Unselect() {
    if (m_animation && !m_doUnselectedAnimName.empty())
        m_animation->Play(m_doUnselectedAnimName);
    else if (const auto chosen = m_animation ? m_animation->State(m_doSelectedAnimName) : nullptr) {
        m_animation->Play(m_doSelectedAnimName);
        chosen->SetNormalizedTime(0);
        m_animation->Sample();
        m_animation->Stop();
    }
    Raise(false);
}

/// One that was on before it was started hasn't been raised.
void ItemSelector::Raise(bool isRaised) {
    if (std::exchange(m_isRaised, isRaised) == isRaised) return;
    const int32_t delta = isRaised ? m_orderInLayerDelta : -m_orderInLayerDelta;
    for (const auto& renderer : m_renderers)
        if (renderer) renderer->SortingOrder += delta;
}

void ItemSelector::Move() {
    if (!CursorController::Instance().IsGamepadPresent()) return;
    const auto list = engine::As<UIScrollList>(m_listItem->Owner());
    list->FinishMeasuring();
    const engine::Bounds visible = m_listItem->GetVisibleAreaBounds(), item = m_listItem->Bounds();
    engine::Bounds both = visible;
    both.Enclose(item);
    const bool isAcross = list->ScrollAxes() == BX::Core::Engine::UILegacy::Axes::XAxis;
    const auto along = [&](const Vector3f& vector) { return isAcross ? vector.X : vector.Y; };
    constexpr float Rounding = 0.005f; // screens lie far from the middle of the world
    if (along(both.Extents) <= along(visible.Extents) + Rounding) return;
    const bool isBefore = along(item.Center) < along(visible.Center);
    const ItemAnchor anchor = isAcross ? (isBefore ? ItemAnchor::Left : ItemAnchor::Right)
                                       : (isBefore ? ItemAnchor::Bottom : ItemAnchor::Top);
    list->SetScrollItemToTag(list->GetItemIndex(*m_listItem), true, false, anchor);
}

void TaskArrow::ShowTaskArrow() {
    GetObject().SetActive(true);
    m_anim->Play();
}
void TaskArrow::HideTaskArrow() {
    m_anim->Stop();
    GetObject().SetActive(false);
}

}
