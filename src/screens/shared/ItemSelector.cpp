/*
 * Ties the selection of a list item to the component's enabled state, and controls an animated
 * arrow. OnInit collects the renderers under m_root once; Select and Unselect then shift their
 * sorting order up and down by the same amount. OnEnabled and OnDisabled do nothing before OnInit,
 * when that list is still empty.
 */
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
    if (m_root) m_renderers = m_root->GetAllInChildren<engine::Renderer>(engine::Inactive::Included);
}

void ItemSelector::OnEnabled() {
    if (IsInited()) Select();
}
void ItemSelector::OnDisabled() {
    if (IsInited()) Unselect();
}

void ItemSelector::Select() {
    if (m_listItem) ScrollToItem();
    if (m_animation && !m_doSelectedAnimName.empty()) m_animation->Play(m_doSelectedAnimName);
    SetRaised(true);
}

void ItemSelector::Unselect() {
    if (m_animation && !m_doUnselectedAnimName.empty())
        m_animation->Play(m_doUnselectedAnimName);
    else if (const auto selectedState = m_animation ? m_animation->State(m_doSelectedAnimName) : nullptr) {
        m_animation->Play(m_doSelectedAnimName);
        selectedState->SetNormalizedTime(0); // the pose before the selection
        // Applies the rewound pose now, before Stop ends the playback.
        m_animation->Sample();
        m_animation->Stop();
    }
    SetRaised(false);
}

/// Does nothing if the item is already in this state. For example, an item that was enabled before OnInit hasn't been
/// raised, so disabling it must not lower it.
void ItemSelector::SetRaised(bool isRaised) {
    if (std::exchange(m_isRaised, isRaised) == isRaised) return;
    // A relative shift keeps the renderers' order among themselves: with a delta of 10, orders 3
    // and 4 become 13 and 14, and later 3 and 4 again.
    const int32_t delta = isRaised ? m_orderInLayerDelta : -m_orderInLayerDelta;
    for (const auto& renderer : m_renderers)
        if (renderer) renderer->SortingOrder += delta;
}

void ItemSelector::ScrollToItem() {
    if (!CursorController::Instance().IsNavigating()) return;
    // Select has checked m_listItem. The cast result is used directly, so the owner must be a
    // UIScrollList.
    engine::As<UIScrollList>(m_listItem->Owner())->ScrollIntoView(*m_listItem);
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
