/*
 * Shows the outcome of a battle and its raid, and books the reward when the panel goes away.
 * SetBattleResultParams stores the reward in PlayerBattleRewardDesc, fills each section from it
 * and starts the animations as a background task. Hide, OnDeInit and the next
 * SetBattleResultParams all go through ClaimReward, which empties that field, so a reward is
 * booked once. Until then, the league's trophies lack this battle's change, while the heroes'
 * valor already includes this battle and later ones. That is why heroes are rewound with
 * GetHeroesAfterBattle before they are shown.
 */
#include "screens/results/BattleResultsPanel.h"

#include "app/singletons/EngineAsync.h"
#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "app/utils/SceneBehaviourExtensions.h"
#include "async/TaskFunctions.h"
#include "base/Describe.h"
#include "client/lobby/BattleHostClustersController.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/GroupActions.h"
#include "client/village/actions/RewardActions.h"
#include "engine/template/Instantiate.h"
#include "game/balance/BalanceManager.h"
#include "game/data/records/CharacterRecords.h"
#include "protocol/lobby/IBattleSearch.h"
#include "screens/shared/HeaderPanel.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "screens/shared/rewards/BattleRewards.h"
#include "screens/shared/rewards/LevelUnlocks.h"
#include "screens/shared/rewards/RewardLook.h"
#include "ui/manager/UIManager.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/screens/PanelType.h"
#include "village/buildings/SmallBuildings.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/VillageMetascore.h"
#include "village/session/DeepCopy.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"

using engine::Handle;
using engine::SceneObject;
using ZR_Client::Utils::StringUtils;
using ZR_Core::BattleRewardDesc;
using ZR_Core::CharacterValorChangeData;

DESCRIBE(BattleResultsPanel, Base<ZROverlayPanel>, m_window, m_menuShade, _blessingText, _blessingNotReceivedText,
         _valorProgressAnimationController, _trophiesProgressAnimationController, m_toRated, _battleAndRaidViewport,
         _isWonLabel, m_victoryLook, m_defeatLook, m_drawLook, _noProgressAndRewardLabel, m_noLoot, m_lootNote,
         _medalRoot, _medalCount, _rewardItemTemplate, _rewardRoot, _rewardHolder, _rewardContent, _rewardScrollRect,
         _contextMenuOpenerBattleReward, _characterTemplate, _charactersRoot, _characterContent, _charactersViewport,
         _characterScrollRect, _contextMenuUpgradeDrakkar, _contextMenuUpgradeDrakkarRoot, _raidSceneObjects,
         _isRandWonLabel, _notEnoughtCharactersLabel, _raidRewardRoot, _raidRewardHolder, _raidScrollRect,
         _raidInfoButton, _contextMenuOpenerRaidReward, _raidCharactersRoot, _raidCharacterContent,
         _raidCharactersViewport, _raidCharacterScrollRect, _contextMenuUpgradeRaidDrakkar,
         _contextMenuUpgradeRaidDrakkarRoot, m_nextReward, m_nextRewardPicture, m_nextRewardText, m_heldByShip,
         _collectButton, _okButton, _delayBeforeAllAnimations, _delatBetweenAnimations, _upSoundItem,
         _flyTextRewardValor, _flyTextRewardTrophyPositive, _flyTextRewardTrophyNegative, _flyTextRewardGold,
         _flyTextRewardSilver, _goldRewardPoint, _silverRewardPoint, OPERATION(OnCloseButtonClick),
         OPERATION(OnRatedButtonClick))

// ---- Showing and hiding

void BattleResultsPanel::Show() {
    ZROverlayPanel::Show();
    const auto subscribe = [this](ZR_Client::UI::ContextMenu::ContextMenuOpenerBase& opener) {
        m_shownSubscriptions.Add(opener.EventShow, Method<&BattleResultsPanel::PopupShowed>(this));
        m_shownSubscriptions.Add(opener.EventHide, Method<&BattleResultsPanel::PopupHide>(this));
    };
    subscribe(*_contextMenuUpgradeDrakkar);
    subscribe(*_contextMenuOpenerBattleReward);
    subscribe(*_contextMenuOpenerRaidReward);
    subscribe(*_contextMenuUpgradeRaidDrakkar);
}

