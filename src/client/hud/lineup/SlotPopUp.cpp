#include "client/hud/lineup/SlotPopUp.h"

#include "game/battle/session/TimeManager.h"

void SlotPopUp::Reset(engine::SceneObject& object) {
    m_state = State::Hidden;
    object.SetActive(false);
}

bool SlotPopUp::Show(engine::SceneObject& object, engine::Animation* animation,
                     const base::Ref<engine::AnimationClip>& opening, SoundItem& sound) {
    if (std::exchange(m_state, State::Shown) == State::Shown) return false;
    object.SetActive(true);
    if (animation && opening) {
        animation->Rewind(opening->Name());
        animation->Play(opening->Name());
    }
    sound.TryPlay(object);
    return true;
}

bool SlotPopUp::Hide(float seconds) {
    if (m_state == State::Hidden || (m_state == State::Hiding && seconds > 0)) return false;
    m_state = seconds > 0 ? State::Hiding : State::Hidden;
    m_hidingTimeLeft = seconds;
    return m_state == State::Hidden;
}

bool SlotPopUp::Tick() {
    if (m_state != State::Hiding) return false;
    m_hidingTimeLeft -= ZR_Core::Managers::TimeManager::DeltaTime;
    if (m_hidingTimeLeft > 0) return false;
    m_state = State::Hidden;
    return true;
}
