/*
 * Fills the weekly and raid tabs of the battle settings from the session's controllers and the
 * balance data. Both main views draw everything once in OnInit and then redraw on a controller
 * event; the weekly view is also polled through CheckForNewDay for its reward state. The raid view
 * stores an index rather than an opponent, and Opponent() turns it into an entry of the
 * controller's list on each use, so the list may change between redraws. That index comes from the
 * profile and goes back there when the player moves to the next opponent.
 */
#include "screens/queue/BattleSettingsViews.h"

#include "app/assets/AssetPathProvider.h"
#include "app/profile/Profile.h"
#include "app/texts/Numbers.h"
#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "engine/template/Instantiate.h"
#include "game/balance/BalanceManager.h"
#include "game/data/util/LuckCalculator.h"
#include "screens/shared/rewards/BattleRewards.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/VillageMetascore.h"
#include "village/session/RaidController.h"
#include "village/session/WeeklyModeController.h"

using ZR_Client::Utils::StringUtils;
using ZR_Core::Managers::BalanceManager;
using ZR_Core::Utils::LuckCalculator;

DESCRIBE(WeeklyModifierView, Base<UIBehaviour>, _modifierImage, _modifierDescription)
DESCRIBE(WeeklySettingsView, Base<UIBehaviour>, _modifierViews, _rewardsHolder, _rewardsDummy, _rewardsCompletedDummy,
         _rewardItemTemplate)
DESCRIBE(RaidInfoView, Base<UIBehaviour>, _winChanceText, _warriorsCountText, _metascoreText, _luckText)
DESCRIBE(RaidSettingsView, Base<UIBehaviour>, _playerRaidInfo, _opponentRaidInfo, _anotherEnemyText, _rewardsHolder,
         _rewardItemTemplate, _buttonsHolder, _rewardHolder, _notEnoughtCharactersLabel, m_nobodyDummy,
         OPERATION(OnNextOpponentBtnClick))

// ---- Weekly mode

static std::string MillisecondsToSeconds(const std::string& value) {
    // Integer division drops the fraction, so "2500" becomes "2". Text that doesn't parse as an
    // integer gives an empty string instead of an error.
    const auto milliseconds = base::TryParse<int32_t>(value);
    return milliseconds ? base::ToText(*milliseconds / 1000) : "";
}

void WeeklyModifierView::UpdateModifier(const ZR_Core::BattleModDesc* mod) {
    GetObject().SetActive(mod);
    // The object is already hidden at this point, and everything below reads from the modifier.
    if (!mod) return;
    // The texts use {1} for values that are in milliseconds, and {0} for all others.
    _modifierDescription->SetText(
        StringExt::SetMessageArgs(StringExt::Translate(base::Format("weekly_mod_desc_{0}", mod->ModType)),
                                  mod->ModValue, MillisecondsToSeconds(mod->ModValue)));
    // A modifier without an icon still shows its description. The image object is switched off as
    // a whole, so a sprite from an earlier modifier can't remain visible.
    const std::string icon = AssetPathProvider::BattleModIcon(mod->ModType);
    _modifierImage->GetObject().SetActive(!icon.empty());
    if (!icon.empty()) SetSprite(_modifierImage, icon);
}

// The modifier views are initialised here and released in OnDeInit, so the two loops must stay
// paired. The event refreshes the modifiers alone; later changes of the reward state arrive
// through CheckForNewDay.
void WeeklySettingsView::OnInit() {
    for (const auto& modifier : _modifierViews) modifier->Init();
    UpdateView();
    m_subscriptions.Add(PlayerSession().WeeklyModeController->EventWeeklyPeriodRefresh,
                        Method<&WeeklySettingsView::UpdateModifiers>(this));
}

void WeeklySettingsView::OnDeInit() {
    for (const auto& modifier : _modifierViews) modifier->DeInit();
}

void WeeklySettingsView::UpdateView() {
    UpdateRewards();
    UpdateModifiers();
}

// Views and modifiers are matched by position. With three views and two modifiers, the third view
// gets null and hides; modifiers beyond the last view aren't shown. Without data for the week, all
// views hide.
void WeeklySettingsView::UpdateModifiers() {
    const auto& week = PlayerSession().WeeklyModeController->ArenaMods();
    for (int32_t i = 0; i < _modifierViews.Count(); ++i)
        _modifierViews[i]->UpdateModifier(week && i < week->Mods.Count() ? &week->Mods[i] : nullptr);
}

// This runs again whenever the reward state changes, so the old items have to be cleared first or
// the list would grow each time.
void WeeklySettingsView::UpdateRewards() {
    BattleRewardsUtls::Clear(*_rewardsHolder);
    for (const auto& reward : BalanceManager::Instance().WeeklyBattleModsSettings->Rewards) {
        UIRewardItem& item = engine::Instantiate(*_rewardItemTemplate, {.Parent = _rewardsHolder});
        item.SetInfo(reward);
    }
    // The remembered value is what CheckForNewDay compares against, so it has to be updated
    // together with the two dummies.
    m_isRewardTaken = PlayerSession().WeeklyModeController->IsRewardTaken();
    _rewardsDummy->SetActive(!m_isRewardTaken);
    _rewardsCompletedDummy->SetActive(m_isRewardTaken);
}

// The panel calls this on every tick. Comparing with the remembered state keeps that cheap: the
// reward items are rebuilt only when the state flips, in either direction.
void WeeklySettingsView::CheckForNewDay() {
    if (m_isRewardTaken != PlayerSession().WeeklyModeController->IsRewardTaken()) UpdateRewards();
}

// ---- Raids

