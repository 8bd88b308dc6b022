#pragma once

#include "game/data/records/CharacterRecords.h"
#include "game/data/records/PlayerRecords.h"
#include "game/data/records/Statistics.h"
#include "screens/shared/subpanels/VillageBuildingSubpanel.h"

namespace ZR_Core {
struct AccountDesc;
struct RecipeDesc;
template <class T> struct KnorrStoreSectionSlotDesc;
}
class SmithingProcess;

// Interfaces through which VillageSubpanels sets up its halves before showing them. Each has the name of the class that
// implements it: EquipmentCraftSubpanel is an IEquipmentCraftSubpanel.

// ---- Crafting

struct IEquipmentCraftSubpanel {
    virtual ~IEquipmentCraftSubpanel() = default;
    /// `reforged` is null if a new item is made.
    virtual void SetRecipe(const ZR_Core::RecipeDesc& recipe,
                           const base::Ref<ZR_Core::EquipmentItemDesc>& reforged) = 0;
    virtual void SetProcess(SmithingProcess& process) = 0;
};

struct ISmithSchemesSubpanel {
    virtual ~ISmithSchemesSubpanel() = default;
    /// Sets the type of character that the recipes are for.
    virtual void SetCharacterType(CharacterViewType type) = 0;
};

struct ISmithProcessesSubpanel {
    virtual ~ISmithProcessesSubpanel() = default;
    virtual void SetProcess(SmithingProcess& process) = 0;
};

/// An item and the place where the player has found it.
struct ShownEquipment {
    using Offer = ZR_Core::KnorrStoreSectionSlotDesc<ZR_Core::EquipmentItemDesc>;

    base::Ref<ZR_Core::EquipmentItemDesc> Item;
    const ZR_Core::CharacterDesc* Wearer = nullptr; ///< null if the item is in the inventory
    const Offer* StoreSlot = nullptr;               ///< null if the item isn't for sale
    bool IsOtherPlayer = false;                     ///< also true for items for sale
};
struct IEquipmentInfoSubpanel {
    virtual ~IEquipmentInfoSubpanel() = default;
    /// If `previous` isn't null, closing the info returns to it.
    virtual void SetPreviousSubpanel(engine::Handle<VillageBuildingSubpanel> previous) = 0;
    virtual void SetEquipment(const ShownEquipment& equipment) = 0;
};

// ---- Characters

/// Where the character list was opened from.
FLAGS(CharactersSubpanelOpenSourceType, int32_t, None = 1, Statistics = 2, OtherPlayer = 4, Tasks = 8,
      HireBerserkTask = 16)
ENUM(CharactersDisplayType, int32_t, Raid, Drakkar, All)
ENUM(CharacterSource, int32_t, Player, OtherPlayer, Store)
/// Where the page of a single character was opened from.
FLAGS(OpenSourceType, int32_t, None = 0, MainMenu = 1, Statistics = 2, Arsenal = 4, GreatHall = 8)

/// Another player's characters and their equipment, for the statistics pages.
struct PlayerHeroes : base::Object {
    BXList<base::Ref<ZR_Core::CharacterDesc>> Characters;
    BXDictionary<int32_t, ZR_Core::CharacterEquipmentDesc> Equipment;            ///< by character DBID
    BXDictionary<int32_t, base::Ref<ZR_Core::EquipmentItemDesc>> EquipmentItems; ///< by item DBID
    BXList<int32_t> DefaultItemIds;
    BXList<ZR_Core::CharacterLevelUpDesc> LevelUps;
    int32_t DrakkarLevel = 0;
};

struct IArsenalCharactersSubpanel {
    virtual ~IArsenalCharactersSubpanel() = default;
    virtual void SetOpenSource(CharactersSubpanelOpenSourceType source) = 0;
    virtual void SetDisplayType(CharactersDisplayType type) = 0;
    /// Only needed for the statistics. Call it before the half is shown.
    virtual void LoadCharacters(const base::Ref<PlayerHeroes>& heroes) = 0;
};

