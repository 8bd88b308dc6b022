/*
 * Places a text block in the scene by scaling its units and moving its upper left corner away from
 * the object's centre.
 */
#include "engine/text/TextMesh.h"

#include "base/Describe.h"
#include "engine/render/FlatLook.h"
#include "engine/scene/SceneObject.h"

namespace engine {

DESCRIBE(TextMesh, Base<Renderer>, PROPERTY(Text), PROPERTY(Style), PROPERTY(Room))

Affine TextMesh::CornerToWorld() const {
    const Affine& object = GetObject().ToWorld();
    // For a Room of 200 by 100, the corner is at (-1, 0.5) in the object's space.
    return {object.X * UnitsPerPoint, object.Y * UnitsPerPoint, object.Z,
            object.Point(Vector3f(-Room().X, Room().Y, 0) * (UnitsPerPoint / 2))};
}

Bounds TextMesh::Box() const {
    const TextLayout& layout = Layout();
    Rect box{{layout.Lines()[0].Left, layout.Lines()[0].Top - layout.Size().Y}, {}};
    // Centred or right-aligned lines start at different positions; the widest starts furthest
    // left.
    for (const TextLayout::Line& line : layout.Lines()) box.Min.X = std::min(box.Min.X, line.Left);
    box.Max = {box.Min.X + layout.Size().X, box.Min.Y + layout.Size().Y};
    return BoxOf(CornerToWorld(), box);
}

void TextMesh::Draw(DrawList& list) const {
    m_block.Draw(list, CornerToWorld(), TintOf(Color{}, FirstMaterial(), Block()));
}

}
