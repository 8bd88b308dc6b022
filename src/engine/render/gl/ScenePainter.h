#pragma once

#include "engine/render/SceneView.h"
#include "engine/render/gl/FlatTextures.h"
#include "engine/render/gl/GlProgram.h"
#include "engine/render/gl/GlTarget.h"
#include "engine/render/gl/MeshCalls.h"

#include <list>

namespace engine {

using PixelArea = std::array<GLint, 4>; // left, bottom, width, height

/// Draws the 3D scene in the light of its atmosphere: first the shadow maps, then the sky, objects and water in high
/// dynamic range, and finally the tone-mapped picture.
///
/// ScenePainterSight.cpp contains the parts for faded objects and outlines.
class ScenePainter {
public:
    ScenePainter();

    /// Draws the shadow maps. Call it first. `casters` are the shadow casters for each shadow map.
    void DrawSun(const SceneView& view, std::span<const DrawList> casters, FlatTextures& textures);
    /// Draws all opaque meshes, the sky and the water into the current viewport of the target.
    void Draw(const SceneView& view, const DrawList& list, const GlTarget& target, FlatTextures& textures);
    /// Draws a transparent part directly into the finished picture.
    void DrawClear(const DrawList& list, size_t part);
    /// Draws outlines after everything else, otherwise sparks and smoke would hide them.
    void DrawOutlines(const SceneView& view, const DrawList& list, const GlTarget& target);
    // See Drawing.
    void WarmUp(std::string_view variant);
    void Upload(const Mesh& mesh) { m_meshes.Upload(mesh); }

private:
    struct Bright { // a picture in high dynamic range
        explicit Bright(Vector2i size);
        Vector2i Size;
        GlTexture Picture = GlTexture::New();
        GlFramebuffer Frame = GlFramebuffer::New();
    };
    /// Buffers with several samples per pixel, for antialiasing.
    struct Samples {
        Samples(Vector2i size, int count);
        int Count;
        GlRenderbuffer Colors = GlRenderbuffer::New(), Depths = GlRenderbuffer::New();
        GlFramebuffer Frame = GlFramebuffer::New();
        // The outlines, before and after their samples are resolved.
        GlRenderbuffer LineColors = GlRenderbuffer::New();
        GlFramebuffer LineFrame = GlFramebuffer::New();
        GlTarget Lines;
    };
    struct Glow { // around very bright areas, at half the resolution
        explicit Glow(Vector2i size) : Near(size), Far(size), Between(size) {}
        Bright Near, Far, Between;
    };
    /// The buffers needed in addition to the target.
    struct Buffers {
        explicit Buffers(Vector2i size) : Picture(size) {}
        Bright Picture;
        std::optional<ScenePainter::Glow> Glow;       // created on demand
        std::optional<GlTexture> Depths;              // empty while those of the target are enough
        bool HasOwnDepths = false;                    // for the current picture
        bool IsStretched = false;                     // for the current target
        std::optional<ScenePainter::Samples> Samples; // empty for one per pixel
        std::optional<GlTarget> Rough;                // used then, before the edges are smoothed
    };
    /// Faded objects need a separate depth buffer.
    void PrepareFor(const GlTarget& target, bool hasThin);
    Buffers& Now() noexcept { return m_buffers.front(); }
    void PrepareSun(const SceneView& view);
    void DrawBesideSunMap();
    static void BindLightmap(FlatTextures& textures);
    void DrawThings(const SceneView& view, const DrawList& list, FlatTextures& textures);
    static bool HasThin(const DrawList& list);
    void MarkWatched(const SceneView& view, const DrawList& list) const;
    static void KeepWatchedFree(const DrawList::MeshPart& part);
    void DrawAroundWatched(const SceneView& view, const DrawList::MeshPart& part, size_t first) const;
    static bool IsPlain(const SceneView& view, const DrawList::MeshPart& part);
    void DrawThin(const SceneView& view, const DrawList& list);
    void DrawLines(const SceneView& view, const DrawList& list);
    void DrawSky(const SceneView& view) const;
    void DrawWater(const SceneView& view, const DrawList& list, FlatTextures& textures);
    void MakeGlow();
    void Develop(const SceneView& view, const GlTarget& target);
    /// `lacksDepths`: the depths of the scene haven't been copied to the target yet.
    void Finish(const SceneView& view, const GlTarget& target, bool lacksDepths);
    void SetSun(const GlProgram& program, const SceneView& view) const;
    static void SetWind(const GlProgram& program, const SceneView& view);
    void Blur(const Bright& from, const Bright& between, const Bright& to, float width);

    /// Software renderers evaluate all branches of a shader, so meshes without bones have a separate program.
    struct ThingPrograms {
        explicit ThingPrograms(const std::string& fragmentSource, const std::string& choices = "");
        const GlProgram& For(const DrawList::MeshPart& part) const { return part.BoneCount > 1 ? Boned : Still; }
        const GlProgram Still, Boned;
    };
    void SetView(const GlProgram& program, const SceneView& view) const;
    void SetView(const ThingPrograms& programs, const SceneView& view) const;

    /// The programs for most static objects, without special effects. Light is computed per pixel, or per vertex where
    /// the difference is invisible.
    struct StillPrograms {
        explicit StillPrograms(const std::string& choices);
        const GlProgram& For(bool isLitEvenly, bool isNearFire) const {
            return !isLitEvenly ? InPixels : isNearFire ? InCorners : AwayFromFire;
        }
        const GlProgram InPixels, InCorners;
        const GlProgram AwayFromFire;        // per vertex too
        const GlProgram AroundWatched, Thin; // for objects that fade
    };
    /// The programs for all lit objects, for a certain number of shadow maps.
    struct LitPrograms {
        explicit LitPrograms(std::string choices);
        const StillPrograms& ForStill(bool hasSnow, bool hasPatches);
        const std::string Choices;
        const ThingPrograms Things, Thin;
        const GlProgram Figures, ThinFigures, Water, SimpleWater;
        std::optional<StillPrograms> Still[2][2];
    };
    enum SunMaps : uint8_t { None, One, Any };
    static SunMaps SunMapsOf(const SceneView& view);
    LitPrograms& ProgramsFor(SunMaps maps);

    const ThingPrograms m_depth, m_outline;
    std::optional<LitPrograms> m_lit[3];
    // The programs for the current view.
    LitPrograms* m_now = nullptr;
    const StillPrograms* m_still = nullptr;
    PixelArea m_area{}; // the area that the view fills
    const PictureProgram m_sky, m_nightSky, m_besideSunMap, m_bright, m_blur, m_develop, m_developWithGlow, m_smooth,
        m_smoothStretched, m_smoothWithDepths, m_copy;
    MeshCalls m_meshes;
    Vector2i m_sunSize;       // of all shadow maps together, side by side
    int32_t m_besideSun = -1; // the lightmap beside the only shadow map
    GlTexture m_sunDepth;
    GlFramebuffer m_sunFrame;
    std::list<Buffers> m_buffers; // for the last target sizes, the current one first
};

}
