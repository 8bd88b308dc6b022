#pragma once

#include "game/balance/BalanceRecords.h"

#include <cstdint>

/// A value that moves through levels, each with a range.
struct IProgressDataBase : base::Object {
    virtual int32_t CurrentValue() const = 0;
    virtual void SetCurrentValue(int32_t value) = 0;
    virtual int32_t MinValue() const = 0; ///< the start of the current level
    virtual int32_t MaxValue() const = 0; ///< the end of the current level
    virtual int32_t CurrentLevelValue() const { return CurrentValue() - MinValue(); }
    virtual int32_t LevelRange() const { return MaxValue() - MinValue(); }

    /// False if the value can't change any more.
    virtual bool CanUpgrade() const = 0;
    /// True if players see the progress within the level instead of the value itself.
    virtual bool IsClampedInCurrentLevelRange() const = 0;

    // Change the level, not the value. Do nothing if there is no such level.
    virtual void ToNextLevel() = 0;
    virtual void ToPrevLevel() = 0;

    /// Returns the progress within the current level, from 0 to 1.
    float GetLevelProgress(int32_t value) const {
        return LevelRange() > 0 ? float(value - MinValue()) / float(LevelRange()) : 1;
    }
};

/// The base class for progress through levels that are records in the balance.
template <class T> class ProgressDataBase : public IProgressDataBase {
public:
    using Level = ZR_Core::BalanceRecord<T>;

    const Level& Current() const noexcept { return m_currentLevel; }
    const Level& Next() const noexcept { return m_next; } ///< null at the last level

    int32_t CurrentValue() const override { return m_value; }
    void SetCurrentValue(int32_t value) override { m_value = value; }
    bool CanUpgrade() const override { return bool(m_next); }

    void ToNextLevel() override {
        if (m_next) SetCurrentLevel(m_next);
    }
    void ToPrevLevel() override {
        if (const Level previous = GetPrev(*m_currentLevel)) SetCurrentLevel(previous);
    }

protected:
    /// Derived constructors have to call SetCurrentLevel, too, because it needs their GetNext.
    ProgressDataBase(Level level, int32_t value) : m_currentLevel(std::move(level)), m_value(value) {}
    void SetCurrentLevel(Level level) {
        m_currentLevel = std::move(level);
        m_next = GetNext(*m_currentLevel);
    }
    virtual Level GetNext(const T& level) const = 0;
    virtual Level GetPrev(const T& level) const = 0;

private:
    Level m_currentLevel, m_next;
    int32_t m_value;
};
