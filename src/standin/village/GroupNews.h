#pragma once

#include "standin/village/Realm.h"

namespace StandIn {

/// What the chat of a battle group says, in the name of who doesn't come along, can't, or goes.
struct GroupNewsTexts {
    std::string Declined, Left, Joined, NotYet;
    RECORD(GroupNewsTexts)
};
/// By language. People write them in content/server/group_news.json.
using GroupNewsLanguages = BXDictionary<std::string, GroupNewsTexts>;

/// Who has called others into his battle group reads in its chat why they aren't there.
class GroupNews : public base::Object {
public:
    GroupNews(const base::Ref<Realm>& realm, GroupNewsLanguages texts);

private:
    void OnJoined(const ZR_Core::BattleGroupDesc& group, int32_t account) const;
    void OnLeaderWaits(const ZR_Core::BattleGroupDesc& group) const;
    void Write(const ZR_Core::BattleGroupDesc& group, int32_t account, std::string GroupNewsTexts::*text) const;

    const base::Ref<Accounts> m_accounts;
    const base::Ref<Players> m_players;
    const base::Ref<Chats> m_chats;
    const base::Ref<Clients> m_clients;
    const base::Ref<OpenVillages> m_villages;
    const GroupNewsLanguages m_texts;
    Subscriptions m_subscriptions;
};

}