void BattleResultsPanel::Hide() {
    // Comes before the base class hides the panel, because the flying numbers start from positions
    // seen by this panel's camera.
    ApplyReward();
    m_shownSubscriptions.Clear();
    // With the subscriptions gone, a menu that is still open can't report its closing any more.
    // The shade is removed here so that it doesn't block the panel the next time it is shown.
    PopupHide();
    ZROverlayPanel::Hide();
}

/// Claims the reward even if the next battle starts while the panel is still shown.
void BattleResultsPanel::OnDeInit() {
    // After Hide, this finds nothing left to claim. No numbers fly from here, unlike in
    // ApplyReward.
    ClaimReward();
    m_shownSubscriptions.Clear();
}

void BattleResultsPanel::OnCloseButtonClick() { VillageOverlayUpperContainer::Close(); }
void BattleResultsPanel::OnRatedButtonClick() {
    OnCloseButtonClick();
    SubpanelsContainer::Open<IBattleSettingsPanel>(
        PanelType::BattleSettingsPanel, [](auto& battle) { battle.ForceSelectBattleMode(BattleMode::Rating); });
}

// ---- Content

static void SetActive(const BXList<Handle<SceneObject>>& objects, bool isActive) {
    for (const auto& object : objects) object->SetActive(isActive);
}

/// The number of battles up to this one. PlayerBattleResults contains those of later battles, which the player sees
/// next.
static int64_t CountBattles() { return PlayerLeague().TotalBattles() - int64_t(PlayerBattleResults().size()); }

/// Returns the hero without this valor, and without the levels that it brought.
static base::Ref<ZR_Core::CharacterDesc> CopyWithout(int32_t valor, const ZR_Core::CharacterDesc& hero) {
    // The returned Ref takes both a pointer to the hero and the object that holds it, so the
    // description is wrapped in a base::Object.
    struct Copy : base::Object {
        ZR_Core::CharacterDesc Hero;
    };
    const auto copy = base::Make<Copy>();
    // The changes go to a copy, because the hero passed in belongs to the village.
    copy->Hero = DeepCopy(hero);
    copy->Hero.Valor = std::max(0, hero.Valor - valor);
    // Takes back one unspent parameter point for each level that disappears. A hero at level 7
    // with 2 points who was at level 5 without this valor keeps 0 points. With only 1 point left,
    // the result would be -1, so it is limited to 0.
    const int32_t levels = hero.Level() - copy->Hero.Level();
    copy->Hero.CanIncreaseParamsCount = std::max(0, hero.CanIncreaseParamsCount - levels);
    return {&copy->Hero, copy.Get()};
}

/// Returns the heroes as they were after this battle. In the village, they have the valor of later battles, too.
static Arsenal::Heroes GetHeroesAfterBattle(Arsenal::Heroes heroes) {
    // Subtractions add up over the battles: a hero with 500 valor who earned 30 and 20 in two
    // later battles ends up with 450. Burnt valor isn't subtracted, since the hero never received
    // it. Heroes that aren't in this selection are skipped.
    for (const auto& later : PlayerBattleResults())
        for (const auto* changes : {&later.CharactersValor, &later.RaidReward.CharactersValor})
            for (const auto& [id, change] : *changes)
                if (auto* const hero = heroes.Find(id)) *hero = CopyWithout(change.TotalValor(), **hero);
    return heroes;
}

/// If the ship has been upgraded since the battle, hides the valor that characters lost because of the old level limit.
static void RemoveOutdatedLosses(BattleResultsPanel::Valor& burnt) {
    // Valor at which the ship's current limit is reached. With a maximum of 1000, a hero at 1000
    // is still held back and keeps the entry. Once an upgrade raises the maximum to 1500, the same
    // hero has room again and the entry is removed.
    const int32_t maximum = Balance().GetCharacterValorByLevel(CharacterValorProgress::MaxLevel());
    for (const auto& [id, hero] : Village().Arsenal().Characters())
        if (hero->Valor < maximum) burnt.Remove(id);
}

/// Adds up the valor of each character.
static BattleResultsPanel::Valor SumValor(const BattleResultsPanel::Valor& a, const BattleResultsPanel::Valor& b) {
    // Works on a copy of `a`, and heroes that are only in `b` get an entry of their own. Base and
    // bonus valor stay separate because the cards need both.
    BattleResultsPanel::Valor total = a;
    for (const auto& [hero, change] : b) {
        CharacterValorChangeData& sum = total.GetOrAdd(hero);
        sum.BaseValor += change.BaseValor;
        sum.BonusValor += change.BonusValor;
    }
    return total;
}

