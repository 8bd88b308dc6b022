#pragma once

#include "app/effects/FlyTextEffects.h"
#include "client/hud/feed/HUDMessageSettings.h"
#include "engine/animation/Animation.h"
#include "ui/panels/UIBehaviourPool.h"
#include "ui/texts/ZRText.h"

class HUDMessageValorContainer;

/// Valor that the player has just earned. Grows when more is added, and expires some time after that.
class HUDMessageValor final : public UIBehaviourBase {
public:
    void Tick() override;
    int32_t CurrentValor() const noexcept { return m_currentValor; }
    /// Restarts its lifetime.
    void SetValor(int32_t valor, const std::string& trailEffect);
    void AddValor(int32_t valor, const std::string& trailEffect) { SetValor(m_currentValor + valor, trailEffect); }
    bool IsExpired() const noexcept { return _lifeTimeLeft <= 0; }

    void SetContainer(engine::Handle<HUDMessageValorContainer> container);
    const BXList<HUDMessageType>& HudMessageTypes() const noexcept { return _hudMessageTypes; }
    int32_t HudMessageTypePriority() const noexcept { return _hudMessageTypePriority; }
    const engine::Handle<engine::SceneObject>& ArgsValuesContainer() const noexcept { return _argsValuesContainer; }
    const std::string& TrailEffect() const noexcept { return _trailEffect; }
    RECORD(HUDMessageValor)

private:
    BXList<HUDMessageType> _hudMessageTypes; // the types of messages that it is used for
    int32_t _hudMessageTypePriority = 0;
    engine::Handle<engine::SceneObject> _argsValuesContainer; // the part that flies to the score
    engine::Handle<ZRText> _valorText;
    engine::Handle<engine::SceneObject> _fadeMask; // disabled while the widget is unused
    engine::Handle<engine::Animation> _anim;
    float _lifeTime = 1; // seconds

    engine::Handle<HUDMessageValorContainer> _container;
    float _lifeTimeLeft = 1;
    std::string _trailEffect;
    int32_t m_currentValor = 0;
};

/// Adds up the valor of consecutive kills and assists, and sends the total to the score.
class HUDMessageValorContainer final : public UIBehaviourBase {
public:
    bool IsShowMessages = true;
    ::FlyTextEffectsController FlyTextEffectsController;

    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;
    /// Does nothing for messages without valor, and for those that show it themselves.
    void HandleMessage(HUDMessageType type, const HUDMessageArgs& args);
    const engine::Handle<HUDMessageValor>& CurrentMessage() const noexcept { return _currentMessage; }
    RECORD(HUDMessageValorContainer)

private:
    using Pool = UIBehaviourPool<HUDMessageValor>;
    void AddPool(HUDMessageType type, const base::Ref<engine::SceneObject>& prototype);
    const base::Ref<engine::SceneObject>& PrototypeFor(HUDMessageType type) const;
    void DestroyMessage();
    void Fly(const HUDMessageValor& message);

    base::Ref<engine::SceneObject> _defaultMessagePrototype;
    BXList<base::Ref<engine::SceneObject>> _uniqueMessagePrototypes; // for some types of messages
    engine::Handle<engine::SceneObject> _messageContainer;

    engine::Handle<HUDMessageValor> _currentMessage;
    BXDictionary<HUDMessageType, base::Ref<Pool>> _messagePools; // Undefined: the default pool
};
