#pragma once

#include "app/assets/AssetProvider.h"
#include "arena/bridge/PairBaseController.h"
#include "base/Unhandled.h"
#include "client/presentation/battle/RendererObject.h"
#include "core/events/Collecting.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterHuman.h"

/// Makes a renderer from a template for every object of one kind, from its registration until it leaves. Derived
/// classes name the template, and destroy the renderer's object where it should go at once.
template <class TRenderer, class TSceneObject>
class SceneObjectsRenderer : public Vevozu::Engine::PairBaseController<TRenderer, TSceneObject> {
public:
    ActionNative<TRenderer&> EventRendererRegistered; ///< it is initialised
    ActionNative<TRenderer&> EventRendererDeregister; ///< it still is

    const auto& ObjectRenderers() const { return this->Pairs; }
    const BXList<engine::Handle<TRenderer>>& Renderers() const { return this->Controllers; }

    /// None when there is none of this kind.
    template <class M> base::Ptr<M> GetRenderer(const ISceneObject& object) const {
        const auto* const own = dynamic_cast<const TSceneObject*>(&object);
        const auto* const found = own ? this->Pairs.Find(const_cast<TSceneObject*>(own)) : nullptr;
        return found ? dynamic_cast<M*>(found->Get()) : nullptr;
    }

    /// Calls `add` for every renderer that is there, and again for each new one; `remove` for each that goes.
    void StartRenderersCollection(const Handler<TRenderer&>& add, const Handler<TRenderer&>& remove) {
        StartCollecting(Renderers(), EventRendererRegistered, EventRendererDeregister, add, remove);
    }
    /// Calls `remove` for every renderer that is still there.
    void StopRenderersCollection(const Handler<TRenderer&>& add, const Handler<TRenderer&>& remove) {
        StopCollecting(Renderers(), EventRendererRegistered, EventRendererDeregister, add, remove);
    }

    // Renderers may come and go while these run. One that fails misses the frame.

    void Tick() override {
        const IMainManager& main = Main();
        if (main.IsHost() || main.IsReplay()) return;
        const base::Ptr<Character> player =
            IsBattle(main.CurrentGameState()) ? main.Session()->GetLocalPlayer() : nullptr;
        const Vector3f position = player ? player->Position() : Vector3f();
        for (int32_t i = 0; i < Renderers().Count(); i++)
            base::Unhandled::Show([&] {
                RendererObject& renderer = *Renderers()[i];
                renderer.Tick(position, player);
                renderer.Tick();
            });
    }
    void LateTick() override {
        for (int32_t i = 0; i < Renderers().Count(); i++) base::Unhandled::Show([&] { Renderers()[i]->LateTick(); });
    }

protected:
    virtual std::string GetTemplatePath(const TSceneObject& object) const = 0;
    virtual void OnRendererRegister(TRenderer& renderer, TSceneObject& object) {
        renderer.GetObject().SetParent(this->Holder);
    }
    virtual void OnRendererDeregister(TRenderer& renderer, TSceneObject& object) {
        renderer.GetObject().SetParent(nullptr);
    }

    /// What can't be shown takes part in the battle all the same.
    void OnRuntimeRegistered(TSceneObject& object) override {
        base::Unhandled::Show([&] { Show(object); });
    }
    void OnRuntimeDeregister(TSceneObject& object) override {
        base::Unhandled::Show([&] { Hide(object); });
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
        if (!found) return; // it could not be shown
        const engine::Handle<TRenderer> renderer = *found;
        EventRendererDeregister.SafeInvoke(*renderer);
        OnRendererDeregister(*renderer, object);
        renderer->DeInit();
        this->Controllers.Remove(renderer);
        this->Pairs.Remove(&object);
    }
};
