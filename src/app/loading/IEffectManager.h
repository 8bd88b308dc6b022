#pragma once

/// The effects of the game, as far as the loading of a level needs them. They register themselves as
/// SingletonManual<IEffectManager>.
struct IEffectManager {
    virtual ~IEffectManager() = default;
    /// The present level is about to go.
    virtual void ClearAllEffects() = 0;
    virtual void UpdateDisabledEffects() = 0;
    virtual void PreloadEffects() = 0;
};
