#pragma once

#include "client/avatars/UIAvatar.h"
#include "client/hud/feed/HUDMessageSettings.h"
#include "client/hud/score/IScoreOwner.h"
#include "engine/animation/Animation.h"
#include "ui/panels/Panel.h"
#include "ui/texts/ZRText.h"

class HUDMessageContainer;

/// A message of the feed: fades in, stays, fades out, and then waits until its container removes it. All times are on
/// the clock of the battle.
class HUDMessage : public UIBehaviourBase {
public:
    INNER_ENUM(State, int32_t, Undefined, FadingIn, Showing, FadingOut, ReadyToDestroy)

    ActionNative<HUDMessage&> EventStateChanged;

    /// Starts the message. Call SetContainer first. `settings` must outlive the message.
    virtual void SetInfo(const HUDMessageSettings& settings, base::Ref<const HUDMessageArgs> args);
    void ForceMessageToFadeOutState();
    void ShowAnim();
    void Tick() override;

    State CurrentState() const noexcept { return m_currentState; }
    const HUDMessageSettings& Settings() const { return *m_settings; }
    HUDMessageType MessageType() const { return m_settings->Type(); }
    /// The objects at which the container plays its effect.
    const BXList<engine::Handle<engine::SceneObject>>& TagEffects() const noexcept { return m_tagEffects; }
    const engine::Handle<HUDMessageContainer>& Container() const noexcept { return m_container; }
    void SetContainer(engine::Handle<HUDMessageContainer> container);
    RECORD(HUDMessage)

protected:
    /// Overrides must call the base implementation first.
    virtual void OnCurrentStateChanged();
    virtual void PlayValorFlyEffect() { FlyValor(nullptr, "effect_score"); }
    /// If the player has gained valor, a copy of m_argsValuesContainer flies to the score. The copy doesn't show
    /// `hiddenChild`, which may be null.
    void FlyValor(const engine::Handle<engine::SceneObject>& hiddenChild, const std::string& endEffect);
    void Fly(std::optional<IScoreOwner::Flight> flight, const engine::Handle<engine::SceneObject>& hiddenChild,
             const std::string& endEffect);
    base::Ptr<const IScoreOwner> Score() const;

    /// The arguments, or null if they are of another type.
    template <class A> const A* ArgsAs() const { return dynamic_cast<const A*>(m_args.Get()); }
    void SetLifeTime(float seconds) noexcept { m_lifeTime = seconds; }
    float LifeTimeElapsed() const noexcept { return m_lifeTimeElapsed; }
    const std::string& Text() const { return m_messageText->Text(); }
    void SetText(std::string text) { m_messageText->SetText(std::move(text)); }
    void OnDisabled() override;

    /// The time of the battle, in seconds.
    static float Now();

    bool m_isNeedFlyValorEffect = false;
    engine::Handle<engine::Image> m_rightIcon;
    engine::Handle<engine::SceneObject> m_valorSceneObject;

private:
    void SetCurrentState(State state);
    void Fade(bool isFadingIn);
    void ShowPicture(const engine::Handle<UIAvatar>& avatar, const engine::Handle<engine::Image>& icon,
                     const std::optional<ZR_Core::PlayerAvatarDesc>& shownAvatar, const std::string& sprite);

    engine::Handle<engine::Image> m_leftIcon;
    engine::Handle<UIAvatar> m_leftAvatar, m_rightAvatar;
    engine::Handle<ZRText> m_messageText, m_valorText;
    engine::Handle<engine::SceneObject> m_argsValuesContainer; // the gains that the message shows
    engine::Handle<engine::SceneObject> m_fadeMask;            // plays the clip "fade"; inactive without m_container
    engine::Handle<engine::Animation> m_anim;                  // plays when the message appears
    BXList<engine::Handle<engine::SceneObject>> m_tagEffects;

    base::Ptr<const HUDMessageSettings> m_settings;
    base::Ref<const HUDMessageArgs> m_args;
    engine::Handle<HUDMessageContainer> m_container;
    State m_currentState{};
    float m_lifeTime = 0;
    float m_lifeTimeStart = 0, m_lifeTimeElapsed = 0;
    float m_timeCurrentStateStart = 0, m_timeInCurrentState = 0;
};
