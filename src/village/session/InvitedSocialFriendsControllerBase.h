#pragma once

#include "core/events/Event.h"
#include "village/Forward.h"

/// The number of friends that the player has invited through social networks.
class InvitedSocialFriendsControllerBase : public base::Object {
public:
    ActionNative<> EventInvitesCountChanged;

    virtual void Init(VillageSessionBase&) {}
    virtual void DeInit() {}
    virtual void Tick() {}

    int32_t InvitesCount() const { return m_invitesCount; }
    void SetInvitesCount(int32_t count) {
        m_invitesCount = count;
        EventInvitesCountChanged.SafeInvoke();
    }

private:
    int32_t m_invitesCount = 0;
};
