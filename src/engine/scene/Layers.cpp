/*
 * Maps the names of layers, tags and sorting layers to their positions in the project's lists.
 * Layer masks are built from names through this lookup, and the collision table is built from
 * masks on first use. Everything reads Project::Current(), so the first call can load the project
 * file and throw.
 */
#include "engine/scene/Layers.h"

#include "base/Errors.h"
#include "base/Format.h"
#include "base/Text.h"
#include "engine/scene/Project.h"

namespace engine {

namespace {
int32_t IndexOf(const BXList<std::string>& names, std::string_view name) {
    const auto found = std::ranges::find(names, name);
    return found == names.end() ? -1 : static_cast<int32_t>(found - names.begin());
}
}

int32_t Layers::Number(std::string_view name) { return IndexOf(Project::Current().Layers, name); }
std::string Layers::Name(int32_t number) {
    return number >= 0 && number < Project::Current().Layers.Count() ? Project::Current().Layers[number] : "";
}

/// For each layer, the layers that it collides with.
static std::array<LayerMask, Layers::Count> ReadCollisions() {
    std::array<LayerMask, Layers::Count> allowed;
    // A layer without an entry in the project starts with all 32 bits set.
    allowed.fill({~0u});
    // Of gives a mask with a single bit, so counting its trailing zeros gives the layer number:
    // layer 3 has the bits 8, with three zeros.
    for (const auto& [layer, others] : Project::Current().Collisions)
        allowed[size_t(std::countr_zero(LayerMask::Of({layer}).Bits))] = LayerMask::Parse(others);
    return allowed;
}

bool Layers::Collide(int32_t one, int32_t other) {
    static const auto allowed = ReadCollisions();
    // Both layers must allow it, so an entry for just one of them is enough to prevent collisions.
    // The numbers must be from 0 to 31.
    return allowed[size_t(one)].Has(other) && allowed[size_t(other)].Has(one);
}

LayerMask LayerMask::Of(std::initializer_list<std::string_view> names) {
    LayerMask mask;
    for (const std::string_view name : names) {
        const int32_t number = Layers::Number(name);
        if (number < 0) throw base::ArgumentException("There is no layer \"" + std::string(name) + "\".");
        mask.Bits |= uint32_t{1} << number;
    }
    return mask;
}

LayerMask LayerMask::Parse(std::string_view text) {
    LayerMask mask;
    if (!base::Trim(text).empty())
        for (const std::string_view name : base::Split(text, ",")) mask.Bits |= Of({base::Trim(name)}).Bits;
    return mask;
}

std::string LayerMask::ToString() const {
    BXList<std::string> names;
    // The names come in the order of their numbers, whatever the order in a parsed text.
    for (int32_t layer = 0; layer < Layers::Count; ++layer)
        if (Has(layer)) names.Add(Layers::Name(layer));
    return base::Join(", ", names);
}

const BXList<std::string>& Tags::All() { return Project::Current().Tags; }
const BXList<std::string>& SortingLayers::All() { return Project::Current().SortingLayers; }
int32_t SortingLayers::Number(std::string_view name) { return IndexOf(Project::Current().SortingLayers, name); }

}