void RaidInfoView::UpdateInfo(float winChance, int32_t warriorsCount, int32_t metascore, float luck) {
    // The value is already a percentage here, so a chance of 0.4567 has become 45.67 in
    // UpdateSides before it arrives.
    _winChanceText->SetText(Numbers::LocalizeDecimalPoint(base::ToText(winChance, "F2")) + "%");
    _warriorsCountText->SetText(base::ToText(warriorsCount));
    _metascoreText->SetText(Numbers::FormatGrouped(metascore));
    _luckText->SetText(Numbers::LocalizeDecimalPoint(base::ToText(luck, "F2")) + "%");
}

void RaidSettingsView::OnInit() {
    // The controller has to be set before UpdateView, because Opponent() returns null without it.
    // The index from the profile may be out of range; UpdateView corrects it.
    _raidController = PlayerSession().RaidController;
    _currentRaidProgressDescIndex = Profile::Instance().SelectedStorage.SelectedRaidProgress;
    UpdateView();
    m_subscriptions.Add(_raidController->EventProgressChanged, Method<&RaidSettingsView::UpdateView>(this));
}

/// Raids need a minimum number of warriors.
void RaidSettingsView::UpdateAvailability() {
    // The minimum is inclusive: if it is 5, five warriors are enough and four aren't. The buttons
    // also need an opponent, while the reward depends on the number of warriors alone.
    const bool isEnough = Village().Arsenal().RaidCharactersCount() >= Rules().MinCharactersCountForRaid;
    _buttonsHolder->SetActive(isEnough && Opponent());
    _rewardHolder->SetActive(isEnough);
    _notEnoughtCharactersLabel->GetObject().SetActive(!isEnough);
    _notEnoughtCharactersLabel->SetText(StringExt::SetMessageArgs(
        StringExt::Translate("lbl_not_enought_warriors_for_raid"), Rules().MinCharactersCountForRaid));
}

/// The saved selection may no longer be in the list.
const ZR_Core::RaidProgressDesc* RaidSettingsView::Opponent() const {
    // The empty list must be ruled out before the clamp, whose upper bound would otherwise be -1,
    // below its lower bound. With three opponents, a saved index of 7 selects index 2. The result
    // points into the controller's list, so don't keep it across a change of that list.
    if (!_raidController) return nullptr;
    const auto& opponents = _raidController->ProgressDesc.RaidProgressDescs;
    return opponents.empty() ? nullptr
                             : &opponents[std::clamp(_currentRaidProgressDescIndex, 0, opponents.Count() - 1)];
}

// Call this between OnInit and OnDeInit, since the fallback reads the controller directly.
int32_t RaidSettingsView::CurrentRaidProgressId() const {
    const auto* const opponent = Opponent();
    return opponent ? opponent->DescID : _raidController->ProgressDesc.CurrentRaidProgressDescID;
}

// UpdateAvailability comes before the early return so that the buttons, reward and label are also
// correct when there is no opponent.
void RaidSettingsView::UpdateView() {
    const auto* const opponent = Opponent();
    GetObject().SetActive(opponent);
    m_nobodyDummy->SetActive(!opponent);
    UpdateAvailability();
    if (!opponent) return;
    const auto& opponents = _raidController->ProgressDesc.RaidProgressDescs;
    // The distance from the first element gives the index after clamping. A saved 7 with three
    // opponents becomes 2 and is shown as number 3 of 3, and the next click continues from there.
    _currentRaidProgressDescIndex = int32_t(opponent - &opponents[0]);
    UpdateSides(*opponent);
    _anotherEnemyText->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_another_enemy"),
                                                         _currentRaidProgressDescIndex + 1, opponents.Count()));
    BattleRewardsUtls::UpdateBattleReward(opponent->Reward, {*_rewardsHolder, *_rewardItemTemplate},
                                          {.Trophies = true, .Valor = true});
}

void RaidSettingsView::UpdateSides(const ZR_Core::RaidProgressDesc& opponent) {
    // The chance is a fraction, and the opponent gets the remainder: 0.4 shows 40% for the player
    // and 60% for the opponent.
    const float chance = _raidController->GetPlayerChanceToWin(opponent.DescID);
    const Arsenal& arsenal = Village().Arsenal();
    BXList<base::Ref<ZR_Core::CharacterDesc>> squad;
    for (const auto& hero : arsenal.RaidCharacters()) squad.Add(hero.Value);
    const float luck = LuckCalculator::GetLuckForSquad(
        arsenal.CharacterLevelUps(), [&](int32_t id) { return arsenal.RaidCharacters().ContainsKey(id); });
    _playerRaidInfo->UpdateInfo(chance * 100, squad.Count(), MetascoreOf(Village(), squad), luck);

    // The opponent's total is the sum over its warriors, whereas the player's comes from
    // MetascoreOf for the squad collected above.
    int32_t metascore = 0;
    for (const auto& warrior : opponent.RaidCharacters) metascore += warrior.Metascore;
    _opponentRaidInfo->UpdateInfo((1 - chance) * 100, opponent.RaidCharacters.Count(), metascore,
                                  LuckCalculator::GetLuckForRaid(opponent));
}

// The guard rules out a missing controller and a division by zero in the modulo. After the last
// opponent the choice wraps around: with three opponents, index 2 is followed by 0.
void RaidSettingsView::OnNextOpponentBtnClick() {
    if (!Opponent()) return;
    _currentRaidProgressDescIndex =
        (_currentRaidProgressDescIndex + 1) % _raidController->ProgressDesc.RaidProgressDescs.Count();
    Profile::Instance().SelectedStorage.SelectedRaidProgress = _currentRaidProgressDescIndex;
    UpdateView();
}