void BattleResultsPanel::SetBattleResultParams(const Reward& result, bool showRaidRewards) {
    // Must precede the assignment below, which would overwrite a reward that is still unclaimed
    // and so lose it.
    ClaimReward(); // of the previous battle
    PlayerBattleRewardDesc = result;
    // Done before the sections are filled, so that the cards, the menus and the text about the
    // ship's limit agree on which losses still matter.
    RemoveOutdatedLosses(PlayerBattleRewardDesc->BurntValor);
    RemoveOutdatedLosses(PlayerBattleRewardDesc->RaidReward.BurntValor);

    _rewardContent->SetAnchoredPosition({_rewardContent->AnchoredPosition().X, 0});
    // ShowBattle and ShowRaid both append their cards to this list, so it is emptied once before
    // them and not in between.
    _charactersForAnimation.Clear();
    ShowPlayer();
    ShowBattle();
    ShowRaid(showRaidRewards);
    ShowNextReward();
    // Has to follow ShowBattle. ShowHeroes hides the battle's upgrade hint, and this call decides
    // whether it appears again.
    ShowShipLevelLimit();
    const bool isEmpty = IsRewardEmpty(*PlayerBattleRewardDesc);
    _collectButton->SetActive(!isEmpty);
    _okButton->SetActive(isEmpty);
    m_window->Opacity = 1;
    PanelExtentions::ProcessBackgroundTaskAsync(
        *this, [self = Handle(*this)](Token token) { return self->PlayAnimations(token); });
}

void BattleResultsPanel::ShowPlayer() {
    const BattleRewardDesc& battle = PlayerBattleRewardDesc->BattleReward;
    _blessingText->GetObject().SetActive(battle.IsPremiumApplied);
    _blessingNotReceivedText->GetObject().SetActive(!battle.IsPremiumApplied);
    // Fame from the battle and from the raid is animated as one sum.
    _valorProgressAnimationController->SetInfo(
        Village().BattlePoints(), battle.BattlePoints + PlayerBattleRewardDesc->RaidReward.BattleReward.BattlePoints,
        /*premiumBonusValor*/ 0);
    ShowTrophies();
}

/// Groups can't play rated battles. If an advert can still double the league's reward, the board with that reward comes
/// next.
static bool CanStartRatedBattle(const BattleResultsPanel::Reward& result) {
    const bool canDoubleReward =
        !result.LeagueReward.IsEmpty() && PlayerSession().PlayerDesc.AdsDesc.DailyExtraLeagueRewards > 0;
    // Uses the current number of battles, including later ones, since the question is what the
    // player can start now. ShowTrophies, in contrast, asks about the time of this battle.
    return result.BattleMode != BattleMode::Rating && !Balance().IsPlayerNovice(PlayerLeague().TotalBattles()) &&
           PlayerActions::OnlineGroupSize() == 1 && !canDoubleReward &&
           !CallIfRegistered(&IBattleSearch::IsAnyControllerInProcess);
}

/// Explains why the player can't get any trophies, if that is the case.
void BattleResultsPanel::ShowTrophies() {
    const Reward& result = *PlayerBattleRewardDesc;
    const auto& league = PlayerLeague();
    _trophiesProgressAnimationController->SetInfo(league.Trophies(), result.TotalTrophies(), CountBattles());
    const bool isRated = result.BattleMode == BattleMode::Rating;
    m_toRated->SetActive(CanStartRatedBattle(result));
    // CountBattles() - 1 is the number of battles before this one: if this was the 10th, it asks
    // whether a player with 9 battles is a novice. A battle that changed the trophies needs no
    // explanation.
    if (result.TotalTrophies() != 0 || Balance().IsPlayerNovice(CountBattles() - 1)) return;
    // The metascore limits which leagues the player can reach. Better leagues have lower numbers.
    const int32_t metascore = MetascoreOf(Village(), Village().Arsenal().DrakkarCharacters().Values());
    // The second case compares the league that the metascore allows with the one that a single
    // further trophy would lead to. If the metascore allows league 5 and the next trophy would
    // lead to league 4, then 5 > 4, and might is the reason. A rated battle without a win gets no
    // reason.
    if (!isRated)
        _trophiesProgressAnimationController->ShowReason("lbl_trophies_by_rated");
    else if (result.IsWon &&
             Balance().GetLeagueNumberByMetascore(metascore) > Balance().GetLeagueNumber(league.Trophies() + 1))
        _trophiesProgressAnimationController->ShowReason("lbl_trophies_by_might");
}

