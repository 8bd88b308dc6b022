#pragma once

#include "arena/bridge/IRendererTarget.h"
#include "core/utils/Ask.h"
#include "engine/render/Camera.h"

/// What the input of a battle asks its picture and its screens. Whoever draws the battle registers one; without it the
/// player can only give commands and steer along the axes of the world.
struct IBattleView {
    virtual ~IBattleView() = default;
    /// None while nothing follows the player.
    virtual engine::Handle<engine::Camera> MainCamera() const = 0;
    /// Something of the screens is under that point.
    virtual bool IsUI(Vector2f screenPoint) const = 0;
    /// Only the player's controls lie above it, and nothing of a menu.
    virtual bool IsBattlefieldUp() const { return true; }
    virtual bool IsOverDebugMenu(Vector2f screenPoint) const = 0;
    /// None when it isn't shown.
    virtual base::Ptr<IRendererTarget> RendererOf(const Character& character) const = 0;
    /// A press there isn't for the battlefield.
    static bool IsOverUI(Vector2f screenPoint) {
        const auto view = BX::Core::SingletonManual<IBattleView>::Instance();
        return !view || view->IsOverDebugMenu(screenPoint) || !view->IsBattlefieldUp() || view->IsUI(screenPoint);
    }
    /// How far a tap may slide, as a share of the screen's longer side.
    virtual float InputSensitivity() const { return 0.02f; }
};
