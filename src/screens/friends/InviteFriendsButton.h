#pragma once

#include "async/Task.h"
#include "ui/panels/UIBehaviour.h"

/// Invites friends from the social network that the player is signed in to. If the player isn't signed in to any, opens
/// the page for signing in.
class InviteFriendsButton final : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(InviteFriendsButton)

private:
    void OnClick();
    /// Each click invites the next friend on the player's list. Unlike Facebook, VK has no page to choose friends.
    static Duskel::Async::Task<> InviteAtVK();
};
