#pragma once

#include "core/collections/BXDictionary.h"
#include "engine/render/SpriteRenderer.h"
#include "game/data/kinds/VillageTypes.h"
#include "screens/shared/AnimatedMenus.h"
#include "screens/shared/players/PlayerInfoBehaviour.h"
#include "screens/shared/prices/UpgradeBuildingBehaviour.h"

/// What flies to the header, each to its own place there.
ENUM(ResourceAnimationType, int32_t, Valor, Trophies, Gold, Silver, Medals, Cards)

/// The line of the chat in the header.
struct ICommunicationsBar {
    virtual ~ICommunicationsBar() = default;
    virtual void SetActive(bool isActive) = 0;
};

/// The panel of the village's header, as other screens know it. Who only wants to lead the player into a building asks
/// IVillageHeader.
class HeaderPanel : public ZR_Client::UI::Village::MenuHeader {
public:
    using Place = engine::Handle<engine::SceneObject>;

    /// None where there is no village.
    static HeaderPanel* Current();

    // ---- What the player gets, or uses

    /// Lets it fly to the header from these places, on whatever screen they are. Ends when the header hides.
    virtual void PlayRewardAnimations(const BXDictionary<ResourceAnimationType, Place>& from) = 0;
    /// Makes a copy of a MovableSack, which stands for so many that he has bought, and lets it fly.
    virtual void CreateMovingSack(const engine::SceneObject& source, const engine::SceneObject& spawnPoint,
                                  CraftingResourceType type, int32_t amount) = 0;
    // The sacks that he has.
    virtual const Place& GetMaterialPackagesPosition() const = 0;
    virtual const Place& GetRunePackagesPosition() const = 0;

    // ---- Where he is

    /// None outside.
    virtual base::Ptr<VillageBuilding> CurrentBuilding() const = 0;
    /// Somebody leads him into a building, and waits for its screen.
    virtual bool IsShortcutNow() const = 0;
    /// The player has pressed the button of the way back, and isn't there yet.
    bool IsBack = false;

    // ---- What it shows

    virtual const engine::Handle<PlayerInfoBehaviour>& PlayerInfoBlock() const = 0;
    virtual const engine::Handle<UpgradeBuildingBehaviour>& BuildingUpgradeBehaviour() const = 0;
    virtual void ShowCommunicationsBar(bool isShown) = 0;
    /// Takes all clicks on the header, as dark as that sprite, if there is one. With `isSyncPos` it begins where the
    /// sprite ends.
    virtual void SetBlockForClicks(bool isBlock, engine::Handle<engine::SpriteRenderer> syncSprites = {},
                                   bool isSyncPos = false) = 0;
    // All of it moves out of the picture, and back.
    virtual void HideElements() = 0;
    virtual void ShowElements() = 0;
    // It goes while a comic is read.
    virtual void ComicsShown() = 0;
    virtual void ComicsHided() = 0;
};
