/*
 * Plays a player's actions against a real host while keeping the client's own copy of the village
 * in step with it. Where the copy can work out the result alone, it changes at once and a message
 * follows, or goes just ahead, with no wait for a reply. Where the host decides a price, refund,
 * start time or chest content, the action waits and books what the answer says. An answer is null
 * when the connection ends first, and most actions then skip whatever depended on it. Refunds and
 * refusals are checked with test expectations along the way.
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
#include "servers/village/HostClient.h"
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

// Actions that follow the rules shared by client and host. Most call the same function of IPlayerClient, which changes
// the client's copy of the village. The others change the copy themselves.

namespace GameServers::test {

using namespace ZR_MultiplayerCore;
using base::Ref;

// ---- Buildings

void BareClient::StartUpgrade(VillageBuilding& building) {
    // Nothing waits for the host here, so a refusal doesn't show in this call; the copy has
    // already started the upgrade.
    IPlayerClient::StartUpgrade(building);
    m_serverConnection.Send<CmdUpgradeBuildingDesc>([&](auto& request) {
        request.Time = GameTime();
        request.BuildingType = building.BuildingType();
    });
}
void BareClient::FinishUpgrade(VillageBuilding& building) {
    building.UpgradeProcess()->FinishInstantly(/*changeMoney*/ false); // the host's answer contains the price
    // SendAndWait adds its one-off handler before it sends, so even an immediate answer is caught.
    const auto answer = m_serverConnection.SendAndWait<CmdInstantFinishUpgradeAnswerDesc, CmdInstantFinishUpgradeDesc>(
        [&](auto& request) { request.BuildingType = building.BuildingType(); });
    // The answer holds the price as a positive count, hence the minus: a price of 50 changes the
    // copy by -50. Without an answer the upgrade stays finished in the copy, but nothing is paid.
    if (answer) m_owner.ChangeResourceCount(answer->ResourceType, -answer->ResourceCount, {});
}
void BareClient::CancelUpgrade(VillageBuilding& building) {
    // Read before the cancel, because the process can't be relied on afterwards.
    const int32_t paid = building.UpgradeProcess()->Cost();
    // The copy gives nothing back by itself. The refund is booked below from the host's answer,
    // and would count twice if this were true.
    building.CancelUpgrade(/*changeResources*/ false);
    const auto answer = m_serverConnection.SendAndWait<CmdCancelUpgradeAnswerDesc, CmdCancelUpgradeDesc>(
        [&](auto& request) { request.BuildingType = building.BuildingType(); });
    if (!answer) return;
    // A cancel must cost something: after paying 100, a refund of 99 passes and 100 fails. A
    // failed EXPECT doesn't leave the function, so the refund is still booked and the copy keeps
    // following the host.
    EXPECT_LT(answer->ReturnedResourceCount, paid);
    m_owner.ChangeResourceCount(answer->ReturnedResourceType, answer->ReturnedResourceCount, {});
}
void BareClient::BuySmith() {
    IPlayerClient::BuySmith();
    m_serverConnection.Send<CmdBuySmithDesc>();
}
void BareClient::Forge(const RecipeDesc& recipe) {
    // The host is asked first because its answer holds the start time. The copy then starts its
    // process with that same time, so both sides agree on when it ends. Without an answer nothing
    // starts in the copy.
    const auto answer = m_serverConnection.SendRequest<CmdStartSmithingProcessDesc>([&](auto& request) {
        request.BalanceID = recipe.ID;
        request.MainMaterialQuality = recipe.MainMaterialQuality();
    });
    if (answer) m_owner.Smithy().StartProductionProcess(recipe, answer->StartTime, /*discount*/ 0);
}
void BareClient::Reforge(const RecipeDesc& recipe, const EquipmentItemDesc& item) {
    const auto answer = m_serverConnection.SendRequest<CmdStartReforgingProcessDesc>([&](auto& request) {
        // The host gets only the item's ID and the material quality, while the copy needs the
        // whole recipe and item.
        request.ItemID = item.DBID;
        request.MainMaterialQuality = recipe.MainMaterialQuality();
        // Fixed, as this action has no parameter for a glyph.
        request.GlyphBalanceID = NoEffect;
    });
    if (answer) m_owner.Smithy().StartReforgingProcess(recipe, item, answer->StartTime, /*discount*/ 0);
}
void BareClient::FinishForging(int32_t processIndex) {
    // The index isn't checked, so it must belong to a running process. The host gets the same
    // number, so both sides must hold their processes in the same order.
    m_owner.Smithy().Processes()[processIndex]->FinishInstantly(/*changeMoney*/ false);
    const auto answer = m_serverConnection.SendAndWait<CmdFinishProductionProcessInstantlyAnswerDesc,
                                                       CmdFinishProductionProcessInstantlyDesc>([&](auto& request) {
        request.BuildingType = VillageBuildingType::Smithy;
        request.ProcessIndex = processIndex;
    });
    if (answer) m_owner.ChangeResourceCount(answer->ResourceType, -answer->ResourceCount, {});
}
void BareClient::CancelForging(int32_t processIndex) {
    // Must come before the cancel, after which this index may no longer lead to the same process.
    const int32_t paid = m_owner.Smithy().Processes()[processIndex]->Cost();
    IPlayerClient::CancelForging(processIndex);
    const auto answer = m_serverConnection.SendAndWait<CmdSmithingProcessCancelledDesc, CmdCancelProductionProcessDesc>(
        [&](auto& request) {
            request.BuildingType = VillageBuildingType::Smithy;
            request.ProcessIndex = processIndex;
        });
    if (!answer) return;
    EXPECT_LT(answer->ReturnedResourceCount, paid);
    // Unlike for a cancelled upgrade, the currency isn't taken from the answer: the refund is
    // booked as silver. Materials come back separately.
    m_owner.ChangeResourceCount(ResourceType::Silver, answer->ReturnedResourceCount, {});
    m_owner.InventoryJunk->AddMaterials(answer->ReturnedMaterials);
}
void BareClient::MakeGlyph(CharacterEffectType glyph) {
    const auto answer = m_serverConnection.SendRequest<CmdStartRunespellProcessDesc>([&](auto& request) {
        // The glyph type's numeric value is its balance ID.
        request.BalanceID = int32_t(glyph);
        request.Count = 1;
    });
    if (!answer) return;
    // A refusal arrives as a normal answer with a reason, not as null. ASSERT_EQ returns from the
    // function on a mismatch, so a refused glyph is never made in the copy.
    ASSERT_EQ(answer->DisallowReason, NotAllowedToStartRunespellReason::Undefined);
    IPlayerClient::MakeGlyph(glyph);
}
void BareClient::ScrapGlyph(const VillageGlyph& glyph) {
    const CharacterEffectType type = glyph.BalanceID(); // the object is deleted with the last glyph of its type
    IPlayerClient::ScrapGlyph(glyph);
    const auto answer = m_serverConnection.SendAndWait<CmdDestroyGlyphAnswerDesc, CmdDestroyGlyphDesc>(
        [&](auto& request) { request.GlyphBalanceID = type; });
    // The copy takes the number of runes from the host instead of working it out.
    if (answer) m_owner.InventoryJunk->AddRunes(answer->ReturnedRunes);
}
void BareClient::SetLocketGlyph(int32_t index, const Ref<VillageGlyph>& glyph) {
    // The glyph must not be null, since its ID is read for the message after this call.
    IPlayerClient::SetLocketGlyph(index, glyph);
    m_serverConnection.Send<CmdSetGlyphDesc>([&](auto& request) {
        request.SlotID = index;
        request.GlyphType = glyph->BalanceID();
    });
}
void BareClient::OpenChest(int32_t level) {
    // The host determines what the chest holds, so the copy can't open it before the answer is
    // there. It then opens the chest by the shared rules and collects exactly the content that the
    // host sent.
    const auto answer = m_serverConnection.SendRequest<CmdCollectVidezevudOfferingsDesc>(
        [&](auto& request) { request.ChestLevel = level; });
    if (!answer) return;
    IPlayerClient::OpenChest(level);
    m_owner.Videzevud().CollectChestContent(answer->CollectedChest);
}

