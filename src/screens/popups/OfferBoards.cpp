#include "screens/popups/OfferBoards.h"

#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "ui/boards/IVillageForBoards.h"
#include "ui/manager/UIManager.h"

DESCRIBE(ZRPaymentMessageBoardSettings, Base<ZRMessageBoardPanelSettings>, ResourceType, ResourceCount)
DESCRIBE(ZRPaymentMessageBoard, Base<ZRMessageBoardPanel>, m_silverIcon, m_premiumIcon, m_costLabel)
DESCRIBE(ZRMoveToBuildingMessageBoardSettings, Base<ZRPaymentMessageBoardSettings>, ButtonImage)
DESCRIBE(ZRMoveToBuildingMessageBoard, Base<ZRMessageBoardPanel>, m_buttonIcon)

// ---- A price

void ZRPaymentMessageBoardSettings::TakeFrom(MessageBoardArgs& arguments) {
    ResourceType = arguments.Take<::ResourceType>();
    ResourceCount = arguments.Take<int32_t>();
}

void ZRPaymentMessageBoard::SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    const auto& own = dynamic_cast<const ZRPaymentMessageBoardSettings&>(settings);
    SetTitle(arguments.Fill(Title()));
    m_silverIcon->SetActive(own.ResourceType == ResourceType::Silver);
    m_premiumIcon->SetActive(own.ResourceType == ResourceType::Premium);
    m_costLabel->SetText(ZR_Client::Utils::StringUtils::FormatNumberByDigitNumber(own.ResourceCount, 3));
    const auto village = BX::Core::SingletonManual<ZR_Client::UI::IVillageForBoards>::Instance();
    const bool canPay = !village || village->HasEnoughtResourceOrEquivalentPremium(own.ResourceType, own.ResourceCount);
    const auto& colors = UIManager::Instance().ColorSettings();
    m_costLabel->SetStyleColor(canPay ? colors.GetEnoughMoney() : colors.GetNoEnoughMoney());
}

// ---- A way

void ZRMoveToBuildingMessageBoardSettings::TakeFrom(MessageBoardArgs& arguments) {
    ButtonImage = arguments.Take<base::Ref<engine::Sprite>>();
}

void ZRMoveToBuildingMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                               const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    m_buttonIcon->Sprite = dynamic_cast<const ZRMoveToBuildingMessageBoardSettings&>(settings).ButtonImage;
}
