#include "client/hud/nameplates/PlateSpacing.h"

bool Overlaps(const engine::Rect& a, const engine::Rect& b) {
    return a.Size().Y > 0 && a.Min.X < b.Max.X && b.Min.X < a.Max.X && a.Min.Y < b.Max.Y && b.Min.Y < a.Max.Y;
}

void KeepApart(std::span<engine::Rect> areas) {
    constexpr float MaxShift = 4; // multiple of the area's height
    for (size_t i = 1; i < areas.size(); i++) {
        engine::Rect& area = areas[i];
        const engine::Rect original = area;
        const auto previousAreas = areas.first(i);
        for (auto other = previousAreas.begin(); other != previousAreas.end();) {
            if (!Overlaps(*other, area)) {
                ++other;
                continue;
            }
            const float height = area.Size().Y;
            area.Min.Y = other->Max.Y;
            area.Max.Y = area.Min.Y + height;
            other = previousAreas.begin(); // after the move, it may overlap any of them
        }
        // An empty area hides the health bar, and other bars needn't avoid it.
        if (area.Min.Y - original.Min.Y > MaxShift * original.Size().Y) area = {original.Min, original.Min};
    }
}
