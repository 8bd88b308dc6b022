/*
 * Declares a panel that offers profile pictures as items and receives their clicks through
 * IAvatarPanel.
 */
#pragma once

#include "client/avatars/UIAvatar.h"
#include "screens/shared/subpanels/VillageBuildingSubpanel.h"
#include "ui/lists/UIScrollList.h"

namespace ZR_MultiplayerCore {
// Needed only by name here, for the argument of OnFacebookLinked.
struct CmdLinkFacebookAnswerDesc;
}

namespace ZR_Client::UI::Village {

/// Lets the player choose their profile picture.
class ChangeAvatarSubpanel final : public VillageBuildingSubpanel, public IAvatarPanel {
public:
    void Show() override;
    void Hide() override;
    void OnAvatarClick(UIAvatar& avatar) override;
    void OnAvatarApply(UIAvatar& avatar) override;

    void OnApplyClick();
    void OnBackClick();
    /// Returns null if the panel doesn't offer this picture.
    engine::Handle<UIAvatarLock> GetAvatarItemByType(AvatarType type) const;
    RECORD(ChangeAvatarSubpanel)

private:
    void OnInit() override;
    void AddItems();
    void OnFbLinkingButtonClick();
    void OnFbUserLogined();
    void OnFacebookLinked(const base::Ref<ZR_MultiplayerCore::CmdLinkFacebookAnswerDesc>& answer);
    void ChooseFacebook(const std::string& url);

    engine::Handle<engine::SceneObject> m_holder; // parent of the pictures
    base::Ref<UIAvatarLock> m_itemPrototype;
    engine::Handle<engine::SceneObject> m_applyButtonDummy;
    engine::Handle<UIBehaviourBase> m_fb_linkingButtonDummy; // links the Facebook account

    // Filled by Show and emptied by Hide, in the order of the AvatarType values.
    BXList<engine::Handle<UIAvatarLock>> m_items;
    // Null until a picture is selected. The next click resets its selection.
    engine::Handle<UIAvatar> m_lastSelected;
    // The first lasts from Show to Hide, the second from a click on the linking button to the next
    // login or Hide.
    Subscriptions m_shownSubscriptions, m_networkSubscriptions;
};

}
