/*
 * Shows the teams of a battle queue, one row per player, with names, scores, avatars and ready
 * marks. A team hands its clients to the rows by position, and each filled row keeps its client so
 * that later ready changes can find it by UniqueID. Show prepares the ring icons but leaves them
 * hidden; ShowMoreInfoAfterTeamsReady reveals them together with the win chance. Hiding a team
 * also forgets its clients, so rows can be reused for the next queue.
 */
#include "screens/queue/QueuePlayers.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/Numbers.h"
#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "game/data/kinds/PlayerLooks.h"
#include "ui/manager/UIManager.h"
#include "village/buildings/Knorr.h"

DESCRIBE(QueuePlayerConatiner, Base<UIBehaviourBase>, m_name, m_clan, m_scores, m_might, m_avatar, m_ready, m_notReady,
         m_localPlayerBackground, m_ringIcon, m_playerTypeGroup, m_playerTypeBot, m_nonHiddenPlayerDummies,
         m_hiddenPlayerDummies, _valorDummy, _premiumFontReplacementSettings)
DESCRIBE(QueueTeamContainer, Base<UIBehaviourBase>, m_players, m_winChance)

static void SetActive(const auto& part, bool isActive) { part->GetObject().SetActive(isActive); }

// ---- Player

bool QueuePlayerConatiner::IsLocalPlayer(const Client& client) {
    // The hidden check comes first so that PlayerDesc isn't read for hidden clients. A hidden
    // client is therefore never reported as the local player.
    return !client.IsHidden() && client.PlayerDesc->AccountID == PlayerSession().PlayerDesc.AccountID;
}

// The count comes from the local village, not from the client in the row, so the answer is the
// same for all rows.
static bool IsNovice() {
    return ZR_Core::Managers::BalanceManager::Instance().IsPlayerNovice(
        Village().PlayerStatisticDesc.GetStatisticValue(StatisticsActionType::TotalBattles));
}

// Rows are reused, so the parts are reset before the new player's data is written. The name starts
// hidden and WriteName turns it on, which leaves hidden players without one.
void QueuePlayerConatiner::Show(const Client& client) {
    QueueClient = client;
    GetObject().SetActive(true);
    SetActive(m_name, false);
    for (const auto& text : {m_clan, m_scores, m_might}) SetActive(text, true);
    SetActive(m_avatar, true);
    SetPlayerReady(false);
    SetActive(m_ringIcon, false);
    // ShowRings takes the sprite as the sign that the player has a ring. Without this reset, a
    // reused row could show the previous player's ring.
    m_ringIcon->Sprite = nullptr;
    m_playerTypeBot->SetActive(client.IsBot && UIManager::IsValidLeagueToShowBotIcon());
    for (const Part& part : m_nonHiddenPlayerDummies) part->SetActive(!client.IsHidden());
    for (const Part& part : m_hiddenPlayerDummies) part->SetActive(client.IsHidden());
    m_playerTypeGroup->SetActive(!client.IsHidden() && client.PlayerDesc->BattleGroupID > 0);
    if (!client.IsHidden()) {
        SetName(client);
        WriteStats(client);
        if (_valorDummy) _valorDummy->SetActive(!IsNovice());
    }
    // This runs for hidden players too, who get the unknown avatar. It must follow SetName,
    // because for the local player it writes the name again from the session's data.
    SetAvatar(client);
}

// Reads PlayerDesc without a check, so the client must not be hidden. Unlike Show, it neither
// stores the client nor activates the row's own object, so FindRow can't find a player shown this
// way.
void QueuePlayerConatiner::ShowTutorial(const Client& client) {
    SetName(client);
    WriteStats(client);
    SetActive(m_clan, true);
    SetActive(m_avatar, true);
    SetActive(m_scores, false);
    SetActive(m_might, false);
    SetPlayerReady(false);
    SetActive(m_ringIcon, false);
    SetAvatar(client);
}

void QueuePlayerConatiner::WriteStats(const Client& client) {
    m_clan->SetText(""); // the queue doesn't show clans
    m_scores->SetText(Numbers::FormatGrouped(client.PlayerDesc->LeagueDesc.Trophies));
    m_might->SetText(Numbers::FormatGrouped(client.Metascore));
}

