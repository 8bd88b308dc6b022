#include "engine/render/gl/ScenePainter.h"

namespace engine {

namespace {
/// Bits of the stencil: where whoever is watched is seen, and the room around him. Figures that stand before him turn
/// thin on his shape, all else in the room too, so that those who are at him are seen as well. And what has a line
/// around it, or is it; of lines that show through, also whose it is.
enum Marks : GLuint { Shape = 1, Room = 2, Lined = 4, OfWatched = 8, OfOthers = 16 };

enum class Where { Anywhere, Beside, InRoom };

bool IsBefore(const DrawList::MeshPart& part) { return part.Sight == Sight::Before; }
bool IsFigure(const DrawList::MeshPart& part) { return part.BoneCount > 1; }

bool IsThin(const DrawList::MeshPart& part, Where where) {
    const bool isThere = part.Sight == Sight::Thin || (IsBefore(part) && where != Where::Beside);
    return isThere && !part.Look.IsGone() && !part.IsClear && part.Kind != ShaderKind::Water;
}

/// While it exists, nothing is drawn outside of a rectangle around the room: what draws with a processor would work
/// through all that the stencil leaves out there.
class OnlyInRoom {
public:
    OnlyInRoom(const SceneView& view, Vector3f watched, const PixelArea& picture) : m_picture(picture) {
        constexpr float Radius = 1.15f * WatchedRoom; // where the picture widens it
        const Vector3f way = watched - view.Eye;
        const float ahead = Vector3f::Dot(way, view.Forward);
        if (ahead <= 0) {
            glScissor(m_picture[0], m_picture[1], 0, 0);
            return;
        }
        const auto edges = [&](Vector3f axis, GLint start, GLint size) {
            const float toEdge = axis.magnitude() * ahead, middle = Vector3f::Dot(way, axis.normalized());
            const auto at = [&](float metres) {
                return start + GLint(std::clamp((metres / toEdge + 1) / 2, 0.0f, 1.0f) * float(size));
            };
            return std::pair(at(middle - Radius), at(middle + Radius));
        };
        const auto [left, right] = edges(view.Right, m_picture[0], m_picture[2]);
        const auto [below, above] = edges(view.Up, m_picture[1], m_picture[3]);
        glScissor(left, below, right - left, above - below);
    }
    ~OnlyInRoom() { glScissor(m_picture[0], m_picture[1], m_picture[2], m_picture[3]); }
    OnlyInRoom(const OnlyInRoom&) = delete;

private:
    const PixelArea m_picture;
};
}

/// What is drawn next is the shape.
void ScenePainter::MarkWatched(const SceneView& view, const DrawList& list) const {
    if (view.Watched && std::ranges::any_of(list.Meshes(), IsBefore)) {
        const OnlyInRoom room(view, *view.Watched, m_area);
        glClearStencil(Room);
        glClear(GL_STENCIL_BUFFER_BIT);
        glClearStencil(0);
    }
    glEnable(GL_STENCIL_TEST);
    glStencilMask(Shape);
    glStencilFunc(GL_ALWAYS, Shape, Shape);
    glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
}

void ScenePainter::KeepWatchedFree(const DrawList::MeshPart& part) {
    glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
    glStencilFunc(GL_EQUAL, 0, IsFigure(part) ? Shape : Shape | Room);
}

/// What of a thing that stands before him lies beside or behind him.
void ScenePainter::DrawAroundWatched(const SceneView& view, const DrawList::MeshPart& part, size_t first) const {
    glStencilFunc(GL_EQUAL, Room, Shape | Room);
    const bool isPlain = IsPlain(view, part) && m_meshes.IsLitEvenly(first);
    const GlProgram& program = isPlain ? m_still->AroundWatched : m_now->Things.Still;
    program.Use();
    program.Set("watched", *view.Watched, 1);
    const OnlyInRoom room(view, *view.Watched, m_area);
    m_meshes.Draw(first);
    program.Set("watched", {}, 0);
}

bool ScenePainter::HasThin(const DrawList& list) {
    return std::ranges::any_of(list.Meshes(), [](const auto& part) { return IsThin(part, Where::Anywhere); });
}

/// What lets through what lies behind: as a whole, or where it hides who is watched. Of several that stand one behind
/// the other, the nearest is seen.
void ScenePainter::DrawThin(const SceneView& view, const DrawList& list) {
    if (!HasThin(list)) return;
    const auto draw = [&](Where where, const auto& drawOne) {
        for (const size_t first : m_meshes.Firsts()) {
            const DrawList::MeshPart& part = list.Meshes()[first];
            if (!IsThin(part, where)) continue;
            std::optional<OnlyInRoom> room;
            if (IsBefore(part) && !IsFigure(part)) room.emplace(view, *view.Watched, m_area);
            if (where == Where::InRoom && room)
                glStencilFunc(GL_LESS, 0, Shape | Room);
            else
                glStencilFunc(GL_EQUAL, where == Where::InRoom ? Shape : 0, Shape);
            drawOne(part, first);
        }
    };
    for (const GlProgram* program : {&m_depth.Still, &m_depth.Boned}) {
        program->Use();
        program->Set("view", view.WorldToPicture);
        SetWind(*program, view);
    }
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    glPolygonOffset(1, 1); // it needn't be worked out where it stands as a solid thing
    glEnable(GL_POLYGON_OFFSET_FILL);
    draw(Where::Anywhere, [&](const DrawList::MeshPart& part, size_t first) {
        m_depth.For(part).Use();
        m_meshes.DrawShape(first);
    });
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);

