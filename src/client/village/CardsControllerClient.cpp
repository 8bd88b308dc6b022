/*
 * Connects the card logic of the base class with the host's messages. Between Init and DeInit it
 * listens for new store cards, cards given to the player and answers about applied cards, and
 * passes each to the base class. An applied card goes from OnApplyCardAnswer to ApplyCard, which
 * also reports it to the host's log and tells the screens.
 */
#include "client/village/CardsControllerClient.h"

#include "client/battle/session/HostLog.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/actions/CardActions.h"
#include "logging/AotLog.h"
#include "protocol/metagame/CardCommands.h"
#include "village/cards/CardsHelper.h"

using namespace ZR_MultiplayerCore;
using Aldermoor::Logging::AotLog;

// The cast isn't checked at run time, so Init must be given a VillageSessionClient.
VillageSessionClient& CardsControllerClient::Client() const { return static_cast<VillageSessionClient&>(Session()); }

void CardsControllerClient::Init(VillageSessionBase& session, const PlayerCardsDesc& playerCardsDesc,
                                 const KnorrCardsDesc& desc, base::DateTime nextRefreshTime) {
    // The base class gets the session first, because Client() in the next line needs it.
    CardsControllerBase::Init(session, playerCardsDesc, desc, nextRefreshTime);
    m_subscriptions.Add(Client().EventCardStoreUpdate, Method<&CardsControllerClient::OnNeedUpdateCardsStore>(this));
    m_subscriptions.Add(CmdAddCardToPlayer::EventExecute, Method<&CardsControllerClient::OnAddCardToPlayer>(this));
    m_subscriptions.Add(CmdApplyCardAnswer::EventExecute, Method<&CardsControllerClient::OnApplyCardAnswer>(this));
}
void CardsControllerClient::DeInit() {
    // Two of the events belong to message types, not to this object, and can outlive it. The
    // handlers hold this, so they are removed before the base class shuts down.
    m_subscriptions.Clear();
    CardsControllerBase::DeInit();
}

// ---- Cards for sale

void CardsControllerClient::OnNeedUpdateCardsStore(const base::Ref<CmdUpdateCardsStoreDesc>& store) {
    UpdateStoreCards(store->StoreCards, store->NextUpdateCardsStoreTime, store->PaidRefreshCount);
}

// Returns all matching cards, and an empty list if there are none.
BXList<base::Ref<VillageStoreCard>> CardsControllerClient::TryGetStoreCardByCategory(CardCategory category) const {
    return StoreCards().Values().FindAll([=](const auto& card) { return GetCategory(card->Type()) == category; });
}

Duskel::Async::Task<> CardsControllerClient::Refresh(base::CancellationToken token) {
    // The price is deducted only after the answer, in the type and amount that the host reports.
    // The cards themselves are replaced in OnNeedUpdateCardsStore.
    const auto answer =
        co_await Client().RequestAsync(BX::Network::CmdDesc::Get<CmdRefreshKnorrCardsDesc>(), std::move(token));
    // The host gives the reason RefreshGlyphs for cards, too.
    Client().VillageController->ChangeResourceCountClient(answer->UsedResourceType, -answer->UsedResourceCount,
                                                          ResourceChangeReason::RefreshGlyphs);
    PlayerActions::ViewNewCards();
}

// ---- The player's cards

void CardsControllerClient::OnAddCardToPlayer(const base::Ref<CmdAddCardToPlayerDesc>& message) {
    for (const CardDesc& card : message->Cards) AddCardToPlayer(card);
}

void CardsControllerClient::OnApplyCardAnswer(const base::Ref<CmdApplyCardAnswerDesc>& answer) {
    // This comes before the checks, so that the card stops being in use even if the host has
    // refused it.
    InUse.End(answer->CardID);
    const CardDesc* card = PlayerCards().Find(answer->CardID);
    if (!card || answer->Error != ApplyCardError::NoError)
        return AotLog::Error("OnApplyCardAnswer error {Answer}", answer->ToString());
    ApplyCard(*card, answer->BonusData.Get(), answer->DataForApply.Get());
}

// The card is taken by value because the caller's one lies in the player's cards. The base class
// may remove it from there, and it is still read below.
void CardsControllerClient::ApplyCard(CardDesc card, const CardBonusData* bonus, const CardDataForApply* choice) {
    CardsControllerBase::ApplyCard(card, bonus, choice);
    const auto& settings = CardsHelper::GetQualitySettings(card.Card->SettingsID, card.Card->Quality);
    // The cast is valid only for the settings of SomeEquipment cards, so the type is checked
    // first. Other cards report rank 0.
    const int32_t rank =
        card.Type() == CardType::SomeEquipment ? static_cast<const ZR_Core::EquipmentCardSettings&>(settings).Rank : 0;
    HostLog::SendLogEventToHost("artifact_card_apply", {{"type", base::EnumText(card.Type())},
                                                        {"quality", base::EnumText(card.Card->Quality)},
                                                        {"cost_mode", base::EnumText(settings.Cost.Mode)},
                                                        {"rank", rank}});
    OnlineVillage::NotifyScreens(EventCardActivate, card);
}
