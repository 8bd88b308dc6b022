#include "engine/text/TextMesh.h"

#include "base/Describe.h"
#include "engine/render/FlatLook.h"
#include "engine/scene/SceneObject.h"

namespace engine {

DESCRIBE(TextMesh, Base<Renderer>, PROPERTY(Text), PROPERTY(Style), PROPERTY(Room))

Affine TextMesh::CornerToWorld() const {
    const Affine& object = GetObject().ToWorld();
    return {object.X * UnitsPerPoint, object.Y * UnitsPerPoint, object.Z,
            object.Point(Vector3f(-Room().X, Room().Y, 0) * (UnitsPerPoint / 2))};
}

Bounds TextMesh::Box() const {
    const TextLayout& layout = Layout();
    Rect place{{layout.Lines()[0].Left, layout.Lines()[0].Top - layout.Size().Y}, {}};
    for (const TextLayout::Line& line : layout.Lines()) place.Min.X = std::min(place.Min.X, line.Left);
    place.Max = {place.Min.X + layout.Size().X, place.Min.Y + layout.Size().Y};
    return BoxOf(CornerToWorld(), place);
}

void TextMesh::Draw(DrawList& list) const {
    m_block.Draw(list, CornerToWorld(), TintOf(Color{}, FirstMaterial(), Block()));
}

}
