/*
 * Shows a signed number, waits, then lets it rise and fade before destroying its object, so
 * SetValue is meant for one call per object.
 */
#include "client/presentation/effects/FlyTextReward.h"

#include "base/Describe.h"
#include "client/presentation/utils/ColorExt.h"
#include "engine/routine/Time.h"
#include "engine/template/Instantiate.h"

DESCRIBE(FlyTextReward, Base<engine::Component>, _text, _delay, _time, _speed)

void FlyTextReward::SetValue(int32_t value) {
    // Widened first because the absolute value of -2147483648 doesn't fit in 32 bits.
    _text->SetText((value > 0 ? "+" : "-") + std::to_string(std::abs(int64_t(value))));
    StartRoutine(Fly());
}

engine::Routine<> FlyTextReward::Fly() {
    co_await engine::Seconds(_delay);
    for (float time = 0; time < _time; time += engine::Time::FrameTime()) {
        GetObject().SetPosition(GetObject().Position() + GetObject().Up() * _speed);
        engine::TextStyle style = _text->Style();
        // With _time 2, the opacity after 0.5 seconds is 0.75.
        style.Color = ColorExt::SetAlpha(style.Color, 1 - time / _time);
        _text->SetStyle(std::move(style));
        co_await engine::NextFrame();
    }
    engine::Destroy(GetObject());
}
