/*
 * Polls the realm on its ticks and lets bots react to what players have done: friend requests,
 * group and clan invitations, and chat messages. OnWritten only notes the latest message of a
 * player in a channel; AnswerChats, called from Tick, picks it up later. Reactions are delayed by
 * IsAnswerDue, which has to be asked the same question again on later ticks until it returns true.
 * Texts come from the language of the player concerned, and Write chooses which bot says them in a
 * chat. The delays and conversations live in memory and start afresh with the object.
 */
#include "servers/village/SocialBots.h"

#include "base/Clock.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "logging/AotLog.h"
#include "protocol/metagame/BattleGroupCommands.h"
#include "protocol/metagame/FriendCommands.h"
#include "servers/Refusal.h"
#include "village/session/GameTime.h"

namespace GameServers {

using namespace ZR_MultiplayerCore;
using BX::Core::RandomUtils;

DESCRIBE(SocialBotTexts::Answer, To, Lines)
DESCRIBE(SocialBotTexts, Talks, Answers, Welcomes, Promises, Refusals, Conditions, Greetings)

SocialBots::SocialBots(base::Ref<Realm> realm, PeopleLanguages texts)
    : m_realm(std::move(realm)), m_texts(std::move(texts)) {
    // Both handlers hold `this`. m_subscriptions is the last member of the class, so it is
    // destroyed first, while the maps that the handlers use still exist.
    m_subscriptions.Add(m_realm->EventTicked, Method<&SocialBots::Tick>(this));
    m_subscriptions.Add(m_realm->Chats->EventWritten, Method<&SocialBots::OnWritten>(this));
}

// One try block spans all the steps, so an exception in an early step also skips the later ones
// until the next tick. Delays that have begun stay in m_answerTimes.
void SocialBots::Tick() {
    try {
        for (const PlayerCard& bot : m_realm->Players->Bots()) AnswerFriendRequests(bot.AccountId);
        for (const BattleGroup& group : m_realm->Groups->All()) {
            const auto members = group.Desc.Players.Keys();
            // Find returns a pointer into `members`, which is why the list has a variable of its
            // own: the pointer is still used after the group has been changed below. One member
            // who is in the village is enough to find the group again; groups without one are
            // skipped, so their invitations wait.
            const int32_t* const player =
                members.Find([&](int32_t member) { return m_realm->OnlinePlayers->IsInVillage(member); });
            if (!player) continue;
            AnswerGroupInvitations(*player);
            RemoveOfflineBotsFromGroup(*player);
        }
        AnswerClans();
        AnswerChats();
        ContinueConversation();
    } catch (const std::exception&) {
        Aldermoor::Logging::AotLog::Error(std::current_exception(), "Failed to update the bots in chats and clans.");
    }
}

/// Uses the uptime, since the date may be set back.
static base::TimeSpan Now() { return base::Clock::Device().Elapsed(); }

// The first call draws a delay and returns false. For example, a question asked at 100 s that
// draws 3.2 s is due at 103.2 s: calls at 101 s and 103 s return false, and one at 104 s returns
// true. The question must therefore be the same string on each tick and differ between requests,
// so callers build it from IDs.
bool SocialBots::IsAnswerDue(const std::string& question, double maxDelay) {
    const base::TimeSpan now = Now();
    // Forgets questions that nobody asked again within a minute of their due time, such as a
    // withdrawn request. Otherwise, the same question much later would find the old entry and be
    // answered without a delay.
    std::erase_if(m_answerTimes, [&](const auto& entry) { return entry.second + std::chrono::minutes(1) < now; });
    // emplace keeps an existing entry, so the delay drawn in later calls is discarded and the due
    // time doesn't move.
    const auto [entry, isNew] =
        m_answerTimes.emplace(question, now + base::TimeSpan::FromSeconds(RandomUtils::GetRandomNumber(2.0, maxDelay)));
    if (isNew || now < entry->second) return false;
    // Once the entry is gone, the same question starts a new delay. Callers have to settle the
    // request after a true result, or it will be answered again.
    m_answerTimes.erase(entry);
    return true;
}

// ---- Requests of players

/// The maximum delay of answers to friend requests and group invitations, in seconds.
static constexpr double MaxAnswerDelay = 5;

// The bot is the one who accepts or rejects, so it comes first in the calls to Friends; the player
// who invited it comes second.
void SocialBots::AnswerFriendRequests(int32_t bot) {
    for (const int32_t player : m_realm->Friends->GetFriendships(bot).Invites.Invites.Keys()) {
        // The order matters: the delay only starts once the player is in the village, and no
        // answer is used up while they are away.
        if (!m_realm->OnlinePlayers->IsInVillage(player) ||
            !IsAnswerDue(base::Format("friend {0} {1}", player, bot), MaxAnswerDelay))
            continue;
        // If the invitation can't be accepted, it is rejected and the player is told, so they get
        // a reply in both cases.
        if (m_realm->Friends->Accept(bot, player) == FriendOperationResult::Success) {
            m_realm->AnnounceFriends(player);
            continue;
        }
        m_realm->Friends->Reject(bot, player);
        m_realm->OnlinePlayers->Notify<CmdRejectFriendSpecificAccountDesc>(
            player, [&](auto& message) { message.FriendAccountID = bot; });
    }
}

// Finds the group through one of its members, then goes through the invitations to bots.
// Invitations to players are left to them.
void SocialBots::AnswerGroupInvitations(int32_t player) {
    const auto group = m_realm->Groups->FindByMember(player);
    if (!group) return;
    // `group` is a copy, so Join and Decline can change the realm's groups during this loop.
    for (const auto& [bot, inviter] : group->Inviters) {
        if (!ZR_Core::IsBotAccount(bot) ||
            !IsAnswerDue(base::Format("group {0} {1}", group->Desc.BattleGroupID, bot), MaxAnswerDelay))
            continue;
        // Being a friend of any member is enough; it doesn't have to be the one who sent the
        // invitation.
        const auto friends = m_realm->Friends->GetFriendships(bot).Friends.FriendIds;
        const bool isFriend =
            group->Desc.Players.Keys().Exists([&](int32_t member) { return friends.Contains(member); });
        // Join is the last condition, so it is only tried for a friend who isn't in a group yet.
        // It can still fail, and then the bot counts as not coming.
        const bool isComing =
            isFriend && !m_realm->Groups->FindByMember(bot) &&
            m_realm->GroupActions->Join(bot, group->Desc.BattleGroupID) == AcceptInviteAnswerType::Success;
        const std::string name = m_realm->Players->Find(inviter).value_or(PlayerCard()).Name; // empty if just deleted
        const SocialBotTexts& texts = TextsFor(inviter);
        // A friend who is already in another group has isFriend true and isComing false, and so
        // draws from Refusals; a stranger draws from Conditions.
        const auto& lines = isComing ? texts.Promises : isFriend ? texts.Refusals : texts.Conditions;
        // If the channel already shows all the fitting lines, the bot says nothing, but it has
        // still joined or still declines below.
        if (const std::string line = DrawUnusedLine(group->Desc.ChannelID, lines, name); !line.empty())
            m_realm->Chats->Say(*m_realm->Players->Find(bot), group->Desc.ChannelID, line);
        if (!isComing) m_realm->GroupActions->Decline(bot, group->Desc.BattleGroupID);
    }
}

/// Bots who go offline leave the player's group, but only between two battles.
void SocialBots::RemoveOfflineBotsFromGroup(int32_t player) {
    // A group that is ready is left alone, since losing a member would disturb its search or
    // battle. The copy also keeps the list of members unchanged while Leave runs.
    const auto group = m_realm->Groups->FindByMember(player);
    if (!group || group->Desc.ReadyForBattle) return;
    for (const int32_t member : group->Desc.Players.Keys())
        if (ZR_Core::IsBotAccount(member) && !m_realm->Players->Find(member)->IsOnline)
            m_realm->GroupActions->Leave(member);
}

// Makes at most one answer per tick, because an answer changes the clans that the loop is reading.
// What remains waits for later ticks. CreateOpenClan is only reached after a full pass without an
// answer, when hasOpenClan has taken all the clans into account.
void SocialBots::AnswerClans() {
    bool hasOpenClan = false; // one that new players can join
    for (const Clan& clan : m_realm->Clans->All()) {
        const bool hasRoom = clan.Members.Count() < m_realm->Clans->Configuration.MembersMaxCount;
        // All three conditions must hold in the same clan: a full open clan, or an open one that
        // demands trophies, doesn't help a new player.
        hasOpenClan |=
            hasRoom && clan.Info.InvitePolicy == ClanRecords::ClanInvitePolicyDto::Open && clan.Info.MinTrophies == 0;
        for (const ClanInvitation& invitation : clan.Invitations) {
            if (!ZR_Core::IsBotAccount(invitation.AccountId) ||
                !IsAnswerDue(base::Format("clan invitation {0}", invitation.Id)))
                continue;
            // A bot can't join a full clan, so its invitation is removed instead of being tried
            // again and again.
            if (hasRoom)
                m_realm->Clans->Join(invitation.AccountId, {.ClanId = clan.Info.Id, .InviteId = invitation.Id});
            else
                m_realm->Clans->RemoveInvitation(invitation.AccountId, invitation.Id);
            return; // the clans have changed
        }
        const auto* leader = clan.Members.Find([](const auto& member) { return member.Rank == ClanRankType::Leader; });
        // Requests to a clan that a player leads are left to that player.
        if (!leader || !ZR_Core::IsBotAccount(leader->AccountId)) continue;
        for (const ClanJoinRequest& request : clan.Requests)
            if (!request.Accepted && IsAnswerDue(base::Format("clan {0}", request.Id))) {
                // The last argument is the decision: a request to a full clan is turned down.
                m_realm->Clans->AnswerRequest(leader->AccountId, request.Id, hasRoom);
                return; // the clans have changed
            }
    }
    if (!hasOpenClan) CreateOpenClan();
}

/// Lets a bot without a clan create one like the first, for example "Hearth and Axe 2".
void SocialBots::CreateOpenClan() {
    // The new clan must pass the test in AnswerClans: open, with room, and without required
    // trophies. Otherwise, the next ticks would go on founding clans. This list is kept for the
    // whole function, as `first` refers to an element of it.
    const std::vector<Clan> clans = m_realm->Clans->All();
    const auto hasClan = [&](const PlayerCard& bot) {
        return std::ranges::any_of(clans, [&](const Clan& clan) {
            return clan.Members.Exists([&](const auto& member) { return member.AccountId == bot.AccountId; });
        });
    };
    const std::vector<PlayerCard> bots = m_realm->Players->Bots();
    const auto founder = std::ranges::find_if_not(bots, hasClan);
    // Without a clan to imitate, or if the bots are all in clans, nothing happens and the next
    // tick tries again.
    if (clans.empty() || founder == bots.end()) return;
    const ClanRecords::ClanDto& first = clans[0].Info;
    const auto isTaken = [&](const std::string& name) {
        return std::ranges::any_of(clans,
                                   [&](const Clan& clan) { return base::EqualsIgnoreCase(clan.Info.Name, name); });
    };
    // Counts from 2, as the first clan stands for number 1. If "Hearth and Axe 2" exists, in
    // whatever case, the next attempt is "Hearth and Axe 3".
    int32_t number = 2;
    while (isTaken(base::Format("{0} {1}", first.Name, number))) ++number;
    m_realm->Clans->Create(founder->AccountId, {.Name = base::Format("{0} {1}", first.Name, number),
                                                .EmblemGuid = first.EmblemGuid,
                                                .InvitePolicy = ClanRecords::ClanInvitePolicyDto::Open,
                                                .WelcomeMessage = first.WelcomeMessage,
                                                .CountryCode = first.CountryCode});
}

// ---- What bots write

/// Returns a line that nobody has written in the channel lately, or an empty string if there is none, so that bots
/// don't repeat each other.
std::string SocialBots::DrawUnusedLine(int32_t channel, const BXList<std::string>& lines,
                                       const std::string& name) const {
    // Compares the finished texts, with the name filled in. "Hi {0}" written for Ann therefore
    // doesn't stop a bot from writing it for Ben. Messages without a text never match.
    const auto messages = m_realm->Chats->GetMessages(channel);
    BXList<std::string> unusedLines;
    for (const std::string& line : lines)
        if (const std::string text = base::Format(line, name);
            !messages.Exists([&](const Message& message) { return message.Text == text; }))
            unusedLines.Add(text);
    return unusedLines.empty() ? "" : RandomUtils::GetRandomElement(unusedLines);
}

/// Returns the line that was written in the channel longest ago, for players who have read them all.
std::string SocialBots::OldestLine(int32_t channel, const BXList<std::string>& lines, const std::string& name) const {
    // Goes from the newest message to the oldest and strikes out each line it meets until one is
    // left. With lines A, B, C and messages A, B, C, A, it removes A, then C, and returns B.
    // `lines` must not be empty, since the first remaining text is returned even if no message
    // matched.
    const auto messages = m_realm->Chats->GetMessages(channel);
    BXList<std::string> texts = lines.ConvertAll([&](const std::string& line) { return base::Format(line, name); });
    for (int32_t i = messages.Count() - 1; i >= 0 && texts.Count() > 1; --i)
        texts.Remove(messages[i].Text.value_or(""));
    return texts[0];
}

// Remembers what deserves an answer. Messages of bots are ignored; otherwise, bots would answer
// each other without end.
void SocialBots::OnWritten(const Message& message) {
    using enum ChatRecords::ChatMessageSenderDto::Kind;
    // The cast gives null for messages without media and for other kinds of media.
    const auto* const joined = dynamic_cast<const ChatRecords::ClanMemberJoined*>(message.MediaContent.Get());
    const bool isNewPlayer = joined && !ZR_Core::IsBotAccount(joined->MemberId);
    // When a moderator hides a message, this function is called again, with this flag.
    const bool isDeleted = HasAnyFlag(message.Sender.MessageFlags, ChatRecords::PlayerChatMessageFlags::Banned);
    const bool isOfPlayer =
        message.Sender.Type == Player && !isDeleted && !ZR_Core::IsBotAccount(message.Sender.AccountId) &&
        m_realm->Channels->CanRead(message.Sender.AccountId, message.ChannelId); // false if the player has left
    // A newer message replaces an unanswered one in the same channel. As AnswerChats asks by
    // message ID, the delay starts again: a player who writes three messages in a row gets one
    // answer, to the last.
    if (isNewPlayer || isOfPlayer) m_unansweredMessages.insert_or_assign(message.ChannelId, message);
}

void SocialBots::AnswerChats() {
    // Loops over a copy, since erasing the entry from the map itself would leave `channel` and
    // `message` dangling.
    for (const auto& [channel, message] : std::map(m_unansweredMessages)) {
        if (!IsAnswerDue(base::Format("message {0}", message.Id))) continue;
        // Comes before Write, so that an exception there doesn't bring the same message back on
        // later ticks. A message for which no answer is found is dropped as well.
        m_unansweredMessages.erase(channel);
        Write(channel, AnswerTo(message), message.Text.value_or(""));
    }
}

// Falls back to "english", which m_texts must contain, if the account doesn't exist or its
// language has no texts. The reference points into m_texts, which never changes, so
// DrawConversation can use its address as a key.
const SocialBotTexts& SocialBots::TextsFor(int32_t player) const {
    const auto account = m_realm->Accounts->Find(player);
    const SocialBotTexts* const texts = account ? m_texts.Find(account->Player.Language) : nullptr;
    return texts ? *texts : m_texts["english"];
}

/// Returns the words of a text in lower case, with a space before and after each. A question mark counts as a word.
static std::string NormalizeWords(std::string_view text) {
    // For example, "Hi, Bob" becomes " hi bob ": the comma and the space after it add just one
    // space. The spaces let callers search for whole words or beginnings of words with a plain
    // find.
    std::string words = " ";
    while (!text.empty()) {
        const char32_t character = base::ToLower(base::PopCharacter(text));
        if (base::IsLetter(character) || base::IsDigit(character))
            base::AppendCharacter(words, character);
        else if (!words.ends_with(' '))
            words += ' ';
        if (character == '?') words += "? ";
    }
    return words + " ";
}

// An empty result means that the bots stay silent. A new member is welcomed with an unused line or
// not at all, while a written message may get a repeated line.
std::string SocialBots::AnswerTo(const Message& message) const {
    if (const auto* joined = dynamic_cast<const ChatRecords::ClanMemberJoined*>(message.MediaContent.Get()))
        return DrawUnusedLine(message.ChannelId, TextsFor(joined->MemberId).Welcomes, joined->MemberName);
    std::string words = NormalizeWords(message.Text.value_or(""));
    while (words.ends_with(' ')) words.pop_back();
    // "Why?" becomes " why ? . ". An entry "no ." in Answer::To thus fits the message "no", but
    // not "no way".
    words += " . "; // marks the end: some words mean something else in the middle of a sentence
    const auto fits = [&](const SocialBotTexts::Answer& answer) {
        // The space in front ties the match to the start of a word: "hel" fits "hello", but not
        // "shell".
        return answer.To.empty() ||
               answer.To.Exists([&](const std::string& word) { return words.find(" " + word) != words.npos; });
    };
    // Collects all fitting answers instead of just the first, so that a later, more general one
    // can step in when the lines of the first are used up. Only if none has an unused line does
    // the first one repeat its oldest.
    const auto answers = TextsFor(message.Sender.AccountId).Answers.FindAll(fits);
    for (const SocialBotTexts::Answer& answer : answers)
        if (const std::string line = DrawUnusedLine(message.ChannelId, answer.Lines, message.Sender.PlayerName);
            !line.empty())
            return line;
    return answers.empty() ? "" : OldestLine(message.ChannelId, answers[0].Lines, message.Sender.PlayerName);
}

/// Writes in the name of a bot that is online and reads the channel. If `answeredText` mentions bots by name, one of
/// them writes. Otherwise, the last speaker only writes if no other bot can.
void SocialBots::Write(int32_t channel, const std::string& text, const std::string& answeredText) {
    const BXList<int32_t> readers = m_realm->Channels->ReadersOf(channel);
    std::vector<PlayerCard> speakers = m_realm->Players->Bots();
    // Bots needn't be listed as readers of the region's chat; elsewhere, only listed readers may
    // speak.
    std::erase_if(speakers, [&](const PlayerCard& bot) {
        const bool isReader = channel == Chats::Region || readers.Contains(bot.AccountId);
        return !bot.IsOnline || !isReader;
    });
    // Both sides have spaces around them, so the bot Ann is called by "hello Ann!", but not by
    // "annual". Without an answered text, as in conversations, no name is found.
    const auto isCalled = [words = NormalizeWords(answeredText)](const PlayerCard& bot) {
        return words.find(NormalizeWords(bot.Name)) != words.npos;
    };
    const bool isAnybodyCalled = std::ranges::any_of(speakers, isCalled);
    // Both flags are set before the removal, since the list is being rearranged while the
    // condition runs.
    const bool isAlone = speakers.size() == 1;
    std::erase_if(speakers, [&](const PlayerCard& bot) {
        // A bot that is called stays even if it spoke last. Otherwise, the last speaker is left
        // out, unless it is the only candidate.
        return isAnybodyCalled ? !isCalled(bot) : !isAlone && m_lastSpeakers[channel] == bot.AccountId;
    });
    // An empty text is how DrawUnusedLine says that there is nothing to write. Returning here also
    // leaves the last speaker unchanged.
    if (speakers.empty() || text.empty()) return;
    const PlayerCard speaker = RandomUtils::GetRandomElement(speakers);
    m_lastSpeakers[channel] = speaker.AccountId;
    m_realm->Chats->Say(speaker, channel, text);
}

// Writes at most one line per call and pauses while nobody is online. A new conversation is only
// drawn when no lines of the previous one remain, so two never mix.
void SocialBots::ContinueConversation() {
    if (m_realm->OnlinePlayers->GetAccounts().empty()) return;
    if (!m_conversation.empty()) {
        if (!IsAnswerDue("talk")) return;
        Write(Chats::Region, m_conversation[0]);
        // The line is removed even if no bot could write it, so a conversation can't get stuck.
        m_conversation.RemoveAt(0);
    } else if (Now() >= m_nextConversation) {
        // The pause of 3 to 10 minutes counts from the start of this conversation, not its end.
        m_nextConversation = Now() + base::TimeSpan::FromMinutes(RandomUtils::GetRandomNumber(3.0, 10.0));
        // One random player who is online decides the language of the conversation, and is the
        // only one considered for a greeting.
        const int32_t player = RandomUtils::GetRandomElement(m_realm->OnlinePlayers->GetAccounts());
        m_conversation = DrawConversation(TextsFor(player));
        // The greeting comes last, since the village's header shows the latest message. A player who has just deleted
        // their account has no card.
        if (const auto card = m_realm->Players->Find(player); card && NeedsGreeting(*card))
            m_conversation.Add(DrawUnusedLine(Chats::Region, TextsFor(player).Greetings, card->Name));
    }
}

/// Returns a conversation that hasn't been used lately, if there is one. The chat still contains those from before a
/// restart.
BXList<std::string> SocialBots::DrawConversation(const SocialBotTexts& texts) {
    // A reference, so what is removed below stays removed for the next call. Each language has its
    // own list.
    auto& unused = m_unusedConversations[&texts];
    if (unused.empty()) {
        const auto messages = m_realm->Chats->GetMessages(Chats::Region);
        // A conversation is recognized by its first line, so it needs at least one. If the chat
        // contains the first lines of them all, they all become available again.
        unused = texts.Talks.FindAll([&](const BXList<std::string>& conversation) {
            return !messages.Exists([&](const Message& message) { return message.Text == conversation[0]; });
        });
        if (unused.empty()) unused = texts.Talks;
    }
    const int32_t next = RandomUtils::GetRandomNumber(0, unused.Count());
    // Must be a copy, as the element is removed from the list on the next line.
    const BXList<std::string> conversation = unused[next];
    unused.RemoveAt(next);
    return conversation;
}

/// Returns whether a player is new and hasn't written yet.
bool SocialBots::NeedsGreeting(const PlayerCard& player) const {
    constexpr int32_t ExperiencedLevel = 3;
    const auto isFromPlayer = [&](const Message& message) { return message.Sender.AccountId == player.AccountId; };
    // The level is checked first, so the chat is only searched for new players. Only messages that
    // the region's chat still holds count as written.
    return ZR_Core::Managers::BalanceManager::Instance().GetPlayerLevelByPoints(player.BattlePoints) <
               ExperiencedLevel &&
           !m_realm->Chats->GetMessages(Chats::Region).Exists(isFromPlayer);
}

}
