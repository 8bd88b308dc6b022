#pragma once

#include "core/collections/BXDictionary.h"
#include "engine/scene/Scene.h"
#include "engine/template/Instantiate.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/ObjectManager.h"
#include "game/battle/session/SceneServices.h"

namespace Vevozu::Engine {

/// Pairs every object of one type in a battle (TRuntime) with its counterpart in the engine (TController), such as a
/// collider or a renderer.
template <class TController, class TRuntime> class PairBaseController : public ZR_Core::Interfaces::IControllerBase {
public:
    engine::Handle<engine::SceneObject> Holder; ///< the parent of the counterparts
    base::Ptr<::BattleController> BattleController;
    BXDictionary<base::Ptr<TRuntime>, engine::Handle<TController>> Pairs; ///< filled by the derived class
    /// The counterparts in order of creation. Only SceneObjectsRenderer fills this list.
    BXList<engine::Handle<TController>> Controllers;

    /// Throws if the object has no counterpart.
    virtual TController& GetControllerItem(const TRuntime& runtime) const {
        return *Pairs[const_cast<TRuntime*>(&runtime)];
    }

    void Init(::BattleController& battleController) override {
        BattleController = &battleController;
        Holder = engine::Scene::Create(ControllerHolderName());
        GetManager().StartObjectCollection(Method<&PairBaseController::OnRuntimeRegistered>(this),
                                           Method<&PairBaseController::OnRuntimeDeregister>(this));
    }
    void DeInit() override {
        GetManager().StopObjectCollection(Method<&PairBaseController::OnRuntimeRegistered>(this),
                                          Method<&PairBaseController::OnRuntimeDeregister>(this));
        engine::DestroyNow(Holder);
        BattleController = nullptr;
    }

protected:
    virtual void OnRuntimeRegistered(TRuntime& runtime) = 0;
    virtual void OnRuntimeDeregister(TRuntime& runtime) = 0;
    virtual ZR_Core::Managers::ObjectManager<TRuntime>& GetManager() const = 0;
    virtual std::string ControllerHolderName() const = 0;
};

}
