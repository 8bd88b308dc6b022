/*
 * Finds out what to do with a container from its class and calls the matching function. The table
 * behind this is built once in DefaultHandler, where each class is registered with up to three
 * targets: an event, a call on the communication controller and a call on the session. The three
 * Call methods share the lookup in HandlerOf and differ only in the target they use. A target that
 * was left out is a null pointer and is skipped, while a class that isn't in the table is an
 * error.
 */
#include "protocol/metagame/ContainerHandlers.h"

#include "base/Errors.h"
#include "base/RecordType.h"
#include "village/session/VillageSessionBase.h"

namespace ZR::MetagameService {

const CompositeRetranslateContainerHandler::Handler&
CompositeRetranslateContainerHandler::HandlerOf(const BaseContainer& container) const {
    // The exact class of the object, not the static type of the reference. The table is keyed by
    // the address of this description, so the lookup relies on each class having a single
    // RecordType object.
    const base::RecordType& type = container.AsRecord().Type;
    // The returned reference points into m_handlers, so it is only valid as long as this object
    // exists and its table is unchanged.
    if (const Handler* handler = m_handlers.Find(&type)) return *handler;
    throw base::InvalidOperationException(
        base::Format("{0} does not contain handler for {1}", "CompositeRetranslateContainerHandler", type.Name()));
}

// The stored function casts the container back to its class without a check. That is correct
// because the lookup has just matched this very class.
void CompositeRetranslateContainerHandler::CallEvent(const BaseContainer& container, IContainerEvents& events) const {
    if (const auto raise = HandlerOf(container).Event) raise(container, events);
}
void CompositeRetranslateContainerHandler::CallCommunicationControllerEvent(const BaseContainer& container,
                                                                            Controller& controller) const {
    // Null for classes registered without a controller call, such as InviteFriendContainer: they
    // are known, so nothing happens and nothing is thrown.
    if (const auto call = HandlerOf(container).CallController) call(container, controller);
}
void CompositeRetranslateContainerHandler::CallSessionEvent(const BaseContainer& container,
                                                            VillageSessionBase& session) const {
    // Few classes have a session call. For a ChatMessageContainer, for example, CallEvent and
    // CallCommunicationControllerEvent both do something, but this does nothing.
    if (const auto call = HandlerOf(container).CallSession) call(container, session);
}

// The table is built during the first call, and C++ guarantees that this happens once even if
// several threads arrive together. Each Add copies the table built so far, which is acceptable
// because it happens only then. A new class of containers needs an Add in this chain, or all three
// Call methods throw for it. Registering a class twice also throws, on the first call and not at
// compile time.
const CompositeRetranslateContainerHandler& RetranslateContainers::DefaultHandler() {
    using Events = IContainerEvents;
    // The events are for servers that forward containers. The client ignores containers that only have an event: other
    // messages bring it the data that it needs.
    static const auto handler =
        CompositeRetranslateContainerHandler()
            .Add<ChatMessageContainer, &Events::EventChannelContainerRecieved,
                 [](auto& chat, auto& controller) { controller.OnReceiveChannelMessage(chat.Message); }>()
            .Add<CreateChannelContainer, nullptr,
                 [](auto& chat, auto& controller) {
                     // The null before this lambda stands for the event. The template arguments
                     // are positional, so a target that is left out before another one needs an
                     // explicit nullptr.
                     controller.OnReceiveChannelCreated(chat.Channel, chat.ChannelAccountIds);
                 }>()
            .Add<AddPlayerToChannelContainer, &Events::EventAccountContainerRecieved,
                 [](auto& chat, auto& controller) {
                     // Raises the account event, unlike the next class, which raises the channel
                     // event and calls a different controller method. The two are easily confused,
                     // as both pass a channel and an account.
                     controller.OnReceiveAddPlayerToChannel(chat.Channel, chat.AccountID);
                 }>()
            .Add<PlayerAddedToChannelContainer, &Events::EventChannelContainerRecieved,
                 [](auto& chat, auto& controller) {
                     // Three classes share EventChannelContainerRecieved. Its listeners receive
                     // the container as a ChatChannelContainer and have to find out themselves
                     // which of the three it is.
                     controller.OnReceiveChannelPlayerAdded(chat.Channel, chat.AccountId);
                 }>()
            .Add<PlayerRemovedFromChannelContainer, &Events::EventChannelContainerRecieved,
                 [](auto& chat, auto& controller) {
                     // Passes only the channel's ID, where the two calls above pass the channel
                     // itself.
                     controller.OnReceiveChannelPlayerRemoved(chat.ChannelId, chat.AccountId);
                 }>()
            .Add<IncomingMailContainer, &Events::EventAccountContainerRecieved,
                 [](auto& mail, auto& controller) { controller.OnReceiveIncomingMail(mail.Data); }>()
            .Add<OutgoingMailContainer, nullptr,
                 [](auto& mail, auto& controller) { controller.OnReceiveOutgoingMail(mail.Data); }>()
            .Add<InviteFriendContainer, &Events::EventInviteFriendContainerReceived>()
            .Add<AddFriendContainer, &Events::EventAddFriendContainerReceived>()
            .Add<RejectFriendContainer, &Events::EventRejectFriendContainerReceived>()
            .Add<RemoveFriendContainer, &Events::EventRemoveFriendContainerReceived>()
            .Add<PlayerStartSearchBattleContainer, &Events::EventPlayerStartSearchBattleContainerReceived>()
            .Add<PlayerStopSearchBattleContainer, &Events::EventPlayerStopSearchBattleContainerReceived>()
            .Add<BattleTeamReadyContainer, &Events::EventBattleTeamReadyContainerReceived>()
            .Add<RateAccountContainer, &Events::EventRateContainerReceived>()
            .Add<InviteInBattleGroupContainer, &Events::EventInviteInBattleGroupContainerReceived, nullptr,
                 [](auto& invite, auto& session) {
                     // Runs in addition to the event above, but through CallSessionEvent: a caller
                     // that uses only one of the Call methods reaches only that target.
                     session.EventInviteInBattleGroupContainerSent.SafeInvoke(invite);
                 }>()
            .Add<AcceptInviteInBattleGroupContainer, &Events::EventAcceptInviteInBattleGroupContainerReceived>()
            .Add<LeaveBattleGroupContainer, &Events::EventLeaveBattleGroupContainerReceived>()
            .Add<ChangeBattleGroupSettingsContainer, &Events::EventMulticastContainerRecieved, nullptr,
                 [](auto& group, auto& session) {
                     // The session gets the two settings as separate values, while listeners of
                     // the multicast event get the whole container.
                     session.ChangeBattleGroupSettings(group.ArenaTypes, group.BattleMode);
                 }>()
            .Add<BattleGroupClustersInfoContainer, &Events::EventBattleGroupClustersInfoContainerReceived>()
            .Add<PlayerReadyForBattleInBattleGroupContainer,
                 &Events::EventPlayerReadyForBattleInBattleGroupContainerReceived>()
            .Add<BattleGroupReadyForBattleContainer, &Events::EventBattleGroupReadyForBattleContainerReceived>()
            .Add<BattleGroupAdminChangedContainer, &Events::EventBattleGroupAdminChangedContainerReceived>()
            .Add<ChallengeFriendLeadContainer, &Events::EventChallengeFriendLeadContainerReceived,
                 [](auto& challenge, auto& controller) {
                     // Unlike the friend and battle group containers above, the two challenge
                     // containers reach the controller as well as a server event.
                     controller.OnReceiveChallengeFriendLead(challenge.ChallengeID, challenge.Friend);
                 }>()
            .Add<ChallengeLeadershipLossContainer, &Events::EventChallengeLeadershipLossContainerReceived,
                 [](auto& challenge, auto& controller) {
                     // Takes the same kind of arguments as the call above, the challenge's ID and
                     // a player, but reports the opposite change through its own method.
                     controller.OnReceiveChallengeLeadershipLoss(challenge.ChallengeID, challenge.LeadPlayer);
                 }>()
            .Add<InviteToClanContainer, &Events::EventInviteToClanContainerReceived>()
            .Add<ClanUpdateContainer, &Events::EventClanUpdateContainerReceived>()
            .Add<SessionStateContainer, nullptr, nullptr,
                 [](auto& player, auto& session) { session.ChangeSpecificAccountSessionState(player); }>();
    // The same object for every caller. It lives until the program ends, so callers may keep the
    // reference.
    return handler;
}

}
