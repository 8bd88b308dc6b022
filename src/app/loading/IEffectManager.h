#pragma once

/// The functions of the effect manager that loading a level needs. Registered as SingletonManual<IEffectManager>.
struct IEffectManager {
    virtual ~IEffectManager() = default;
    /// Called before the current level is unloaded.
    virtual void ClearAllEffects() = 0;
    /// Applies the player's quality settings, which disable some effects.
    virtual void UpdateDisabledEffects() = 0;
    virtual void PreloadEffects() = 0;
};
