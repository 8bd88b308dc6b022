#pragma once

#include "base/Errors.h"
#include "engine/render/Renderer.h"

/// An object that can flash when the player aims at it. While it flashes, its renderers use another material.
struct IBlinkableRenderer {
    virtual ~IBlinkableRenderer() = default;

    bool BlinkActive = false; ///< set by the code that makes it flash; the object's own glow pauses meanwhile
    virtual const BXList<engine::Handle<engine::Renderer>>& Renderers() const = 0;
    virtual engine::Color BlinkColor() const = 0; ///< at the peak of the flash
    virtual float InvertBlinkTime() const = 0;    ///< 1 / duration in seconds
    /// True if the object sets its renderers' property blocks itself, and restores them after the flash.
    virtual bool IsPropertyBlockOverrided() const { return false; }
    virtual void RestoreOverrided() { throw base::NotImplementedException(); }
};
