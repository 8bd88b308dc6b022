#pragma once

#include "client/presentation/characters/CharacterRendererHuman.h"
#include "client/presentation/characters/FinalPicture.h"
#include "core/collections/BXDictionary.h"
#include "core/events/ViewSubscriptions.h"
#include "core/utils/Singleton.h"
#include "game/battle/session/BattleController.h"

#include <deque>

/// Shows the fighters of a battle, from the moment that the logic has them until their bodies have gone. It decides who
/// is drawn.
class CharactersRenderer final : public base::Object, public BX::Core::SingletonManual<CharactersRenderer> {
public:
    using View = engine::Handle<CharacterRenderer>;

    explicit CharactersRenderer(base::Ref<CharacterAnimationSettings> settings)
        : AnimationManager(std::move(settings)) {}

    ActionNative<CharacterRenderer&> EventCharacterRendererRegistered;   ///< it is initialised
    ActionNative<CharacterRenderer&> EventCharacterRendererDeregistered; ///< it still is
    ActionNative<base::Ptr<CharacterRendererHuman>> EventPlayerRendererChanged;

    engine::Handle<engine::SceneObject> PartsHolder; ///< of what was cut off
    BXDictionary<base::Ptr<::Character>, View> Characters;
    BXList<View> CharacterRenderers; ///< the same, in the order of their registration
    CharacterAnimationManager AnimationManager;

    /// The present fighter of the local player.
    const engine::Handle<CharacterRendererHuman>& PlayerRenderer() const noexcept { return m_playerRenderer; }
    /// Whom the next blow of the local player's hero would hit, in this frame. Or none.
    base::Ptr<const CharacterRenderer> PlayersFoe() const noexcept { return m_playersFoe; }
    const engine::Handle<engine::SceneObject>& CharactersHolder() const noexcept { return m_charactersHolder; }

    /// Whether it holds for anybody, also for the dead who go or lie about.
    template <std::predicate<const View&> F> bool ExistsAmongAll(F holds) const {
        return std::ranges::any_of(m_deadCharactersForDestroy, holds, &CharacterRendererTimer::CharacterRenderer) ||
               std::ranges::any_of(m_deadCharactersInPool, holds) || std::ranges::any_of(CharacterRenderers, holds);
    }

    void Init(::BattleController& battleController);
    void DeInit();
    void Tick();
    void LateTick();

    /// Throws for somebody who isn't shown.
    CharacterRenderer& GetControllerItem(const ::Character& character) const;
    /// None when there is none of this kind.
    template <class M> base::Ptr<M> GetRenderer(const ISceneObject& object) const {
        const auto* const character = dynamic_cast<const ::Character*>(&object);
        const View* const found = character ? Characters.Find(const_cast<::Character*>(character)) : nullptr;
        return found ? dynamic_cast<M*>(found->Get()) : nullptr;
    }
    /// Calls `add` for everybody who is shown, the dead first, and again for each new one; `remove` for each who goes.
    void StartCollection(const Handler<CharacterRenderer&>& add, const Handler<CharacterRenderer&>& remove);
    /// Calls `remove` for all who are still shown.
    void StopCollection(const Handler<CharacterRenderer&>& add, const Handler<CharacterRenderer&>& remove);

    // What developers switch.

    /// How fast fighters come to where their host has them.
    void SetMagnetSpeed(float speed);
    void TurnPhysicRenderer(bool isShown);

private:
    struct Sight; // of the main camera
    struct CharacterRendererTimer {
        View CharacterRenderer;
        float Time = 0; // since it left the pool
    };

    void OnCharacterRegistered(CharacterHuman& character);
    void OnCharacterDeregistered(CharacterHuman& character);
    void OnChangeSoul(::Character& character, bool fromAliveCharacter);
    void OnSessionStateChanged(BattleSessionState state);

    static bool NeedDeregister(const ::Character& character);
    void SetPlayerRenderer(CharacterRenderer& renderer);
    void RemoveExistPlayerRenderer(const ::Character& character);
    void DeregisterRenderer(::Character& character);
    void DeregisterCharacterRenderer(CharacterRenderer& renderer);
    /// The dead who go, those who lie about, then those who are registered.
    BXList<View> Everybody() const;

    void TickDead();
    void SlowDownAnimations();
    void FindPlayersFoe();
    void UpdateVisibility();
    bool IsSeen(CharacterRenderer& renderer, const Sight& sight) const;
    engine::Bounds BoxWithShadow(const CharacterRenderer& renderer) const;

    engine::Handle<engine::SceneObject> m_charactersHolder;
    base::Ptr<::BattleController> m_battleController;
    std::deque<View> m_deadCharactersInPool; // the oldest first
    BXList<CharacterRendererTimer> m_deadCharactersForDestroy;
    bool m_deiniting = false;
    float m_detectDistanceSqr = 0;
    engine::Handle<CharacterRendererHuman> m_playerRenderer;
    base::Ptr<const CharacterRenderer> m_playersFoe;
    std::optional<Vector3f> m_shadowDirection; // none without shadows
    FinalPicture m_finalPicture;
    bool _slowDownAnimations = false;
    float _animationSlowdownModifier = 1;
    ViewSubscriptions m_subscriptions;
};
