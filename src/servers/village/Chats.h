#pragma once

#include "game/data/metagame/ChatMessages.h"
#include "servers/RateLimiter.h"
#include "servers/accounts/Clans.h"

namespace GameServers {

namespace ChatRecords = ZR::MetagameService::Chats;

/// A message as it is stored. JSON alone wouldn't include the type of its media content.
struct StoredMessage : ChatRecords::ChatMessageDto {
    base::Bytes Whole; ///< the serialised message; empty in text messages that earlier versions have stored
    RECORD(StoredMessage)
};

/// Chat messages: one channel for all players, and one for each clan and each battle group.
class Chats : public base::Object {
public:
    static constexpr int32_t Region = 1; ///< the channel for all players
    // Add the ID of the group or clan to get its channel.
    static constexpr int32_t FirstGroupChannel = 1'000'000;
    static constexpr int32_t FirstClanChannel = 100'000;

    explicit Chats(base::Ref<Store> store) : m_store(std::move(store)), m_messages(m_store, "messages") {}

    ActionNative<const ChatRecords::ChatMessageDto&> EventWritten;

    static ChatRecords::ChannelExtDesc Channel(int32_t channel);
    /// Limits how often a player can write. Returns true if they may write now, which counts as a message.
    bool AllowMessage(int32_t account);
    /// Keeps only the latest messages of each channel.
    void Write(ChatRecords::ChatMessageDto message);
    /// Also deletes earlier messages with the same content: a player who joins and leaves repeatedly doesn't push out
    /// what others have written.
    void WriteOnce(ChatRecords::ChatMessageDto message);
    /// Creates a message in the name of this player.
    static ChatRecords::ChatMessageDto MakeMessage(const PlayerCard& speaker, int32_t channel, const std::string& text);
    void Say(const PlayerCard& speaker, int32_t channel, const std::string& text) {
        Write(MakeMessage(speaker, channel, text));
    }
    /// Returns the messages of a channel, oldest first.
    BXList<ChatRecords::ChatMessageDto> GetMessages(int32_t channel) const;
    /// Hides a message from everybody except its author. Returns false if it doesn't exist.
    bool Ban(int32_t message);
    /// Removes the messages of all channels for which `isGone` returns true.
    void DeleteChannels(const std::function<bool(int32_t channel)>& isGone);
    /// Deletes all messages of a player.
    void DeletePlayerMessages(int32_t account);

private:
    std::vector<ChatRecords::ChatMessageDto> GetAllMessages() const;
    void Put(const ChatRecords::ChatMessageDto& message);

    const base::Ref<Store> m_store;
    Records<StoredMessage> m_messages;
    std::map<int32_t, RateLimiter> m_rateLimits; // of players who have written recently
};

}
