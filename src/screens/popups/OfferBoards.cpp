#include "screens/popups/OfferBoards.h"

#include "app/assets/AssetProvider.h"
#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "game/data/util/TypeNames.h"
#include "screens/shared/prices/IOfferCost.h"
#include "ui/boards/IVillageForBoards.h"
#include "ui/manager/UIManager.h"

using ZR_Client::UI::IVillageForBoards;

DESCRIBE(ZRPaymentMessageBoardSettings, Base<ZRMessageBoardPanelSettings>, ResourceType, ResourceCount)
DESCRIBE(ZRPaymentMessageBoard, Base<ZRMessageBoardPanel>, m_silverIcon, m_premiumIcon, m_costLabel)
DESCRIBE(ZRMoveToBuildingMessageBoardSettings, Base<ZRPaymentMessageBoardSettings>, ButtonImage)
DESCRIBE(ZRMoveToBuildingMessageBoard, Base<ZRMessageBoardPanel>, m_buttonIcon)
DESCRIBE(ZRPersonalOfferMessageBoardSettings, Base<ZRMessageBoardPanelSettings>, OfferProgress)
DESCRIBE(ZRPersonalOfferMessageBoard, Base<ZRMessageBoardPanel>, m_holder, m_playerName)

static base::Ptr<IVillageForBoards> VillageForBoards() {
    return BX::Core::SingletonManual<IVillageForBoards>::Instance();
}

// ---- A price

void ZRPaymentMessageBoardSettings::TakeFrom(MessageBoardArgs& arguments) {
    ResourceType = arguments.Take<::ResourceType>();
    ResourceCount = arguments.Take<int32_t>();
}

void ZRPaymentMessageBoard::SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    const auto& own = dynamic_cast<const ZRPaymentMessageBoardSettings&>(settings);
    SetTitle(arguments.Fill(Title()));
    const bool isFree = own.ResourceCount == 0;
    m_silverIcon->SetActive(!isFree && own.ResourceType == ResourceType::Silver);
    m_premiumIcon->SetActive(!isFree && own.ResourceType == ResourceType::Premium);
    m_costLabel->GetObject().SetActive(!isFree);
    m_costLabel->SetText(ZR_Client::Utils::StringUtils::FormatNumberByDigitNumber(own.ResourceCount, 3));
    const bool canPay = !VillageForBoards() ||
                        VillageForBoards()->HasEnoughtResourceOrEquivalentPremium(own.ResourceType, own.ResourceCount);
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

// ---- An offer for this player

void ZRPersonalOfferMessageBoardSettings::TakeFrom(MessageBoardArgs& arguments) {
    OfferProgress = arguments.Take<base::Ref<ZR_Core::PersonalOfferProgressDesc>>();
}

void ZRPersonalOfferMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                              const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    const auto& own = dynamic_cast<const ZRPersonalOfferMessageBoardSettings&>(settings);
    const std::string name = ZR_Core::Utils::ToLowerInvariantWithUnderscores(base::EnumText(own.OfferType()));
    m_offerInstance = BX::Core::Engine::AssetProvider::Instance().LoadSceneObject(
        "templates/ui/special_offers_items/" + name, {}, {.Parent = m_holder, .WorldPositionStays = false});
    AddBehaviours(*m_offerInstance);
    m_playerName->SetText(VillageForBoards() ? VillageForBoards()->PlayerName() : "");
    if (VillageForBoards()) VillageForBoards()->SendPersonalOfferViewed(own.OfferType());
    if (const auto cost = m_offerInstance->GetBelow<IOfferCost>())
        cost->SetDesc(0, ResourceType::Premium, own.OfferType(),
                      [shown = base::Ref(&own)] { shown->SecondButtonCallback.SafeInvoke(); });
}

void ZRPersonalOfferMessageBoard::Hide() {
    ZRMessageBoardPanel::Hide();
    if (m_offerInstance) RemoveBehavioursImmediate(*m_offerInstance);
}

void ZRPersonalOfferMessageBoard::HideFinish() {
    if (const auto offer = std::exchange(m_offerInstance, nullptr)) engine::Destroy(*offer);
    ZRMessageBoardPanel::HideFinish();
}
