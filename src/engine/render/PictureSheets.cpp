#include "engine/render/PictureSheets.h"

namespace engine {

const PictureSheets::Place* PictureSheets::Find(const Texture& texture) {
    const Vector2i size = texture.Size();
    if (texture.IsTarget() || std::max(size.X, size.Y) > LargestSide || std::min(size.X, size.Y) <= 0) return nullptr;
    Entry* entry = size_t(texture.Slot) < m_entries.size() ? &m_entries[texture.Slot] : nullptr;
    if (entry && entry->Id == texture.Id() && entry->Version == texture.Version()) return &entry->Place;

    if (!entry || entry->Id != texture.Id() || entry->Size != size) {
        const PictureSheets::Place place = PlaceFor(size);
        if (m_freeEntries.empty()) {
            m_freeEntries.push_back(int32_t(m_entries.size()));
            m_entries.emplace_back();
        }
        texture.Slot = m_freeEntries.back();
        m_freeEntries.pop_back();
        entry = &m_entries[texture.Slot];
        *entry = {base::Weak<const Texture>(&texture), texture.Id(), 0, size, place};
    }
    entry->Version = texture.Version();
    m_arrivals.push_back({base::Ref<const Texture>(&texture), entry->Place});
    return &entry->Place;
}

/// In grains. There are only eight lengths up to each double, so that others find room where one was.
static int32_t RoomFor(int32_t pixels) {
    const uint32_t grains = uint32_t(pixels + PictureSheets::Border - 1) / PictureSheets::Border + 2;
    const uint32_t step = std::max(std::bit_ceil(grains) / 16, 1u);
    return int32_t((grains + step - 1) / step * step);
}
static int32_t AreaOf(Vector2i room) { return room.X * room.Y; }

PictureSheets::Place PictureSheets::PlaceFor(Vector2i size) {
    const Vector2i room{RoomFor(size.X), RoomFor(size.Y)};
    if (m_arrivals.empty()) ForgetGone(); // many come at once: a whole screen may have gone before
    if (const auto found = FindRoom(room)) return *found;
    ForgetGone();
    if (const auto found = FindRoom(room)) return *found;
    if (const auto found = FindHole(room, std::numeric_limits<int32_t>::max())) return *found;
    m_layers.resize(m_layers.size() + LayerCount);
    return *FindRoom(room);
}

/// The smallest one that is large enough. All of it belongs to the picture until that goes.
std::optional<PictureSheets::Place> PictureSheets::FindHole(Vector2i room, int32_t mostArea) {
    auto best = m_holes.end();
    for (auto hole = m_holes.begin(); hole != m_holes.end(); ++hole) {
        if (hole->Room.X < room.X || hole->Room.Y < room.Y || AreaOf(hole->Room) > mostArea) continue;
        best = hole;
        mostArea = AreaOf(hole->Room) - 1;
    }
    if (best == m_holes.end()) return {};
    const PictureSheets::Place place = *best;
    *best = m_holes.back();
    m_holes.pop_back();
    ++m_layers[place.Sheet * LayerCount + place.Layer].PictureCount;
    return place;
}

/// Each battle loads pictures of the same sizes again, so one often finds room where another was.
std::optional<PictureSheets::Place> PictureSheets::FindRoom(Vector2i room) {
    if (const auto found = FindHole(room, AreaOf(room))) return found;
    for (size_t i = 0; i < m_layers.size(); ++i) {
        Layer& layer = m_layers[i];
        if (!layer.Packer) layer.Packer.emplace(Vector2i{Side / Border, Side / Border});
        const auto corner = layer.Packer->Place(room);
        if (!corner) continue;
        ++layer.PictureCount;
        return Place{int32_t(i) / LayerCount,
                     int32_t(i) % LayerCount,
                     {(corner->X + 1) * Border, (corner->Y + 1) * Border},
                     room};
    }
    return {};
}

void PictureSheets::ForgetGone() {
    for (size_t i = 0; i < m_entries.size(); ++i) {
        Entry& entry = m_entries[i];
        if (entry.Id == 0 || entry.Texture.Lock()) continue;
        const PictureSheets::Place place = entry.Place;
        m_holes.push_back(place);
        if (Layer& layer = m_layers[place.Sheet * LayerCount + place.Layer]; --layer.PictureCount == 0) {
            layer = {};
            std::erase_if(m_holes,
                          [&](const auto& hole) { return hole.Sheet == place.Sheet && hole.Layer == place.Layer; });
        }
        entry = {};
        m_freeEntries.push_back(int32_t(i));
    }
}

}
