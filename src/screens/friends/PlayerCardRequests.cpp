/*
 * Counts the requests that are still unanswered, and holds the event subscription, and after
 * Request the input block, until that count reaches zero. Tick ends the wait early when the host
 * disconnects.
 */
#include "screens/friends/PlayerCardRequests.h"

#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/actions/FriendActions.h"
#include "engine/routine/Time.h"

using ZR_MultiplayerCore::CmdGetAdditionalInfoFriendAnswer;

static bool IsHostConnected() { return PlayerSession().IsConnected(); }

void PlayerCardRequests::Tick() {
    m_age += engine::Time::RealFrameTime();
    if (IsWaiting() && !IsHostConnected()) Stop();
}

void PlayerCardRequests::Request(BXList<int32_t> accounts) {
    if (Refresh(std::move(accounts)) && !m_block) m_block.emplace();
}

bool PlayerCardRequests::Refresh(BXList<int32_t> accounts) {
    if (accounts.empty() || !IsHostConnected()) return false;
    // Later requests share this subscription; a second one would handle each answer twice.
    if (m_pendingAnswers++ == 0)
        m_subscriptions.Add(CmdGetAdditionalInfoFriendAnswer::EventExecute[m_list],
                            [this](const auto& answer) { OnAnswer(answer); });
    m_age = 0;
    PlayerActions::GetFriendInfoByIDs(std::move(accounts), m_list);
    return true;
}

bool PlayerCardRequests::AreOutdated() const {
    constexpr float MaxAge = 10;
    return !IsWaiting() && m_age > MaxAge;
}

void PlayerCardRequests::OnAnswer(const base::Ref<ZR_MultiplayerCore::CmdGetAdditionalInfoFriendAnswerDesc>& answer) {
    const Cards cards = answer->Infos;
    // Stop comes before the callback, so that a new request made there keeps its own count,
    // subscription and block.
    if (--m_pendingAnswers <= 0) Stop();
    m_onCards(cards);
}

void PlayerCardRequests::Stop() {
    m_pendingAnswers = 0;
    m_block.reset();
    m_subscriptions.Clear();
}
