/*
 * Shows one battle message and takes it through its life: fading in, showing, fading out, ready to
 * destroy. SetInfo fills in the pictures, the text and the valor and starts the first state. After
 * that, Tick compares the time spent in a state with the settings, and SetCurrentState starts the
 * fade or the valor effect before it informs the listeners. Times are those of the battle clock. A
 * message needs SetInfo before its first Tick, and stands still while it has no container.
 */
#include "client/hud/feed/HUDMessage.h"

#include "app/assets/AssetPathProvider.h"
#include "app/assets/SpriteLoading.h"
#include "app/texts/TextProvider.h"
#include "app/utils/Assert.h"
#include "base/Describe.h"
#include "client/hud/feed/HUDMessageContainer.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"

using BX::Core::Engine::Assert;

DESCRIBE(HUDMessageSettings, m_containerType, m_type, m_prototype, m_showAnim, m_priority, m_lifeTime, m_fadeInTime,
         m_fadeOutTime, m_leftSpriteName, m_rightSpriteName, m_onAppearSound)
DESCRIBE(HUDMessage, Base<UIBehaviourBase>, m_leftIcon, m_rightIcon, m_leftAvatar, m_rightAvatar, m_messageText,
         m_argsValuesContainer, m_valorSceneObject, m_valorText, m_fadeMask, m_anim, m_tagEffects)

float HUDMessage::Now() { return GameProgram().BattleController()->CurrBattleTime(); }

void HUDMessage::SetInfo(const HUDMessageSettings& settings, base::Ref<const HUDMessageArgs> args) {
    m_settings = &settings;
    m_args = std::move(args);
    // Without this, a reused message that was still in FadingIn would ignore the change to
    // FadingIn below, and its fade would not start again.
    m_currentState = State::Undefined;
    m_lifeTimeStart = Now();
    m_lifeTimeElapsed = 0;

    ShowPicture(m_leftAvatar, m_leftIcon, m_args->LeftAvatar,
                m_args->LeftSprite.empty() ? settings.LeftSpriteName() : m_args->LeftSprite);
    ShowPicture(m_rightAvatar, m_rightIcon, m_args->RightAvatar,
                m_args->RightSprite.empty() ? settings.RightSpriteName() : m_args->RightSprite);
    SetText(StringExt::Fill(TextProvider::Get(settings.Type()), m_args->MessageArgs));
    // Valor flies from this message if there is some, if no separate container takes care of it
    // and if the battle isn't over. Otherwise its object is hidden, whatever text is set below.
    m_isNeedFlyValorEffect = m_args->ReceivedValor != 0 && !m_args->UseIndependentValorContainer &&
                             !IsAnyFinish(GameProgram().Session()->SessionState());
    if (m_valorSceneObject) m_valorSceneObject->SetActive(m_isNeedFlyValorEffect);
    if (m_valorText) m_valorText->SetText("+" + base::ToText(m_args->ReceivedValor));

    m_lifeTime = settings.LifeTime();
    // Comes after the contents, because the listeners are called from inside and may already look
    // at the message.
    SetCurrentState(State::FadingIn);
    settings.OnAppearSound().TryPlay(this);
    if (settings.ShowAnim()) ShowAnim();
}

/// Only important messages have images: an avatar, or otherwise an icon.
void HUDMessage::ShowPicture(const engine::Handle<UIAvatar>& avatar, const engine::Handle<engine::Image>& icon,
                             const std::optional<ZR_Core::PlayerAvatarDesc>& shownAvatar, const std::string& sprite) {
    const bool isImportant = m_settings->ContainerType() == HUDMessageContainerType::Important;
    const bool showsAvatar = isImportant && avatar && shownAvatar;
    const bool showsIcon = isImportant && !showsAvatar && icon && !sprite.empty();
    // Both objects are switched on or off here in either case, so that no picture of an earlier
    // message remains.
    if (avatar) avatar->GetObject().SetActive(showsAvatar);
    if (icon) icon->GetObject().SetActive(showsIcon);
    if (showsAvatar) avatar->SetAvatar(shownAvatar->Type, shownAvatar->Url);
    if (showsIcon) SetSprite(icon, AssetPathProvider::BattleIcon(sprite));
}

void HUDMessage::ShowAnim() {
    if (!m_anim || !m_anim->Clip) return;
    m_anim->Rewind();
    m_anim->Play();
}

