/*
 * Writes into the chat of a battle group when an account declines or leaves. Both subscriptions
 * lead to Write, which is told by a pointer to a member which text to say.
 */
#include "standin/village/GroupNews.h"

#include "base/Describe.h"

namespace StandIn {

DESCRIBE(GroupNewsTexts, Declined, Left)

GroupNews::GroupNews(const base::Ref<Realm>& realm, GroupNewsLanguages texts)
    : m_accounts(realm->Accounts), m_players(realm->Players), m_chats(realm->Chats), m_texts(std::move(texts)) {
    using Group = ZR_Core::BattleGroupDesc;
    m_subscriptions.Add(realm->Companions->EventDeclined, [this](const Group& group, int32_t account) {
        if (!ZR_Core::IsBotAccount(account)) Write(group, account, &GroupNewsTexts::Declined); // they say it themselves
    });
    m_subscriptions.Add(realm->Companions->EventLeft,
                        [this](const Group& group, int32_t account) { Write(group, account, &GroupNewsTexts::Left); });
}

/// In the language of who leads the group.
void GroupNews::Write(const ZR_Core::BattleGroupDesc& group, int32_t account, std::string GroupNewsTexts::*text) const {
    // An unknown leader, or a language without texts, falls back to the english row, which
    // therefore has to be there. An account that isn't found among the players says nothing.
    const auto leader = m_accounts->Find(group.AdminPlayerID);
    const GroupNewsTexts* const his = leader ? m_texts.Find(leader->Player.Language) : nullptr;
    if (const auto player = m_players->Find(account))
        m_chats->Say(*player, group.ChannelID, (his ? *his : m_texts["english"]).*text);
}

}
