#pragma once

#include "engine/animation/Animation.h"
#include "engine/render/Renderer.h"
#include "ui/lists/UIScrollListItem.h"

namespace ZR_Client::UI::Village {

/// While this component is enabled, its list item is selected: the item plays an animation, is drawn above its
/// neighbours and, for gamepads and the arrow keys, is scrolled into view.
class ItemSelector : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override { m_renderers.Clear(); }
    void Select();
    void Unselect();
    RECORD(ItemSelector)

private:
    void OnEnabled() override;
    void OnDisabled() override;
    void SetRaised(bool isRaised);
    void ScrollToItem();

    engine::Handle<UIScrollListItem> m_listItem;   // null disables scrolling
    engine::Handle<engine::SceneObject> m_root;    // parent of the renderers; defaults to the item
    engine::Handle<engine::Animation> m_animation; // optional
    std::string m_doSelectedAnimName, m_doUnselectedAnimName;
    int32_t m_orderInLayerDelta = 10;

    BXList<engine::Handle<engine::Renderer>> m_renderers; // everything that the item shows
    bool m_isRaised = false;                              // drawn above its neighbours
};

/// Points at the target of a task.
class TaskArrow : public UIBehaviourBase {
public:
    void ShowTaskArrow();
    void HideTaskArrow();
    RECORD(TaskArrow)

private:
    engine::Handle<engine::Animation> m_anim;
};

}

using ZR_Client::UI::Village::ItemSelector;
using ZR_Client::UI::Village::TaskArrow;