/// Explains how the battle's result has changed the loot.
static std::string GetLootNote(const BattleResultsPanel::Reward& result) {
    if (result.BattleEndReason == BattleEndReason::Parity) return "";
    if (result.IsWon) return StringExt::Translate("lbl_loot_of_winners");
    // Shows the coefficient as a whole percentage, such as 29 for 0.29. Truncating instead could
    // give 28, because the product may lie just below 29.
    return StringExt::SetMessageArgs(StringExt::Translate("lbl_loot_for_winners"),
                                     std::lround(100 * Balance().GeneralSettings->WinnerProfitCoeff));
}

void BattleResultsPanel::ShowBattle() {
    const Reward& result = *PlayerBattleRewardDesc;
    // A draw is recognised by the end reason and takes precedence over IsWon, here and in
    // GetLootNote. That keeps the three looks mutually exclusive.
    const bool isDraw = result.BattleEndReason == BattleEndReason::Parity;
    _isWonLabel->SetText(StringExt::Translate(isDraw ? "lbl_draw" : result.IsWon ? "lbl_victory" : "lbl_defeat"));
    SetActive(m_drawLook, isDraw);
    SetActive(m_victoryLook, !isDraw && result.IsWon);
    SetActive(m_defeatLook, !isDraw && !result.IsWon);
    _medalRoot->SetActive(result.BattleReward.Medals > 0);
    _medalCount->SetText(StringUtils::ToSignedString(result.BattleReward.Medals));

    const bool hasHeroes = ShowHeroes(
        {_charactersRoot, _characterContent, _charactersViewport, _contextMenuUpgradeDrakkarRoot},
        GetHeroesAfterBattle(Village().Arsenal().DrakkarCharacters()), result.CharactersValor, result.BurntValor);

    m_lootNote->SetText(GetLootNote(result));
    const bool isEmpty = IsBattleRewardEmpty(result.BattleReward);
    _rewardRoot->SetActive(!isEmpty);
    if (!isEmpty)
        BattleRewardsUtls::UpdateBattleReward(result.BattleReward, {*_rewardHolder, *_rewardItemTemplate}, {});
    // With neither loot nor heroes, one label covers both. If there are heroes to show, only the
    // loot is reported as missing, so ShowHeroes has to run first.
    _noProgressAndRewardLabel->SetActive(isEmpty && !hasHeroes);
    m_noLoot->SetActive(isEmpty && hasHeroes);
    _contextMenuOpenerBattleReward->BattleReward() = result;
    _contextMenuOpenerRaidReward->RaidReward() = result.RaidReward;
}

void BattleResultsPanel::ShowRaid(bool isShown) {
    SetActive(_raidSceneObjects, isShown);
    // The raid's other fields keep their old content while they are hidden. Fame, the next goal
    // and the ship's limit still take the raid's data into account.
    if (!isShown) return;
    const ZR_Core::RaidRewardDesc& raid = PlayerBattleRewardDesc->RaidReward;
    const bool hasReward = raid.Played && !IsBattleRewardEmpty(raid.BattleReward);
    _isRandWonLabel->SetText(StringExt::Translate(!raid.Played ? "lbl_not_participated"
                                                  : raid.IsWon ? "lbl_victory"
                                                               : "lbl_defeat"));
    _notEnoughtCharactersLabel->GetObject().SetActive(!raid.Played);
    _notEnoughtCharactersLabel->SetText(
        StringExt::SetMessageArgs(StringExt::Translate("lbl_not_enought_warriors_for_raid"),
                                  Balance().GeneralSettings->MinCharactersCountForRaid));
    _raidInfoButton->SetActive(raid.Played);
    _raidRewardRoot->SetActive(hasReward);
    if (hasReward)
        BattleRewardsUtls::UpdateBattleReward(raid.BattleReward, {*_raidRewardHolder, *_rewardItemTemplate}, {});
    ShowHeroes(
        {_raidCharactersRoot, _raidCharacterContent, _raidCharactersViewport, _contextMenuUpgradeRaidDrakkarRoot},
        GetHeroesAfterBattle(Village().Arsenal().RaidCharacters()), raid.CharactersValor, raid.BurntValor);
}

