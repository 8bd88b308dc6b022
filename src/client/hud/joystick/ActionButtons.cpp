#include "client/hud/joystick/ActionButtons.h"

#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/input/InputController.h"
#include "client/presentation/camera/CameraManager.h"
#include "core/events/ViewSubscriptions.h"
#include "game/battle/combat/Weapon.h"
#include "game/battle/session/BattleSessionBase.h"
#include "ui/places/AnchorWithMemoryBehaviour.h"
#include "ui/touch/Control.h"
#include "ui/touch/Locks.h"

using ZR_Client::UI::Common::AnchorWithMemoryBehaviour;

DESCRIBE(SetStateBehaviour, Base<UIBehaviourBase>, m_action, m_clickControl, m_dragControl, m_downAnimationClipName,
         m_releaseAnimationClipName, _dependingControl)
DESCRIBE(AnimatedButtonContent, Base<UIBehaviourBase>, m_flareAnimation)
DESCRIBE(HitImmuneCanBlockBehaviour, Base<UIBehaviourBase>, m_hitImmuneCanBlockClipName, m_animation, m_effect)

static bool IsBattleRunning() { return IsBattlable(GameProgram().Session()->SessionState()); }

/// Shows the final pose of the clip.
static void ShowEnd(const engine::Handle<engine::Animation>& animation, const std::string& clip) {
    if (!animation || !animation->Play(clip)) return;
    animation->State(clip)->SetNormalizedTime(1);
    animation->Sample();
}

// ---- A button

void SetStateBehaviour::OnInit() {
    m_animation = GetObject().Get<engine::Animation>();
    m_inputController = MainManager::Instance()->InputController();
    const auto& control = m_clickControl ? m_clickControl : Control();
    m_subscriptions.Add(control->EventDown, Method<&SetStateBehaviour::OnDown>(this));
    m_subscriptions.Add(control->EventRelease, Method<&SetStateBehaviour::OnRelease>(this));
    m_subscriptions.Add(AnchorWithMemoryBehaviour::EventDragActive, Method<&SetStateBehaviour::OnDragActive>(this));
    m_hero.Start([this](CharacterHuman& hero, ViewSubscriptions& subscriptions) {
        subscriptions.Add(hero.EventAttachWeapon,
                          [this](CharacterHuman& armed, Weapon&, bool) { UpdateDropFire(armed); });
        UpdateDropFire(hero);
    });
    SubscribeToPanel();
}

void SetStateBehaviour::OnDeInit() {
    m_hero.Stop();
    m_inputController = nullptr;
}

void SetStateBehaviour::OnDown() {
    m_needApplyState = !IsBattleRunning();
    if (m_needApplyState) return;
    m_playedDownAnimtion = true;
    if (m_animation) m_animation->Play(m_downAnimationClipName);
    m_inputController->SetState(m_action, 1);
}

void SetStateBehaviour::Tick() {
    if (m_needApplyState && IsBattleRunning()) OnDown();
    if (m_action == CharacterAction::ThrowingAutomatic) UpdateThrowing();
}

/// The button is grey while no enemy is in reach.
void SetStateBehaviour::UpdateThrowing() {
    const auto hero = m_hero.Get();
    const bool isGrey = hero && hero->HasTorch() && !hero->Locomotion().ModeNormal->CanThrowTorch();
    if (std::exchange(m_isGrey, isGrey) != isGrey) SetGrey(GetObject(), isGrey);
}

void SetStateBehaviour::OnRelease() {
    m_needApplyState = false;
    if (CharacterStateControllerHuman::IsLoopAction(m_action) && !(_dependingControl && _dependingControl->Pressed()))
        m_inputController->SetState(m_action, 0);
    if (m_releaseAnimationClipName.empty() || !std::exchange(m_playedDownAnimtion, false)) return;
    if (m_animation) m_animation->Play(m_releaseAnimationClipName);
}

/// While developers move the buttons on the screen, the button can be dragged instead of pressed.
void SetStateBehaviour::OnDragActive(bool isActive) {
    if (std::exchange(m_dragActive, isActive) == isActive) return;
    if (m_clickControl) m_clickControl->GetObject().SetActive(!isActive);
    if (m_dragControl) m_dragControl->GetObject().SetActive(isActive);
    CameraManager::Instance()->EnableInput(!isActive);
}

/// Skips to the end of the press animation, where the button looks normal again.
void SetStateBehaviour::ShowPressedEnd() {
    if (m_hero.Get()) ShowEnd(m_animation, m_downAnimationClipName);
}

/// Only characters with a torch can throw or drop it.
void SetStateBehaviour::UpdateDropFire(const CharacterHuman& hero) {
    if (m_action != CharacterAction::DropFire && m_action != CharacterAction::ThrowingAutomatic) return;
    const auto weapon = hero.MainWeapon();
    GetObject().SetActive(weapon && weapon->IsTorch());
    ShowPressedEnd();
}

// ---- Buttons that appear and disappear

void AnimatedButtonContent::OnInit() {
    m_animation = GetObject().Get<engine::Animation>();
    m_subscriptions.Add(Control()->EventClick, Method<&AnimatedButtonContent::OnClick>(this));
    SubscribeToPanel();
}

void AnimatedButtonContent::SetActiveState(bool isActive) {
    GetObject().SetActive(isActive);
    if (isActive) ShowEnd(m_animation, AppearAnimationName);
}

void AnimatedButtonContent::Play(const char* animation) const {
    if (m_animation) m_animation->Play(animation);
}

void AnimatedButtonContent::PlayClick() const {
    Play(ClickAnimationName);
    if (m_flareAnimation) m_flareAnimation->Play();
}

// ---- The highlight of the block button

void HitImmuneCanBlockBehaviour::OnInit() {
    m_effect.Init();
    m_inputController = MainManager::Instance()->InputController();
    ViewSubscriptions::Add(m_subscriptions, m_inputController->EventPlayerChanged,
                           [this](base::Ptr<CharacterHuman>) { UpdateState(); });
    UpdateState();
}

void HitImmuneCanBlockBehaviour::OnDeInit() {
    SetState(false);
    m_effect.DeInit();
    m_inputController = nullptr;
}

void HitImmuneCanBlockBehaviour::UpdateState() {
    const auto player = m_inputController->Player();
    SetState(IsBattleRunning() && player && player->Locomotion().ModeNormal->IsHitImmuneBlockableTimeActive());
}

void HitImmuneCanBlockBehaviour::SetState(bool isOn) {
    if (std::exchange(m_state, isOn) == isOn) return;
    if (isOn) {
        if (m_animation) m_animation->Play(m_hitImmuneCanBlockClipName);
        if (GetObject().IsActiveInHierarchy()) m_effect.TryPlayEffect();
        return;
    }
    m_effect.StopEffects();
    if (!m_animation) return;
    m_animation->Rewind(m_hitImmuneCanBlockClipName);
    m_animation->Sample();
    m_animation->Stop();
}