// ---- Heroes and items

void BareClient::Dismiss(int32_t hero) {
    IPlayerClient::Dismiss(hero);
    m_serverConnection.Send<CmdDeleteCharacterDesc>([&](auto& request) { request.CharacterDBID = hero; });
}
void BareClient::BuyHeroSlot(bool onDrakkar) {
    IPlayerClient::BuyHeroSlot(onDrakkar);
    m_serverConnection.Send<CmdBuyCharactersCountDesc>([&](auto& request) { request.IsDrakkarSlot = onDrakkar; });
}
void BareClient::MoveHeroes(const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar) {
    // The lists are read again for the message after this call, so callers must not pass lists
    // that the move itself changes.
    IPlayerClient::MoveHeroes(toDrakkar, fromDrakkar);
    m_serverConnection.Send<CmdMoveCharactersDesc>([&](auto& request) {
        request.CharactersToDrakkar = toDrakkar;
        request.CharactersFromDrakkar = fromDrakkar;
    });
}
void BareClient::ChooseRaid(int32_t raid) {
    IPlayerClient::ChooseRaid(raid);
    m_serverConnection.Send<CmdSetRaidProgressDesc>([&](auto& request) { request.RaidBalanceID = raid; });
}
void BareClient::EquipItem(CharacterDesc& hero, const EquipmentItemDesc& item, CharacterSlotType slot) {
    // Copied first, so that the message doesn't depend on the item object after the copy has
    // changed. The hero is still read afterwards and must outlive the call.
    const int32_t id = item.DBID;
    IPlayerClient::EquipItem(hero, item, slot);
    m_serverConnection.Send<CmdEquipItemDesc>([&](auto& request) {
        request.CharacterDBID = hero.DBID;
        request.ItemDBID = id;
        request.Slot = slot;
    });
}
void BareClient::ScrapItem(const EquipmentItemDesc& item) {
    // The reference may dangle once the item is destroyed in the next line, so only the ID is used
    // from there on.
    const int32_t id = item.DBID;
    m_village.DestroyItem(id);
    const auto answer = m_serverConnection.SendAndWait<CmdDestroyEquipmentItemAnswerDesc, CmdDestroyEquipmentItemDesc>(
        [&](auto& request) { request.ItemDBID = id; });
    if (!answer) return;
    m_owner.InventoryJunk->AddMaterials(answer->ReturnedMaterials);
    m_owner.ChangeResourceCount(answer->ReturnedResoucesType, answer->ReturnedResourceCount, {});
}

