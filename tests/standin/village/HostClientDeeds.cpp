/*
 * Performs a player's actions twice, on the client's copy of the village and, by message, on the
 * host, so that tests can compare the two. The copy's half is mostly the IPlayersClient version of
 * the method. Where shared rules settle the result, Send is enough; where the host names a start
 * time, price, refund or content, Await or Ask waits and the copy takes over its values. Both
 * return null if the connection ends first. The order of the halves matters where the copy's
 * change destroys what the message describes.
 */
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/Account.h"
#include "protocol/metagame/AdvertCommands.h"
#include "protocol/metagame/BuildingCommands.h"
#include "protocol/metagame/CharacterCommands.h"
#include "protocol/metagame/ItemCommands.h"
#include "protocol/metagame/OfferCommands.h"
#include "protocol/metagame/ProductionCommands.h"
#include "protocol/metagame/RaidCommands.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/SmileyCommands.h"
#include "protocol/metagame/SquadCommands.h"
#include "protocol/metagame/TaskCommands.h"
#include "protocol/metagame/TraderCommands.h"
#include "protocol/services/ReportCommands.h"
#include "standin/village/HostClient.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/Shrine.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/session/GameTime.h"
#include "village/session/TrainingBattles.h"

// Actions that follow the rules shared by client and host.