    SetView(m_now->Thin, view);
    for (const GlProgram* program : {&m_still->Thin, &m_now->ThinFigures}) SetView(*program, view);
    glEnable(GL_BLEND);
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glEnable(GL_STENCIL_TEST);
    glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
    for (const Where where : {Where::Beside, Where::InRoom}) {
        for (const GlProgram* program : {&m_now->Thin.Still, &m_now->Thin.Boned, &m_still->Thin, &m_now->ThinFigures}) {
            program->Use();
            program->Set("watched", view.Watched.value_or(Vector3f()), where == Where::InRoom ? 1.0f : 0.0f);
        }
        draw(where, [&](const DrawList::MeshPart& part, size_t first) {
            const bool isPlain = IsPlain(view, part) && (IsFigure(part) || m_meshes.IsLitEvenly(first));
            const GlProgram& plain = IsFigure(part) ? m_now->ThinFigures : m_still->Thin;
            (isPlain ? plain : m_now->Thin.For(part)).Use();
            m_meshes.Draw(first);
        });
    }
    glDisable(GL_STENCIL_TEST);
    glDisable(GL_BLEND);
    glDisable(GL_POLYGON_OFFSET_FILL);
}

/// What is a little larger, beside the things themselves: a line around each as a whole, whatever it is made of. Lines
/// that show through lie over other figures too, but faintly over who is watched.
void ScenePainter::DrawLines(const SceneView& view, const DrawList& list) {
    const float aspect = view.Aspect;
    for (const GlProgram* program : {&m_outline.Still, &m_outline.Boned}) {
        program->Use();
        program->Set("view", view.WorldToPicture);
        SetWind(*program, view);
    }
    const auto draw = [&](GLuint marks, float widening, float opacity) {
        for (size_t i = 0; i < list.Meshes().size(); ++i) {
            const DrawList::MeshPart& part = list.Meshes()[i];
            const MeshLook& look = part.Look;
            const GLuint mark = !look.OutlineShowsThrough ? Lined : part.Sight == Sight::Watched ? OfWatched : OfOthers;
            if (!look.IsOutlined() || (mark & marks) == 0) continue;
            const GlProgram& program = m_outline.For(part);
            const float width = widening * look.Outline / DrawList::Pixels::HalfHeight;
            const Color& color = look.OutlineColor;
            program.Use();
            program.Set("outline_width", Vector3f(width / aspect, width, 0));
            program.Set("outline_colour", Vector3f(color.Red, color.Green, color.Blue), color.Opacity * opacity);
            m_meshes.DrawOutline(list, i);
        }
    };
    const auto markShapes = [&](GLuint marks, GLuint as) {
        glStencilMask(as);
        glStencilFunc(GL_ALWAYS, as, as);
        glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
        glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
        draw(marks, 0, 1);
        glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
        glStencilFunc(GL_EQUAL, 0, as);
        glStencilOp(GL_KEEP, GL_KEEP, GL_INVERT); // each pixel once
    };
    glDepthMask(GL_FALSE);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glEnable(GL_CULL_FACE);
    glPolygonOffset(-2, -4000); // some centimetres: at its folds a figure would seem to hide itself
    glEnable(GL_POLYGON_OFFSET_FILL);
    glEnable(GL_STENCIL_TEST);
    markShapes(Lined | OfWatched | OfOthers, Lined);
    glDepthFunc(GL_GREATER); // what something else hides
    draw(OfWatched | OfOthers, 0, 0.4f);
    glDisable(GL_POLYGON_OFFSET_FILL);
    glDisable(GL_CULL_FACE);
    glDepthFunc(GL_LEQUAL);
    draw(Lined, 1, 1);
    glDepthFunc(GL_ALWAYS);
    markShapes(OfWatched, OfWatched);
    draw(OfWatched, 1, 1);
    markShapes(OfOthers, OfOthers);
    glStencilFunc(GL_EQUAL, 0, OfOthers | OfWatched);
    draw(OfOthers, 1, 1);
    glStencilFunc(GL_EQUAL, OfWatched, OfOthers | OfWatched);
    draw(OfOthers, 1, 0.35f);
    glDepthFunc(GL_LEQUAL);
    glDisable(GL_STENCIL_TEST);
    glStencilMask(~0u);
    glDepthMask(GL_TRUE);
}

}
