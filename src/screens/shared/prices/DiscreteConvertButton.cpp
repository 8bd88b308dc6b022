/*
 * Sells a fixed amount of silver for gold in two steps: a click checks the gold and opens a
 * confirmation board, and the board's first button checks again before it starts the purchase.
 * SetDesc supplies the amounts that the labels, both checks and the purchase read.
 */
#include "screens/shared/prices/DiscreteConvertButton.h"

#include "app/texts/Numbers.h"
#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/TradeActions.h"
#include "protocol/metagame/TraderCommands.h"
#include "screens/shared/prices/Purchase.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/touch/Control.h"

using namespace ZR_MultiplayerCore;
using ZR_Client::UI::Common::PanelExtentions;

DESCRIBE(DiscreteConvertButton, Base<UIBehaviourBase>, _title, _sourceCount, _targetCount)

void DiscreteConvertButton::OnInit() {
    m_subscriptions.Add(Control()->EventClick, Method<&DiscreteConvertButton::OnConvertClick>(this));
}

std::string DiscreteConvertButton::Title() const {
    return StringExt::SetMessageArgs(StringExt::Translate("silver_{0}"), m_desc.Target);
}
void DiscreteConvertButton::SetDesc(const ZR_Core::DiscreteConversionDesc& desc) {
    m_desc = desc;
    _sourceCount.SetText(Numbers::FormatGrouped(desc.Source));
    _targetCount.SetText(Numbers::FormatGrouped(desc.Target));
    _title->SetText(Title());
}

void DiscreteConvertButton::OnConvertClick() {
    auto& boards = UIMessageBoard::Instance();
    const auto& village = Village();
    if (!village.HasResourceCount(ResourceType::Premium, m_desc.Source))
        return boards.ShowMessage(UIMessageBoardType::NotEnoughtGoldToConvertSilver);
    // The board can outlive this button, so the callback holds a handle instead of a bare pointer.
    // The gold is counted again because it may have been spent while the board was open.
    const Handler<> convert = [self = engine::Handle(this)] {
        UIMessageBoard::Instance().HidePanel();
        if (!self || !self->Panel() || !Village().HasResourceCount(ResourceType::Premium, self->m_desc.Source)) return;
        // The amount is copied into the task at this moment, so a later SetDesc doesn't change a
        // purchase that has started.
        PanelExtentions::DoOnceAsync(*self->Panel(),
                                     [amount = self->m_desc.Target] { return PlayerActions::BuySilver(amount); });
    };
    boards.ShowMessage(UIMessageBoardType::ConfirmBuy,
                       {.FirstButtonCallback = convert,
                        .Args = Purchase::MakeArgs({Title()}, {ResourceType::Premium, m_desc.Source})});
}
