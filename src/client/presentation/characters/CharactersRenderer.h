#pragma once

#include "client/presentation/characters/CharacterRendererHuman.h"
#include "client/presentation/characters/VictoryScene.h"
#include "core/collections/BXDictionary.h"
#include "core/events/ViewSubscriptions.h"
#include "core/utils/Singleton.h"
#include "game/battle/session/BattleController.h"

#include <deque>

/// Renders the characters of a battle, from their registration in the logic until their bodies are removed. It decides
/// which ones are drawn.
class CharactersRenderer final : public base::Object, public BX::Core::SingletonManual<CharactersRenderer> {
public:
    using View = engine::Handle<CharacterRenderer>;

    explicit CharactersRenderer(base::Ref<CharacterAnimationSettings> settings)
        : AnimationManager(std::move(settings)) {}

    ActionNative<CharacterRenderer&> EventCharacterRendererRegistered;   ///< the renderer is initialised
    ActionNative<CharacterRenderer&> EventCharacterRendererDeregistered; ///< the renderer is still initialised
    ActionNative<base::Ptr<CharacterRendererHuman>> EventPlayerRendererChanged;

    engine::Handle<engine::SceneObject> PartsHolder; ///< holds parts that were cut off
    BXDictionary<base::Ptr<::Character>, View> Characters;
    BXList<View> CharacterRenderers; ///< the same, in order of registration
    CharacterAnimationManager AnimationManager;

    /// The local player's current character.
    const engine::Handle<CharacterRendererHuman>& PlayerRenderer() const noexcept { return m_playerRenderer; }
    /// The character that the next attack of the local player's character would hit in this frame, or null.
    base::Ptr<const CharacterRenderer> PlayerTarget() const noexcept { return m_playerTarget; }
    const engine::Handle<engine::SceneObject>& CharactersHolder() const noexcept { return m_charactersHolder; }

    const VictoryScene& FinalView() const noexcept { return m_victoryScene; }

    /// True if the predicate holds for any character, including dead ones that are disappearing or lying around.
    template <std::predicate<const View&> F> bool ExistsAmongAll(F predicate) const {
        return std::ranges::any_of(m_deadCharactersForDestroy, predicate, &CharacterRendererTimer::CharacterRenderer) ||
               std::ranges::any_of(m_deadCharactersInPool, predicate) ||
               std::ranges::any_of(CharacterRenderers, predicate);
    }

    void Init(::BattleController& battleController);
    void DeInit();
    void Tick();
    void LateTick();

    /// Throws if the character isn't shown.
    CharacterRenderer& GetControllerItem(const ::Character& character) const;
    /// Null if there is none of this type.
    template <class M> base::Ptr<M> GetRenderer(const ISceneObject& object) const {
        const auto* const character = dynamic_cast<const ::Character*>(&object);
        const View* const found = character ? Characters.Find(const_cast<::Character*>(character)) : nullptr;
        return found ? dynamic_cast<M*>(found->Get()) : nullptr;
    }
    /// Calls `add` for every character that is shown, dead ones first, and for each new one; calls `remove` for each
    /// one that disappears.
    void StartCollection(const Handler<CharacterRenderer&>& add, const Handler<CharacterRenderer&>& remove);
    /// Unsubscribes both handlers, and calls `remove` for every character that is still shown.
    void StopCollection(const Handler<CharacterRenderer&>& add, const Handler<CharacterRenderer&>& remove);

    // Switches for developers.

    /// How fast characters move to their positions on the host.
    void SetMagnetSpeed(float speed);
    /// Shows or hides the shapes with which characters collide.
    void TurnPhysicRenderer(bool isShown);

private:
    struct Sight; // what the main camera sees
    struct CharacterRendererTimer {
        View CharacterRenderer;
        float Time = 0; // since it left m_deadCharactersInPool
    };

    void OnCharacterRegistered(CharacterHuman& character);
    void OnCharacterDeregistered(CharacterHuman& character);
    void OnChangeSoul(::Character& character, bool fromAliveCharacter);
    void OnSessionStateChanged(BattleSessionState state);

    /// Whether the renderer of a removed character is removed too. Character::NeedDeregister only says that the
    /// character itself is removed.
    static bool NeedDeregister(const ::Character& character);
    void SetPlayerRenderer(CharacterRenderer& renderer);
    /// If this is the player's new character, lets the body of the previous one disappear.
    void RemoveExistPlayerRenderer(const ::Character& character);
    /// The body stays for a while, unless ForcedDespawn is set.
    void DeregisterRenderer(::Character& character);
    /// Removes the body.
    void DeregisterCharacterRenderer(CharacterRenderer& renderer);
    /// Dead characters that are disappearing, those that are lying around, then the registered ones.
    BXList<View> AllRenderers() const;

    void TickDead();
    void SlowDownAnimations();
    void FindPlayerTarget();
    void UpdateVisibility();
    /// May first move the character's model to its current position, because the model's box decides the result.
    bool IsSeen(CharacterRenderer& renderer, const Sight& sight) const;
    engine::Bounds BoxWithShadow(const CharacterRenderer& renderer) const;

    engine::Handle<engine::SceneObject> m_charactersHolder;
    base::Ptr<::BattleController> m_battleController;
    std::deque<View> m_deadCharactersInPool; // bodies that lie around until there are too many; oldest first
    BXList<CharacterRendererTimer> m_deadCharactersForDestroy;
    bool m_deiniting = false;
    float m_detectDistanceSqr = 0;
    engine::Handle<CharacterRendererHuman> m_playerRenderer;
    base::Ptr<const CharacterRenderer> m_playerTarget;
    std::optional<Vector3f> m_shadowDirection; // not set without shadows
    VictoryScene m_victoryScene;
    bool _slowDownAnimations = false;
    float _animationSlowdownModifier = 1;
    ViewSubscriptions m_subscriptions;
};
