#pragma once

#include "servers/village/Realm.h"

namespace GameServers {

/// Automatic messages in the chat of a battle group. Each is sent in the name of the player it is about.
struct GroupNewsTexts {
    std::string Declined, Left;
    std::string Joined; ///< only if the player had declined or left
    std::string NotYet; ///< the player can't fight in the chosen battle yet
    RECORD(GroupNewsTexts)
};
/// By language. Edited by hand in content/server/group_news.json.
using GroupNewsLanguages = BXDictionary<std::string, GroupNewsTexts>;

/// Writes these messages into the groups' chats.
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
