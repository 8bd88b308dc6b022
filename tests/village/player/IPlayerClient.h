#pragma once

#include "game/balance/BalanceManager.h"
#include "village/Forward.h"

/// Carries out the actions of a player. TestHost decides the results itself; the other implementations send messages
/// to a real host.
class IPlayerClient {
public:
    explicit IPlayerClient(VillageSessionBase& village);
    virtual ~IPlayerClient() = default;

    // ---- Actions for which the host creates something or makes a random choice

    /// Plays a battle and applies its results.
    virtual void Fight() = 0;
    virtual void Hire(const StoreCharacterInfo& hero) = 0;
    virtual void ThrowDice(int32_t hero) = 0;
    virtual void UnpackSacks(CraftingResourceType type, int32_t count) = 0;
    virtual void Enchant(int32_t item, CharacterEffectType glyph) = 0;
    virtual void BuyCard(int32_t storeCard, CardCostType currency) = 0;
    /// The type of `choice` depends on the type of the card.
    virtual void UseCard(int32_t card, const CardDataForApply* choice) = 0;
    virtual void ExchangeDailyTask(int32_t task) = 0;
    virtual void JoinChallenge(int32_t challenge) = 0;

    // ---- Actions that the client's copy of the village carries out immediately

    virtual void StartUpgrade(VillageBuilding& building);
    virtual void FinishUpgrade(VillageBuilding& building);
    virtual void CancelUpgrade(VillageBuilding& building);
    virtual void BuySmith();
    virtual void Forge(const RecipeDesc& recipe);
    virtual void Reforge(const RecipeDesc& recipe, const EquipmentItemDesc& item);
    virtual void FinishForging(int32_t processIndex);
    virtual void CancelForging(int32_t processIndex);
    virtual void MakeGlyph(CharacterEffectType glyph);
    virtual void ScrapGlyph(const VillageGlyph& glyph);
    virtual void SetLocketGlyph(int32_t index, const base::Ref<VillageGlyph>& glyph);
    virtual void OpenChest(int32_t level);

    virtual void Dismiss(int32_t hero);
    virtual void BuyHeroSlot(bool onDrakkar);
    virtual void MoveHeroes(const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar);
    virtual void ChooseRaid(int32_t raid);
    virtual void EquipItem(CharacterDesc& hero, const EquipmentItemDesc& item, CharacterSlotType slot);
    /// Gives back some of its materials.
    virtual void ScrapItem(const EquipmentItemDesc& item);

    virtual void BuySack(CraftingResourceType type, SackStoreType size);
    virtual void BuyHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head);
    virtual void SetHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head);
    virtual void BuyRing(const VIPRingDesc& ring);
    virtual void EquipRing(const VIPRingDesc& ring);
    virtual void MarkOfferSeen(PersonalOfferType offer);
    virtual void ExchangeGold(int32_t silver); ///< buys this much silver
    virtual void Exchange(int32_t amount, CraftingCurrencyType from, CraftingCurrencyType to);
    virtual void BuyPremiumTime(const PremiumAccountPurchaseDesc& offer);
    virtual void BuyEmote(SmileyType emote);
    virtual void ChooseName(const std::string& name);

    virtual void FinishTraining(); ///< plays a battle against bots to its end
    virtual void ClaimTaskReward(int32_t task);
    /// Watches the advert with this number and collects its reward.
    virtual void WatchAdvert(int32_t number);
    // Speed-ups, for which the player watches an advert.
    virtual void SpeedUpUpgrade(VillageBuilding& building);
    virtual void SpeedUpForging(int32_t processIndex);

protected:
    VillageSessionBase& m_village;
    VillageController& m_owner;
};
