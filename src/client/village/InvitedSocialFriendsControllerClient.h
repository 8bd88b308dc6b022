#pragma once

#include "village/session/InvitedSocialFriendsControllerBase.h"

/// Informs the host about invitations that the player sends through social networks.
class InvitedSocialFriendsControllerClient : public InvitedSocialFriendsControllerBase {
public:
    void Init(VillageSessionBase& session) override;
    void DeInit() override;

private:
    Subscriptions m_subscriptions;
};
