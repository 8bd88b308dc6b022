#pragma once

#include "servers/village/Realm.h"

namespace GameServers {

/// Messages in the chat of a battle group, in the name of players who decline, leave, join after all or can't fight
/// yet.
struct GroupNewsTexts {
    std::string Declined, Left, Joined, NotYet;
    RECORD(GroupNewsTexts)
};
/// By language. Edited by hand in content/server/group_news.json.
using GroupNewsLanguages = BXDictionary<std::string, GroupNewsTexts>;

/// Tells players in the chat of their battle group why friends whom they have invited aren't there.
class GroupChatNotifier : public base::Object {
public:
    GroupChatNotifier(const base::Ref<Realm>& realm, GroupNewsLanguages texts);

private:
    void OnJoined(const ZR_Core::BattleGroupDesc& group, int32_t account) const;
    void OnLeaderWaits(const ZR_Core::BattleGroupDesc& group) const;
    void Write(const ZR_Core::BattleGroupDesc& group, int32_t account, std::string GroupNewsTexts::*text) const;

    const base::Ref<Accounts> m_accounts;
    const base::Ref<Players> m_players;
    const base::Ref<Chats> m_chats;
    const base::Ref<OnlinePlayers> m_clients;
    const base::Ref<LoadedVillages> m_villages;
    const GroupNewsLanguages m_texts;
    Subscriptions m_subscriptions;
};

}
