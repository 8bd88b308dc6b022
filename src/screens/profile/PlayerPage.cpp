/*
 * Fills the controls that player pages have in common: name, level and progress, likes and ring.
 * The methods don't depend on each other and take their values as arguments, so a derived page can
 * show any player with them. GetOwnRing reads the local player's ring from the village instead.
 */
#include "screens/profile/PlayerPage.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/VillageBuildingsController.h"

namespace ZR_Client::UI::Village {

DESCRIBE(PlayerPage, Base<VillageBuildingSubpanel>, m_avatar, m_progressBar, m_level, m_nextLevel, m_valorCount,
         m_honor, m_playerName, m_ringIcon, _premiumFontReplacementSettings)

static std::string Grouped(int32_t number) { return Utils::StringUtils::FormatNumberByDigitNumber(number, 3); }

void PlayerPage::ShowName(const std::string& name, bool isBattlePassPremium) {
    // These pages show all names like the local player's.
    FontReplacementSettings::ShowPlayerName(*m_playerName, name, _premiumFontReplacementSettings, isBattlePassPremium,
                                            /*isLocalPlayer*/ true);
}

void PlayerPage::ShowFame(int32_t battlePoints) {
    const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
    const int32_t level = balance.GetPlayerLevelByPoints(battlePoints);
    m_level->SetText(Grouped(level));
    m_nextLevel->SetText(Grouped(level + 1));
    const auto from = balance.GetPlayerLevelDesc(level), to = balance.GetPlayerLevelDesc(level + 1);
    m_nextLevel->GetObject().SetActive(bool(to));
    // Points count from the start of the current level, or from 0 if that level has no
    // description.
    const int32_t gained = battlePoints - (from ? from->NeededPoints : 0);
    // Without a next level there is no span to divide by, so only the gained points are shown.
    if (!to) {
        m_valorCount->SetText(Grouped(gained));
        return m_progressBar->SetValue(1);
    }
    // If this level needs 1000 points and the next 1500, a player with 1200 sees "200 / 500" and a
    // bar at 0.4. The needed points must rise from level to level, because the span is the
    // divisor.
    const int32_t span = to->NeededPoints - (from ? from->NeededPoints : 0);
    m_valorCount->SetText(Grouped(gained) + " / " + Grouped(span));
    m_progressBar->SetValue(float(gained) / float(span));
}

void PlayerPage::ShowLikes(int32_t count) {
    m_honor->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_statistic_HonorPoints"), count));
}

void PlayerPage::ShowRing(VIPRingType ring) {
    const std::string icon = AssetPathProvider::RingIcon(ring);
    // An empty path means that there is no icon, so the image is hidden and its sprite left alone.
    m_ringIcon->GetObject().SetActive(!icon.empty());
    if (!icon.empty()) SetSprite(m_ringIcon, icon);
}

VIPRingType PlayerPage::GetOwnRing() { return Buildings().Knorr().CurrentRingType(); }

}
