#pragma once

#include "engine/animation/Animation.h"
#include "engine/render/Renderer.h"
#include "ui/lists/UIScrollListItem.h"

namespace ZR_Client::UI::Village {

/// While it is switched on, its list item is the chosen one: it is scrolled into view for gamepads, moves, and lies
/// over its neighbours.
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
    void Raise(bool isRaised);
    void Move();

    engine::Handle<UIScrollListItem> m_listItem;   // none: nothing is scrolled
    engine::Handle<engine::SceneObject> m_root;    // of what it shows; that of the item, unless designers chose another
    engine::Handle<engine::Animation> m_animation; // or none
    std::string m_doSelectedAnimName, m_doUnselectedAnimName;
    int32_t m_orderInLayerDelta = 10;

    BXList<engine::Handle<engine::Renderer>> m_renderers; // all that it shows
    bool m_isRaised = false;                              // above its neighbours
};

/// Points at what a task is about.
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
