#pragma once

#include "game/data/kinds/TextMessage.h"
#include "screens/arsenal/Arsenal3dCharacterView.h"
#include "screens/arsenal/ArsenalEquipmentSlot.h"
#include "screens/arsenal/dice/ArsenalCharacterStatsTab.h"
#include "screens/shared/Timers.h"
#include "screens/shared/items/CharacterDescAvatar.h"
#include "screens/shared/prices/Prices.h"
#include "screens/shared/subpanels/VillageSubpanels.h"

/// Shows a character's appearance, equipment and stats. The character belongs to the player or to another player whose
/// statistics are open, or can be hired.
class ArsenalCharacterSubpanel final : public VillageBuildingSubpanel,
                                       public IDiceSubpanel,
                                       public IEquipmentItemPanel,
                                       public ICanEquipPanel {
public:
    using HeroRef = base::Ref<ZR_Core::CharacterDesc>;
    using Equipment = ArsenalEquipmentSlot::Equipment;

    void Show() override;
    void Hide() override;

    // ---- Shown character

    void SetOpenSource(::OpenSourceType source, bool isOtherPlayer) override;
    void SetCharacter(const ZR_Core::ICharacterInfo& character) override;
    /// Sets all heroes of the player whose statistics are open. SetCharacter then chooses one of them.
    void LoadCharacter(const base::Ref<PlayerHeroes>& heroes) override { m_shownPlayer = heroes; }
    // A "comics bundle" sells heroes together with their illustrated sagas.
    void SetCharactersListForComicsBundle(const BXList<ZR_Core::StoreCharacterInfo>& characters) override;
    void RefreshCharacterForComicsBundle() override;

    ::OpenSourceType OpenSource() const override { return m_openSource; }
    ZR_Core::ICharacterInfo CharacterInfo() const override {
        return m_character ? ZR_Core::ICharacterInfo(*m_character) : ZR_Core::ICharacterInfo(m_offerInfo);
    }
    /// Null for a character that can be hired.
    const HeroRef& Character() const noexcept { return m_character; }
    bool IsOtherPlayer() const override { return m_isOtherPlayer; }
    base::Ref<PlayerHeroes> OtherPlayerHeroes() const override { return m_isOtherPlayer ? m_shownPlayer : nullptr; }
    /// True if the character belongs to a player.
    bool IsHired() const { return HasOpenSource(OpenSourceType::Arsenal); }
    /// True if the character belongs to the local player.
    bool BelongsToLocalPlayer() const { return IsHired() && !m_isOtherPlayer; }
    /// True if the player can change the character's equipment here.
    bool IsEditable() const { return IsHired() && !HasOpenSource(OpenSourceType::Statistics); }

    // ---- Equipment

    Equipment GetItem(CharacterSlotType slot) const;
    bool IsDefaultItem(int32_t itemID) const;
    bool IsCanEquip(const ZR_Core::EquipmentItemDesc& item, CharacterSlotType slot) const;
    void EquipItem(const ZR_Core::EquipmentItemDesc& item, CharacterSlotType slot) override;
    void EquipItem(const ZR_Core::EquipmentItemDesc& item, const engine::Handle<IReplaceableTarget>& target) override;
    void SetDefaultItem(CharacterSlotType slot) override;
    /// Moves the item back to the inventory if there is space.
    void Unequip(ArsenalEquipmentSlot& slot);
    /// Swaps an item with an item of another character, or with another slot of the same character. The last argument
    /// is the widget of the other slot, or null if it isn't shown.
    void SwapItem(const ArsenalEquipmentSlot& slot, const HeroRef& other, CharacterSlotType otherSlot,
                  const ArsenalEquipmentSlot* otherSlotView = nullptr);

    void SlotSelected(ArsenalEquipmentSlot& slot);
    void ResetSelection() override;
    void OnSelectedItemChanged(const Equipment& item) override;
    void ResetSecondSelection() override; // clears the marks on the slots that the selected item fits

    // ---- Button handlers

    void OnHireButtonClick();
    void OnNextButtonClick() { ShowNextOffer(1); }
    void OnPrevButtonClick() { ShowNextOffer(-1); }
    void OnRenameCharacterClick();
    void OnFireCharacterClick();
    void OnBackClick();
    void OnMaxLevelInfoButtonClick();   // for a hero at the highest level in the game
    void OnLevelLimitInfoButtonClick(); // for a hero whose level is the highest that the ship allows
    RECORD(ArsenalCharacterSubpanel)

private:
    using Slot = engine::Handle<ArsenalEquipmentSlot>;

    bool HasOpenSource(OpenSourceType source) const { return HasAnyFlag(m_openSource, source); }
    void OnOtherSubpanelShown(Subpanel& other) override;
    void SubscribeToVillage();
    void SetTutorialKeysRegistered(bool areRegistered) const;

    void Refresh();
    void ShowStats() const;
    std::string LuckText() const;
    void ShowOffer();
    void ShowBundleOffer() const;
    void ShowNextOffer(int32_t step);
    ZR_Core::StoreCharacterInfo GetNeighbourOffer(int32_t step) const;

    bool IsStatsTab() const { return m_stats->Toggled(); }
    bool StartsWithStatsTab() const;
    void OnTabChanged(int32_t tab);
    void ShowTab();
    void ShowDescription(); // in the other half of the screen

    Slot GetSlot(CharacterSlotType type) const;
    void Equip(const ZR_Core::EquipmentItemDesc& item, const ArsenalEquipmentSlot& slot);
    bool RejectIfTrial(const HeroRef& hero) const;
    void SlotUnselected();
    void OnGamepadFocusLost() override { SlotUnselected(); }
    void MarkFittingItems() const;

    void AskForName(const std::string& startName);
    void Rename();
    void OnCharacterRenamed(ZR_Core::CharacterDesc& hero, const std::string& name, TextMessage error);
    void OnCharacterRemoved(int32_t id);

    engine::Handle<CharacterDescAvatar> m_avatar;
    engine::Handle<Arsenal3dCharacterView> m_view;
    BXList<Slot> m_slots;
    engine::Handle<ZRText> m_level, m_metascore, m_luck;
    engine::Handle<engine::SceneObject> m_renameButton, m_fireButton;
    engine::Handle<UITabGroupBehaviour> m_tabs; // equipment, stats
    engine::Handle<ZR_Client::UI::Village::ArsenalCharacterStatsTab> m_stats;
    base::Ref<engine::Sprite> m_shipyardIcon, m_tasksIcon; // for the messages about the level limit

    // Shown for a character that can be hired, with buttons for the next and previous ones.
    engine::Handle<engine::SceneObject> m_hire;
    engine::Handle<engine::SceneObject> m_offer;
    engine::Handle<engine::SceneObject> m_owned; // shown instead of the offer if the player already has the character
    engine::Handle<ZRText> m_hireWord;
    engine::Handle<StoreDescCostBehaviour> m_price;
    engine::Handle<PriceBehaviour> m_fullPrice;       // shown while there is a discount
    engine::Handle<ZRText> m_offerPercent;            // the discount without the player's personal offer
    engine::Handle<VillageTimerBehaviour> m_timeLeft; // until the personal offer ends
    engine::Handle<ZRText> m_bundleDiscount;          // for a bundle of several characters

    HeroRef m_character;
    ZR_Core::StoreCharacterInfo m_offerInfo;      // the shown character, if m_character is null
    BXList<ZR_Core::StoreCharacterInfo> m_bundle; // includes the shown character; empty if there is no bundle
    ::OpenSourceType m_openSource{};
    bool m_isOtherPlayer = false;
    base::Ref<PlayerHeroes> m_shownPlayer; // the heroes of the player whose statistics are open
    Slot m_currentSlot;
    Subscriptions m_shownSubscriptions;
};
