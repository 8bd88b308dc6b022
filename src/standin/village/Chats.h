#pragma once

#include "game/data/metagame/ChatMessages.h"
#include "standin/Pace.h"
#include "standin/accounts/Clans.h"

namespace StandIn {

namespace ChatRecords = ZR::MetagameService::Chats;

/// A message as it is kept. JSON alone wouldn't tell what kind of content it has.
struct StoredMessage : ChatRecords::ChatMessageDto {
    base::Bytes Whole; ///< its wire form; empty for the texts of earlier versions
    RECORD(StoredMessage)
};

/// What players write to each other: all of them in one channel, and those of a clan or a battle group in their own.
class Chats : public base::Object {
public:
    static constexpr int32_t Region = 1;
    static constexpr int32_t FirstOfGroups = 1'000'000; ///< and the number of the group
    static constexpr int32_t FirstOfClans = 100'000;

    explicit Chats(base::Ref<Store> store) : m_store(std::move(store)), m_messages(m_store, "messages") {}

    ActionNative<const ChatRecords::ChatMessageDto&> EventWritten;

    static ChatRecords::ChannelExtDesc Channel(int32_t channel);
    /// Whether somebody may write now: nobody fills a channel alone. It counts as written.
    bool TakeTurn(int32_t account);
    /// Only the last ones of a channel are kept.
    void Write(ChatRecords::ChatMessageDto message);
    /// The same without what it repeats: who comes and goes again and again leaves room for what others have written.
    void WriteOnce(ChatRecords::ChatMessageDto message);
    /// A message as if this player had written it.
    static ChatRecords::ChatMessageDto LineOf(const PlayerCard& speaker, int32_t channel, const std::string& text);
    void Say(const PlayerCard& speaker, int32_t channel, const std::string& text) {
        Write(LineOf(speaker, channel, text));
    }
    /// The oldest first.
    BXList<ChatRecords::ChatMessageDto> Last(int32_t channel) const;
    /// Nobody else sees it from now on. False when there is none.
    bool Ban(int32_t message);
    /// Removes the messages of all channels for which `isGone` returns true.
    void ForgetChannels(const std::function<bool(int32_t channel)>& isGone);
    /// All that somebody has written.
    void Forget(int32_t account);

private:
    std::vector<ChatRecords::ChatMessageDto> All() const;
    void Put(const ChatRecords::ChatMessageDto& message);

    const base::Ref<Store> m_store;
    Records<StoredMessage> m_messages;
    std::map<int32_t, Pace> m_paces; // of those who have just written
};

}
