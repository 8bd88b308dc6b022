#include "client/hud/nameplates/PlateSpacing.h"

bool Overlaps(const engine::Rect& a, const engine::Rect& b) {
    return a.Size().Y > 0 && a.Min.X < b.Max.X && b.Min.X < a.Max.X && a.Min.Y < b.Max.Y && b.Min.Y < a.Max.Y;
}

void KeepApart(std::span<engine::Rect> places) {
    constexpr float MaxShift = 4; // multiple of its height
    for (size_t i = 1; i < places.size(); i++) {
        engine::Rect& place = places[i];
        const engine::Rect wanted = place;
        const auto before = places.first(i);
        for (auto below = before.begin(); below != before.end();) {
            if (!Overlaps(*below, place)) {
                ++below;
                continue;
            }
            const float height = place.Size().Y;
            place.Min.Y = below->Max.Y;
            place.Max.Y = place.Min.Y + height;
            below = before.begin(); // it may now overlap one that it didn't before
        }
        if (place.Min.Y - wanted.Min.Y > MaxShift * wanted.Size().Y) place = {wanted.Min, wanted.Min};
    }
}
