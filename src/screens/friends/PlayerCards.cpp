/*
 * Keeps one event subscription for overlapping requests and drops it, with the input block, at the
 * last answer or when the host is gone. Ask differs from Renew only in blocking input.
 */
#include "screens/friends/PlayerCards.h"

#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/deeds/FriendDeeds.h"
#include "engine/routine/Time.h"

using ZR_MultiplayerCore::CmdGetAdditionalInfoFriendAnswer;

static bool IsHostThere() { return PlayersSession().IsConnected(); }

void PlayerCards::Tick() {
    m_age += engine::Time::RealFrameTime();
    if (IsWaiting() && !IsHostThere()) Stop();
}

void PlayerCards::Ask(BXList<int32_t> accounts) {
    // Nothing is blocked if Renew asked nobody, because no answer would lift the block.
    if (Renew(std::move(accounts)) && !m_block) m_block.emplace();
}

bool PlayerCards::Renew(BXList<int32_t> accounts) {
    if (accounts.empty() || !IsHostThere()) return false;
    if (m_waitingFor++ == 0)
        m_subscriptions.Add(CmdGetAdditionalInfoFriendAnswer::EventExecute[m_list],
                            [this](const auto& answer) { OnAnswer(answer); });
    m_age = 0;
    Deeds::GetFriendInfoByIDs(std::move(accounts), m_list);
    return true;
}

bool PlayerCards::AreOld() const {
    constexpr float Fresh = 10;
    return !IsWaiting() && m_age > Fresh;
}

void PlayerCards::OnAnswer(const base::Ref<ZR_MultiplayerCore::CmdGetAdditionalInfoFriendAnswerDesc>& answer) {
    // The copy is taken and the waiting ended first, so the callback can ask again without Stop
    // undoing it.
    const Cards cards = answer->Infos;
    if (--m_waitingFor <= 0) Stop();
    m_onCards(cards);
}

void PlayerCards::Stop() {
    m_waitingFor = 0;
    m_block.reset();
    m_subscriptions.Clear();
}
