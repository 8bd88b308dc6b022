#include "engine/render/gl/ScenePainter.h"

namespace engine {

namespace {
/// Bits of the stencil buffer. The focus is the character that must stay visible. Other characters fade only where they
/// hide the focus. All other objects also fade in the space around it, so that the player sees its attackers.
enum StencilBits : GLuint {
    FocusShape = 1,        // the visible pixels of the focus
    FocusSurroundings = 2, // the space around the focus
    Outlined = 4,          // all outlined objects, and those outlines that other objects can hide
    FocusOutline = 8,      // the focus and its outline, if the outline shows through other objects
    OtherOutline = 16      // the same for all objects except the focus
};

/// The part of the picture in which faded objects are drawn.
enum class Where {
    Anywhere,
    Beside,   // where the focus isn't visible; only for objects that are faded as a whole
    NearFocus // over the focus; occluders that aren't characters also fade in the space around it
};

bool IsOccluder(const DrawList::MeshPart& part) { return part.OcclusionRole == OcclusionRole::Occluder; }
bool IsCharacter(const DrawList::MeshPart& part) { return part.BoneCount > 1; }

bool IsFaded(const DrawList::MeshPart& part, Where where) {
    const bool isAffected = part.OcclusionRole == OcclusionRole::Faded || (IsOccluder(part) && where != Where::Beside);
    return isAffected && !part.Look.IsDissolved() && !part.IsTransparent && part.Kind != ShaderKind::Water;
}

/// While it exists, clips to a rectangle around the focus: software renderers would otherwise process all pixels that
/// the stencil rejects.
class FocusScissor {
public:
    FocusScissor(const SceneView& view, Vector3f focus, const PixelArea& picture) : m_picture(picture) {
        constexpr float Radius = 1.15f * FocusRadius; // perspective widens it towards the edges of the picture
        const Vector3f toFocus = focus - view.Eye;
        const float distance = Vector3f::Dot(toFocus, view.Forward);
        if (distance <= 0) {
            glScissor(m_picture[0], m_picture[1], 0, 0);
            return;
        }
        const auto edges = [&](Vector3f axis, GLint start, GLint size) {
            // At a distance of 1, the axis reaches from the centre of the picture to its edge.
            const float toEdge = axis.magnitude() * distance, middle = Vector3f::Dot(toFocus, axis.normalized());
            const auto at = [&](float metres) {
                return start + GLint(std::clamp((metres / toEdge + 1) / 2, 0.0f, 1.0f) * float(size));
            };
            return std::pair(at(middle - Radius), at(middle + Radius));
        };
        const auto [left, right] = edges(view.Right, m_picture[0], m_picture[2]);
        const auto [bottom, top] = edges(view.Up, m_picture[1], m_picture[3]);
        glScissor(left, bottom, right - left, top - bottom);
    }
    ~FocusScissor() { glScissor(m_picture[0], m_picture[1], m_picture[2], m_picture[3]); }
    FocusScissor(const FocusScissor&) = delete;

private:
    const PixelArea m_picture;
};
}

/// Marks everything that is drawn next as the focus, and the space around it as its surroundings.
void ScenePainter::MarkFocus(const SceneView& view, const DrawList& list) const {
    if (view.FocusPoint && std::ranges::any_of(list.Meshes(), IsOccluder)) {
        const FocusScissor scissor(view, *view.FocusPoint, m_area);
        glClearStencil(FocusSurroundings);
        glClear(GL_STENCIL_BUFFER_BIT);
        glClearStencil(0);
    }
    glEnable(GL_STENCIL_TEST);
    glStencilMask(FocusShape);
    glStencilFunc(GL_ALWAYS, FocusShape, FocusShape);
    glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
}

void ScenePainter::KeepFocusVisible(const DrawList::MeshPart& part) {
    glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
    glStencilFunc(GL_EQUAL, 0, IsCharacter(part) ? FocusShape : FocusShape | FocusSurroundings);
}

/// Near the focus, draws the parts of an object that are beside or behind the focus, not in front of it.
void ScenePainter::DrawAroundFocus(const SceneView& view, const DrawList::MeshPart& part, size_t first) const {
    glStencilFunc(GL_EQUAL, FocusSurroundings, FocusShape | FocusSurroundings);
    const bool isPlain = IsPlain(view, part) && m_meshes.IsLitPerVertex(first);
    const GlProgram& program = isPlain ? m_staticPrograms->AroundFocus : m_viewPrograms->Objects.Static;
    program.Use();
    program.Set("watched", *view.FocusPoint, 1); // 1: skips what is in front of the focus
    const FocusScissor scissor(view, *view.FocusPoint, m_area);
    m_meshes.Draw(first);
    program.Set("watched", {}, 0);
}

bool ScenePainter::HasFaded(const DrawList& list) {
    return std::ranges::any_of(list.Meshes(), [](const auto& part) { return IsFaded(part, Where::Anywhere); });
}

/// Draws faded objects: those faded as a whole, and those that hide the focus. Where several overlap, only the nearest
/// is visible.
void ScenePainter::DrawFaded(const SceneView& view, const DrawList& list) {
    if (!HasFaded(list)) return;
    const auto draw = [&](Where where, const auto& drawOne) {
        for (const size_t first : m_meshes.FirstParts()) {
            const DrawList::MeshPart& part = list.Meshes()[first];
            if (!IsFaded(part, where)) continue;
            std::optional<FocusScissor> scissor;
            if (IsOccluder(part) && !IsCharacter(part)) scissor.emplace(view, *view.FocusPoint, m_area);
            if (where == Where::NearFocus && scissor)
                glStencilFunc(GL_LESS, 0, FocusShape | FocusSurroundings); // where one of these bits is set
            else
                glStencilFunc(GL_EQUAL, where == Where::NearFocus ? FocusShape : 0, FocusShape);
            drawOne(part, first);
        }
    };
    for (const GlProgram* program : {&m_depth.Static, &m_depth.Boned}) {
        program->Use();
        program->Set("view", view.WorldToPicture);
        SetWind(*program, view);
    }
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    glPolygonOffset(1, 1); // skips pixels where the same object was drawn opaque
    glEnable(GL_POLYGON_OFFSET_FILL);
    draw(Where::Anywhere, [&](const DrawList::MeshPart& part, size_t first) {
        m_depth.GetProgram(part).Use();
        m_meshes.DrawShape(first);
    });
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);

