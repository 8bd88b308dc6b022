#pragma once

#include "app/loading/LoadingScreen.h"

namespace ZR_Client::Shared {

/// What the player sees while a level loads. Its template decides the class that shows it.
class LoadingScreenView : public BX::Core::Engine::SingletonSceneObjectManual<LoadingScreenView> {
public:
    /// Called also while it is shown already.
    virtual void Show(LoadingScreen::ViewType type, BattleMode battleSubType) = 0;
    virtual void Tell(const std::string& /*text*/) {}
    virtual void Hide() = 0;
    virtual bool IsShown() const { return GetObject().IsActive(); }
    /// The present level is about to go: nothing of it must be held any more.
    virtual void UnloadInactiveResources() = 0;
    /// Called when it is hidden, and can let go of its pictures.
    virtual void HACKUnloadBack() = 0;

protected:
    Duskel::Async::Task<> InitAsync() override { return {}; }
};

}
