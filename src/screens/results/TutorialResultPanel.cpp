/*
 * Runs the panel at the end of a tutorial battle. Show blocks the battle's input, creates the
 * rewards of the current tutorial screen and plays the victory theme, and Hide removes the rewards
 * and unblocks the input. The rewards are built from a template for each type, and the panel keeps
 * them in a list until ClearRewards destroys them.
 */
#include "screens/results/TutorialResultPanel.h"

#include "app/sound/SoundManager.h"
#include "base/Describe.h"
#include "client/input/InputController.h"
#include "client/village/PlayersVillage.h"
#include "client/workflow/ClientWorkflow.h"
#include "client/workflow/MainManager.h"
#include "engine/template/Instantiate.h"
#include "game/data/records/Tutorial.h"
#include "village/session/TutorialController.h"

DESCRIBE(TutorialResultPanel::RewardItemContainer, m_type, m_rewardItem)
DESCRIBE(TutorialResultPanel, Base<ZRPanel>, m_positionsCurve, m_rewardItems, OPERATION(OnHomeButtonClick))

/// The battle remains visible behind the panel. Its input is blocked in the same way as while its menus are open.
static void BlockBattleInput(bool isBlocked) {
    const auto main = MainManager::Instance();
    // Does nothing if there is no manager or no input controller.
    if (const auto input = main ? main->InputController() : nullptr) input->SetBattleSubpanelsVisible(isBlocked);
}

void TutorialResultPanel::Show() {
    ZRPanel::Show();
    BlockBattleInput(true);
    ShowRewards();
    SoundManager::Instance().PlayWinOrLoseTheme(/*isTeamWin*/ true);
}

void TutorialResultPanel::Hide() {
    ClearRewards();
    BlockBattleInput(false);
    ZRPanel::Hide();
}

void TutorialResultPanel::OnHomeButtonClick() { MainManager::Instance()->Workflow().LoadVillageAfterTutorial(); }

base::Ref<RewardItem> TutorialResultPanel::GetRewardItem(RewardType type) const {
    const auto* found = m_rewardItems.Find([type](const RewardItemContainer& item) { return item.m_type == type; });
    return found ? found->m_rewardItem : nullptr;
}

void TutorialResultPanel::ShowRewards() {
    // Without this, a second Show without Hide would leave the old rewards among the new ones.
    ClearRewards();
    if (!HasVillage()) return;
    const TutorialController& tutorial = PlayerTutorial();
    const auto* screen = tutorial.GetCurrentScreenDesc(tutorial.CurrentPackageID());
    if (!screen) return;
    for (const auto& reward : screen->Rewards) {
        const auto design = GetRewardItem(reward.Type());
        // A type without a template leaves no gap, because the positions below depend only on the
        // created items.
        if (!design) continue;
        RewardItem& item = engine::Instantiate(*design, {.Parent = m_positionsCurve->GetObject()});
        item.Init(reward);
        m_tutorialRewardItem.Add(item);
    }
    const int32_t count = m_tutorialRewardItem.Count();
    // Needs the final count, hence a second loop. Three rewards sit at 0.25, 0.5 and 0.75 of the
    // curve, so none is at its ends.
    for (int32_t i = 0; i < count; ++i)
        m_tutorialRewardItem[i]->GetObject().SetPosition(
            m_positionsCurve->GetPosition(float(i + 1) / float(count + 1)));
}

void TutorialResultPanel::ClearRewards() {
    // The member list is emptied first, so another call finds nothing to destroy twice.
    for (const auto& item : std::exchange(m_tutorialRewardItem, {})) {
        item->DeInit();
        engine::Destroy(item->GetObject());
    }
}
