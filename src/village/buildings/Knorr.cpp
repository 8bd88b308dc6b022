#include "village/buildings/Knorr.h"

#include "core/diagnostics/Assert.h"
#include "core/diagnostics/Guards.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "game/data/kinds/PlayerLooks.h"
#include "game/data/metagame/GroupsAndMail.h"
#include "game/data/util/ZRRandomUtils.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/VillageController.h"
#include "village/items/InventoryJunk.h"
#include "village/session/Amounts.h"
#include "village/trade/StoreController.h"

using BX::Core::Assert;
using BX::Core::Int32Guard;
using BX::Core::RandomUtils;
using ZR::MetagameService::IsVIPRing;
using ZR_Core::Managers::BalanceManager;

static const StoreSettingsDesc& Store() { return Rules().StoreSettings; }

void Knorr::Init(const VillageBuildingDesc& desc, ::VillageController& controller) {
    VillageBuilding::Init(desc, controller);
    const auto& knorr = static_cast<const KnorrDesc&>(desc);
    SetMaterialsSackCount(knorr.MaterialsSackCount);
    SetRunesSackCount(knorr.RunesSackCount);

    const auto& balance = BalanceManager::Instance();
    for (const DrakkarHeadType type : knorr.OwnedHeadTypes) {
        if (const auto head =
                FindRecord(balance.DrakkarHeads, [=](const auto& candidate) { return candidate.Type == type; }))
            m_ownedHeads.Add(head);
        else
            m_unknownHeads.Add(type);
    }
    for (const VIPRingType type : knorr.OwnedRingTypes) {
        if (!IsVIPRing(type)) { // given at an event, and not in the balance
            m_ownedRings.Add({.RingType = type});
            continue;
        }
        const int32_t countBefore = m_ownedRings.Count();
        for (const auto& [status, rings] : balance.VIPRings)
            if (const auto* ring =
                    rings->VIPRings.Find([=](const auto& candidate) { return candidate.RingType == type; }))
                m_ownedRings.Add(*ring);
        if (m_ownedRings.Count() == countBefore) m_unknownRings.Add(type);
    }
    m_currentRingType = knorr.CurrentRingType;
}

void Knorr::DeInit() {
    m_currentRingType = VIPRingType::Default;
    m_ownedRings.Clear();
    m_ownedHeads.Clear();
    m_unknownRings.Clear();
    m_unknownHeads.Clear();
    SetRunesSackCount(0);
    SetMaterialsSackCount(0);
    VillageBuilding::DeInit();
}

void Knorr::Pack(VillageBuildingDesc& desc) const {
    VillageBuilding::Pack(desc);
    auto& knorr = static_cast<KnorrDesc&>(desc);
    knorr.MaterialsSackCount = m_materialsSackCount;
    knorr.RunesSackCount = m_runesSackCount;
    knorr.OwnedHeadTypes = m_ownedHeads.ConvertAll([](const auto& head) { return head->Type; });
    knorr.OwnedHeadTypes.AddRange(m_unknownHeads);
    knorr.OwnedRingTypes.Clear();
    for (const VIPRingType type : OwnedRingTypes())
        if (!knorr.OwnedRingTypes.Contains(type))
            knorr.OwnedRingTypes.Add(type); // the list has a ring once for each VIP status that sells it, see Init
    knorr.OwnedRingTypes.AddRange(m_unknownRings);
    knorr.CurrentRingType = m_currentRingType;
}

// ---- Sacks

struct Knorr::SackTypeInfo {
    CraftingResourceType Type;
    ResourceChangeReason Reason;
    int32_t Knorr::*Count;
    ActionNative<Knorr&> Knorr::*EventCountChanged;
};
constexpr Knorr::SackTypeInfo Knorr::SackTypeInfos[] = {
    {CraftingResourceType::Material, ResourceChangeReason::BuyMaterialSacks, &Knorr::m_materialsSackCount,
     &Knorr::EventMaterialsSacksCountChanged},
    {CraftingResourceType::Rune, ResourceChangeReason::BuyRuneSacks, &Knorr::m_runesSackCount,
     &Knorr::EventRunesSacksCountChanged},
};

