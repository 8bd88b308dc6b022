#pragma once

#include "async/Task.h"
#include "ui/panels/UIBehaviour.h"

/// Invites the player's friends to the game, from the social network where he is signed in. Without one it leads him to
/// where he signs in.
class InviteFriendsButton final : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(InviteFriendsButton)

private:
    void OnClick();
    /// Unlike Facebook, it has no page where he chooses: the next one is invited.
    static Duskel::Async::Task<> InviteAtVK();
};
