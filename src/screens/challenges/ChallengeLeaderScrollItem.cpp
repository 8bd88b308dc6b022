/*
 * Shows one row in three kinds of lists: the leaders of a challenge, the leaders of a season and
 * the last champions. Each public setter first calls SetInfo, which fills in the player and
 * switches the sections for that list, and then adds its own figures. The stored player and list
 * type are later handed to the context menu. Selection is left to the owner, who hears of a click
 * through EventOnClick and answers with SelectPlayer.
 */
#include "screens/challenges/ChallengeLeaderScrollItem.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "game/balance/BalanceManager.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/touch/Control.h"

DESCRIBE(ChallengeLeaderScrollItem, Base<UIBehaviourBase>, m_place, m_placeDummy, m_playerAvatar, m_ringIcon,
         m_localPlayerMark, m_playerName, m_clanName, m_summaryPoints, m_attemptsDummy, m_attempts, m_allAttempts,
         m_currentAttempt, m_championsInfoDummy, m_iconRootObject, m_challengeNameLabel, m_dateLabel, m_figures,
         m_selectedMask, m_separationCommonLine, m_separationGoldLine, m_infoButton, m_contextMenuOpener,
         m_contextItems)

/// Returns a question mark if there are no points yet.
static std::string PointsOrNone(int32_t points) {
    // Zero and negative points both count as none.
    return points < 1 ? "?" : ZR_Client::Utils::StringUtils::FormatNumberByDigitNumber(points, 3);
}

void ChallengeLeaderScrollItem::OnInit() {
    m_subscriptions.Add(Control()->EventClick, Method<&ChallengeLeaderScrollItem::OnClick>(this));
    m_subscriptions.Add(m_infoButton->EventClick, Method<&ChallengeLeaderScrollItem::OnInfoClick>(this));
    // The place widget has its own setup, which OnDeInit must undo.
    m_place->Init();
}
void ChallengeLeaderScrollItem::OnDeInit() { m_place->DeInit(); }

// ---- Player

template <class Entry> void ChallengeLeaderScrollItem::SetInfo(const Entry& entry, StatisticsOpenerType opener) {
    // The account ID has to be stored first, because IsLocalPlayer and SelectPlayer below compare
    // it with the session. The template works for all three entry types because they use the same
    // names for the player's fields.
    m_player.AccountId = entry.AccountID;
    m_player.Name = entry.PlayerName;
    m_statisticsOpenerType = opener;
    m_playerName->SetText(entry.PlayerName);
    m_clanName->SetText(entry.PlayerClanName);
    m_playerAvatar->SetAvatar(entry.PlayerAvatarType, entry.PlayerAvatarURL);
    const std::string ring = AssetPathProvider::RingIcon(entry.PlayerCurrentRingType);
    // A player without a ring has an empty path, so the image is hidden and no sprite is loaded
    // for it.
    m_ringIcon->GetObject().SetActive(!ring.empty());
    if (!ring.empty()) SetSprite(m_ringIcon, ring);
    m_localPlayerMark->GetObject().SetActive(IsLocalPlayer());
    // Attempts belong only to the leaderboard of a challenge, and the challenge's name and date
    // only to the champions, who in turn have no place. A season row shows the place but neither
    // of the other sections.
    m_attemptsDummy->SetActive(opener == StatisticsOpenerType::ChallengeLeaderboard);
    m_championsInfoDummy->SetActive(opener == StatisticsOpenerType::ChallengeLastChampions);
    m_placeDummy->SetActive(opener != StatisticsOpenerType::ChallengeLastChampions);
    // Clears a selection that the row may still have from the entry it showed before.
    SelectPlayer(false);
}

bool ChallengeLeaderScrollItem::IsLocalPlayer() const { return m_player.AccountId == PlayerSession().AccountID; }

