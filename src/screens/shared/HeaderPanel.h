#pragma once

#include "core/collections/BXDictionary.h"
#include "engine/render/SpriteRenderer.h"
#include "game/data/kinds/VillageTypes.h"
#include "screens/shared/AnimatedMenus.h"
#include "screens/shared/players/PlayerInfoBehaviour.h"
#include "screens/shared/prices/UpgradeBuildingBehaviour.h"

/// Rewards that fly to their counters in the header. `Valor` is the player's fame.
ENUM(ResourceAnimationType, int32_t, Valor, Trophies, Gold, Silver, Medals, Cards)

/// The chat bar in the header.
struct ICommunicationsBar {
    virtual ~ICommunicationsBar() = default;
    virtual void SetActive(bool isActive) = 0;
};

/// The interface of the village's header for other screens. To open a building, use IVillageHeader.
class HeaderPanel : public ZR_Client::UI::Village::MenuHeader {
public:
    using ObjectHandle = engine::Handle<engine::SceneObject>;

    /// Returns null if there is no village.
    static HeaderPanel* Current();

    // ---- Animations

    /// Animates rewards from these positions on any screen to the header. Stops when the header is hidden.
    virtual void PlayRewardAnimations(const BXDictionary<ResourceAnimationType, ObjectHandle>& from) = 0;
    /// Animates a copy of a MovableSack, which represents `amount` sacks that the player has bought.
    virtual void CreateMovingSack(const engine::SceneObject& source, const engine::SceneObject& spawnPoint,
                                  CraftingResourceType type, int32_t amount) = 0;
    // The positions of the sack counters.
    virtual const ObjectHandle& GetMaterialPackagesPosition() const = 0;
    virtual const ObjectHandle& GetRunePackagesPosition() const = 0;

    // ---- Navigation

    /// Null if the player isn't in a building.
    virtual base::Ptr<VillageBuilding> CurrentBuilding() const = 0;
    /// True while the player is being taken to a building whose panel isn't shown yet.
    virtual bool IsShortcutNow() const = 0;
    /// True from a click on the back button until the previous screen is shown.
    bool IsBack = false;

    // ---- Content

    virtual const engine::Handle<PlayerInfoBehaviour>& PlayerInfoBlock() const = 0;
    virtual const engine::Handle<UpgradeBuildingBehaviour>& BuildingUpgradeBehaviour() const = 0;
    virtual void ShowCommunicationsBar(bool isShown) = 0;
    /// Blocks all clicks on the header with a dark surface. If the sprite `syncSprites` is set, the surface takes that
    /// sprite's colour, and `isSyncPos` moves the surface to the sprite's upper edge.
    virtual void SetBlockForClicks(bool isBlock, engine::Handle<engine::SpriteRenderer> syncSprites = {},
                                   bool isSyncPos = false) = 0;
    // Move the whole header off the screen and back.
    virtual void HideElements() = 0;
    virtual void ShowElements() = 0;
    // Hide the header while a comic is open.
    virtual void ComicsShown() = 0;
    virtual void ComicsHided() = 0;
};
