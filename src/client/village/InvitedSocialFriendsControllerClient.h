#pragma once

#include "village/session/InvitedSocialFriendsControllerBase.h"

/// Tells the host whom the player has invited through social networks.
class InvitedSocialFriendsControllerClient : public InvitedSocialFriendsControllerBase {
public:
    void Init(VillageSessionBase& session) override;
    void DeInit() override;

private:
    Subscriptions m_subscriptions;
};
