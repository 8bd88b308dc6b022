/*
 * Fills the rows of the battle pass level list and claims their rewards. A refresh from the
 * controller, or the panel starting to appear, goes through BattlePassWidget::Refresh to
 * UpdateInfo, which looks up the level at the row's index and gives each reward widget its reward
 * and flags. A click runs OnClaimClicked, which checks the claim and the room for a hero, and then
 * EarnedRewards::Offer, whose callback leads to Claim. A row keeps an index rather than a pointer
 * to its level, so the list may change between refreshes.
 */
#include "screens/tasks/BattlePassRewards.h"

#include "async/TaskFunctions.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/SeasonActions.h"
#include "game/data/records/RewardContents.h"
#include "screens/shared/rewards/EarnedRewards.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/panels/PanelExtentions.h"
#include "village/heroes/Arsenal.h"

DESCRIBE(BattlePassWidget, Base<UIBehaviourBase>)
DESCRIBE(BattlePassRewardBehaviour, Base<UIBehaviourBase>, _button, _backgroundCharacter, _backgroundDefault, _lockIcon,
         _takenIcon, _readyDummy, _infoButton, _rewardItem)
DESCRIBE(BattlePassRewardsBehaviour::QualityColorMapper, Quality, Color)
DESCRIBE(BattlePassRewardsBehaviour, Base<BattlePassWidget>, _qualityColorMappers, _qualityGlow, _freeReward,
         _premiumReward, _numberLabel, _reachedDummy, _takeRewardSound, OPERATION(OnFreeRewardTakeClicked),
         OPERATION(OnPremiumRewardTakeClicked))

// ---- Base class

BattlePassControllerClient& BattlePassWidget::BattlePassController() { return PlayerBattlePass(); }

// Overrides must call this first, or the widget gets no updates. The direct Refresh covers data
// that arrived before the subscriptions were made.
void BattlePassWidget::OnInit() {
    m_subscriptions.Add(BattlePassController().EventOnRefresh, Method<&BattlePassWidget::Refresh>(this));
    m_subscriptions.Add(Panel()->EventAppearStart, Method<&BattlePassWidget::Refresh>(this));
    Refresh();
}

// SetIndex calls UpdateInfo directly and so bypasses this check; there, the null from Level covers
// an empty list.
void BattlePassWidget::Refresh() {
    if (BattlePassController().SeasonID != 0) UpdateInfo(); // otherwise the host hasn't sent the battle pass yet
}

// ---- Reward

/// Makes a claimed character stay visible. Otherwise, the widget would show the money for a duplicate.
static ZR_Core::RewardDesc MakeTakenReward(ZR_Core::RewardDesc reward) {
    if (const auto* const hero = dynamic_cast<const ZR_Core::CharacterRewardDesc*>(reward.BalanceDesc.Get())) {
        // The reward's description is reached through a const pointer, so the flag is changed in a
        // copy that only the returned reward refers to.
        const auto heroReward = base::Make<ZR_Core::CharacterRewardDesc>(*hero);
        heroReward->UseResourceEquivalent = false;
        reward.BalanceDesc = heroReward;
    }
    return reward;
}

// An open reward shows the ready mark until it is taken, then the taken icon. One that is neither
// open nor taken shows only the lock.
void BattlePassRewardBehaviour::SetInfo(const ZR_Core::RewardDesc& reward, bool isTaken, bool isOpen) {
    const bool isHero = reward.Type() == RewardType::Character;
    _backgroundCharacter->SetActive(isHero);
    _backgroundDefault->SetActive(!isHero);
    _lockIcon->SetActive(!isOpen);
    _takenIcon->SetActive(isTaken);
    _readyDummy->SetActive(isOpen && !isTaken);
    // The same widget is filled again on each refresh, so it is cleaned before the name is
    // disabled and the new reward is set.
    _rewardItem->Clean();
    if (!isHero) _rewardItem->DisableName();
    _rewardItem->SetInfo(isTaken ? MakeTakenReward(reward) : reward);
    _infoButton->SetActive(isHero);
}

// ---- Level

void BattlePassRewardsBehaviour::SetIndex(int32_t index) {
    m_index = index;
    UpdateInfo();
}

