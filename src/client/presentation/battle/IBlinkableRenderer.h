#pragma once

#include "base/Errors.h"
#include "engine/render/Renderer.h"

/// What can flash when the player aims at it. For that time its renderers have another material.
struct IBlinkableRenderer {
    virtual ~IBlinkableRenderer() = default;

    bool BlinkActive = false; ///< whoever lets it flash sets this; its own glow waits meanwhile
    virtual const BXList<engine::Handle<engine::Renderer>>& Renderers() const = 0;
    virtual engine::Color BlinkColor() const = 0; ///< at the height of the flash
    virtual float InvertBlinkTime() const = 0;    ///< 1 / its length in seconds
    /// It changes its renderers' blocks, and puts them right after the flash.
    virtual bool IsPropertyBlockOverrided() const { return false; }
    virtual void RestoreOverrided() { throw base::NotImplementedException(); }
};
