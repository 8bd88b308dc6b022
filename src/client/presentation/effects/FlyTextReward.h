#pragma once

#include "engine/routine/Routine.h"
#include "engine/text/TextMesh.h"

/// Tells what was gained or lost: the number rises, fades and is gone.
class FlyTextReward final : public engine::Component {
public:
    void SetValue(int32_t value);
    RECORD(FlyTextReward)

private:
    engine::Routine<> Fly();

    engine::Handle<engine::TextMesh> _text;
    float _delay = 0; // before it rises, in seconds
    float _time = 1;  // in which it fades
    float _speed = 0; // units a frame
};