    SetView(m_viewPrograms->Faded, view);
    for (const GlProgram* program : {&m_staticPrograms->Faded, &m_viewPrograms->FadedCharacters})
        SetView(*program, view);
    glEnable(GL_BLEND);
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glEnable(GL_STENCIL_TEST);
    glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
    for (const Where where : {Where::Beside, Where::NearFocus}) {
        for (const GlProgram* program : {&m_viewPrograms->Faded.Static, &m_viewPrograms->Faded.Boned,
                                         &m_staticPrograms->Faded, &m_viewPrograms->FadedCharacters}) {
            program->Use();
            program->Set("watched", view.FocusPoint.value_or(Vector3f()), where == Where::NearFocus ? 1.0f : 0.0f);
        }
        draw(where, [&](const DrawList::MeshPart& part, size_t first) {
            const bool isPlain = IsPlain(view, part) && (IsCharacter(part) || m_meshes.IsLitPerVertex(first));
            const GlProgram& plain = IsCharacter(part) ? m_viewPrograms->FadedCharacters : m_staticPrograms->Faded;
            (isPlain ? plain : m_viewPrograms->Faded.GetProgram(part)).Use();
            m_meshes.Draw(first);
        });
    }
    glDisable(GL_STENCIL_TEST);
    glDisable(GL_BLEND);
    glDisable(GL_POLYGON_OFFSET_FILL);
}

/// Draws enlarged copies of the objects, except where the objects themselves are. So each object gets a single outline,
/// no matter how many parts it has. Outlines that show through are drawn over other characters too, but only faintly
/// over a focus that has such an outline itself.
void ScenePainter::DrawOutlinesNow(const SceneView& view, const DrawList& list) {
    const float aspect = view.Aspect;
    for (const GlProgram* program : {&m_outline.Static, &m_outline.Boned}) {
        program->Use();
        program->Set("view", view.WorldToPicture);
        SetWind(*program, view);
    }
    const auto draw = [&](GLuint marks, float widening, float opacity) {
        for (size_t i = 0; i < list.Meshes().size(); ++i) {
            const DrawList::MeshPart& part = list.Meshes()[i];
            const MeshLook& look = part.Look;
            const GLuint mark = !look.OutlineShowsThrough                    ? Outlined
                                : part.OcclusionRole == OcclusionRole::Focus ? FocusOutline
                                                                             : OtherOutline;
            if (!look.IsOutlined() || (mark & marks) == 0) continue;
            const GlProgram& program = m_outline.GetProgram(part);
            const float width = widening * look.Outline / DrawList::Pixels::HalfHeight;
            const Color& color = look.OutlineColor;
            program.Use();
            program.Set("outline_width", Vector3f(width / aspect, width, 0));
            program.Set("outline_colour", Vector3f(color.Red, color.Green, color.Blue), color.Opacity * opacity);
            m_meshes.DrawOutline(list, i);
        }
    };
    const auto markShapes = [&](GLuint marks, GLuint bit) {
        glStencilMask(bit);
        glStencilFunc(GL_ALWAYS, bit, bit);
        glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
        glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
        draw(marks, 0, 1);
        glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
        glStencilFunc(GL_EQUAL, 0, bit);
        glStencilOp(GL_KEEP, GL_KEEP, GL_INVERT); // draws each pixel only once
    };
    glDepthMask(GL_FALSE);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glEnable(GL_CULL_FACE);
    glPolygonOffset(-2, -4000); // a few centimetres closer, so that characters don't count as hidden by their own folds
    glEnable(GL_POLYGON_OFFSET_FILL);
    glEnable(GL_STENCIL_TEST);
    markShapes(Outlined | FocusOutline | OtherOutline, Outlined);
    glDepthFunc(GL_GREATER); // tints the parts that other objects hide
    draw(FocusOutline | OtherOutline, 0, 0.4f);
    glDisable(GL_POLYGON_OFFSET_FILL);
    glDisable(GL_CULL_FACE);
    glDepthFunc(GL_LEQUAL);
    draw(Outlined, 1, 1);
    glDepthFunc(GL_ALWAYS);
    markShapes(FocusOutline, FocusOutline);
    draw(FocusOutline, 1, 1);
    markShapes(OtherOutline, OtherOutline);
    glStencilFunc(GL_EQUAL, 0, OtherOutline | FocusOutline);
    draw(OtherOutline, 1, 1);
    glStencilFunc(GL_EQUAL, FocusOutline, OtherOutline | FocusOutline);
    draw(OtherOutline, 1, 0.35f);
    glDepthFunc(GL_LEQUAL);
    glDisable(GL_STENCIL_TEST);
    glStencilMask(~0u);
    glDepthMask(GL_TRUE);
}

}
