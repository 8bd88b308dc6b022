#pragma once

#include "app/assets/AssetProvider.h"
#include "arena/bridge/PairBaseController.h"
#include "base/Unhandled.h"
#include "client/presentation/battle/RendererObject.h"
#include "core/events/Collecting.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterHuman.h"

/// Creates a renderer from a template for every registered object of one type, and removes it when the object is
/// deregistered. Derived classes name the template. Renderers destroy their own scene objects in DeInit.
template <class TRenderer, class TSceneObject>
class SceneObjectsRenderer : public Vevozu::Engine::PairBaseController<TRenderer, TSceneObject> {
public:
    ActionNative<TRenderer&> EventRendererRegistered; ///< the renderer is initialised
    ActionNative<TRenderer&> EventRendererDeregister; ///< the renderer is still initialised

    const auto& ObjectRenderers() const { return this->Pairs; }
    const BXList<engine::Handle<TRenderer>>& Renderers() const { return this->Controllers; }

    /// Null if there is none of this type.
    template <class M> base::Ptr<M> GetRenderer(const ISceneObject& object) const {
        const auto* const typedObject = dynamic_cast<const TSceneObject*>(&object);
        const auto* const found = typedObject ? this->Pairs.Find(const_cast<TSceneObject*>(typedObject)) : nullptr;
        return found ? dynamic_cast<M*>(found->Get()) : nullptr;
    }

    /// Calls `add` for every existing renderer and for each new one, and `remove` for each one that is removed.
    void StartRenderersCollection(const Handler<TRenderer&>& add, const Handler<TRenderer&>& remove) {
        StartCollecting(Renderers(), EventRendererRegistered, EventRendererDeregister, add, remove);
    }
    /// Calls `remove` for every remaining renderer.
    void StopRenderersCollection(const Handler<TRenderer&>& add, const Handler<TRenderer&>& remove) {
        StopCollecting(Renderers(), EventRendererRegistered, EventRendererDeregister, add, remove);
    }

    // Renderers may be added and removed during the loop. If one throws, only that one misses the frame.

    void Tick() override {
        const IMainManager& main = GameProgram();
        if (main.IsHost() || main.IsReplay()) return; // in replays, these renderers only get LateTick
        const base::Ptr<Character> player =
            IsBattle(main.CurrentGameState()) ? main.Session()->GetLocalPlayer() : nullptr;
        const Vector3f position = player ? player->Position() : Vector3f();
        for (int32_t i = 0; i < Renderers().Count(); i++)
            base::Unhandled::RunVisual([&] {
                RendererObject& renderer = *Renderers()[i];
                renderer.Tick(position, player);
                renderer.Tick();
            });
    }
    void LateTick() override {
        for (int32_t i = 0; i < Renderers().Count(); i++)
            base::Unhandled::RunVisual([&] { Renderers()[i]->LateTick(); });
    }

protected:
    virtual std::string GetTemplatePath(const TSceneObject& object) const = 0;
    virtual void OnRendererRegister(TRenderer& renderer, TSceneObject& object) {
        renderer.GetObject().SetParent(this->Holder);
    }
    virtual void OnRendererDeregister(TRenderer& renderer, TSceneObject& object) {
        renderer.GetObject().SetParent(nullptr);
    }

    /// An object that can't be rendered still takes part in the battle.
    void OnRuntimeRegistered(TSceneObject& object) override {
        base::Unhandled::RunVisual([&] { Show(object); });
    }
    void OnRuntimeDeregister(TSceneObject& object) override {
        base::Unhandled::RunVisual([&] { Hide(object); });
    }

private:
    void Show(TSceneObject& object) {
        const auto renderer = BX::Core::Engine::AssetProvider::Instance().LoadSceneObject<TRenderer>(
            GetTemplatePath(object), {.FailActionType = ::FailActionType::Crash});
        renderer->GetObject().SetPosition(object.Position());
        renderer->GetObject().SetRotation(object.Rotation());
        this->Pairs.Add(&object, renderer);
        this->Controllers.Add(renderer);
        renderer->Init(object);
        OnRendererRegister(*renderer, object);
        EventRendererRegistered.SafeInvoke(*renderer);
    }
    void Hide(TSceneObject& object) {
        const auto* const found = this->Pairs.Find(&object);
        if (!found) return; // the renderer couldn't be created
        const engine::Handle<TRenderer> renderer = *found;
        EventRendererDeregister.SafeInvoke(*renderer);
        OnRendererDeregister(*renderer, object);
        renderer->DeInit();
        this->Controllers.Remove(renderer);
        this->Pairs.Remove(&object);
    }
};
