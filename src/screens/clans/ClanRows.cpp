/*
 * Fills the rows that show a clan in the search results or in a ranking. A row keeps the clan's id
 * and the click handler, so that it can later open the clan and tell whether it is the local
 * player's. The ranking row fills the common part first and then adds the place and the local
 * player's mark.
 */
#include "screens/clans/ClanRows.h"

#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "client/clans/ClanController.h"
#include "client/clans/ClanUtils.h"
#include "client/village/PlayersVillage.h"

using ZR_Client::Utils::StringUtils;

DESCRIBE(ClanScrollItem, Base<SelectableRow>, _clanName, _clanInvitePolicy, _clanTrophies, _clanMetascore, _clanMembers,
         _clanActivity, _clanEmblem, _line, _localClanColor, _normalClanColor)
DESCRIBE(LeaderboardClanScrollItem, Base<ClanScrollItem>, _leaderboardPlace, _localClanDummy)

void ClanScrollItem::SetData(const ClanRecords::DetailedClanDto& clan, Handler<int32_t> onInfoClick) {
    // Set first, because IsLocalClan compares this id when the colour of the name is chosen below.
    m_clanId = clan.Id;
    m_onInfoClick = std::move(onInfoClick);
    const int32_t maximum = PlayerClans().ConfigurationData.MembersMaxCount;
    _clanName->SetText(clan.Name);
    _clanName->SetStyleColor(IsLocalClan() ? _localClanColor : _normalClanColor);
    _clanEmblem->SetEmblem(clan.EmblemGuid);
    _clanInvitePolicy->SetText(TranslateUtils::TranslateColored(clan.InvitePolicy));
    if (_clanActivity) _clanActivity->SetText(TranslateUtils::Translate(clan.Activity));
    _clanTrophies->SetText(StringUtils::FormatNumberByDigitNumber(clan.Trophies, 3));
    _clanMetascore->SetText(StringUtils::FormatNumberByDigitNumber(clan.Metascore, 3));
    // With 12 members and a limit of 50, this shows "12/50".
    _clanMembers->SetText(base::Format("{0}/{1}", clan.MembersCount, maximum));
    Unselect();
}

bool ClanScrollItem::IsLocalClan() const {
    const auto& clans = PlayerClans();
    // The id is compared only if the player is in a clan, so a player without one never matches a
    // row.
    return clans.InClan() && clans.ClanID() == m_clanId;
}

void LeaderboardClanScrollItem::OnInit() {
    ClanScrollItem::OnInit();
    _leaderboardPlace->Init();
}

void LeaderboardClanScrollItem::SetData(const ClanRecords::ClanLeaderboardData& clan, Handler<int32_t> onInfoClick) {
    // A clan without detailed data is shown with default values, but still with its place.
    ClanScrollItem::SetData(clan.ClanDetailedData.value_or(ClanRecords::DetailedClanDto()), std::move(onInfoClick));
    // Positive if the clan has risen: from place 5 to 3 gives 2, and from 3 to 5 gives -2.
    _leaderboardPlace->SetInfo(clan.Position, clan.PreviousPosition - clan.Position);
    _localClanDummy->SetActive(IsLocalClan());
}
