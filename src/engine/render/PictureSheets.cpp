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

PictureSheets::Place PictureSheets::PlaceFor(Vector2i size) {
    if (const auto found = FindRoom(size)) return *found;
    ForgetGone();
    if (const auto found = FindRoom(size)) return *found;
    m_layers.resize(m_layers.size() + LayerCount);
    return *FindRoom(size);
}

static Vector2i GrainsOf(Vector2i size) {
    const auto grains = [](int32_t pixels) { return (pixels + PictureSheets::Border - 1) / PictureSheets::Border + 2; };
    return {grains(size.X), grains(size.Y)};
}

std::optional<Vector2i> PictureSheets::Layer::FindRoom(Vector2i grains) {
    if (const auto hole = std::ranges::find(Holes, grains, &Hole::Size); hole != Holes.end()) {
        const Vector2i corner = hole->Corner;
        *hole = Holes.back();
        Holes.pop_back();
        return corner;
    }
    if (!Packer) Packer.emplace(Vector2i{Side / Border, Side / Border});
    return Packer->Place(grains);
}

std::optional<PictureSheets::Place> PictureSheets::FindRoom(Vector2i size) {
    for (size_t i = 0; i < m_layers.size(); ++i) {
        const auto corner = m_layers[i].FindRoom(GrainsOf(size));
        if (!corner) continue;
        ++m_layers[i].PictureCount;
        return Place{
            int32_t(i) / LayerCount, int32_t(i) % LayerCount, {(corner->X + 1) * Border, (corner->Y + 1) * Border}};
    }
    return {};
}

/// Each battle loads pictures of the same sizes again, so one finds room where another was.
void PictureSheets::ForgetGone() {
    for (size_t i = 0; i < m_entries.size(); ++i) {
        Entry& entry = m_entries[i];
        if (entry.Id == 0 || entry.Texture.Lock()) continue;
        const Vector2i corner{entry.Place.Corner.X / Border - 1, entry.Place.Corner.Y / Border - 1};
        Layer& layer = m_layers[entry.Place.Sheet * LayerCount + entry.Place.Layer];
        layer.Holes.push_back({GrainsOf(entry.Size), corner});
        if (--layer.PictureCount == 0) layer = {};
        entry = {};
        m_freeEntries.push_back(int32_t(i));
    }
}

}