/// A message that is hidden during its animation has its final pose when it is shown again.
void HUDMessage::OnDisabled() {
    if (!m_settings || !m_settings->ShowAnim() || !m_anim || !m_anim->Clip) return;
    m_anim->Play();
    m_anim->State(m_anim->Clip->Name())->SetNormalizedTime(1);
    m_anim->Sample();
    m_anim->Stop();
}

void HUDMessage::SetContainer(engine::Handle<HUDMessageContainer> container) {
    if (m_container == container) return;
    m_container = std::move(container);
    if (m_fadeMask) m_fadeMask->SetActive(bool(m_container));
}

// ---- Lifetime

void HUDMessage::Tick() {
    // Times are worked out from the stored starting times, so a pause doesn't put off the end of a
    // state unless the battle clock stops too.
    if (!m_container || m_container->IsPaused) return;
    GetObject().SetActive(m_container->IsShowMessages);
    m_lifeTimeElapsed = Now() - m_lifeTimeStart;
    m_timeInCurrentState = Now() - m_timeCurrentStateStart;
    switch (m_currentState) {
    case State::FadingIn:
        // The time is counted from the start of the state, so the lifetime doesn't include the
        // fades: 0.3 s in, 4 s shown and 0.5 s out make about 4.8 s.
        if (m_timeInCurrentState > m_settings->FadeInTime()) SetCurrentState(State::Showing);
        break;
    case State::Showing:
        if (m_timeInCurrentState > m_lifeTime) SetCurrentState(State::FadingOut);
        break;
    case State::FadingOut:
        if (m_timeInCurrentState > m_settings->FadeOutTime()) SetCurrentState(State::ReadyToDestroy);
        break;
    case State::ReadyToDestroy: break;
    default: Assert::Throw("Trying to tick a message in " + base::EnumText(m_currentState) + " state", this);
    }
}

void HUDMessage::ForceMessageToFadeOutState() {
    // With a fade-in of 0.3 s and a lifetime of 4 s, the start is moved to 4.3 s ago.
    m_lifeTimeStart = Now() - m_settings->FadeInTime() - m_lifeTime; // as if the message had been shown to its end
    SetCurrentState(State::FadingOut);
}

void HUDMessage::SetCurrentState(State state) {
    if (m_currentState == state) return;
    m_currentState = state;
    m_timeInCurrentState = 0;
    m_timeCurrentStateStart = Now();
    OnCurrentStateChanged();
    EventStateChanged.SafeInvoke(*this);
}

void HUDMessage::OnCurrentStateChanged() {
    if (m_currentState == State::FadingIn || m_currentState == State::FadingOut)
        Fade(m_currentState == State::FadingIn);
    if (m_currentState == State::ReadyToDestroy) PlayValorFlyEffect();
}

void HUDMessage::Fade(bool isFadingIn) {
    const auto animation = m_fadeMask ? m_fadeMask->Get<engine::Animation>() : nullptr;
    const auto fade = animation ? animation->State("fade") : nullptr;
    if (!fade) return;
    const float time = isFadingIn ? m_settings->FadeInTime() : m_settings->FadeOutTime();
    // One clip serves both directions. If it lasts 1 s and the fade should take 0.25 s, the speed
    // is 4, and fading out plays it at -4 from its end. A time of 0 can't be a divisor, so the
    // speed is then 100, which ends the same clip in 0.01 s.
    const float speed = time > 0 ? fade->Length() / time : 100;
    fade->Speed = isFadingIn ? speed : -speed;
    fade->Time = isFadingIn ? 0 : fade->Length();
    animation->Play("fade");
    // Applies the first pose now, or the message could be drawn for a frame as it was before.
    animation->Sample();
}

// ---- Valor that flies to the score

base::Ptr<const IScoreOwner> HUDMessage::Score() const {
    // A panel that isn't a score owner gives null, and FlyValor then does nothing.
    return Panel() ? dynamic_cast<const IScoreOwner*>(Panel().Get()) : nullptr;
}

void HUDMessage::FlyValor(const engine::Handle<engine::SceneObject>& hiddenChild, const std::string& endEffect) {
    if (const auto score = Score(); m_isNeedFlyValorEffect && score) Fly(score->ValorFlight(), hiddenChild, endEffect);
}

void HUDMessage::Fly(std::optional<IScoreOwner::Flight> flight, const engine::Handle<engine::SceneObject>& hiddenChild,
                     const std::string& endEffect) {
    if (!flight || !m_container || !m_argsValuesContainer) return;
    flight->TrailEffect = m_args->TrailEffectName;
    flight->EffectOnEnd = endEffect;
    m_container->FlyTextEffectsController.Create(*m_argsValuesContainer, hiddenChild, *std::move(flight));
}