// The pointer leads into the controller's list, so callers fetch it anew each time and don't store
// it. With 30 levels, index 29 is the last valid one and 30 gives null.
const ZR_Core::BattlePassLevelDesc* BattlePassRewardsBehaviour::Level() const {
    const auto& levels = BattlePassController().Levels;
    return m_index < levels.Count() ? &levels[m_index] : nullptr;
}

void BattlePassRewardsBehaviour::UpdateInfo() {
    const auto* const level = Level();
    // A row whose level is gone keeps its previous contents.
    if (!level) return;
    const auto& pass = BattlePassController();
    _numberLabel->SetText(base::ToText(level->Level));
    // Glows until both rewards are taken, whether or not the level is open yet.
    _qualityGlow->GetObject().SetActive(!level->FreeRewardTaken || !level->PremiumRewardTaken);
    const auto hasSameQuality = [&](const QualityColorMapper& mapper) { return mapper.Quality == level->Quality; };
    // Without a mapper for this quality, the glow keeps the colour it had.
    if (const auto* const mapper = _qualityColorMappers.Find(hasSameQuality)) _qualityGlow->Color = mapper->Color;
    // If the last available level is 5, level 5 is open and level 6 is not.
    const bool isOpen = pass.LastAvailableLevel() >= level->Level;
    _reachedDummy->SetActive(isOpen);
    _freeReward->GetObject().SetActive(level->FreeReward.has_value());
    if (level->FreeReward) _freeReward->SetInfo(*level->FreeReward, level->FreeRewardTaken, isOpen);
    _premiumReward->GetObject().SetActive(level->PremiumReward.has_value());
    // Players without the battle pass still see the premium reward, but with a lock, even on a
    // level they have reached.
    if (level->PremiumReward)
        _premiumReward->SetInfo(*level->PremiumReward, level->PremiumRewardTaken, isOpen && pass.IsPremium());
}

// An untaken premium reward counts only for owners of the battle pass: with the free one taken and
// no pass, the result is false.
bool BattlePassRewardsBehaviour::HasUntakenRewards() const {
    const auto* const level = Level();
    const auto& pass = BattlePassController();
    return level && pass.LastAvailableLevel() >= level->Level &&
           (!level->FreeRewardTaken || (pass.IsPremium() && !level->PremiumRewardTaken));
}

void BattlePassRewardsBehaviour::OnClaimClicked(bool isPremium) {
    const auto* const level = Level();
    // The next line dereferences the optional reward without its own check, so NoError must imply
    // that the level has that reward.
    if (!level || BattlePassController().CanTakeReward(level->Level, isPremium) != BattlePassError::NoError) return;
    // A copy, because the level list can change while the offer is open.
    const ZR_Core::RewardDesc reward = isPremium ? *level->PremiumReward : *level->FreeReward;
    const Arsenal& arsenal = Village().Arsenal();
    const auto* const hero = dynamic_cast<const ZR_Core::CharacterRewardDesc*>(reward.BalanceDesc.Get());
    // A slot is needed only for a character who joins the arsenal, not for one replaced by money.
    if (hero && !arsenal.IsReplacedByMoney(hero->CharacterType) && !arsenal.HasEmptySlot())
        return UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::NotEnoughCharacterSlots);
    // The row may be gone when the player answers, so the callback holds a handle. The panel is
    // checked too, as Claim dereferences it.
    EarnedRewards::Offer(reward, [=, row = engine::Handle(*this)](std::optional<int32_t> choice) {
        if (row && row->Panel()) row->Claim(isPremium, reward, choice);
    });
}

void BattlePassRewardsBehaviour::Claim(bool isPremium, const ZR_Core::RewardDesc& reward,
                                       std::optional<int32_t> choice) {
    _takeRewardSound.TryPlay(*this, GetObject());
    // Levels are numbered from 1 and indices from 0, so index 4 claims level 5. The number is
    // fixed here, and a later SetIndex doesn't alter the request.
    const auto take = [=, level = m_index + 1] { return PlayerActions::ClaimLevelReward(level, isPremium, choice); };
    // The task isn't awaited, so the request below doesn't wait for the cards to be closed.
    Duskel::Async::Ignore(EarnedRewards::ShowRandomCards({reward}));
    PanelExtentions::DoOnceAsync<ZR_Core::RewardApplyDesc>(
        *Panel(), take, [reward](const ZR_Core::RewardApplyDesc& applied) { EarnedRewards::Show(reward, applied); });
}