// ---- Trade

void BareClient::BuySack(CraftingResourceType type, SackStoreType size) {
    IPlayerClient::BuySack(type, size);
    m_serverConnection.Send<CmdBuyResourcesDesc>([&](auto& request) {
        request.CraftingResourceType = type;
        request.Type = size;
    });
}
void BareClient::BuyHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head) {
    IPlayerClient::BuyHead(head);
    m_serverConnection.Send<CmdBuyDrakkarHeadDesc>([&](auto& request) { request.HeadType = head->Type; });
}
void BareClient::SetHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head) {
    IPlayerClient::SetHead(head);
    m_serverConnection.Send<CmdSetupDrakkarHeadDesc>([&](auto& request) { request.HeadType = head->Type; });
}
void BareClient::BuyRing(const VIPRingDesc& ring) {
    IPlayerClient::BuyRing(ring);
    m_serverConnection.Send<CmdBuyRingDesc>([&](auto& request) { request.RingType = ring.RingType; });
}
void BareClient::EquipRing(const VIPRingDesc& ring) {
    // Taken before the change, so the message doesn't need the ring reference afterwards.
    const auto type = ring.RingType;
    IPlayerClient::EquipRing(ring);
    m_serverConnection.Send<CmdSetupRingDesc>([&](auto& request) { request.RingType = type; });
}
void BareClient::MarkOfferSeen(PersonalOfferType offer) {
    IPlayerClient::MarkOfferSeen(offer);
    m_serverConnection.Send<CmdViewPersonalOfferDesc>([&](auto& request) { request.Type = offer; });
}
void BareClient::ExchangeGold(int32_t silver) {
    // Question and answer have the same message type. The copy exchanges the amount in the answer,
    // not the one asked for, so it follows the host if the two differ.
    const auto answer =
        m_serverConnection.SendAndWait<CmdConvertResourceDesc, CmdConvertResourceDesc>([&](auto& request) {
            request.ResourceConversionPair = ResourceConversionPair::SilverForGold;
            request.TargetResourceAmount = silver;
        });
    if (answer) IPlayerClient::ExchangeGold(answer->TargetResourceAmount);
}
void BareClient::Exchange(int32_t amount, CraftingCurrencyType from, CraftingCurrencyType to) {
    // This exchange goes through a web request instead of the village connection.
    const auto answer = SendWebRequest("exchange-resources?amount=" + std::to_string(amount) +
                                       "&from=" + base::EnumText(from) + "&to=" + base::EnumText(to));
    // The copy's exchange runs inside this check, exactly once, since EXPECT_EQ evaluates its
    // arguments once. The body must be the copy's result as a quoted string: a result with the
    // text Abc must arrive as "Abc", quotes included.
    EXPECT_EQ(base::AsText(answer.Body), '"' + base::EnumText(m_village.Exchange(amount, from, to)) + '"');
}
void BareClient::BuyPremiumTime(const PremiumAccountPurchaseDesc& offer) {
    IPlayerClient::BuyPremiumTime(offer);
    m_serverConnection.Send<CmdPurchasePremiumTimeDesc>([&](auto& request) { request.PurchaseDescID = offer.ID; });
}
void BareClient::BuyEmote(SmileyType emote) {
    // Any answer counts as success, as its content isn't looked at. The copy stays unchanged only
    // if the connection ended first.
    if (m_serverConnection.SendRequest<CmdBuySmileyDesc>([&](auto& request) { request.Smiley = emote; }))
        IPlayerClient::BuyEmote(emote);
}
void BareClient::ChooseName(const std::string& name) {
    const auto answer = m_serverConnection.SendAndWait<CmdChangeNameAnswerDesc, CmdChangeNameDesc>(
        [&](auto& request) { request.NewName = name; });
    if (!answer) return;
    // As with glyphs, a refusal is an answer with a reason, and ends the action before the copy is
    // renamed.
    ASSERT_EQ(answer->Answer, TextMessage::None);
    // Name, currency and price all come from the answer, so the copy books what the host did.
    m_village.ChangeName(answer->NewName, answer->CostResourceType, answer->Cost, /*fromCard*/ false);
}

