#pragma once

#include "core/events/Event.h"
#include "services/analytics/IAnalytics.h"

// Social networks, as the village sees them. One that is supported registers itself as SingletonManual of its
// interface.

struct IFacebook {
    virtual ~IFacebook() = default;
    // What the dialog tells in which the player shares something.
    ActionNative<const std::string&> EventShareDialogShown; ///< the address of what he shares
    ActionNative<bool> EventShareDialogSucceeded;           ///< whether he has cancelled it
    ActionNative<const std::string&> EventShareDialogFailed;
    /// The player has invited friends to the game: the number of the request, and who they are.
    ActionNative<const std::string&, const BXList<uint64_t>&> EventGameDialogAppRequestSucceeded;
    /// How far he is in the game.
    virtual void LogEvent(const std::string& name, const EventParams& params) = 0;
};

struct IVK {
    virtual ~IVK() = default;
    ActionNative<> EventShareDialogShown;
    ActionNative<int64_t> EventInviteSucceded; ///< whom the player has invited to the game
};
