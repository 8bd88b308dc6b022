#pragma once

#include "app/loading/LoadingScreen.h"

namespace ZR_Client::Shared {

/// The view that the player sees while a level is loaded. The template determines the derived class.
class LoadingScreenView : public BX::Core::Engine::SingletonSceneObjectManual<LoadingScreenView> {
public:
    /// May be called while the view is visible already.
    virtual void Show(LoadingScreen::ViewType type, BattleMode battleMode) = 0;
    virtual void ShowText(const std::string& /*text*/) {}
    virtual void Hide() = 0;
    virtual bool IsShown() const { return GetObject().IsActive(); }
    /// Called before the current level is unloaded: must release everything that belongs to that level.
    virtual void UnloadInactiveResources() = 0;
    /// Called after the view was hidden, to release its pictures.
    virtual void HACKUnloadBack() = 0;

protected:
    Duskel::Async::Task<> InitAsync() override { return {}; }
};

}
