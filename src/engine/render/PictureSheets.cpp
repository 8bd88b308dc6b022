/*
 * Gives each small texture a place on a shared sheet and queues its picture as an arrival for
 * TakeArrivals. Find first tries the entry that the texture's Slot points to, and asks PlaceFor
 * for room only if there is none that fits. Room is counted in steps of the border's width, while
 * a Place is in pixels. Entries hold textures weakly, and ForgetGone frees their room later. A
 * returned Place may move once another texture is added, so don't keep the pointer.
 */
#include "engine/render/PictureSheets.h"

namespace engine {

const PictureSheets::Place* PictureSheets::Find(const Texture& texture) {
    const Vector2i size = texture.Size();
    const bool isLarge = size.X > LargestWidth || size.Y > LargestHeight || size.X * size.Y > LargestArea;
    if (texture.IsTarget() || isLarge || std::min(size.X, size.Y) <= 0) return nullptr;
    Entry* entry = size_t(texture.Slot) < m_entries.size() ? &m_entries[texture.Slot] : nullptr;
    // A slot is reused after its texture has gone, so the slot alone proves nothing: the Id must
    // match too.
    if (entry && entry->Id == texture.Id() && entry->Version == texture.Version()) return &entry->Place;

    // If only the version is new, the picture keeps its place and just arrives again.
    if (!entry || entry->Id != texture.Id() || entry->Size != size) {
        // This must come before the look at m_freeEntries, since PlaceFor can release entries into
        // it.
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

static FreeRoom EmptySheet(size_t number) {
    return FreeRoom({PictureSheets::Width / PictureSheets::Border,
                     PictureSheets::HeightOf(int32_t(number)) / PictureSheets::Border});
}

/// The space that a texture takes, including its border.
static FreeRoom::Box BoxAt(Vector2i corner, Vector2i size) {
    constexpr int32_t Border = PictureSheets::Border;
    // Rounds up to whole steps and adds one for the border on either side: 10 pixels take 3 + 2 =
    // 5 steps.
    const auto steps = [](int32_t pixels) { return (pixels + Border - 1) / Border + 2; };
    return {corner, {corner.X + steps(size.X), corner.Y + steps(size.Y)}};
}

PictureSheets::Place PictureSheets::PlaceFor(Vector2i size) {
    if (m_arrivals.empty()) ForgetGone(); // often a whole screen of textures is replaced at once
    const Vector2i room = BoxAt({}, size).Max;
    // The search ends at a new sheet at the latest: the largest height, 500 pixels, takes 127
    // steps, and a low sheet has 128.
    for (size_t i = 0;; ++i) {
        if (i == m_sheets.size()) m_sheets.push_back(EmptySheet(i));
        const auto corner = m_sheets[i].Find(room);
        if (!corner) continue;
        m_sheets[i].Take(BoxAt(*corner, size));
        return {int32_t(i), {(corner->X + 1) * Border, (corner->Y + 1) * Border}};
    }
}

/// Adjacent free boxes don't merge, so the free space of a changed page is computed from scratch.
void PictureSheets::ForgetGone() {
    std::vector<bool> haveChanged(m_sheets.size());
    for (size_t i = 0; i < m_entries.size(); ++i) {
        Entry& entry = m_entries[i];
        if (entry.Id == 0 || entry.Texture.Lock()) continue;
        haveChanged[entry.Place.Sheet] = true;
        entry = {};
        m_freeEntries.push_back(int32_t(i));
    }
    for (size_t i = 0; i < m_sheets.size(); ++i)
        if (haveChanged[i]) m_sheets[i] = EmptySheet(i);
    // Takes the room of the remaining pictures again. This reverses PlaceFor: a corner at pixel 24
    // belongs to a box that begins at step 5.
    for (const Entry& entry : m_entries)
        if (entry.Id != 0 && haveChanged[entry.Place.Sheet])
            m_sheets[entry.Place.Sheet].Take(
                BoxAt({entry.Place.Corner.X / Border - 1, entry.Place.Corner.Y / Border - 1}, entry.Size));
}

}