namespace StandIn::test {

using namespace ZR_MultiplayerCore;
using base::Ref;

// ---- Buildings

void HostClient::StartUpgrade(VillageBuilding& building) {
    IPlayersClient::StartUpgrade(building);
    m_line.Send<CmdUpgradeBuildingDesc>([&](auto& wish) {
        // The client tells the start time here, while for forging the host does.
        wish.Time = GameTime();
        wish.BuildingType = building.BuildingType();
    });
}
void HostClient::FinishUpgrade(VillageBuilding& building) {
    // The copy finishes the building first, and the price follows when the host has named it.
    // ChangeResourceCount takes a signed difference, so a price of 50 is booked as -50.
    building.UpgradeProcess()->FinishInstantly(false);
    const auto answer = m_line.Await<CmdInstantFinishUpgradeAnswerDesc, CmdInstantFinishUpgradeDesc>(
        [&](auto& wish) { wish.BuildingType = building.BuildingType(); });
    if (answer) m_owner.ChangeResourceCount(answer->ResourceType, -answer->ResourceCount, {});
}
void HostClient::CancelUpgrade(VillageBuilding& building) {
    // Read first, since the cancellation ends the process that knows the cost.
    const int32_t paid = building.UpgradeProcess()->Cost();
    building.CancelUpgrade(false);
    const auto answer = m_line.Await<CmdCancelUpgradeAnswerDesc, CmdCancelUpgradeDesc>(
        [&](auto& wish) { wish.BuildingType = building.BuildingType(); });
    if (!answer) return;
    // A refund has to be smaller than the price: of 100 paid, at most 99 come back.
    EXPECT_LT(answer->ReturnedResourceCount, paid);
    m_owner.ChangeResourceCount(answer->ReturnedResourceType, answer->ReturnedResourceCount, {});
}
void HostClient::BuySmith() {
    IPlayersClient::BuySmith();
    m_line.Send<CmdBuySmithDesc>();
}
void HostClient::Forge(const RecipeDesc& recipe) {
    // The host goes first because the copy uses its StartTime, so that both processes count from
    // the same moment. Without an answer, the copy forges nothing.
    const auto answer = m_line.Ask<CmdStartSmithingProcessDesc>([&](auto& wish) {
        wish.BalanceID = recipe.ID;
        wish.MainMaterialQuality = recipe.MainMaterialQuality();
    });
    if (answer) m_owner.Smithy().StartProductionProcess(recipe, answer->StartTime, 0);
}
void HostClient::ForgeAnew(const RecipeDesc& recipe, const EquipmentItemDesc& item) {
    // The host is told which item to reforge by its DBID, and gets no recipe number as it does in
    // Forge.
    const auto answer = m_line.Ask<CmdStartReforgingProcessDesc>([&](auto& wish) {
        wish.ItemID = item.DBID;
        wish.MainMaterialQuality = recipe.MainMaterialQuality();
        wish.GlyphBalanceID = NoEffect;
    });
    if (answer) m_owner.Smithy().StartReforgingProcess(recipe, item, answer->StartTime, 0);
}
void HostClient::FinishForging(int32_t place) {
    // The index stays valid for the message, since so far the process is finished in the copy but
    // not on the host.
    m_owner.Smithy().Processes()[place]->FinishInstantly(false);
    const auto answer =
        m_line.Await<CmdFinishProductionProcessInstantlyAnswerDesc, CmdFinishProductionProcessInstantlyDesc>(
            [&](auto& wish) {
                wish.BuildingType = VillageBuildingType::Smithy;
                wish.ProcessIndex = place;
            });
    if (answer) m_owner.ChangeResourceCount(answer->ResourceType, -answer->ResourceCount, {});
}
void HostClient::CancelForging(int32_t place) {
    const int32_t paid = m_owner.Smithy().Processes()[place]->Cost();
    IPlayersClient::CancelForging(place);
    const auto answer = m_line.Await<CmdSmithingProcessCancelledDesc, CmdCancelProductionProcessDesc>([&](auto& wish) {
        wish.BuildingType = VillageBuildingType::Smithy;
        wish.ProcessIndex = place;
    });
    if (!answer) return;
    EXPECT_LT(answer->ReturnedResourceCount, paid);
    // Money and materials both come from the answer, so the cancellation above must not refund
    // anything itself, or the copy would have it twice.
    m_owner.ChangeResourceCount(ResourceType::Silver, answer->ReturnedResourceCount, {});
    m_owner.InventoryJunk->AddMaterials(answer->ReturnedMaterials);
}
void HostClient::MakeGlyph(CharacterEffectType glyph) {
    // Asks first, because the host can also refuse with an answer that gives a reason.
    const auto answer = m_line.Ask<CmdStartRunespellProcessDesc>([&](auto& wish) {
        wish.BalanceID = int32_t(glyph);
        wish.Count = 1;
    });
    if (!answer) return;
    // ASSERT_EQ leaves the method when it fails, so the copy makes no glyph that the host has
    // refused.
    ASSERT_EQ(answer->DisallowReason, NotAllowedToStartRunespellReason::Undefined);
    IPlayersClient::MakeGlyph(glyph);
}
void HostClient::TakeGlyphApart(const VillageGlyph& glyph) {
    const CharacterEffectType type = glyph.BalanceID(); // the last one deletes the object
    IPlayersClient::TakeGlyphApart(glyph);
    const auto answer =
        m_line.Await<CmdDestroyGlyphAnswerDesc, CmdDestroyGlyphDesc>([&](auto& wish) { wish.GlyphBalanceID = type; });
    // The host says which runes come back, and the copy adds just these.
    if (answer) m_owner.InventoryJunk->AddRunes(answer->ReturnedRunes);
}
void HostClient::SetLocketGlyph(int32_t place, const Ref<VillageGlyph>& glyph) {
    IPlayersClient::SetLocketGlyph(place, glyph);
    m_line.Send<CmdSetGlyphDesc>([&](auto& wish) {
        wish.SlotID = place;
        // The glyph is dereferenced, so a place cannot be emptied by passing null.
        wish.GlyphType = glyph->BalanceID();
    });
}
void HostClient::OpenChest(int32_t level) {
    // The host decides what the chest contains. The copy opens it after the answer and takes the
    // same content, so that the two villages stay equal.
    const auto answer = m_line.Ask<CmdCollectVidezevudOfferingsDesc>([&](auto& wish) { wish.ChestLevel = level; });
    if (!answer) return;
    IPlayersClient::OpenChest(level);
    m_owner.Videzevud().CollectChestContent(answer->CollectedChest);
}

// ---- Heroes and items

void HostClient::SendAway(int32_t hero) {
    IPlayersClient::SendAway(hero);
    m_line.Send<CmdDeleteCharacterDesc>([&](auto& wish) { wish.CharacterDBID = hero; });
}
void HostClient::BuyRoom(bool onDrakkar) {
    IPlayersClient::BuyRoom(onDrakkar);
    m_line.Send<CmdBuyCharactersCountDesc>([&](auto& wish) { wish.IsDrakkarSlot = onDrakkar; });
}
void HostClient::Move(const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar) {
    IPlayersClient::Move(toDrakkar, fromDrakkar);
    // Both lists go in one message, so that the host can judge an exchange as a whole. In two
    // steps, the first could fail for lack of room.
    m_line.Send<CmdMoveCharactersDesc>([&](auto& wish) {
        wish.CharactersToDrakkar = toDrakkar;
        wish.CharactersFromDrakkar = fromDrakkar;
    });
}
void HostClient::ChooseRaid(int32_t raid) {
    IPlayersClient::ChooseRaid(raid);
    m_line.Send<CmdSetRaidProgressDesc>([&](auto& wish) { wish.RaidBalanceID = raid; });
}
void HostClient::PutOn(CharacterDesc& hero, const EquipmentItemDesc& item, CharacterSlotType slot) {
    // Kept before the change, so that the item is not read after it has been put on. The hero is
    // still read afterwards and must stay valid.
    const int32_t id = item.DBID;
    IPlayersClient::PutOn(hero, item, slot);
    m_line.Send<CmdEquipItemDesc>([&](auto& wish) {
        wish.CharacterDBID = hero.DBID;
        wish.ItemDBID = id;
        wish.Slot = slot;
    });
}
void HostClient::TakeApart(const EquipmentItemDesc& item) {
    const int32_t id = item.DBID;
    // Removes the item without IPlayersClient::TakeApart, as materials and money come from the
    // host's answer. The reference must not be used after this, only the id.
    m_village.DestroyItem(id);
    const auto answer = m_line.Await<CmdDestroyEquipmentItemAnswerDesc, CmdDestroyEquipmentItemDesc>(
        [&](auto& wish) { wish.ItemDBID = id; });
    if (!answer) return;
    m_owner.InventoryJunk->AddMaterials(answer->ReturnedMaterials);
    m_owner.ChangeResourceCount(answer->ReturnedResoucesType, answer->ReturnedResourceCount, {});
}

// ---- Trade

void HostClient::BuySack(CraftingResourceType kind, SackStoreType size) {
    IPlayersClient::BuySack(kind, size);
    // No answer is awaited: the copy has already paid by the shared rules, and a refusal shows up
    // later as a closed line.
    m_line.Send<CmdBuyResourcesDesc>([&](auto& wish) {
        wish.CraftingResourceType = kind;
        wish.Type = size;
    });
}
void HostClient::BuyHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head) {
    IPlayersClient::BuyHead(head);
    m_line.Send<CmdBuyDrakkarHeadDesc>([&](auto& wish) { wish.HeadType = head->Type; });
}
void HostClient::SetHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head) {
    IPlayersClient::SetHead(head);
    m_line.Send<CmdSetupDrakkarHeadDesc>([&](auto& wish) { wish.HeadType = head->Type; });
}
void HostClient::BuyRing(const VIPRingDesc& ring) {
    IPlayersClient::BuyRing(ring);
    m_line.Send<CmdBuyRingDesc>([&](auto& wish) { wish.RingType = ring.RingType; });
}
void HostClient::WearRing(const VIPRingDesc& ring) {
    // Copied first, so that the ring is not read after the copy has changed its rings.
    const auto type = ring.RingType;
    IPlayersClient::WearRing(ring);
    m_line.Send<CmdSetupRingDesc>([&](auto& wish) { wish.RingType = type; });
}
void HostClient::LookAtOffer(PersonalOfferType offer) {
    IPlayersClient::LookAtOffer(offer);
    m_line.Send<CmdViewPersonalOfferDesc>([&](auto& wish) { wish.Type = offer; });
}
void HostClient::ChangeGold(int32_t silver) {
    // Question and answer have the same type. Await adds its handler before it sends, so the reply
    // is not missed, and the copy converts the amount that the reply names.
    const auto answer = m_line.Await<CmdConvertResourceDesc, CmdConvertResourceDesc>([&](auto& wish) {
        wish.ResourceConversionPair = ResourceConversionPair::SilverForGold;
        wish.TargetResourceAmount = silver;
    });
    if (answer) IPlayersClient::ChangeGold(answer->TargetResourceAmount);
}
void HostClient::Exchange(int32_t amount, CraftingCurrencyType from, CraftingCurrencyType to) {
    // This request goes over the web instead of the line. The host replies with a quoted word, so
    // the copy's result gets quotes too. The copy's own exchange runs inside the comparison, after
    // the host's.
    const auto answer = AskWeb("exchange-resources?amount=" + std::to_string(amount) + "&from=" + base::EnumText(from) +
                               "&to=" + base::EnumText(to));
    EXPECT_EQ(base::AsText(answer.Body), '"' + base::EnumText(m_village.Exchange(amount, from, to)) + '"');
}
void HostClient::BuyPremiumTime(const PremiumAccountPurchaseDesc& offer) {
    IPlayersClient::BuyPremiumTime(offer);
    m_line.Send<CmdPurchasePremiumTimeDesc>([&](auto& wish) { wish.PurchaseDescID = offer.ID; });
}
void HostClient::BuyEmote(SmileyType emote) {
    // Null means that the connection has ended, and then the copy does not buy the emote either.
    if (m_line.Ask<CmdBuySmileyDesc>([&](auto& wish) { wish.Smiley = emote; })) IPlayersClient::BuyEmote(emote);
}
void HostClient::TakeName(const std::string& name) {
    const auto answer =
        m_line.Await<CmdChangeNameAnswerDesc, CmdChangeNameDesc>([&](auto& wish) { wish.NewName = name; });
    if (!answer) return;
    // After a refusal the copy keeps its old name. Otherwise it takes both the name and the price
    // from the answer.
    ASSERT_EQ(answer->Answer, TextMessage::None);
    m_village.ChangeName(answer->NewName, answer->CostResourceType, answer->Cost, false);
}