/// Features that are unlocked after a certain number of battles, in order.
constexpr struct {
    // Takes the count as an argument because GetUnlockedText asks about two different counts and
    // reports the change.
    bool (*IsOpen)(int64_t battles);
    const char* Text;
} UnlockedByBattles[] = {
    {[](int64_t battles) { return !Balance().IsPlayerNovice(battles); }, "lbl_rated_opens"},
    {[](int64_t battles) { return Balance().CanUsePlayerAIModes(battles); }, "lbl_commands_open"},
    {[](int64_t battles) {
         return Balance().CanSelectRegions(battles) && BattleHostClusters().AvailableBattleHosts().Count() > 1;
     },
     "lbl_regions_open"},
};

std::string BattleResultsPanel::GetUnlockedText() const {
    const int64_t battles = CountBattles();
    std::string unlockedText = LevelUnlocks::GetFameText(PlayerBattleRewardDesc->BattleReward.BattlePoints +
                                                         PlayerBattleRewardDesc->RaidReward.BattleReward.BattlePoints);
    // A feature belongs to the one battle that opened it. If it opens at 10 battles, the 10th
    // battle's panel mentions it, since 10 passes and 9 doesn't, while the 11th battle's panel
    // stays silent. Several texts are joined by spaces.
    for (const auto& [isOpen, text] : UnlockedByBattles)
        if (isOpen(battles) && !isOpen(battles - 1))
            unlockedText += (unlockedText.empty() ? "" : " ") + StringExt::Translate(text);
    return unlockedText;
}

/// Returns the first reward of a completed tutorial task, which the player can claim in the village. Null if there is
/// none.
static const ZR_Core::RewardDesc* FindTaskReward() {
    const auto task = PlayerTasks().FirstTutorialTask();
    // The order of the conditions matters: a missing task is never dereferenced, and the list is
    // known to have an element before the first one is read below.
    const bool isWaiting = task && task->IsCompleted() && !task->IsRewardTaken() && !task->Rewards().empty();
    return isWaiting ? &task->Rewards()[0] : nullptr;
}

std::optional<BattleResultsPanel::NextGoal> BattleResultsPanel::GetNextGoal() const {
    // The goals are tried by priority, and the first that applies wins: what this battle has
    // unlocked, then a task's reward that is waiting, then the league's next reward. If there is
    // none, the row is hidden.
    if (std::string unlockedText = GetUnlockedText(); !unlockedText.empty())
        return NextGoal{"icons/star", std::move(unlockedText)};
    if (const auto* const reward = FindTaskReward())
        return NextGoal{RewardLook::Of(*reward).Picture,
                        StringExt::SetMessageArgs(StringExt::Translate("lbl_reward_of_task"),
                                                  TextProvider::GetLeagueRewardName(*reward))};
    const auto& controller = PlayerLeague(); // doesn't have this battle's trophies yet
    const int64_t battles = CountBattles();
    // A loss can't take the player below zero: 12 trophies and a change of -20 give 0, not -8.
    const int32_t trophies = std::max(0, controller.Trophies() + PlayerBattleRewardDesc->TotalTrophies());
    const auto league = Balance().GetLeagueSettings(battles, trophies);
    // Progress is counted in battles in a novice league and in trophies elsewhere. The text below
    // makes the same choice, so that its number has the right unit.
    const auto* const next = controller.GetNextReward(*league, league->IsNovice() ? int32_t(battles) : trophies);
    if (!next) return {};
    const char* const text = league->IsNovice() ? "lbl_next_reward_by_battles" : "lbl_next_reward_by_trophies";
    return NextGoal{RewardLook::Of(*next->Reward).Picture,
                    StringExt::SetMessageArgs(StringExt::Translate(text),
                                              TextProvider::GetLeagueRewardName(*next->Reward),
                                              StringUtils::FormatNumberByDigitNumber(next->Value, 3))};
}

void BattleResultsPanel::ShowNextReward() {
    const auto next = GetNextGoal();
    m_nextReward->SetActive(bool(next));
    if (!next) return;
    SetSprite(m_nextRewardPicture, "gui/" + next->Picture);
    m_nextRewardText->SetText(next->Text);
}

