#pragma once

#include "village/session/InvitedSocialFriendsControllerBase.h"

class InvitedSocialFriendsControllerClient : public InvitedSocialFriendsControllerBase {};
