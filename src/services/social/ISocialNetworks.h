#pragma once

#include "core/events/Event.h"
#include "services/analytics/IAnalytics.h"

// Interfaces of social networks. Each supported network registers itself as SingletonManual of its interface.

struct IFacebook {
    virtual ~IFacebook() = default;
    // Events of the dialog for sharing content.
    ActionNative<const std::string&> EventShareDialogShown; ///< passes the address that is shared
    ActionNative<bool> EventShareDialogSucceeded; ///< closed without an error; passes true if the player cancelled
    ActionNative<const std::string&> EventShareDialogFailed;
    /// The player has invited friends to the game. Passes the ID of the request and those of the friends.
    ActionNative<const std::string&, const BXList<uint64_t>&> EventGameDialogAppRequestSucceeded;
    /// Reports one of FacebookEvents.
    virtual void LogEvent(const std::string& name, const EventParams& params) = 0;
};

struct IVK {
    virtual ~IVK() = default;
    ActionNative<> EventShareDialogShown;
    ActionNative<int64_t> EventInviteSucceded; ///< passes the ID of the invited user
};
