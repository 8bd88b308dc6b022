#pragma once

#include "arena/bridge/IRendererTarget.h"
#include "core/utils/CallIfRegistered.h"
#include "engine/render/Camera.h"

/// What a battle's input needs to know about its rendering and its screens. Registered by the class that renders the
/// battle.
struct IBattleView {
    virtual ~IBattleView() = default;
    /// Null while no camera follows the player.
    virtual engine::Handle<engine::Camera> MainCamera() const = 0;
    /// True if the point is over a widget.
    virtual bool IsUI(Vector2f screenPoint) const = 0;
    /// True if no menu covers the battlefield. The player's controls don't count. Always false in a replay.
    virtual bool IsBattlefieldVisible() const { return true; }
    virtual bool IsOverDebugMenu(Vector2f screenPoint) const = 0;
    /// Null if the character isn't shown.
    virtual base::Ptr<IRendererTarget> RendererOf(const Character& character) const = 0;
    /// True if a press at this point isn't meant for the battlefield.
    static bool IsOverUI(Vector2f screenPoint) {
        const auto view = BX::Core::SingletonManual<IBattleView>::Instance();
        return !view || view->IsOverDebugMenu(screenPoint) || !view->IsBattlefieldVisible() || view->IsUI(screenPoint);
    }
    /// The distance that a finger may move during a tap, as a fraction of the screen's longer side.
    virtual float InputSensitivity() const { return 0.02f; }
};
