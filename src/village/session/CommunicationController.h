#pragma once

#include "core/events/Event.h"
#include "game/data/records/AccountRecords.h"
#include "village/Forward.h"
#include "village/session/ICommunicationControllerEvents.h"

#include <memory>
#include <set>

/// The player's chats and mails. It only keeps what the servers tell, and sends nothing. Messages and mails stay until
/// the session ends, so that references to them are valid until then.
class CommunicationController : public base::Object, public ICommunicationControllerEvents {
public:
    using ChannelExtDesc = ZR::MetagameService::Chats::ChannelExtDesc;
    using ChannelType = ZR::MetagameService::Chats::ChannelType;
    using Messages = BXList<base::Ptr<const ChatMessageDto>>;

    ActionNative<ChatMessageDto> EventChannelMessageReceived;
    ActionNative<ReceivedMailDesc> EventIncomingMailReceived;
    ActionNative<SendedMailDesc> EventOutgoingMailReceived;
    ActionNative<ChannelDesc> EventChannelCreated; ///< or the player has joined it
    ActionNative<ChannelDesc> EventChannelRenamed;
    ActionNative<ChannelDesc> EventChannelOwnerChanged;

    virtual void Init(const VillageSessionDesc& desc, VillageSessionBase& session);
    virtual void DeInit();
    bool Inited() const { return m_session != nullptr; }

    /// Adds the channel. When it is there already, only its members change.
    void AddChannel(const ChannelExtDesc& channel, const BXList<int32_t>& memberAccountIds);

    // ---- Channels

    const RegionDesc& Region() const { return m_region; }
    int32_t GetRegionID() const { return m_region.ID; }
    bool InRegion(int32_t regionID) const { return m_region.ID == regionID; }
    int32_t GetRegionChannelId() const { return m_regionChannel.ID; }

    /// In the order in which they came.
    BXList<ChannelExtDesc> Channels() const;
    /// Throws KeyNotFoundException for an unknown one, as all that return a reference.
    const ChannelDesc& GetChannel(int32_t channelID) const { return m_channels[channelID].Desc; }
    /// Null for an unknown one. Valid until a channel is added.
    const ChannelDesc* MayGetChannel(int32_t channelID) const;
    bool InChannel(int32_t channelID) const { return m_channels.ContainsKey(channelID); }
    bool HasAccountInChannel(int32_t channelID, int32_t accountID) const;

    // ---- Messages

    /// Calls the handler for all that are there, the oldest first, and for each that comes.
    void StartPrivateMessagesCollection(const Handler<ChatMessageDto>& handler);
    void StopPrivateMessagesCollection(const Handler<ChatMessageDto>& handler);

    const ChatMessageDto& GetChannelMessage(int32_t messageID) const { return *m_messages[messageID]; }
    /// In the order in which they came.
    const Messages& GetChannelMessages(int32_t channelID) const { return m_channels[channelID].Messages; }
    /// The newest that a player wrote, or null.
    const ChatMessageDto* GetLastChannelPlayerMessage(int32_t channelID) const;
    /// The player doesn't want to hear somebody any more, and what he has already heard goes too.
    void HideMessagesOf(int32_t accountID);
    /// The player may read it in one of his channels of this type.
    bool ChannelMessageAccepted(const ChatMessageDto& message, ChannelType type) const;

    // ---- Mails

    /// The same for mails.
    void StartMailsCollection(const Handler<ReceivedMailDesc>& received, const Handler<SendedMailDesc>& sent);
    void StopMailsCollection(const Handler<ReceivedMailDesc>& received, const Handler<SendedMailDesc>& sent);
    const ReceivedMailDesc& GetReceivedMail(int32_t mailID) const { return *m_receivedMails[mailID]; }
    const SendedMailDesc& GetSendedMail(int32_t mailID) const { return *m_sendedMails[mailID]; }

    // ---- What the servers tell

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
    struct KnownChannel {
        ChannelExtDesc Desc;
        Messages Messages;
        std::set<int32_t> Members;
    };
    /// By id. Others may refer to them while more come.
    template <class T> using Kept = BXDictionary<int32_t, std::shared_ptr<T>>;

    bool IsUnwanted(const ChatMessageDto& message) const;
    void ForgetFormer(ChannelType type);
    /// The new one is the last. Who had left it may read it again.
    void Replace(const ChannelDesc& channel);

    base::Ptr<VillageSessionBase> m_session; // none before Init
    RegionDesc m_region;
    ChannelDesc m_regionChannel;
    BXDictionary<int32_t, KnownChannel> m_channels;
    Kept<ChatMessageDto> m_messages;
    Kept<ReceivedMailDesc> m_receivedMails;
    Kept<SendedMailDesc> m_sendedMails;
};
