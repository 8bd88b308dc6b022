#pragma once

#include "core/events/Event.h"
#include "game/data/records/AccountRecords.h"
#include "village/Forward.h"
#include "village/session/ICommunicationControllerEvents.h"

#include <memory>
#include <set>

/// The player's chats and mails. Only stores what the servers send, and sends nothing itself. References to messages
/// and mails are valid until these are removed: the messages of a group or clan when the player joins another one, and
/// the oldest received mail when the box is full.
class CommunicationController : public base::Object, public ICommunicationControllerEvents {
public:
    using ChannelExtDesc = ZR::MetagameService::Chats::ChannelExtDesc;
    using ChannelType = ZR::MetagameService::Chats::ChannelType;
    using Messages = BXList<base::Ptr<const ChatMessageDto>>;

    ActionNative<ChatMessageDto> EventChannelMessageReceived;
    ActionNative<ReceivedMailDesc> EventIncomingMailReceived;
    ActionNative<SendedMailDesc> EventOutgoingMailReceived;
    ActionNative<ChannelDesc> EventChannelCreated; ///< or joined by the player
    ActionNative<ChannelDesc> EventChannelRenamed;
    ActionNative<ChannelDesc> EventChannelOwnerChanged;

    virtual void Init(const VillageSessionDesc& desc, VillageSessionBase& session);
    virtual void DeInit();
    bool Inited() const { return m_session != nullptr; }

    /// Adds the channel, or replaces the members if it already exists.
    void AddChannel(const ChannelExtDesc& channel, const BXList<int32_t>& memberAccountIds);

    // ---- Channels

    const RegionDesc& Region() const { return m_region; }
    int32_t GetRegionID() const { return m_region.ID; }
    bool InRegion(int32_t regionID) const { return m_region.ID == regionID; }
    int32_t GetRegionChannelId() const { return m_regionChannel.ID; }

    /// In the order in which they were added, renamed or got a new owner.
    BXList<ChannelExtDesc> Channels() const;
    /// Throws KeyNotFoundException for an unknown channel, like all functions that return a reference.
    const ChannelDesc& GetChannel(int32_t channelID) const { return m_channels[channelID].Desc; }
    /// Returns null for an unknown channel. Valid until a channel is added.
    const ChannelDesc* MayGetChannel(int32_t channelID) const;
    bool InChannel(int32_t channelID) const { return m_channels.ContainsKey(channelID); }
    bool HasAccountInChannel(int32_t channelID, int32_t accountID) const;

    // ---- Messages

    /// Calls the handler for all messages, not only private ones, oldest first, and for each new one.
    void StartPrivateMessagesCollection(const Handler<ChatMessageDto>& handler);
    void StopPrivateMessagesCollection(const Handler<ChatMessageDto>& handler);

    const ChatMessageDto& GetChannelMessage(int32_t messageID) const { return *m_messages[messageID]; }
    /// In the order in which they arrived.
    const Messages& GetChannelMessages(int32_t channelID) const { return m_channels[channelID].Messages; }
    /// The channel's latest message from any player, or null.
    const ChatMessageDto* GetLastChannelPlayerMessage(int32_t channelID) const;
    /// Hides the messages of a player whom this player ignores from now on.
    void HideMessagesOf(int32_t accountID);
    /// True if the player can read the message in one of their channels of this type.
    bool ChannelMessageAccepted(const ChatMessageDto& message, ChannelType type) const;

    // ---- Mails

    /// Like the functions for messages.
    void StartMailsCollection(const Handler<ReceivedMailDesc>& received, const Handler<SendedMailDesc>& sent);
    void StopMailsCollection(const Handler<ReceivedMailDesc>& received, const Handler<SendedMailDesc>& sent);
    const ReceivedMailDesc& GetReceivedMail(int32_t mailID) const { return *m_receivedMails[mailID]; }
    const SendedMailDesc& GetSendedMail(int32_t mailID) const { return *m_sendedMails[mailID]; }

    // ---- Events of the servers

    void OnReceiveChannelMessage(const ChatMessageDto& message) override;
    void OnReceiveChannelCreated(const ChannelDesc& channel, const BXList<int32_t>& memberAccountIds) override;
    void OnReceiveChannelRenamed(const ChannelDesc& channel) override;
    void OnReceiveChannelOwnerChanged(const ChannelDesc& channel) override;
    void OnReceiveAddPlayerToChannel(const ChannelDesc& channel, int32_t memberAccountId) override;
    void OnReceiveChannelPlayerAdded(const ChannelDesc& channel, int32_t memberAccountId) override;
    void OnReceiveChannelPlayerRemoved(int32_t channelID, int32_t memberAccountId) override;
    void OnReceiveIncomingMail(const ReceivedMailDesc& mail) override;
    void OnReceiveOutgoingMail(const SendedMailDesc& mail) override;
    void OnReceiveChallengeFriendLead(int32_t challengeID, const AccountIDAndName& leader) override;
    void OnReceiveChallengeLeadershipLoss(int32_t challengeID, const AccountIDAndName& leader) override;

private:
    struct StoredChannel {
        ChannelExtDesc Desc;
        Messages Messages;
        std::set<int32_t> Members;
    };
    /// By ID. References stay valid when more are added.
    template <class T> using SharedById = BXDictionary<int32_t, std::shared_ptr<T>>;

    bool IsUnwanted(const ChatMessageDto& message) const;
    void RemovePreviousChannels(ChannelType type);
    /// Also moves the channel to the end. If the player had left it, they can read new messages again.
    void UpdateChannel(const ChannelDesc& channel);

    base::Ptr<VillageSessionBase> m_session; // null before Init
    RegionDesc m_region;
    ChannelDesc m_regionChannel;
    BXDictionary<int32_t, StoredChannel> m_channels;
    SharedById<ChatMessageDto> m_messages;
    SharedById<ReceivedMailDesc> m_receivedMails;
    SharedById<SendedMailDesc> m_sendedMails;
};
