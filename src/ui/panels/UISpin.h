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

/// Keeps fingers off the screens while the player waits for something, and turns a spinner when that takes long. There
/// is one block, whoever asks for it. Who can't know what others wait for counts: see UIBlock.
class UISpin : public SingletonSceneObject<UISpin>, public ITickable {
public:
    static constexpr const char* TemplatePath = "templates/scripts/UI/UISpin";
    /// How long the spinner waits before it shows.
    INNER_ENUM(Mode, int32_t, Default, ComicsChecking, BlinkSelectedBuilding, Immediate)

    ActionNative<bool> EventBlockChanged;

    /// The mode counts when nothing is blocked yet. A locked block stays until somebody unlocks it, or doesn't care.
    void BlockUI(Mode mode = Mode::Default, bool isLocked = false);
    /// Counted blocks stay.
    void UnblockUI(bool unlocks = false, bool heedsLock = false);
    void IncreaseBlockUI(Mode mode = Mode::Default);
    void DecreaseBlockUI();
    /// Whoever counted before has no say any more.
    void ForgetCountedBlocks();
    bool IsUIBlock() const noexcept { return m_isBlock; }
    bool IsLock() const noexcept { return m_isLock; }
    /// How the block looks that holds, or the last one.
    Mode CurrentMode() const noexcept { return m_currentMode; }
    /// When the spinner shows, in seconds since the start.
    double BlockTime() const noexcept { return m_blockTime; }
    /// How long it waits in the current mode, in seconds.
    float TimeToShow() const;
    int32_t BlockCount() const noexcept { return m_blockCount; }
    /// Under each finger while the block holds.
    engine::Handle<UILegacy::Control> LockControl() const;
    RECORD(UISpin)

private:
    friend class UIBlock;
    void Init() override;
    void Tick() override;
    void TryBlock(Mode mode);
    void TryUnblock();

    engine::Handle<engine::SpriteRenderer> m_spinSprite;
    engine::Handle<engine::SceneObject> m_holder;      // of the spinner
    engine::Handle<engine::SceneObject> m_lockControl; // lies above all screens while the block holds
    float m_turnSpeed = 50;                            // degrees a second
    // Seconds, by the modes.
    float m_timeToShow = 1;
    float m_comicsCheckingTimeToShow = 0.5f;
    float m_blinkSelectedBuilding = 1.2f;

    Mode m_currentMode = Mode::Default;
    double m_blockTime = 0;
    int32_t m_blockCount = 0;
    int32_t m_countRound = 0; // goes up when the count is forgotten
    bool m_isBlock = false;
    bool m_isLock = false;
};

/// Input is blocked as long as this lives.
class UIBlock {
public:
    explicit UIBlock(UISpin::Mode mode = UISpin::Mode::Default)
        : m_spin(UISpin::Instance()), m_round(m_spin->m_countRound) {
        m_spin->IncreaseBlockUI(mode);
    }
    UIBlock(const UIBlock&) = delete;
    ~UIBlock() {
        if (m_spin && m_spin->m_countRound == m_round) m_spin->DecreaseBlockUI();
    }

private:
    const engine::Handle<UISpin> m_spin;
    const int32_t m_round;
};

/// The quiet spinner of loads that nobody has to wait for. It hides while input is blocked.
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
    float _turnSpeed = 50; // degrees a second
    bool _isActive = true;
    bool m_isShown = false;
};

}

using BX::Core::Engine::UIBlock;
using BX::Core::Engine::UISpin;
using BX::Core::Engine::UISpinUnimportant;
