/*
 * Each board is filled in two steps. The settings' ReadArguments takes the board's own values off
 * the front of the argument list, and SetSettings later casts the settings back to their own type
 * and puts those values into the widgets, after the base class has set up the common parts.
 * ShowOfferMessage starts this for personal offers and supplies both button callbacks. Its board
 * also loads an object per offer, which lives from SetSettings to HideFinish, so these calls have
 * to stay paired.
 */
#include "screens/popups/OfferBoards.h"

#include "app/assets/AssetProvider.h"
#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "client/battle/session/HostLog.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/TradeActions.h"
#include "game/balance/BalanceManager.h"
#include "game/data/util/TypeNames.h"
#include "screens/shared/prices/IOfferCost.h"
#include "screens/shared/prices/StoreCharacterInfoUtils.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"
#include "ui/navigation/GamepadPanelBehaviour.h"
#include "ui/navigation/SelectableItem.h"

using ZR_Client::UI::Common::MessageBoardGamepad;

DESCRIBE(ZRPaymentMessageBoardSettings, Base<ZRMessageBoardPanelSettings>, ResourceType, ResourceCount)
DESCRIBE(ZRPaymentMessageBoard, Base<ZRMessageBoardPanel>, m_silverIcon, m_premiumIcon, m_costLabel)
DESCRIBE(ZRMoveToBuildingMessageBoardSettings, Base<ZRPaymentMessageBoardSettings>, ButtonImage)
DESCRIBE(ZRMoveToBuildingMessageBoard, Base<ZRMessageBoardPanel>, m_buttonIcon)
DESCRIBE(ZRPersonalOfferMessageBoardSettings, Base<ZRMessageBoardPanelSettings>, OfferProgress)
DESCRIBE(ZRPersonalOfferMessageBoard, Base<ZRMessageBoardPanel>, m_holder, m_playerName)

// ---- Prices

void ZRPaymentMessageBoardSettings::ReadArguments(MessageBoardArgs& arguments) {
    // The order is a contract with the caller: the resource type comes first, then the amount.
    // Swapping the two lines would break every message that uses these settings.
    ResourceType = arguments.PopFirst<::ResourceType>();
    ResourceCount = arguments.PopFirst<int32_t>();
}

void ZRPaymentMessageBoard::SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    // The cast is to a reference, so settings of an unrelated type throw std::bad_cast. Types
    // derived from ZRPaymentMessageBoardSettings are accepted.
    const auto& boardSettings = dynamic_cast<const ZRPaymentMessageBoardSettings&>(settings);
    SetTitle(arguments.Fill(Title()));
    // A count of 0 means free and hides both icons and the label. A price in a resource other than
    // silver or premium shows the number without an icon.
    const bool isFree = boardSettings.ResourceCount == 0;
    m_silverIcon->SetActive(!isFree && boardSettings.ResourceType == ResourceType::Silver);
    m_premiumIcon->SetActive(!isFree && boardSettings.ResourceType == ResourceType::Premium);
    m_costLabel->GetObject().SetActive(!isFree);
    m_costLabel->SetText(ZR_Client::Utils::StringUtils::FormatNumberByDigitNumber(boardSettings.ResourceCount, 3));
    const bool canPay =
        Village().HasEnoughtResourceOrEquivalentPremium(boardSettings.ResourceType, boardSettings.ResourceCount);
    const auto& colors = UIManager::Instance().ColorSettings();
    m_costLabel->SetStyleColor(canPay ? colors.GetEnoughMoney() : colors.GetNoEnoughMoney());
    // If the price is in gold, "Cancel" is selected first, so that pressing A twice doesn't spend any.
    const bool isForGold = !isFree && boardSettings.ResourceType == ResourceType::Premium;
    // The bool serves as an index: 50 premium gives true and selects button 1, while 50 silver or
    // 0 premium gives false and selects button 0. A board with a premium price therefore needs at
    // least two buttons.
    GetObject().Get<MessageBoardGamepad>()->SetStartItem(Buttons()[isForGold]->GetObject().Get<SelectableItem>());
}

// ---- Other buildings

void ZRMoveToBuildingMessageBoardSettings::ReadArguments(MessageBoardArgs& arguments) {
    // The base version isn't called, so the sprite must be the first argument, with no resource
    // type or amount before it.
    ButtonImage = arguments.PopFirst<base::Ref<engine::Sprite>>();
}

void ZRMoveToBuildingMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                               const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    m_buttonIcon->Sprite = dynamic_cast<const ZRMoveToBuildingMessageBoardSettings&>(settings).ButtonImage;
}

// ---- Personal offers

