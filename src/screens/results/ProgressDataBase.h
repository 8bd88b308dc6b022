#pragma once

#include "game/balance/BalanceRecords.h"

#include <cstdint>

/// A value on its way through levels, each from a lowest value to a highest.
struct IProgressDataBase : base::Object {
    virtual int32_t CurrentValue() const = 0;
    virtual void SetCurrentValue(int32_t value) = 0;
    virtual int32_t MinValue() const = 0; ///< where the current level starts
    virtual int32_t MaxValue() const = 0; ///< where it ends
    virtual int32_t CurrentLevelValue() const { return CurrentValue() - MinValue(); }
    virtual int32_t LevelRange() const { return MaxValue() - MinValue(); }

    /// Whether the value may still move.
    virtual bool CanUpgrade() const = 0;
    /// Players see how far it is within its level, and not the value itself.
    virtual bool IsClampedInCurrentLevelRange() const = 0;

    // Neither moves the value. They stay where there is no other level.
    virtual void ToNextLevel() = 0;
    virtual void ToPrevLevel() = 0;

    /// How much of the way through the level a value is.
    float ShareOf(int32_t value) const {
        return LevelRange() > 0 ? float(value - MinValue()) / float(LevelRange()) : 1;
    }
};

/// Its levels are records of the balance.
template <class T> class ProgressDataBase : public IProgressDataBase {
public:
    using Level = ZR_Core::BalanceRecord<T>;

    const Level& Current() const noexcept { return m_current; }
    const Level& Next() const noexcept { return m_next; } ///< none at the end

    int32_t CurrentValue() const override { return m_value; }
    void SetCurrentValue(int32_t value) override { m_value = value; }
    int32_t MinValue() const override { return 0; }
    int32_t MaxValue() const override { return 0; }
    bool CanUpgrade() const override { return bool(m_next); }

    void ToNextLevel() override {
        if (m_next) Begin(m_next);
    }
    void ToPrevLevel() override {
        if (const Level previous = GetPrev(*m_current)) Begin(previous);
    }

protected:
    ProgressDataBase(Level level, int32_t value) : m_current(std::move(level)), m_value(value) {}
    void Begin(Level level) {
        m_current = std::move(level);
        m_next = GetNext(*m_current);
    }
    virtual Level GetNext(const T& level) const = 0;
    virtual Level GetPrev(const T& level) const = 0;

private:
    Level m_current, m_next;
    int32_t m_value;
};