/// Explains how characters that have reached the ship's level limit can continue to level up. Empty if there are none.
static std::string GetShipLimitText(const BattleResultsPanel::Reward& result) {
    const int32_t shipLimit = CharacterValorProgress::MaxLevel();
    // At the highest level of the game, a better ship wouldn't help, so there is nothing to
    // explain.
    if (shipLimit == Balance().MaxCharacterlevel()) return "";
    const ZR_Core::RaidRewardDesc& raid = result.RaidReward;
    // Only the keys matter here. Burnt valor is included so that a hero who lost everything to the
    // limit is still found.
    const BattleResultsPanel::Valor valor =
        SumValor(SumValor(result.CharactersValor, result.BurntValor), SumValor(raid.CharactersValor, raid.BurntValor));
    std::vector<std::string> blockedHeroes;
    // The level is that after this battle. With a limit of 10, a hero who had level 9 then and
    // reached 10 in a later battle isn't mentioned yet.
    for (const auto& [id, hero] : GetHeroesAfterBattle(Village().Arsenal().Characters()))
        if (valor.ContainsKey(id) && hero->Level() >= shipLimit)
            blockedHeroes.push_back(TextProvider::GetCharacterName(*hero));
    if (blockedHeroes.empty()) return "";
    // An upgrade that is already under way takes precedence over the advice to start one.
    if (Village().Drakkar().IsUpgrading()) return StringExt::Translate("lbl_ship_is_coming");
    return blockedHeroes.size() > 1
               ? StringExt::Translate("lbl_battle_upgrade_drakkar")
               : StringExt::SetMessageArgs(StringExt::Translate("lbl_ship_holds_hero"), blockedHeroes[0]);
}

void BattleResultsPanel::ShowShipLevelLimit() {
    const std::string text = GetShipLimitText(*PlayerBattleRewardDesc);
    _contextMenuUpgradeDrakkarRoot->SetActive(!text.empty());
    m_heldByShip->SetText(text);
}

bool BattleResultsPanel::IsBattleRewardEmpty(const BattleRewardDesc& reward) {
    return reward.Gold == 0 && reward.Silver == 0 && reward.Materials.empty() && SumOf(reward.Runes) == 0;
}
bool BattleResultsPanel::IsRewardEmpty(const Reward& reward) {
    // In this panel, this decides between the two buttons. A reward of nothing but fame or
    // trophies counts as empty here, yet ClaimReward still books it.
    return IsBattleRewardEmpty(reward.BattleReward) && IsBattleRewardEmpty(reward.RaidReward.BattleReward);
}

// ---- Characters

bool BattleResultsPanel::IsCharacterShouldBeDisplayed(const ZR_Core::CharacterDesc& character,
                                                      const CharacterValorChangeData& change) {
    const int32_t shipLimit = CharacterValorProgress::MaxLevel();
    const bool canGrow =
        Balance().GetCharacterValorByLevel(character.Level()) < Balance().GetCharacterValorByLevel(shipLimit);
    // While the ship's limit is below the game's maximum, each hero with valor is shown, because
    // an upgrade would let them grow. With a limit of 20 out of 30, that includes a hero at level
    // 20. With a limit of 30 out of 30, a hero at level 30 is left out.
    return change.TotalValor() > 0 && (canGrow || shipLimit != Balance().MaxCharacterlevel());
}

bool BattleResultsPanel::ContainsCharactersToDisaply(const Arsenal::Heroes& characters, const Valor& valor) {
    return std::ranges::any_of(characters, [&](const auto& hero) {
        const CharacterValorChangeData* change = valor.Find(hero.Key);
        return change && IsCharacterShouldBeDisplayed(*hero.Value, *change);
    });
}

bool BattleResultsPanel::ShowHeroes(const HeroListView& list, const Arsenal::Heroes& heroes, const Valor& earned,
                                    const Valor& burnt) {
    const Valor valor = SumValor(earned, burnt);
    // `heroes` decides whether the list appears at all. The cards are taken from the whole arsenal
    // instead, so they may include a hero with valor from this battle who isn't in `heroes`.
    const bool hasAny = ContainsCharactersToDisaply(heroes, valor);
    // Clears what the previous battle left behind. The cards receive this object and can show it
    // again.
    list.UpgradeDrakkar->SetActive(false);
    list.Root->SetActive(hasAny);
    if (hasAny) DisplayCharacterProgress(list, valor, burnt);
    return hasAny;
}

