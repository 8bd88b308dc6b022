#pragma once

#include "async/Task.h"
#include "ui/panels/UIBehaviour.h"

/// Invites the player's friends from the social network where they are signed in. If the player isn't signed in
/// anywhere, opens the page where they can do so.
class InviteFriendsButton final : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(InviteFriendsButton)

private:
    void OnClick();
    /// Each click invites the next friend on the player's list. Unlike Facebook, VK has no page to choose friends.
    static Duskel::Async::Task<> InviteAtVK();
};
