#pragma once

#include "core/events/Event.h"
#include "game/data/metagame/Containers.h"
#include "village/Forward.h"
#include "village/session/ICommunicationControllerEvents.h"

// Handlers for containers, the messages of the metagame service. Each class of containers has its own listeners.

namespace ZR::MetagameService {

/// The events of servers that forward containers. Neither the client nor the local servers use them.
struct IContainerEvents {
    virtual ~IContainerEvents() = default;

    ActionNative<ChatChannelContainer> EventChannelContainerRecieved;
    ActionNative<AccountContainer> EventAccountContainerRecieved;
    ActionNative<MulticastAccountContainer> EventMulticastContainerRecieved;
    ActionNative<RateAccountContainer> EventRateContainerReceived;
    ActionNative<ClanUpdateContainer> EventClanUpdateContainerReceived;
    ActionNative<InviteToClanContainer> EventInviteToClanContainerReceived;
    ActionNative<InviteFriendContainer> EventInviteFriendContainerReceived;
    ActionNative<AddFriendContainer> EventAddFriendContainerReceived;
    ActionNative<RejectFriendContainer> EventRejectFriendContainerReceived;
    ActionNative<RemoveFriendContainer> EventRemoveFriendContainerReceived;
    ActionNative<LeaveBattleGroupContainer> EventLeaveBattleGroupContainerReceived;
    ActionNative<InviteInBattleGroupContainer> EventInviteInBattleGroupContainerReceived;
    ActionNative<AcceptInviteInBattleGroupContainer> EventAcceptInviteInBattleGroupContainerReceived;
    ActionNative<BattleGroupAdminChangedContainer> EventBattleGroupAdminChangedContainerReceived;
    ActionNative<PlayerReadyForBattleInBattleGroupContainer> EventPlayerReadyForBattleInBattleGroupContainerReceived;
    ActionNative<PlayerStartSearchBattleContainer> EventPlayerStartSearchBattleContainerReceived;
    ActionNative<PlayerStopSearchBattleContainer> EventPlayerStopSearchBattleContainerReceived;
    ActionNative<BattleTeamReadyContainer> EventBattleTeamReadyContainerReceived;
    ActionNative<BattleGroupReadyForBattleContainer> EventBattleGroupReadyForBattleContainerReceived;
    ActionNative<BattleGroupClustersInfoContainer> EventBattleGroupClustersInfoContainerReceived;
    ActionNative<ChallengeFriendLeadContainer> EventChallengeFriendLeadContainerReceived;
    ActionNative<ChallengeLeadershipLossContainer> EventChallengeLeadershipLossContainerReceived;
};

/// Passes each container to the listeners for its class. The client calls the controller first, then the session.
class CompositeRetranslateContainerHandler {
public:
    /// Returns a copy that also handles T. The parameters are the event of IContainerEvents to raise, and what to call
    /// on the controller and on the session, or null for nothing:
    ///
    ///     .Add<ChatMessageContainer, &IContainerEvents::EventChannelContainerRecieved,
    ///          [](auto& chat, auto& controller) { controller.OnReceiveChannelMessage(chat.Message); }>()
    ///
    /// Throws ArgumentException if the class is already registered.
    template <class T, auto Event, auto OnController = nullptr, auto OnSession = nullptr>
    CompositeRetranslateContainerHandler Add() const {
        auto result = *this;
        result.m_handlers.Add(&base::RecordTypeOf<T>(),
                              {MakeRaiseCall<T, Event>(), MakeCall<T, OnController, Controller>(),
                               MakeCall<T, OnSession, VillageSessionBase>()});
        return result;
    }

    // These throw InvalidOperationException for an unknown class, even if its base class is registered.
    void CallEvent(const BaseContainer& container, IContainerEvents& events) const;
    void CallCommunicationControllerEvent(const BaseContainer& container,
                                          ICommunicationControllerEvents& controller) const;
    void CallSessionEvent(const BaseContainer& container, VillageSessionBase& session) const;

private:
    using Controller = ICommunicationControllerEvents;
    template <class To> using Call = void (*)(const BaseContainer& container, To& to);
    struct Handler {
        Call<IContainerEvents> Event;
        Call<Controller> CallController;
        Call<VillageSessionBase> CallSession;
    };

    template <class T, auto Event> static constexpr Call<IContainerEvents> MakeRaiseCall() {
        if constexpr (std::is_null_pointer_v<decltype(Event)>)
            return nullptr;
        else
            return [](const BaseContainer& container, IContainerEvents& events) {
                (events.*Event).SafeInvoke(static_cast<const T&>(container));
            };
    }
    template <class T, auto F, class To> static constexpr Call<To> MakeCall() {
        if constexpr (std::is_null_pointer_v<decltype(F)>)
            return nullptr;
        else
            return [](const BaseContainer& container, To& to) { F(static_cast<const T&>(container), to); };
    }
    const Handler& HandlerOf(const BaseContainer& container) const;

    BXDictionary<const base::RecordType*, Handler> m_handlers;
};

struct RetranslateContainers {
    /// Handles all classes of containers.
    static const CompositeRetranslateContainerHandler& DefaultHandler();
};

}