/// Shows the valor of each character, including what was lost because of the ship's level limit. Sorted by the gained
/// valor, the highest first, since there may not be enough space for all.
void BattleResultsPanel::DisplayCharacterProgress(const HeroListView& list, const Valor& valor, const Valor& burnt) {
    std::vector<std::pair<CharacterValorChangeData, base::Ref<ZR_Core::CharacterDesc>>> heroes;
    for (const auto& [id, hero] : GetHeroesAfterBattle(Village().Arsenal().Characters()))
        if (const auto* change = valor.Find(id); change && IsCharacterShouldBeDisplayed(*hero, *change))
            heroes.emplace_back(*change, hero);
    // Negating the total puts the highest first, and the ID settles ties, since this sort doesn't
    // keep equal elements in order. Totals of 30 for ID 7, 50 for ID 2 and 30 for ID 4 give the
    // order 2, 4, 7.
    std::ranges::sort(heroes, {},
                      [](const auto& hero) { return std::pair(-hero.first.TotalValor(), hero.second->DBID); });

    RemoveBehavioursImmediate(*list.Content);
    BattleRewardsUtls::Clear(*list.Content);
    for (const auto& [change, hero] : heroes) {
        BattleResultsCharacter& card = engine::Instantiate(*_characterTemplate, {.Parent = *list.Content});
        AddBehaviours(card.GetObject());
        _charactersForAnimation.Add(card);
        const CharacterValorChangeData* const burntChange = burnt.Find(hero->DBID);
        // `change` already contains the burnt valor, so the card needs that part separately. A
        // hero with 100 valor who earned 30 and lost 20 now has 130. The card adds 20 to get 150,
        // and subtracting the change of 50 leads back to 100.
        card.SetInfo(hero, change, burntChange ? burntChange->TotalValor() : 0, list.Viewport, list.UpgradeDrakkar);
    }
}

// ---- Layout and animations

void BattleResultsPanel::OnTick() {
    for (const ScrollView& view : {_rewardScrollRect, _raidScrollRect, _characterScrollRect, _raidCharacterScrollRect})
        CenterContent(view);
}

/// Centres the content if it fits into the view. Otherwise, a bar shows that it can be scrolled.
void BattleResultsPanel::CenterContent(const ScrollView& view) {
    const auto& PathOf = SceneBehaviourExtensions::GetPath;
    if (!view) throw base::Exception("ScrollRect is null! " + PathOf(*this));
    if (!view->Content) throw base::Exception("Content is null! " + PathOf(view));
    if (!view->Viewport) throw base::Exception("Viewport is null! " + PathOf(view));
    engine::Rectangle& content = *view->Content;
    // Pivot and anchors share this value: 0 aligns the content to the left, 0.5 centres it.
    // Content that is 900 wide in a viewport of 600 gets 0 and a bar, while a width of 400 gets
    // 0.5.
    const float side = content.Size().X > view->Viewport->Size().X ? 0 : 0.5f;
    if (view->HorizontalBar) view->HorizontalBar->GetObject().SetActive(side == 0);
    // This runs on each tick. Without the early return, the position would be reset each time and
    // the player couldn't scroll.
    if (std::abs(content.Pivot().X - side) < 0.001f && std::abs(content.Pivot().Y - 0.5f) < 0.001f) return;
    content.SetAnchorMin({side, 0.5f});
    content.SetAnchorMax({side, 0.5f});
    content.SetPivot({side, 0.5f});
    content.SetAnchoredPosition({});
}

static Duskel::Async::Task<> Pause(float seconds, base::CancellationToken token) {
    // An animation whose step does nothing serves as a wait that the token can cancel.
    return SliderProgressUtils::AnimationAction([](float) {}, seconds, std::move(token));
}

Duskel::Async::Task<> BattleResultsPanel::PlayAnimations(Token token) {
    // An error or a cancellation is held back until the sound has stopped, then passed on to the
    // caller.
    std::exception_ptr error;
    try {
        co_await Pause(_delayBeforeAllAnimations, token);
        _upSoundItem.TryPlay(*this);
        co_await Duskel::Async::WhenAll({_valorProgressAnimationController->PlayAnimationAsync(token),
                                         _trophiesProgressAnimationController->PlayAnimationProgressAsync(token)});
        // PlayCharacters controls the sound by itself, so it must be silent during the pause.
        _upSoundItem.Stop();
        co_await Pause(_delatBetweenAnimations, token);
        co_await PlayCharacters(token);
    } catch (...) {
        error = std::current_exception();
    }
    _upSoundItem.Stop();
    if (error) std::rethrow_exception(error);
}

