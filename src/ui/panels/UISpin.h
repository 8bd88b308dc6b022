#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "base/Enum.h"
#include "core/events/Event.h"
#include "core/utils/ITickable.h"
#include "engine/render/SpriteRenderer.h"

namespace BX::Core::Engine::UILegacy {
class Control;
}
namespace BX::Core::Engine {

/// Blocks touch input while the player has to wait, and shows a spinner if that takes long. There is only one block for
/// all callers. Callers that don't know about each other use the counter: see UIBlock.
class UISpin : public SingletonSceneObject<UISpin>, public ITickable {
public:
    static constexpr const char* TemplatePath = "templates/scripts/UI/UISpin";
    /// Determines the delay after which the spinner appears.
    INNER_ENUM(Mode, int32_t, Default, ComicsChecking, BlinkSelectedBuilding, Immediate)

    ActionNative<bool> EventBlockChanged;

    /// The mode is ignored if input is already blocked. A locked block stays until a caller unlocks it or ignores the
    /// lock.
    void BlockUI(Mode mode = Mode::Default, bool isLocked = false);
    /// Also removes the lock. With `checkLock`, it has no effect while the block is locked, unless `unlock` removes the
    /// lock first. While the counter is above 0, input stays blocked until the last counted caller unblocks it.
    void UnblockUI(bool unlock = false, bool checkLock = false);
    void IncreaseBlockUI(Mode mode = Mode::Default);
    void DecreaseBlockUI();
    /// Resets the counter, which forgets all existing UIBlocks. Input stays blocked until the next UnblockUI.
    void ResetCountedBlocks();
    bool IsUIBlock() const noexcept { return m_isBlock; }
    bool IsLock() const noexcept { return m_isLock; }
    /// The mode of the current or last block.
    Mode CurrentMode() const noexcept { return m_currentMode; }
    /// The time at which the spinner appears, in seconds since the program started.
    double BlockTime() const noexcept { return m_blockTime; }
    /// The delay of the current mode, in seconds.
    float TimeToShow() const;
    int32_t BlockCount() const noexcept { return m_blockCount; }
    /// The control that receives all touches while input is blocked.
    engine::Handle<UILegacy::Control> LockControl() const;
    RECORD(UISpin)

private:
    friend class UIBlock;
    void Init() override;
    void Tick() override;
    void TryBlock(Mode mode);
    void TryUnblock();

    engine::Handle<engine::SpriteRenderer> m_spinSprite;
    engine::Handle<engine::SceneObject> m_holder;      // the parent of the spinner
    engine::Handle<engine::SceneObject> m_lockControl; // covers all screens while input is blocked
    float m_turnSpeed = 50;                            // in degrees per second
    // The delays of the modes, in seconds.
    float m_timeToShow = 1;
    float m_comicsCheckingTimeToShow = 0.5f;
    float m_blinkSelectedBuilding = 1.2f;

    Mode m_currentMode = Mode::Default;
    double m_blockTime = 0;
    int32_t m_blockCount = 0;
    int32_t m_countGeneration = 0; // incremented when the counter is reset
    bool m_isBlock = false;
    bool m_isLock = false;
};

/// Blocks input during its lifetime.
class UIBlock {
public:
    explicit UIBlock(UISpin::Mode mode = UISpin::Mode::Default)
        : m_spin(UISpin::Instance()), m_generation(m_spin->m_countGeneration) {
        m_spin->IncreaseBlockUI(mode);
    }
    UIBlock(const UIBlock&) = delete;
    ~UIBlock() {
        if (m_spin && m_spin->m_countGeneration == m_generation) m_spin->DecreaseBlockUI();
    }

private:
    const engine::Handle<UISpin> m_spin;
    const int32_t m_generation;
};

/// The discreet spinner for loading in the background. It is hidden while input is blocked.
class UISpinUnimportant : public SingletonSceneObject<UISpinUnimportant>, public ITickable {
public:
    static constexpr const char* TemplatePath = "templates/scripts/UI/UISpinUnimportant";

    void Show() { Set(m_isShown, true); }
    void Hide() { Set(m_isShown, false); }
    void SetActive(bool isActive) { Set(_isActive, isActive); }
    RECORD(UISpinUnimportant)

private:
    void Init() override;
    void Tick() override;
    void Set(bool& flag, bool value);

    engine::Handle<engine::SceneObject> _spinSceneObject;
    float _turnSpeed = 50; // in degrees per second
    bool _isActive = true;
    bool m_isShown = false;
};

}

using BX::Core::Engine::UIBlock;
using BX::Core::Engine::UISpin;
using BX::Core::Engine::UISpinUnimportant;
