/*
 * Gives each small texture a lasting place on an atlas page and queues it as an arrival when its
 * pixels have to be copied there. A texture remembers its entry by Slot, and the entry's Id proves
 * that the slot still belongs to it. Allocate searches the pages in order and opens a new one if
 * none has room. Entries of destroyed textures are released only when a new place is needed and no
 * arrivals are waiting.
 */
#include "engine/render/SpriteAtlas.h"

namespace engine {

// The result points into m_entries, so a later call that adds a texture can invalidate it.
const SpriteAtlas::Place* SpriteAtlas::Find(const Texture& texture) {
    const Vector2i size = texture.Size();
    // The area counts as well: 600 x 400 pixels respect both side limits, but their 240,000 pixels
    // exceed MaxArea.
    const bool isLarge = size.X > MaxWidth || size.Y > MaxHeight || size.X * size.Y > MaxArea;
    if (texture.IsTarget() || isLarge || std::min(size.X, size.Y) <= 0) return nullptr;
    // A negative slot becomes a huge size_t and fails this test too.
    Entry* entry = size_t(texture.Slot) < m_entries.size() ? &m_entries[texture.Slot] : nullptr;
    if (entry && entry->Id == texture.Id() && entry->Version == texture.Version()) return &entry->Place;

    // If only the version differs, the texture keeps its place and is merely queued again.
    if (!entry || entry->Id != texture.Id() || entry->Size != size) {
        // This has to come before the check for free entries, because Allocate may release some.
        const SpriteAtlas::Place place = Allocate(size);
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
    // The reference keeps the texture alive until the arrivals are popped.
    m_arrivals.push_back({base::Ref<const Texture>(&texture), entry->Place});
    return &entry->Place;
}

static AtlasSpace EmptyPage(size_t number) {
    return AtlasSpace(
        {SpriteAtlas::Width / SpriteAtlas::Border, SpriteAtlas::HeightOf(int32_t(number)) / SpriteAtlas::Border});
}

/// Returns the space that a texture takes, including its border. `size` is in pixels. `corner` and the result are in
/// units of the border's width.
static AtlasSpace::Box BoxAt(Vector2i corner, Vector2i size) {
    constexpr int32_t Border = SpriteAtlas::Border;
    // Rounds up to whole border widths and adds one for the border on either side: 10 pixels take
    // 3 + 2 = 5 units.
    const auto steps = [](int32_t pixels) { return (pixels + Border - 1) / Border + 2; };
    return {corner, {corner.X + steps(size.X), corner.Y + steps(size.Y)}};
}

SpriteAtlas::Place SpriteAtlas::Allocate(Vector2i size) {
    if (m_arrivals.empty()) ReleaseUnused(); // once for all textures that arrive together
    const Vector2i boxSize = BoxAt({}, size).Max;
    // The loop ends because an empty page has room for the largest box: 1000 x 500 pixels take 252
    // x 127 units, and a small page has 512 x 128.
    for (size_t i = 0;; ++i) {
        if (i == m_pages.size()) m_pages.push_back(EmptyPage(i));
        const auto corner = m_pages[i].Find(boxSize);
        if (!corner) continue;
        m_pages[i].Reserve(BoxAt(*corner, size));
        return {int32_t(i), {(corner->X + 1) * Border, (corner->Y + 1) * Border}};
    }
}

/// Adjacent free boxes don't merge, so the free space of a changed page is computed from scratch.
void SpriteAtlas::ReleaseUnused() {
    std::vector<bool> haveChanged(m_pages.size());
    for (size_t i = 0; i < m_entries.size(); ++i) {
        Entry& entry = m_entries[i];
        // Id 0 marks an entry that is already free; it must not enter m_freeEntries twice.
        if (entry.Id == 0 || entry.Texture.Lock()) continue;
        haveChanged[entry.Place.Page] = true;
        entry = {};
        m_freeEntries.push_back(int32_t(i));
    }
    for (size_t i = 0; i < m_pages.size(); ++i)
        if (haveChanged[i]) m_pages[i] = EmptyPage(i);
    // Reserves the surviving textures again. The corner is converted back from Allocate's result:
    // pixel 16 becomes unit 16 / 4 - 1 = 3, where the border starts.
    for (const Entry& entry : m_entries)
        if (entry.Id != 0 && haveChanged[entry.Place.Page])
            m_pages[entry.Place.Page].Reserve(
                BoxAt({entry.Place.Corner.X / Border - 1, entry.Place.Corner.Y / Border - 1}, entry.Size));
}

}
