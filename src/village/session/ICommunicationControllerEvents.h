#pragma once

#include "game/data/metagame/ChatMessages.h"
#include "game/data/metagame/GroupsAndMail.h"

/// Receives the metagame service's events for chats, mails and challenges.
struct ICommunicationControllerEvents {
    using ChatMessageDto = ZR::MetagameService::Chats::ChatMessageDto;
    using ChannelDesc = ZR::MetagameService::Chats::ChannelDesc;
    using ReceivedMailDesc = ZR::MetagameService::ReceivedMailDesc;
    using SendedMailDesc = ZR::MetagameService::SendedMailDesc;
    using AccountIDAndName = ZR::MetagameService::AccountIDAndName;

    virtual ~ICommunicationControllerEvents() = default;

    virtual void OnReceiveChannelMessage(const ChatMessageDto& message) = 0;

    virtual void OnReceiveChannelCreated(const ChannelDesc& channel, const BXList<int32_t>& memberAccountIds) = 0;
    virtual void OnReceiveChannelRenamed(const ChannelDesc& channel) = 0;
    virtual void OnReceiveChannelOwnerChanged(const ChannelDesc& channel) = 0;
    /// This player has joined a channel, which their client may not know yet.
    virtual void OnReceiveAddPlayerToChannel(const ChannelDesc& channel, int32_t memberAccountId) = 0;
    /// Another player has joined.
    virtual void OnReceiveChannelPlayerAdded(const ChannelDesc& channel, int32_t memberAccountId) = 0;
    virtual void OnReceiveChannelPlayerRemoved(int32_t channelID, int32_t memberAccountId) = 0;

    virtual void OnReceiveIncomingMail(const ReceivedMailDesc& mail) = 0;
    virtual void OnReceiveOutgoingMail(const SendedMailDesc& mail) = 0;

    /// A friend has taken the lead in a challenge.
    virtual void OnReceiveChallengeFriendLead(int32_t challengeID, const AccountIDAndName& leader) = 0;
    /// `leader` has taken the lead from this player.
    virtual void OnReceiveChallengeLeadershipLoss(int32_t challengeID, const AccountIDAndName& leader) = 0;
};
