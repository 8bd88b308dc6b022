#pragma once

#include "screens/VillageScreensTest.h"

/// Drags an object with a finger from one half to a slot in the other half.
inline void Drag(VillageScreensTest& test, const Panel& half, const engine::SceneObject& object, const Panel& otherHalf,
                 const engine::SceneObject& target) {
    const Vector3f from = half.Camera()->WorldToScreen(object.Position()),
                   to = otherHalf.Camera()->WorldToScreen(target.Position());
    auto& input = engine::Input::Current();
    input.Report(engine::FingerDown{1, {from.X, from.Y}});
    for (int32_t i = 1; i <= 10; ++i) {
        test.RunFrames(1);
        const Vector3f position = Vector3f::Lerp(from, to, float(i) / 10);
        input.Report(engine::FingerMove{1, {position.X, position.Y}});
    }
    test.RunFrames(2);
    input.Report(engine::FingerUp{1});
    test.RunFrames(3);
}