/// Animates each character as soon as it is visible. The sound plays while at least one animation is running.
Duskel::Async::Task<> BattleResultsPanel::PlayCharacters(Token token) {
    std::vector<Task<>> heroes;
    for (const auto& hero : _charactersForAnimation)
        heroes.push_back(hero->PlayAnimation(token, _battleAndRaidViewport));
    const Task<> animations = Duskel::Async::WhenAll(std::move(heroes));
    // Polls instead of awaiting at once, because the sound has to follow the cards from frame to
    // frame. While all the remaining ones wait to be scrolled into view, it is silent.
    while (!animations.IsCompleted()) {
        const bool isAnyPlaying =
            _charactersForAnimation.Exists([](const auto& hero) { return hero && hero->AnimationIsPlaying; });
        if (isAnyPlaying && !_upSoundItem.IsPlaying()) _upSoundItem.TryPlay(*this);
        if (!isAnyPlaying && _upSoundItem.IsPlaying()) _upSoundItem.Stop();
        co_await EngineAsync::Update();
    }
    // The tasks have completed by now. Awaiting them passes on an exception from any card, which
    // would otherwise be lost.
    co_await animations;
}

// ---- Collecting the reward

std::optional<BattleResultsPanel::Reward> BattleResultsPanel::ClaimReward() {
    // Empties the field before the reward is booked, so a further call finds nothing. Without a
    // village, the reward isn't added to any displayed values, but it is still cleared and
    // returned.
    auto reward = std::exchange(PlayerBattleRewardDesc, {});
    if (reward && HasVillage()) PlayerActions::ClaimBattleReward(*reward);
    return reward;
}

void BattleResultsPanel::ApplyReward() {
    // Only the battle's own part flies. The raid's part is claimed with it, but not animated.
    if (const auto reward = ClaimReward()) FlyToHeader(reward->BattleReward);
}

void BattleResultsPanel::FlyToHeader(const BattleRewardDesc& reward) const {
    const Object fame = _valorProgressAnimationController->GetObject();
    const Object trophies = _trophiesProgressAnimationController->GetObject();
    if (auto* const header = HeaderPanel::Current()) {
        BXDictionary<ResourceAnimationType, Object> origins;
        const auto add = [&](ResourceAnimationType type, int32_t count, const Object& origin) {
            // The header animates gains only, so lost trophies are left out here and appear just
            // as a number below.
            if (count > 0) origins.Add(type, origin);
        };
        add(ResourceAnimationType::Gold, reward.Gold, _collectButton);
        add(ResourceAnimationType::Silver, reward.Silver, _collectButton);
        add(ResourceAnimationType::Valor, reward.BattlePoints, fame);
        add(ResourceAnimationType::Trophies, reward.Trophies, trophies);
        add(ResourceAnimationType::Medals, reward.Medals, _medalCount->GetObject());
        header->PlayRewardAnimations(origins);
    }
    if (reward.Gold > 0) FlyNumber(_flyTextRewardGold, _goldRewardPoint, reward.Gold);
    if (reward.BattlePoints > 0) FlyNumber(_flyTextRewardValor, fame, reward.BattlePoints);
    // Unlike the other values, trophies can also be negative, and a loss has its own template.
    if (reward.Trophies != 0)
        FlyNumber(reward.Trophies > 0 ? _flyTextRewardTrophyPositive : _flyTextRewardTrophyNegative, trophies,
                  reward.Trophies);
    if (reward.Silver > 0)
        FlyNumber(_flyTextRewardSilver, _silverRewardPoint, reward.Silver + reward.PremiumBonusSilver);
}

/// Uses the header's camera, because this panel's camera is disabled when the panel closes.
void BattleResultsPanel::FlyNumber(const base::Ref<FlyTextReward>& number, const Object& from, int32_t value) const {
    // Goes from the world through this panel's camera to viewport coordinates, and back through
    // the header's camera, so that the number starts at the same place on the screen.
    const Vector3f position =
        UIManager::Instance().HeaderCamera()->ViewportToWorld(Camera()->WorldToViewport(from->Position()));
    engine::Instantiate(*number, {.Position = position}).SetValue(value);
}
