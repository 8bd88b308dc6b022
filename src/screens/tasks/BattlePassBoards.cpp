#include "screens/tasks/BattlePassBoards.h"

#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "screens/tasks/BattlePassWidget.h"
#include "ui/boards/UIMessageBoard.h"

using ZR_Client::Utils::StringUtils;
using ChoiceBoard = BattlePassRewardChoiceMessageBoard;

DESCRIBE(SeasonMessageBoard, Base<ZRMessageBoardPanel>)
DESCRIBE(BattlePassRewardMessageBoard, Base<SeasonMessageBoard>, _rewardItem)
DESCRIBE(BattlePassRewardChoiceBehaviour, Base<UIBehaviourBase>, _checkDummy, _rewardItem, OPERATION(OnClick))
DESCRIBE(BattlePassRewardChoiceMessageBoard, Base<SeasonMessageBoard>, _choiceBehaviours)
DESCRIBE(BattlePassSkipMessageBoard, Base<ZRMessageBoardPanel>, _price)
DESCRIBE(BattlePassStashRewardMessageBoard, Base<ZRMessageBoardPanel>, _resourcesInStashCount)

// ---- Those of a season

void SeasonMessageBoard::Show() {
    ZRMessageBoardPanel::Show();
    m_season.Add(BattlePassWidget::BattlePassController().EventOnSeasonRefresh,
                 [] { UIMessageBoard::Instance().HidePanel(); });
}
void SeasonMessageBoard::Hide() {
    m_season.Clear();
    ZRMessageBoardPanel::Hide();
}

void BattlePassRewardMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                               const MessageBoardArgs& arguments) {
    SeasonMessageBoard::SetSettings(settings, arguments);
    _rewardItem->Clean();
    _rewardItem->SetInfo(arguments.At<ZR_Core::RewardDesc>(0));
}

// ---- A choice

void BattlePassRewardChoiceBehaviour::OnInit() {
    m_subscriptions.Add(Control()->EventClick, Method<&BattlePassRewardChoiceBehaviour::OnClick>(this));
}

void BattlePassRewardChoiceBehaviour::SetDesc(const ZR_Core::RewardDesc& reward, int32_t index) {
    m_index = index;
    _rewardItem->Clean();
    _rewardItem->SetInfo(reward);
}

void ChoiceBoard::OnInit() {
    SeasonMessageBoard::OnInit();
    for (const auto& choice : _choiceBehaviours)
        m_subscriptions.Add(choice->EventOnClick, Method<&ChoiceBoard::Select>(this));
}

void ChoiceBoard::SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) {
    SeasonMessageBoard::SetSettings(settings, arguments);
    const auto& rewards = arguments.At<base::Ref<ZR_Core::ChoiceRewardDesc>>(0)->ChoiceRewards;
    for (int32_t i = 0; i < _choiceBehaviours.Count(); ++i) {
        _choiceBehaviours[i]->GetObject().SetActive(i < rewards.Count());
        if (i < rewards.Count()) _choiceBehaviours[i]->SetDesc(rewards[i], i);
    }
    Select(-1);
}

void ChoiceBoard::Select(int32_t index) {
    m_selectedIndex = index;
    for (const auto& choice : _choiceBehaviours) choice->SetSelection(choice->Index() == index);
    for (int32_t i = 0; i < Buttons().Count(); ++i) Buttons()[i]->GetObject().SetActive(i == index);
}

// ---- Money

void BattlePassSkipMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                             const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    _price->SetInfo(arguments.At<int32_t>(0), arguments.At<ResourceType>(1), false);
}

void BattlePassStashRewardMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                                    const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    _resourcesInStashCount->SetText(
        StringUtils::FormatNumberByDigitNumber3(BattlePassWidget::BattlePassController().PrevSeasonCache));
}
