/*
 * Keeps one input block for all callers, made of a flag, a lock and a counter. Blocking goes
 * through TryBlock, which switches on the touch cover at once, while Tick shows the spinner only
 * after the mode's delay. Unblocking goes through TryUnblock, which does nothing while the counter
 * is above 0. Both also switch the background spinner off or on.
 */
#include "ui/panels/UISpin.h"

#include "app/utils/Assert.h"
#include "base/Describe.h"
#include "engine/routine/Time.h"
#include "ui/touch/Control.h"

namespace BX::Core::Engine {

DESCRIBE(UISpin, Base<engine::Component>, m_spinSprite, m_turnSpeed, m_timeToShow, m_holder, m_lockControl,
         m_comicsCheckingTimeToShow, m_blinkSelectedBuilding)
DESCRIBE(UISpinUnimportant, Base<engine::Component>, _spinSceneObject, _turnSpeed, _isActive)

static void Turn(engine::SceneObject& object, float speed) {
    const float angle = -speed * engine::Time::RealFrameTime();
    object.SetLocalRotation(object.LocalRotation() * Quaternion::AngleAxis(angle, Vector3f::forward));
}

void UISpin::Init() {
    SingletonSceneObject::Init();
    m_lockControl->SetActive(false);
    m_holder->SetActive(false);
}

void UISpin::BlockUI(Mode mode, bool isLocked) {
    TryBlock(mode);
    // Must follow TryBlock, which clears the lock when it starts a new block. A call without a
    // lock leaves an existing lock in place.
    if (isLocked) m_isLock = true;
}

void UISpin::UnblockUI(bool unlock, bool checkLock) {
    if (unlock || !checkLock) m_isLock = false; // even if counted blocks remain: the last of them then ends the block
    if (!m_isLock) TryUnblock();
}

void UISpin::IncreaseBlockUI(Mode mode) {
    ++m_blockCount;
    BlockUI(mode);
}

void UISpin::DecreaseBlockUI() {
    --m_blockCount;
    UnblockUI(/*unlock*/ false, /*checkLock*/ true);
}

void UISpin::ResetCountedBlocks() {
    m_blockCount = 0;
    // Older UIBlocks hold the previous generation, so their destructors no longer decrease the
    // counter, which would otherwise drop below 0.
    ++m_countGeneration;
}

void UISpin::TryBlock(Mode mode) {
    if (m_isBlock) return;
    m_isBlock = true;
    m_isLock = false;
    m_currentMode = mode;
    // TimeToShow reads m_currentMode, so the mode has to be set first.
    m_blockTime = engine::Time::SinceStart() + TimeToShow(); // when the spinner appears
    m_lockControl->SetActive(true);
    m_holder->SetActive(false);
    UISpinUnimportant::Instance().SetActive(false);
    EventBlockChanged.SafeInvoke(true);
}

void UISpin::TryUnblock() {
    if (!m_isBlock || m_blockCount > 0) return;
    m_isBlock = false;
    m_isLock = false;
    m_lockControl->SetActive(false);
    m_holder->SetActive(false);
    UISpinUnimportant::Instance().SetActive(true);
    EventBlockChanged.SafeInvoke(false);
}

engine::Handle<UILegacy::Control> UISpin::LockControl() const { return m_lockControl->Get<UILegacy::Control>(); }

void UISpin::Tick() {
    if (!m_isBlock) return;
    if (m_holder->IsActive())
        Turn(m_spinSprite->GetObject(), m_turnSpeed);
    else if (engine::Time::SinceStart() > m_blockTime)
        m_holder->SetActive(true);
}

float UISpin::TimeToShow() const {
    switch (m_currentMode) {
    case Mode::Default: return m_timeToShow;
    case Mode::ComicsChecking: return m_comicsCheckingTimeToShow;
    case Mode::BlinkSelectedBuilding: return m_blinkSelectedBuilding;
    case Mode::Immediate: return 0;
    }
    Assert::Throw("Unknown mode " + base::EnumText(m_currentMode)); // only logs
    return m_timeToShow;
}

void UISpinUnimportant::Init() {
    SingletonSceneObject::Init();
    Hide();
}

void UISpinUnimportant::Set(bool& flag, bool value) {
    flag = value;
    // The flag is one of the two read here. Show during a block is therefore only remembered, and
    // the spinner appears when TryUnblock sets the other flag.
    _spinSceneObject->SetActive(m_isShown && _isActive);
}

void UISpinUnimportant::Tick() { Turn(*_spinSceneObject, _turnSpeed); }

}