// ---- Rewards

void HostClient::Train() {
    // This logged event tells the host that a training battle has ended. Ask waits for the reply
    // before the copy trains, but the reply itself is not used.
    m_line.Ask<CmdLogEventDesc>([](auto& event) { event.LogEventData.EventName = TrainingBattles::EventOfEnd; });
    IPlayersClient::Train();
}
void HostClient::TakeTaskReward(int32_t task) {
    // The message leaves first and the copy follows without waiting for the host.
    m_line.Send<CmdTakeTaskRewardDesc>([&](auto& wish) { wish.TaskID = task; });
    IPlayersClient::TakeTaskReward(task);
}
void HostClient::WatchAdvert(int32_t number) {
    // Two steps for the host: the advert is watched, then its reward is collected. The order has
    // to stay, since the reward depends on the watching.
    m_line.Send<CmdWatchAdStreakDesc>([&](auto& wish) { wish.Index = number; });
    m_line.Send<CmdCollectAdStreakRewardDesc>([&](auto& wish) { wish.Index = number; });
    IPlayersClient::WatchAdvert(number);
}
void HostClient::HastenBuilding(VillageBuilding& building) {
    // The lambda runs inside Send, so the message is filled before the copy hastens the building.
    m_line.Send<CmdSpeedUpUpgradeForAdDesc>([&](auto& wish) { wish.BuildingType = building.BuildingType(); });
    IPlayersClient::HastenBuilding(building);
    m_village.AdvertisementViewed(0);
}
void HostClient::HastenSmith(int32_t place) {
    // As for a building, the message is sent first, while the process still has this index in the
    // copy.
    m_line.Send<CmdSpeedUpCraftForAdDesc>([&](auto& wish) {
        wish.BuildingType = VillageBuildingType::Smithy;
        wish.ProcessId = place;
    });
    IPlayersClient::HastenSmith(place);
    m_village.AdvertisementViewed(0);
}

}