/// Returns null and logs an error for a resource that isn't sold in sacks.
const Knorr::SackTypeInfo* Knorr::FindSackTypeInfo(CraftingResourceType type) {
    const auto* info = std::ranges::find(SackTypeInfos, type, &SackTypeInfo::Type);
    if (info != std::end(SackTypeInfos)) return info;
    Assert::Throw("Unknown resource type: " + base::EnumText(type));
    return nullptr;
}

void Knorr::SetMaterialsSackCount(int32_t count) {
    if (std::exchange(m_materialsSackCount, count) != count) EventMaterialsSacksCountChanged.SafeInvoke(*this);
}
void Knorr::SetRunesSackCount(int32_t count) {
    if (std::exchange(m_runesSackCount, count) != count) EventRunesSacksCountChanged.SafeInvoke(*this);
}

bool Knorr::IsBuyResourcesSacksAllowed(CraftingResourceType resourceType, SackStoreType type) const {
    if (!FindSackTypeInfo(resourceType)) return false;
    const SackStoreDesc& sacks = VillageController().StoreController->GetDesc(resourceType, type);
    return VillageController().HasResourceCount(sacks.ResourceType, sacks.Cost);
}

void Knorr::BuyResourcesSacks(CraftingResourceType resourceType, SackStoreType type) {
    const SackTypeInfo* info = FindSackTypeInfo(resourceType);
    if (!info) return;
    const SackStoreDesc& sacks = VillageController().StoreController->GetDesc(resourceType, type);
    VillageController().ChangeResourceCount(sacks.ResourceType, -sacks.Cost, info->Reason, base::EnumText(type),
                                            base::ToText(sacks.Count));
    this->*info->Count = SaturatingAdd(this->*info->Count, sacks.Count);
    (this->*info->EventCountChanged).SafeInvoke(*this);
    EventResourcesSackBought.SafeInvoke(sacks);
}

bool Knorr::IsUnpackResourcesSacksAllowed(CraftingResourceType resourceType, int32_t count) const {
    if (count <= 0) return false;
    const SackTypeInfo* info = FindSackTypeInfo(resourceType);
    return info && this->*info->Count >= count;
}

/// Picks a random count for each sack and returns the sum.
static int32_t DrawTotal(int32_t sacks, const MinMaxCount& perSack) {
    int32_t sum = 0;
    for (int32_t i = 0; i < sacks; ++i) sum += ZR_Core::Utils::ZRRandomUtils::Draw(perSack);
    return sum;
}

BXList<MaterialDesc> Knorr::UnpackMaterialsSacks(int32_t count) {
    Int32Guard::ShouldNotBeNegative(count, "count");
    const int32_t brilliant = DrawTotal(count, Store().BrilliantMaterialsCount);
    const int32_t ordinary = DrawTotal(count, Store().OrdinaryMaterialsCount);
    const int32_t trash = count * Store().MaterialsInSack - ordinary - brilliant;
    const std::pair<MaterialQuality, int32_t> counts[] = {{MaterialQuality::Brilliant, brilliant},
                                                          {MaterialQuality::Ordinary, ordinary},
                                                          {MaterialQuality::Trash, trash}};

    BXList<MaterialDesc> materials;
    const auto types = base::EnumValues<MaterialType>();
    for (const auto& [quality, total] : counts) {
        const auto shares = RandomUtils::GetRandomDistribution(static_cast<int32_t>(std::size(types)), total);
        for (size_t i = 0; i < shares.size(); ++i)
            if (shares[i] > 0) materials.Add({.Type = types[i], .Quality = quality, .Count = shares[i]});
    }
    SetMaterialsSackCount(m_materialsSackCount - count);
    InventoryJunk().AddMaterials(materials);
    return materials;
}

