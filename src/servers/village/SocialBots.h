#pragma once

#include "servers/village/Realm.h"
#include "servers/village/SocialBotTexts.h"

namespace GameServers {

/// Bots who behave like other players. After a moment, they accept friend requests, let players join the clans that
/// they lead, and answer in the chats that they read. If no clan has room for new players, a bot founds one. Friends
/// join a player's battle group; strangers, and friends who can't, say why they don't. Now and then the bots chat with
/// each other, and encourage new players to write.
class SocialBots : public base::Object {
public:
    SocialBots(base::Ref<Realm> realm, PeopleLanguages texts);

private:
    using Message = ChatRecords::ChatMessageDto;

    void Tick();
    void AnswerFriendRequests(int32_t bot);
    void AnswerGroupInvitations(int32_t player);
    void RemoveOfflineBotsFromGroup(int32_t player);
    void AnswerClans();
    void CreateOpenClan();
    void AnswerChats();
    void ContinueConversation();
    bool NeedsGreeting(const PlayerCard& player) const;

    /// Returns true once, after a random delay of up to `maxDelay` seconds since the first call with this question.
    bool IsAnswerDue(const std::string& question, double maxDelay = 20);
    const SocialBotTexts& TextsFor(int32_t player) const;
    std::string AnswerTo(const Message& message) const;
    void Write(int32_t channel, const std::string& text, const std::string& answeredText = {});
    // In `lines`, "{0}" stands for the player's `name`.
    std::string DrawUnusedLine(int32_t channel, const BXList<std::string>& lines, const std::string& name) const;
    std::string OldestLine(int32_t channel, const BXList<std::string>& lines, const std::string& name) const;
    BXList<std::string> DrawConversation(const SocialBotTexts& texts);
    void OnWritten(const Message& message);

    const base::Ref<Realm> m_realm;
    const PeopleLanguages m_texts;
    std::map<std::string, base::TimeSpan> m_answerTimes; // when the answer is due
    std::map<int32_t, Message> m_unansweredMessages;     // by channel
    std::map<int32_t, int32_t> m_lastSpeakers;           // by channel
    BXList<std::string> m_conversation;                  // the remaining lines of the current conversation
    std::map<const SocialBotTexts*, BXList<BXList<std::string>>> m_unusedConversations;
    base::TimeSpan m_nextConversation;
    Subscriptions m_subscriptions;
};

}
