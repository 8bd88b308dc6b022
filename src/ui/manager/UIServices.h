#pragma once

#include "async/Task.h"
#include "core/utils/Ask.h"
#include "engine/render/Camera.h"
#include "engine/routine/Request.h"
#include "game/data/kinds/Metagame.h"
#include "ui/navigation/Navigable.h"

// What the manager of all screens asks of other parts of the game.

namespace ZR_Client::UI {

class UIManager;

struct IMessageBoards {
    virtual ~IMessageBoards() = default;
    virtual void SetCamera(engine::Handle<engine::Camera> camera) = 0;
    virtual void Free() = 0;
    /// The board AssetBundleLoadingFailed. Its first button restarts the application.
    virtual void ShowAssetBundleLoadingFailed(const std::string& details) = 0;
};

/// The pop-ups that wait until the village has time for them.
struct IMessagesController {
    virtual ~IMessagesController() = default;
    virtual void Init() = 0;
    virtual void DeInit() = 0;
    virtual void TryShowAnyMessage() = 0;
};

/// Drag and drop in the village.
struct IReplaceController {
    virtual ~IReplaceController() = default;
    virtual void Init(UIManager& owner) = 0;
    virtual void DeInit() = 0;
};

struct IVillageCamera {
    virtual ~IVillageCamera() = default;
    virtual void SetActivePostEffects(bool isActive) = 0;
    virtual void SetInputEnabled(bool isEnabled) = 0;
    virtual engine::Handle<engine::Camera> GetMainCamera() const = 0;
};

/// The panel of the village header.
struct IVillageHeaderPanel {
    virtual ~IVillageHeaderPanel() = default;
    /// The button of its menu.
    virtual Selectable GetMenuButton() const = 0;
    /// The player is on his way from one building to another.
    virtual bool IsChangingInProgress() const = 0;
};

/// The buildings of the village's scene.
struct IVillageBuildings {
    virtual ~IVillageBuildings() = default;
    /// Loads what is seen there. Who holds the request until he enters it makes no frame wait for that.
    virtual base::Ref<engine::Request> LoadVillageBuilding(VillageBuildingType) { return nullptr; }
    /// Enters it.
    virtual void ShowVillageBuilding(VillageBuildingType building) = 0;
    /// Leaves the one that was entered, if any.
    virtual void HideActiveBuilding(bool switchToMainCamera) = 0;
};

/// The village's screens and their container have it.
struct IAnimatedObjects {
    virtual ~IAnimatedObjects() = default;
    virtual void ShowAllAnimatedObjects() = 0;
    virtual void HideAllAnimatedObjects() = 0;
};

/// How many play now.
struct IPlayersOnline {
    virtual ~IPlayersOnline() = default;
    ActionNative<uint32_t> EventBattleOnlineChanged, EventTotalOnlineChanged;
    virtual uint32_t BattlePlayersCount() const = 0;
    virtual uint32_t TotalPlayersCount() const = 0;
};

/// Tells the player that there was no advert.
struct IAdErrorNotice {
    virtual ~IAdErrorNotice() = default;
    virtual void ShowAdError() = 0;
};

}
