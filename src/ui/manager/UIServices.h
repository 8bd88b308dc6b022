#pragma once

#include "async/Task.h"
#include "core/utils/CallIfRegistered.h"
#include "engine/render/Camera.h"
#include "engine/routine/Request.h"
#include "game/data/kinds/Metagame.h"
#include "ui/navigation/Navigable.h"

// Interfaces through which ui/ uses other parts of the game.

namespace ZR_Client::UI {

class UIManager;

struct IMessageBoards {
    virtual ~IMessageBoards() = default;
    virtual void SetCamera(engine::Handle<engine::Camera> camera) = 0;
    virtual void Free() = 0;
    /// Shows the message board AssetArchiveLoadingFailed. Its first button restarts the application.
    virtual void ShowAssetBundleLoadingFailed(const std::string& details) = 0;
};

/// Pop-ups that are queued until they can be shown in the village.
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
    /// The button that opens the menu.
    virtual Selectable GetMenuButton() const = 0;
    /// True while the player moves from one building to another.
    virtual bool IsChangingInProgress() const = 0;
};

/// The buildings in the village scene.
struct IVillageBuildings {
    virtual ~IVillageBuildings() = default;
    /// Loads the interior of a building. If the request is kept until the building is entered, entering it doesn't
    /// cause a long frame.
    virtual base::Ref<engine::Request> LoadVillageBuilding(VillageBuildingType) { return nullptr; }
    /// Enters the building.
    virtual void ShowVillageBuilding(VillageBuildingType building) = 0;
    /// Leaves the current building, if any.
    virtual void HideActiveBuilding(bool switchToMainCamera) = 0;
};

/// The parts of the village's screens that appear and disappear with an animation. Implemented by these screens and
/// their container.
struct IAnimatedObjects {
    virtual ~IAnimatedObjects() = default;
    virtual void ShowAllAnimatedObjects() = 0;
    virtual void HideAllAnimatedObjects() = 0;
};

/// The number of players who are online.
struct IOnlinePlayers {
    virtual ~IOnlinePlayers() = default;
    ActionNative<uint32_t> EventBattleOnlineChanged, EventTotalOnlineChanged;
    virtual uint32_t BattlePlayersCount() const = 0;
    virtual uint32_t TotalPlayersCount() const = 0;
};

/// Informs the player that no advert could be shown.
struct IAdErrorNotice {
    virtual ~IAdErrorNotice() = default;
    virtual void ShowAdError() = 0;
};

}