struct IArsenalCharacterSubpanel {
    virtual ~IArsenalCharacterSubpanel() = default;
    virtual ::OpenSourceType OpenSource() const = 0;
    virtual ZR_Core::ICharacterInfo CharacterInfo() const = 0;
    // Equips the item if the character can use it.
    virtual void EquipItem(const ZR_Core::EquipmentItemDesc& item, CharacterSlotType slot) = 0;
    virtual void SetDefaultItem(CharacterSlotType slot) = 0; ///< equips the item that the character came with
    virtual void SetOpenSource(OpenSourceType source, bool isOtherPlayer) = 0;
    virtual void SetCharacter(const ZR_Core::ICharacterInfo& character) = 0;
    /// Only needed for a character in the statistics. Call it before SetCharacter.
    virtual void LoadCharacter(const base::Ref<PlayerHeroes>& heroes) = 0;
    // Sets several characters that are sold as a bundle.
    virtual void SetCharactersListForComicsBundle(const BXList<ZR_Core::StoreCharacterInfo>& characters) = 0;
    /// Makes the other half describe the character that this half shows.
    virtual void RefreshCharacterForComicsBundle() = 0;
};

struct IGreatHallCharacterSubpanel {
    virtual ~IGreatHallCharacterSubpanel() = default;
    virtual engine::Handle<VillageBuildingSubpanel> PreviousSubpanel() const = 0;
    virtual void SetPreviousSubpanel(engine::Handle<VillageBuildingSubpanel> previous) = 0;
    virtual void SetCharacter(const ZR_Core::ICharacterInfo& character, CharacterSource source) = 0;
    /// Replaces a character for hire with another one. The open tab stays open if the new character has it too.
    virtual void ReplaceCharacter(const ZR_Core::StoreCharacterInfo& character) = 0;
    virtual void SetOtherCharacter(const ZR_Core::CharacterDesc& character, const base::Ref<PlayerHeroes>& heroes) = 0;
    virtual void SetComicsBundleInfo(ComicsBundleType bundle) = 0;
    virtual void SetCharacterForComicsBundle(const ZR_Core::StoreCharacterInfo& character) = 0; ///< the selected one
};

// ---- Trader and shipyard

ENUM(KnorrPanelState, uint8_t, Undefined, Materials, Runes, Rings, Cards, Ammunition)
struct IKnorrSuppliesSubpanel {
    virtual ~IKnorrSuppliesSubpanel() = default;
    virtual void SetCurrentState(KnorrPanelState state) = 0;
};

ENUM(ShipyardPanelState, uint8_t, Undefined, Drakkar, Heads)
struct IShipyardSuppliesSubpanel {
    virtual ~IShipyardSuppliesSubpanel() = default;
    /// Selects the tab. If this half is visible, also opens the store of the tab.
    virtual void SetCurrentTabState(ShipyardPanelState state) = 0;
};

// ---- Players

ENUM(ProfileTabType, int32_t, Customization, Statistics, SocialNetworks, Rings)
ENUM(ChangePasswordState, int32_t, EnterEmail, ChangePassword, ResetPassword)
/// Where a player's statistics were opened from.
ENUM(StatisticsOpenerType, int32_t, Other, Leaderboard, Ting, Communication, ChallengeLeaderboard,
     ChallengeLastChampions, ChallengeSeasons)
/// Which panel opens when the statistics are closed.
ENUM(ClosedPanelType, int32_t, None, Friend, LeaderBoard, CommunicationFriend = 4, CommunicationChat,
     ChallengeLeaderboards, ChallengeLastChampions, ChallengeSeasons)

/// A player's data for the statistics page.
struct ShownStatistics {
    const ZR_Core::PlayerDesc& Player;
    const ZR_Core::PlayerVillageStatisticDesc& Village;
    const ZR_Core::PlayerStatisticDesc& Battles;
    int32_t LikesCount;
    bool IsBattlePassPremium;
};
struct IPlayerStatisticsSubpanel {
    virtual ~IPlayerStatisticsSubpanel() = default;
    virtual void SetClosedPanel(ClosedPanelType type) = 0;
    virtual void LoadPlayerStatistic(const ShownStatistics& statistics) = 0;
    virtual bool IsLocalPlayer() const = 0;
};

struct IProfilePlayerSubpanel {
    virtual ~IProfilePlayerSubpanel() = default;
    virtual void SetPlayer(const ZR_Core::PlayerDesc& player, bool isBattlePassPremium) = 0;
    virtual void ShowTaskArrow() = 0; ///< points at the name
};

struct IProfileAccountSubpanel {
    virtual ~IProfileAccountSubpanel() = default;
    virtual void SetAccount(const ZR_Core::AccountDesc& account) = 0;
    virtual void ShowTaskArrow() = 0; ///< points at the e-mail address
};

struct IChangePasswordSubpanel {
    virtual ~IChangePasswordSubpanel() = default;
    virtual void SetCurrentState(ChangePasswordState state) = 0;
};
