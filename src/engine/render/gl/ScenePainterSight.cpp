#include "engine/render/gl/ScenePainter.h"

namespace engine {

namespace {
enum class Where { Anywhere, Beside, OnWatched };

bool IsThin(const DrawList::MeshPart& part, Where where) {
    const bool isThere = part.Sight == Sight::Thin || (part.Sight == Sight::Before && where != Where::Beside);
    return isThere && !part.IsClear && part.Kind != ShaderKind::Water;
}
}

bool ScenePainter::HasThin(const DrawList& list) {
    return std::ranges::any_of(list.Meshes(), [](const auto& part) { return IsThin(part, Where::Anywhere); });
}

/// What lets through what lies behind: as a whole, or where it hides who is watched. Of several that stand one behind
/// the other, the nearest is seen.
void ScenePainter::DrawThin(const SceneView& view, const DrawList& list) {
    if (!HasThin(list)) return;
    const auto draw = [&](Where where, const ThingPrograms& programs) {
        for (const size_t first : m_meshes.Firsts()) {
            const DrawList::MeshPart& part = list.Meshes()[first];
            if (!IsThin(part, where)) continue;
            programs.For(part).Use();
            m_meshes.Draw(first);
        }
    };
    for (const GlProgram* program : {&m_depth.Still, &m_depth.Boned}) {
        program->Use();
        program->Set("view", view.WorldToPicture);
        SetWind(*program, view);
    }
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    glPolygonOffset(1, 1);
    glEnable(GL_POLYGON_OFFSET_FILL);
    draw(Where::Anywhere, m_depth);
    glDisable(GL_POLYGON_OFFSET_FILL);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);

    SetView(m_thin, view);
    glEnable(GL_BLEND);
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glEnable(GL_STENCIL_TEST);
    glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
    for (const Where where : {Where::Beside, Where::OnWatched}) {
        for (const GlProgram* program : {&m_thin.Still, &m_thin.Boned}) {
            program->Use();
            program->Set("watched", view.Watched.value_or(Vector3f()), where == Where::OnWatched ? 1.0f : 0.0f);
        }
        glStencilFunc(GL_EQUAL, where == Where::OnWatched, 1);
        draw(where, m_thin);
    }
    glDisable(GL_STENCIL_TEST);
    glDisable(GL_BLEND);
}

/// What is a little larger, beside the things themselves: a line around each as a whole, whatever it is made of.
void ScenePainter::DrawOutlines(const SceneView& view, const DrawList& list) {
    const auto isOutlined = [](const DrawList::MeshPart& part) { return part.Look.IsOutlined(); };
    if (std::ranges::none_of(list.Meshes(), isOutlined)) return;
    const float aspect = view.Aspect;
    for (const GlProgram* program : {&m_outline.Still, &m_outline.Boned}) {
        program->Use();
        program->Set("view", view.WorldToPicture);
        SetWind(*program, view);
    }
    const auto forEach = [&](const auto& draw) {
        for (size_t i = 0; i < list.Meshes().size(); ++i) {
            const DrawList::MeshPart& part = list.Meshes()[i];
            if (!isOutlined(part)) continue;
            draw(part.Look, [&](float width, float opacity) {
                const GlProgram& program = m_outline.For(part);
                const Color& color = part.Look.OutlineColor;
                program.Use();
                program.Set("outline_width", Vector3f(width / aspect, width, 0));
                program.Set("outline_colour", Vector3f(color.Red, color.Green, color.Blue), color.Opacity * opacity);
                m_meshes.DrawOutline(list, i);
            });
        }
    };
    glEnable(GL_CULL_FACE);
    glPolygonOffset(-2, -2);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glEnable(GL_STENCIL_TEST);
    glClear(GL_STENCIL_BUFFER_BIT);
    glStencilFunc(GL_ALWAYS, 1, 1);
    glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    forEach([](const MeshLook&, const auto& draw) { draw(0, 1); });
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glDepthFunc(GL_GREATER); // what something else hides, each pixel once
    glStencilFunc(GL_EQUAL, 0, 1);
    glStencilOp(GL_KEEP, GL_KEEP, GL_INCR);
    forEach([](const MeshLook& look, const auto& draw) {
        if (look.OutlineShowsThrough) draw(0, 0.4f);
    });
    glDisable(GL_POLYGON_OFFSET_FILL);
    glDisable(GL_CULL_FACE);
    glStencilFunc(GL_EQUAL, 0, 1);
    forEach([](const MeshLook& look, const auto& draw) {
        glDepthFunc(look.OutlineShowsThrough ? GL_ALWAYS : GL_LEQUAL);
        draw(look.Outline / DrawList::Pixels::HalfHeight, 1);
    });
    glDepthFunc(GL_LEQUAL);
    glDisable(GL_STENCIL_TEST);
}

}