void QueuePlayerConatiner::SetName(const Client& client) { WriteName(*client.PlayerDesc); }
// Both the lobby's data and the session's own data are written through here, so the premium font
// and the local player's style are chosen in the same way for both.
void QueuePlayerConatiner::WriteName(const ZR_Core::PlayerDesc& player) {
    SetActive(m_name, true);
    FontReplacementSettings::ShowPlayerName(*m_name, player.Name, _premiumFontReplacementSettings,
                                            player.BattlePassDesc.IsPremium,
                                            player.AccountID == PlayerSession().PlayerDesc.AccountID);
}

void QueuePlayerConatiner::SetAvatar(const Client& client) {
    const bool isLocal = IsLocalPlayer(client);
    SetActive(m_localPlayerBackground, isLocal);
    // Hidden clients have to leave here, before the first use of PlayerDesc. Their ring sprite
    // stays empty.
    if (client.IsHidden()) return m_avatar->SetAvatar(AvatarType::Unknown, "");
    m_avatar->SetAvatar(client.PlayerDesc->Avatar, client.PlayerDesc->AvatarUrl);
    const std::string ring =
        AssetPathProvider::RingIcon(isLocal ? Village().Knorr().CurrentRingType() : client.PlayerDesc->CurrentRingType);
    // Without an icon path the sprite stays as it was, which is null after Show, and ShowRings
    // then keeps the ring hidden.
    if (!ring.empty()) SetSprite(m_ringIcon, ring);
    if (isLocal) RefreshFieldsForLocalPlayer();
}

// Doesn't check whose row this is: call it only on the local player's row, or that row takes over
// the local name and avatar.
void QueuePlayerConatiner::RefreshFieldsForLocalPlayer() {
    const auto& player = PlayerSession().PlayerDesc;
    WriteName(player);
    m_avatar->SetAvatar(player.Avatar, player.AvatarUrl);
    SetActive(m_localPlayerBackground, true);
}

void QueuePlayerConatiner::SetPlayerReady(bool isReady) {
    SetActive(m_ready, isReady);
    SetActive(m_notReady, !isReady);
}

// The ring is hidden as well, but its sprite is kept, so ShowRings can still bring it back.
void QueuePlayerConatiner::HideReadyStatus() {
    for (const auto& mark : {m_ready, m_notReady, m_ringIcon}) SetActive(mark, false);
}

void QueuePlayerConatiner::ShowRings() { SetActive(m_ringIcon, bool(m_ringIcon->Sprite)); }

// ---- Team

void QueueTeamContainer::Show(const BXList<QueueClient>& clients, bool areReady) {
    SetActive(m_winChance, false);
    for (int32_t i = 0; i < std::min(clients.Count(), m_players.Count()); ++i) {
        m_players[i]->Show(clients[i]);
        // The row's Show has just marked the player as not ready, so this has to come after it.
        if (areReady) m_players[i]->SetPlayerReady(true);
    }
}

// Needs a template with at least one row. The ready marks are hidden after Show, which would
// otherwise leave the "not ready" mark on.
void QueueTeamContainer::ShowPlayer(const QueueClient& client) {
    m_players[0]->Show(client);
    m_players[0]->HideReadyStatus();
}

void QueueTeamContainer::Hide() {
    for (const auto& player : m_players) {
        player->Hide();
        // FindRow looks at the stored client, not at visibility. If it were kept, ContainsPlayer
        // would still report players of a hidden team.
        player->QueueClient.reset();
    }
}

// Rows without a client are skipped. The returned row still belongs to the team, and null means
// that no row holds this ID.
QueuePlayerConatiner* QueueTeamContainer::FindRow(const QueueClient& client) const {
    const auto* const row = m_players.Find(
        [&](const auto& player) { return player->QueueClient && player->QueueClient->UniqueID == client.UniqueID; });
    return row ? row->Get() : nullptr;
}

// Players who didn't fit into the rows are unknown here too, so check ContainsPlayer first if the
// client may be missing.
void QueueTeamContainer::SetPlayerReady(const QueueClient& client, bool isReady) {
    auto* const row = FindRow(client);
    if (!row) throw base::Exception("unknown queueClient " + base::RecordText(client));
    row->SetPlayerReady(isReady);
}

void QueueTeamContainer::ShowMoreInfoAfterTeamsReady(int32_t winChance) {
    SetActive(m_winChance, true);
    m_winChance->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_win_chance"), winChance));
    for (const auto& player : m_players) player->ShowRings();
}