// ---- Rewards

void BareClient::FinishTraining() {
    // The host counts the battle when it receives this event.
    m_serverConnection.SendRequest<CmdLogEventDesc>(
        [](auto& event) { event.LogEventData.EventName = TrainingBattles::EndEventName; });
    // The answer above is only waited for, not checked, so this also runs if the connection has
    // ended.
    IPlayerClient::FinishTraining();
}
void BareClient::ClaimTaskReward(int32_t task) {
    // Sent before the copy changes, so anything that the change itself may send reaches the host
    // after the claim.
    m_serverConnection.Send<CmdTakeTaskRewardDesc>([&](auto& request) { request.TaskID = task; });
    IPlayerClient::ClaimTaskReward(task);
}
void BareClient::WatchAdvert(int32_t number) {
    // The host gets two messages for one advert, first that it was watched and then that its
    // reward is collected, both with the same number.
    m_serverConnection.Send<CmdWatchAdStreakDesc>([&](auto& request) { request.Index = number; });
    m_serverConnection.Send<CmdCollectAdStreakRewardDesc>([&](auto& request) { request.Index = number; });
    IPlayerClient::WatchAdvert(number);
}
void BareClient::SpeedUpUpgrade(VillageBuilding& building) {
    m_serverConnection.Send<CmdSpeedUpUpgradeForAdDesc>(
        [&](auto& request) { request.BuildingType = building.BuildingType(); });
    // The speed-up and the count of viewed adverts are separate steps in the copy, while the host
    // gets a single message for both.
    IPlayerClient::SpeedUpUpgrade(building);
    m_village.AdvertisementViewed(0); // the type of all adverts
}
void BareClient::SpeedUpForging(int32_t processIndex) {
    m_serverConnection.Send<CmdSpeedUpCraftForAdDesc>([&](auto& request) {
        request.BuildingType = VillageBuildingType::Smithy;
        // This is the same position in the smithy's list that other forging messages call
        // ProcessIndex.
        request.ProcessId = processIndex;
    });
    IPlayerClient::SpeedUpForging(processIndex);
    // The 0 is the advert type, as for upgrades, and has nothing to do with the process index.
    m_village.AdvertisementViewed(0);
}

}