BXList<RuneDesc> Knorr::UnpackRunesSacks(int32_t count) {
    Int32Guard::ShouldNotBeNegative(count, "count");
    const int32_t legendary = DrawTotal(count, Store().LegendaryRunesCount);
    const int32_t special = DrawTotal(count, Store().SpecialRunesCount);
    const int32_t ordinary = std::max(count * Store().RunesInSack - special - legendary, 0);
    BXList<RuneDesc> runes{
        {RuneType::Legendary, legendary}, {RuneType::Special, special}, {RuneType::Ordinary, ordinary}};
    runes.RemoveAll([](const RuneDesc& rune) { return rune.Count == 0; });
    SetRunesSackCount(m_runesSackCount - count);
    InventoryJunk().AddRunes(runes);
    return runes;
}

// ---- Figureheads

bool Knorr::IsHeadOwned(const DrakkarHeadBalanceDesc& head) const {
    return m_ownedHeads.Exists([&](const auto& owned) { return owned->Type == head.Type; });
}

bool Knorr::IsBuyDrakkarHeadAllowed(const DrakkarHeadBalanceDesc& head, NotAllowedToBuyHeadReason& reason) const {
    if (VillageController().Drakkar().Level() < head.MinDrakkarLevel)
        return reason = NotAllowedToBuyHeadReason::DrakkarLevelTooLow, false;
    if (!VillageController().HasResourceCount(head.CostResourceType, head.Cost))
        return reason = NotAllowedToBuyHeadReason::NotEnoughMoney, false;
    return true;
}

bool Knorr::CanBuy(const DrakkarHeadBalanceDesc& head) const {
    NotAllowedToBuyHeadReason reason{};
    return !IsHeadOwned(head) && IsBuyDrakkarHeadAllowed(head, reason);
}

void Knorr::BuyDrakkarHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head, bool needSave) {
    VillageController().ChangeResourceCount(head->CostResourceType, -head->Cost, ResourceChangeReason::BuyDrakkarHead,
                                            base::EnumText(head->Type));
    m_ownedHeads.Add(head);
    EventDrakkarHeadBought.SafeInvoke(*head, needSave);
}

// ---- Rings

BXList<VIPRingType> Knorr::OwnedRingTypes() const {
    return m_ownedRings.ConvertAll([](const VIPRingDesc& ring) { return ring.RingType; });
}
bool Knorr::IsRingOwned(const VIPRingDesc& ring) const { return OwnedRingTypes().Contains(ring.RingType); }

bool Knorr::IsBuyRingAllowed(VIPStatus status, const VIPRingDesc& ring, NotAllowedToBuyRingReason& reason) const {
    if (VillageController().VIPPoints() < BalanceManager::Instance().VIPStatuses[status]->VIPPointsCount)
        return reason = NotAllowedToBuyRingReason::VIPStatusTooLow, false;
    if (!VillageController().HasResourceCount(ring.CostResourceType, ring.Cost))
        return reason = NotAllowedToBuyRingReason::NotEnoughMoney, false;
    return true;
}

bool Knorr::CanBuy(VIPStatus status, const VIPRingDesc& ring) const {
    NotAllowedToBuyRingReason reason{};
    return !IsRingOwned(ring) && IsBuyRingAllowed(status, ring, reason);
}

void Knorr::BuyRing(const VIPRingDesc& ring) {
    AddRing(ring);
    VillageController().ChangeResourceCount(ring.CostResourceType, -ring.Cost, ResourceChangeReason::BuyRing,
                                            base::EnumText(ring.RingType));
    EventRingBought.SafeInvoke(ring);
}

void Knorr::AddRing(const VIPRingDesc& ring) {
    if (IsRingOwned(ring)) return; // a special event may give the same ring again
    m_ownedRings.Add(ring);
    std::ranges::sort(m_ownedRings, {}, &VIPRingDesc::RingType);
    EventRingAdded.SafeInvoke(ring);
}

bool Knorr::CanWear(VIPRingType ring) const { return ring == VIPRingType::Default || OwnedRingTypes().Contains(ring); }

void Knorr::SetCurrentRing(const VIPRingDesc& ring) {
    m_currentRingType = ring.RingType;
    EventRingSetup.SafeInvoke(m_currentRingType);
}
