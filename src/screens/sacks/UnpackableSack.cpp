/*
 * Runs a sack's life from arrival to a cloud of dust, as a state machine driven by clicks, clip
 * ends and the contents that listeners supply. A click on a packed sack opens it and raises
 * EventUnpacked; the contents then arrive through Fill, which makes it Unpacked, or Emptied if
 * there are none. From then on a click, or the end of the opening clip, raises EventPullout, and
 * the listener draws the item. GamepadSack follows the same state changes.
 */
#include "screens/sacks/UnpackableSack.h"

#include "base/Describe.h"
#include "base/Text.h"
#include "core/diagnostics/Assert.h"
#include "engine/render/MeshRenderer.h"
#include "ui/touch/Control.h"

DESCRIBE(UnpackableSack, Base<UIBehaviourBase>, m_animation, m_unpackingEffect, m_pulloutEffect, m_emptyEffect,
         OPERATION(OnUnpackAnimationFinished), OPERATION(OnEmptyAnimationFinished))
DESCRIBE(UnpackableMaterialsSack, Base<UnpackableSack>)
DESCRIBE(UnpackableRunesSack, Base<UnpackableSack>)
DESCRIBE(GamepadSack, Base<StageSelectableItem>, m_sack)

void UnpackableSack::OnInit() { m_subscriptions.Add(Control()->EventClick, Method<&UnpackableSack::OnClick>(this)); }

void UnpackableSack::SetCurrentState(State state) {
    // The new state is stored before the event, so handlers can already read it from CurrentState.
    // Setting the same state again raises nothing.
    if (std::exchange(m_state, state) != state) EventSackStateChanged.SafeInvoke(state);
}

std::string UnpackableSack::GetClipName(std::string_view ending) const {
    return "sack_" + base::ToLower(base::EnumText(m_craftingResourceType)) + std::string(ending);
}

void UnpackableSack::Unpack(int32_t count) {
    m_animation->CrossFade(GetClipName("s_open"), 0.1f);
    m_unpackingEffect->Play();
    // Set before EventUnpacked: a handler may fill the sack at once, and its Unpacked or Emptied
    // must not be overwritten.
    SetCurrentState(State::WaitForUnpack);
    EventUnpacked.SafeInvoke(*this, count);
}

void UnpackableSack::Pullout() {
    m_animation->Play(GetClipName("s_pullout"));
    m_pulloutEffect->Play();
    EventPullout.SafeInvoke(*this);
}

void UnpackableSack::Empty() {
    m_animation->PlayQueued(GetClipName("s_end"));
    SetCurrentState(State::Emptied);
    EventEmptied.SafeInvoke(*this);
}

void UnpackableSack::OnClick() {
    switch (m_state) {
    case State::Packed: Unpack(1); break;
    case State::Unpacked: Pullout(); break;
    case State::WaitForUnpack:
    case State::Emptied:
    case State::NonUnpackable: break;
    default: BX::Core::Assert::Throw("Invalid sack state: " + base::EnumText(m_state));
    }
    EventClicked.SafeInvoke(*this);
}

void UnpackableSack::OnUnpackAnimationFinished() {
    // If the contents are still awaited when the clip ends, nothing is pulled out here; a click
    // does it once they have come.
    if (m_state == State::Unpacked) Pullout();
}

/// Only a cloud of dust is left of an empty sack.
void UnpackableSack::OnEmptyAnimationFinished() {
    m_emptyEffect->Play();
    for (const auto& part : GetObject().GetAllInChildren<engine::MeshRenderer>()) part->SetOn(false);
}

void UnpackableSack::ThrowNotUnpacked(std::string_view name) {
    const std::string thing(name);
    BX::Core::Assert::Throw("Attempting to pull out a " + thing + " while " + thing + "s are not set");
}

// ---- Gamepads

void GamepadSack::OnInit() {
    StageSelectableItem::OnInit();
    m_subscriptions.Add(m_sack->EventSackStateChanged, Method<&GamepadSack::OnSackStateChanged>(this));
    SetIsActive(false);
    // The event reports changes only, so the state the sack already has is applied by hand.
    OnSackStateChanged(m_sack->CurrentState());
}

void GamepadSack::OnSackStateChanged(UnpackableSack::State state) {
    // The states in between change nothing, so the sack stays selectable while it waits for its
    // contents and is being emptied.
    if (state == UnpackableSack::State::Packed) SetIsActive(true);
    if (state == UnpackableSack::State::Emptied) SetIsActive(false);
    m_sack->Control()->GetObject().SetActive(IsActive()); // an inactive sack ignores taps and clicks, too
}