/// Opens the hero's comics bundle or, if there is none, the hero in the store.
static void ShowOfferedHero(ZR_Core::PersonalOfferType offer) {
    // The offer is captured by value, so the callback doesn't depend on this call's stack frame.
    // If there is no bundle and no hero's balance has this offer type, no subpanel is requested.
    VillageSubpanels::OpenIn(VillageBuildingType::GreatHall, [offer](VillageSubpanels& subpanels) {
        const ComicsBundleType bundle = ZR_Core::ToComicsBundleType(offer);
        if (bundle != ComicsBundleType::Undefined) return subpanels.ShowComicsBundleInfo(bundle);
        for (const auto hero : base::EnumValues<PremiumCharacterType>())
            if (Balance().GetCharacterBalance(ToCharacterViewType(hero))->OfferType == offer)
                subpanels.ShowStoreCharacter(StoreCharacterInfoUtils::CreateDefault(ToCharacterType(hero)));
    });
}

// The list needs at least one offer, and entries after the first are ignored.
void ShowOfferMessage(const BXList<base::Ref<ZR_Core::PersonalOfferProgressDesc>>& offers, Handler<> onHide) {
    const auto offer = offers[0];
    const ZR_Core::PersonalOfferType type = offer->OfferType;
    // The result is dropped because the call only serves as a check, made before the balance
    // lookup and before a board is opened.
    ZR_Core::GetCategory(type); // throws for PersonalOfferType::None
    const auto desc = Balance().PersonalOffers[type];
    const auto show = [type, onHide] {
        UIMessageBoard::Instance().HidePanel();
        ShowOfferedHero(type);
        onHide.SafeInvoke();
        HostLog::SendLogEventToHost("move_to_personal_offer", {{"offer_type", base::EnumText(type)}});
    };
    // This also runs if the offer ends while the board is open, because the board's cost widget
    // then calls SecondButtonCallback. The caller gets onHide in that case too.
    const auto close = [onHide] {
        onHide.SafeInvoke();
        UIMessageBoard::Instance().HidePanel();
    };
    // ZRPersonalOfferMessageBoard builds its template name with the same conversion, so renaming
    // an enum value changes both the translation key and the template path.
    const std::string name = StringExt::Translate(
        "PersonalOfferType" + ZR_Core::Utils::ToLowerInvariantWithUnderscores(base::EnumText(type)));
    // The progress record must come first, since the settings' ReadArguments pops it. The other
    // values follow it in order; a cost percent of 40 is passed as "40%".
    UIMessageBoard::Instance().ShowMessage(
        UIMessageBoardType::PersonalOfferCreated,
        {.FirstButtonCallback = show,
         .SecondButtonCallback = close,
         .Args = {offer, desc->Duration, TaggedText{name}, base::ToText(desc->OfferCostPercent) + "%"}});
}

void ZRPersonalOfferMessageBoardSettings::ReadArguments(MessageBoardArgs& arguments) {
    // OfferType() reads through this reference, so it can be used only after the arguments have
    // been read.
    OfferProgress = arguments.PopFirst<base::Ref<ZR_Core::PersonalOfferProgressDesc>>();
}

void ZRPersonalOfferMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                              const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    const auto& boardSettings = dynamic_cast<const ZRPersonalOfferMessageBoardSettings&>(settings);
    const std::string name = ZR_Core::Utils::ToLowerInvariantWithUnderscores(base::EnumText(boardSettings.OfferType()));
    m_offerInstance = BX::Core::Engine::AssetProvider::Instance().LoadSceneObject(
        "templates/ui/special_offers_items/" + name, {}, {.Parent = m_holder, .WorldPositionStays = false});
    AddBehaviours(*m_offerInstance);
    m_playerName->SetText(PlayerSession().PlayerName());
    PlayerActions::SendPersonalOfferViewed(boardSettings.OfferType());
    // The board shows no price. It only uses this widget to answer "No" if the offer ends while the board is open.
    if (const auto cost = m_offerInstance->GetInChildren<IOfferCost>())
        cost->SetDesc(0, ResourceType::Premium, boardSettings.OfferType(), [shownSettings = base::Ref(&boardSettings)] {
            shownSettings->SecondButtonCallback.SafeInvoke();
        });
}

// Only the behaviours are removed here. The offer's object stays in the scene until HideFinish, so
// it doesn't vanish before the board has finished hiding.
void ZRPersonalOfferMessageBoard::Hide() {
    ZRMessageBoardPanel::Hide();
    if (m_offerInstance) RemoveBehavioursImmediate(*m_offerInstance);
}

void ZRPersonalOfferMessageBoard::HideFinish() {
    // The field is cleared before the object is destroyed, so a repeated call does nothing and a
    // later Hide skips the removed object.
    if (const auto offer = std::exchange(m_offerInstance, nullptr)) engine::Destroy(*offer);
    ZRMessageBoardPanel::HideFinish();
}
