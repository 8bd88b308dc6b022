#pragma once

#include "game/balance/BalanceRecords.h"
#include "game/data/balance/StoreBalance.h"
#include "game/data/balance/VillageBalance.h"
#include "game/data/kinds/VillageTypes.h"
#include "village/buildings/VillageBuilding.h"

/// The trader's ship, which sells sacks and rings. Cards and equipment are in the trader's store.
class Knorr : public VillageBuilding {
public:
    INNER_ENUM(NotAllowedToBuyHeadReason, int32_t, Undefined, NotEnoughMoney, DrakkarLevelTooLow)
    INNER_ENUM(NotAllowedToBuyRingReason, int32_t, Undefined, NotEnoughMoney, VIPStatusTooLow)

    Knorr() : VillageBuilding(VillageBuildingType::Knorr) {}

    void Init(const VillageBuildingDesc& desc, ::VillageController& controller) override;
    void DeInit() override;
    void Pack(VillageBuildingDesc& desc) const override;

    // ---- Sacks of materials and of runes

    ActionNative<Knorr&> EventMaterialsSacksCountChanged;
    ActionNative<Knorr&> EventRunesSacksCountChanged;
    ActionNative<const SackStoreDesc&> EventResourcesSackBought;

    int32_t MaterialsSackCount() const { return m_materialsSackCount; }
    void SetMaterialsSackCount(int32_t count);
    int32_t RunesSackCount() const { return m_runesSackCount; }
    void SetRunesSackCount(int32_t count);

    bool IsBuyResourcesSacksAllowed(CraftingResourceType resourceType, SackStoreType type) const;
    void BuyResourcesSacks(CraftingResourceType resourceType, SackStoreType type);
    bool IsUnpackResourcesSacksAllowed(CraftingResourceType resourceType, int32_t count) const;
    // Choose the content of the sacks at random, so only the host calls these functions. Throw AssertionException for a
    // negative count.
    BXList<MaterialDesc> UnpackMaterialsSacks(int32_t count);
    BXList<RuneDesc> UnpackRunesSacks(int32_t count);

    // ---- Figureheads, which players buy in the shipyard

    ActionNative<const DrakkarHeadBalanceDesc&, bool> EventDrakkarHeadBought; ///< passes `needSave`

    const BalanceList<DrakkarHeadBalanceDesc>& OwnedHeads() const { return m_ownedHeads; }
    bool IsHeadOwned(const DrakkarHeadBalanceDesc& head) const;
    /// Sets `reason` if the result is false.
    bool IsBuyDrakkarHeadAllowed(const DrakkarHeadBalanceDesc& head, NotAllowedToBuyHeadReason& reason) const;
    /// Also checks that the player doesn't have the figurehead yet.
    bool CanBuy(const DrakkarHeadBalanceDesc& head) const;
    /// `needSave` has no effect. It is only passed to EventDrakkarHeadBought.
    void BuyDrakkarHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head, bool needSave);

    // ---- Rings

    ActionNative<const VIPRingDesc&> EventRingBought;
    ActionNative<const VIPRingDesc&> EventRingAdded; ///< raised for bought and given rings
    ActionNative<VIPRingType> EventRingSetup;        ///< the ring that the player now wears

    const BXList<VIPRingDesc>& OwnedRings() const { return m_ownedRings; } ///< sorted by type
    BXList<VIPRingType> OwnedRingTypes() const;
    bool IsRingOwned(const VIPRingDesc& ring) const;
    VIPRingType CurrentRingType() const { return m_currentRingType; }
    /// Sets `reason` if the result is false.
    bool IsBuyRingAllowed(VIPStatus status, const VIPRingDesc& ring, NotAllowedToBuyRingReason& reason) const;
    /// Also checks that the player doesn't have the ring yet.
    bool CanBuy(VIPStatus status, const VIPRingDesc& ring) const;
    void BuyRing(const VIPRingDesc& ring);
    void AddRing(const VIPRingDesc& ring);
    /// Always true for the default value, which stands for no ring.
    bool CanWear(VIPRingType ring) const;
    void SetCurrentRing(const VIPRingDesc& ring);

private:
    struct SackTypeInfo;
    static const SackTypeInfo SackTypeInfos[];
    static const SackTypeInfo* FindSackTypeInfo(CraftingResourceType type);

    static constexpr int32_t Unknown = std::numeric_limits<int32_t>::min(); // makes Init raise both count events
    int32_t m_materialsSackCount = Unknown;
    int32_t m_runesSackCount = Unknown;
    BalanceList<DrakkarHeadBalanceDesc> m_ownedHeads;
    BXList<VIPRingDesc> m_ownedRings;
    VIPRingType m_currentRingType{};
    // Owned figureheads and rings that are currently missing from the balance.
    BXList<DrakkarHeadType> m_unknownHeads;
    BXList<VIPRingType> m_unknownRings;
};
