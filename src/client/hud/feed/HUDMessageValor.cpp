/*
 * Gathers valor from separate events into one message and sends it to the score when no more
 * arrives for a while. HandleMessage either adds to the current message or replaces it with one of
 * higher priority that carries the sum on. Every SetValor restarts the lifetime, and the
 * container's Tick lets an expired message fly and then removes it.
 */
#include "client/hud/feed/HUDMessageValor.h"

#include "base/Describe.h"
#include "client/hud/score/IScoreOwner.h"
#include "game/battle/session/TimeManager.h"

DESCRIBE(HUDMessageValor, Base<UIBehaviourBase>, _hudMessageTypes, _hudMessageTypePriority, _argsValuesContainer,
         _valorText, _fadeMask, _anim, _lifeTime)
DESCRIBE(HUDMessageValorContainer, Base<UIBehaviourBase>, _defaultMessagePrototype, _uniqueMessagePrototypes,
         _messageContainer)

void HUDMessageValor::Tick() {
    _lifeTimeLeft -= TimeManager::DeltaTime;
    GetObject().SetActive(!_container || _container->IsShowMessages);
}

// `valor` is the new total. An empty trailEffect keeps the one set earlier.
void HUDMessageValor::SetValor(int32_t valor, const std::string& trailEffect) {
    m_currentValor = valor;
    if (!trailEffect.empty()) _trailEffect = trailEffect;
    _valorText->SetText("+" + base::ToText(valor));
    _lifeTimeLeft = _lifeTime;
    if (!_anim) return;
    // Without rewinding, a clip still running from the previous gain wouldn't start over.
    _anim->Rewind();
    _anim->Play();
}

void HUDMessageValor::SetContainer(engine::Handle<HUDMessageValorContainer> container) {
    if (_container == container) return;
    _container = std::move(container);
    if (_fadeMask) _fadeMask->SetActive(bool(_container));
}

// ---- The container

void HUDMessageValorContainer::OnInit() {
    IsShowMessages = true;
    // The pool under Undefined is the fallback in HandleMessage for types without a prototype of
    // their own.
    AddPool(HUDMessageType::Undefined, _defaultMessagePrototype);
    for (const auto& prototype : _uniqueMessagePrototypes)
        for (const HUDMessageType type : prototype->Get<HUDMessageValor>()->HudMessageTypes()) AddPool(type, prototype);
}

void HUDMessageValorContainer::AddPool(HUDMessageType type, const base::Ref<engine::SceneObject>& prototype) {
    constexpr uint32_t InitialCapacity = 2;
    const auto pool = base::Make<Pool>();
    pool->Init(*prototype, Panel(), InitialCapacity);
    _messagePools.Add(type, pool);
}

void HUDMessageValorContainer::OnDeInit() {
    // Done while the pools still exist, because the message came from one of them.
    if (_currentMessage) DestroyMessage();
    FlyTextEffectsController.Dispose();
    for (const auto& [type, pool] : _messagePools) pool->DeInit();
    _messagePools.Clear();
}

const base::Ref<engine::SceneObject>& HUDMessageValorContainer::PrototypeFor(HUDMessageType type) const {
    // The first prototype that lists the type wins.
    for (const auto& prototype : _uniqueMessagePrototypes)
        if (prototype->Get<HUDMessageValor>()->HudMessageTypes().Contains(type)) return prototype;
    return _defaultMessagePrototype;
}

void HUDMessageValorContainer::HandleMessage(HUDMessageType type, const HUDMessageArgs& args) {
    if (args.ReceivedValor <= 0 || !args.UseIndependentValorContainer) return;
    int32_t valor = args.ReceivedValor;
    const int32_t priority = PrototypeFor(type)->Get<HUDMessageValor>()->HudMessageTypePriority();
    // A higher priority changes the look but keeps the sum: 20 arriving over a current 30 opens a
    // new message with 50. At equal or lower priority the current message stays and grows instead.
    // The replaced one doesn't fly, as its valor lives on in the new one.
    if (_currentMessage && priority > _currentMessage->HudMessageTypePriority()) {
        valor += _currentMessage->CurrentValor();
        DestroyMessage();
    }
    if (_currentMessage) return _currentMessage->AddValor(valor, args.TrailEffectName);

    const auto* pool = _messagePools.Find(type);
    HUDMessageValor& message = (pool ? *pool : _messagePools[HUDMessageType::Undefined])->GetFromPool();
    _currentMessage = message;
    message.GetObject().Attach(_messageContainer);
    Panel()->AddBehaviours(message.GetObject());
    message.SetContainer(*this);
    message.SetValor(valor, args.TrailEffectName);
}

void HUDMessageValorContainer::Tick() {
    if (_currentMessage && _currentMessage->IsExpired()) {
        // Must precede DestroyMessage, since the flight is made from the values container of the
        // message.
        Fly(*_currentMessage);
        DestroyMessage();
    }
    FlyTextEffectsController.Tick();
}

void HUDMessageValorContainer::Fly(const HUDMessageValor& message) {
    // Valor flies only if the panel is an IScoreOwner and offers a flight; otherwise the message
    // just disappears.
    const auto* score = dynamic_cast<const IScoreOwner*>(Panel().Get());
    auto flight = score ? score->ValorFlight() : std::nullopt;
    if (!flight) return;
    flight->TrailEffect = message.TrailEffect();
    flight->EffectOnEnd = "effect_score";
    FlyTextEffectsController.Create(*message.ArgsValuesContainer(), nullptr, *std::move(flight));
}

void HUDMessageValorContainer::DestroyMessage() {
    const engine::Handle<HUDMessageValor> message = std::exchange(_currentMessage, nullptr);
    message->SetContainer(nullptr);
    Panel()->TryRemoveBehavioursImmediate(message->GetObject());
}