void ChallengeLeaderScrollItem::SetChallengeLeader(const ZR_Core::ZRChallengeLeaderboardDesc& leader) {
    SetInfo(leader, StatisticsOpenerType::ChallengeLeaderboard);
    m_place->SetInfo(leader.Place, 0); // without an arrow for a change of place
    m_summaryPoints->SetText(PointsOrNone(leader.CurrentScore));
    // The number of labels is fixed, while the results vary. With 3 labels and 2 results the third
    // label is hidden; results beyond the last label aren't shown.
    for (int32_t i = 0; i < m_attempts.Count(); ++i) {
        m_attempts[i]->GetObject().SetActive(i < leader.BestResults.Count());
        if (i < leader.BestResults.Count()) m_attempts[i]->SetText(PointsOrNone(leader.BestResults[i]));
    }
    m_allAttempts->SetText(
        StringExt::SetMessageArgs(StringExt::Translate("lbl_challenge_all_points"), PointsOrNone(leader.TotalScore)));
    const auto* const challenge = PlayerChallenges().Challenges().Find(leader.ChallengeID);
    // The unfinished attempt appears only for a monthly challenge that is still found in the
    // player's list, and only once it has points. The null check must come before the period is
    // read.
    m_currentAttempt->GetObject().SetActive(leader.UnfinishedResult > 0 && challenge &&
                                            challenge->RegularChallengePeriodType() ==
                                                ZR_Core::RegularChallengePeriodType::Monthly);
    m_currentAttempt->SetText(PointsOrNone(leader.UnfinishedResult));
}

void ChallengeLeaderScrollItem::SetSeasonLeader(const ZR_Core::ZRChallengeSeasonLeaderboardDesc& leader) {
    SetInfo(leader, StatisticsOpenerType::ChallengeSeasons);
    m_place->SetInfo(leader.Place, 0);
    m_summaryPoints->SetText(PointsOrNone(leader.TotalScore));
}

void ChallengeLeaderScrollItem::SetLastChampionLeader(const ZR_Core::ZRChallengeLastChampionsLeadearboardDesc& champion,
                                                      const ChallengeIcons& icons) {
    SetInfo(champion, StatisticsOpenerType::ChallengeLastChampions);
    m_summaryPoints->SetText(PointsOrNone(champion.ChallengeCurrentScore));
    // The entry carries only the ID of the challenge's balance record, from which both the icon
    // and the name are taken.
    const auto kind =
        ZR_Core::Managers::BalanceManager::Instance().GetChallengeBalanceDesc(champion.ChallengeBalanceID);
    icons.Show(*kind, *m_iconRootObject);
    m_challengeNameLabel->SetText(TextProvider::GetChallengeName(*kind));
    m_dateLabel->SetText(champion.ChallengeFinishTime.ToString("dd.MM.yyyy"));
}

// ---- Selection and context menu

/// A second click opens the context menu.
void ChallengeLeaderScrollItem::OnClick() {
    // The info button is active only while the row is selected and belongs to another player, so
    // it serves as the state here. On the local player's own row every click just raises the
    // event.
    m_infoButton->GetObject().IsActive() ? OnInfoClick() : EventOnClick.SafeInvoke(*this);
}

void ChallengeLeaderScrollItem::SelectPlayer(bool isSelected) {
    // The info button and the figures replace each other. Your own row can be selected, but it
    // keeps its figures because it has no menu.
    const bool hasMenu = isSelected && !IsLocalPlayer();
    m_selectedMask->SetActive(isSelected);
    m_infoButton->GetObject().SetActive(hasMenu);
    m_figures->SetActive(!hasMenu);
}

void ChallengeLeaderScrollItem::ShowSeparatorLine(SeparatorLineType line) {
    // The two lines exclude each other, and any other value hides both.
    m_separationCommonLine->SetActive(line == SeparatorLineType::Common);
    m_separationGoldLine->SetActive(line == SeparatorLineType::Gold);
}

void ChallengeLeaderScrollItem::OnInfoClick() {
    // Both the info button and a second click on the row end up here. The list type goes along
    // with the player, so the menu knows where it was opened from.
    PanelExtentions::ProcessTaskAsync(*Panel(), [this](auto token) {
        return ZR_Client::UI::Village::PlayerMenu::ShowAsync(m_contextMenuOpener, m_contextItems, m_player,
                                                             m_statisticsOpenerType, token);
    });
}
