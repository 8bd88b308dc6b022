#pragma once

#include "engine/render/SceneView.h"
#include "engine/render/gl/FlatTextures.h"
#include "engine/render/gl/GlProgram.h"
#include "engine/render/gl/GlTarget.h"
#include "engine/render/gl/MeshCalls.h"

#include <list>

namespace engine {

using PixelArea = std::array<GLint, 4>; // left, below, width, height

/// Draws solid things in the light of their atmosphere: first what the sun sees, then sky, things and water with more
/// brightness than a screen can show, and last that picture made ready for the screen.
///
/// Its sources: ScenePainterSight.cpp has what is seen through others, and lines around things.
class ScenePainter {
public:
    ScenePainter();

    /// Comes first. `casters` throw shadows, in each map of the sun.
    void DrawSun(const SceneView& view, std::span<const DrawList> casters, FlatTextures& textures);
    /// All that is solid, into the part of the target that is the viewport.
    void Draw(const SceneView& view, const DrawList& list, const GlTarget& target, FlatTextures& textures);
    /// One that is clear, straight into what is shown.
    void DrawClear(const DrawList& list, size_t part);
    /// Lines around things, once all else is there: sparks and smoke would hide them.
    void DrawOutlines(const SceneView& view, const DrawList& list, const GlTarget& target);
    // See Drawing.
    void WarmUp(std::string_view variant);
    void Upload(const Mesh& mesh) { m_meshes.Upload(mesh); }

private:
    struct Bright { // a picture without an upper limit
        explicit Bright(Vector2i size);
        Vector2i Size;
        GlTexture Picture = GlTexture::New();
        GlFramebuffer Frame = GlFramebuffer::New();
    };
    /// Draws several samples of each pixel, which are then brought together.
    struct Samples {
        Samples(Vector2i size, int count);
        int Count;
        GlRenderbuffer Colors = GlRenderbuffer::New(), Depths = GlRenderbuffer::New();
        GlFramebuffer Frame = GlFramebuffer::New();
        // The lines of DrawOutlines, before and after their samples are brought together.
        GlRenderbuffer LineColors = GlRenderbuffer::New();
        GlFramebuffer LineFrame = GlFramebuffer::New();
        GlTarget Lines;
    };
    struct Glow { // around what is very bright, each half as large as the picture
        explicit Glow(Vector2i size) : Near(size), Far(size), Between(size) {}
        Bright Near, Far, Between;
    };
    /// What a target needs beside itself.
    struct Buffers {
        explicit Buffers(Vector2i size) : Picture(size) {}
        Bright Picture;
        std::optional<ScenePainter::Glow> Glow;       // none as long as nobody wants it
        std::optional<GlTexture> Depths;              // none as long as those of the target do
        bool HasOwnDepths = false;                    // for the present picture
        bool IsStretched = false;                     // for the present target
        std::optional<ScenePainter::Samples> Samples; // none when one is enough
        std::optional<GlTarget> Rough;                // then edges have steps first
    };
    /// What is thin needs depths that nobody else sees.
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
    /// `lacksDepths`: the target doesn't have those of the solid things yet.
    void Finish(const SceneView& view, const GlTarget& target, bool lacksDepths);
    void SetSun(const GlProgram& program, const SceneView& view) const;
    static void SetWind(const GlProgram& program, const SceneView& view);
    void Blur(const Bright& from, const Bright& between, const Bright& to, float width);

    /// What draws with a processor works through all that a program could do. So what has no bones has its own.
    struct ThingPrograms {
        explicit ThingPrograms(const std::string& fragmentSource, const std::string& choices = "");
        const GlProgram& For(const DrawList::MeshPart& part) const { return part.BoneCount > 1 ? Boned : Still; }
        const GlProgram Still, Boned;
    };
    void SetView(const GlProgram& program, const SceneView& view) const;
    void SetView(const ThingPrograms& programs, const SceneView& view) const;

    /// What most still things are drawn with: nothing happens to them. Light is worked out for each pixel, or in the
    /// corners of triangles where nobody can tell.
    struct StillPrograms {
        explicit StillPrograms(const std::string& choices);
        const GlProgram& For(bool isLitEvenly, bool isNearFire) const {
            return !isLitEvenly ? InPixels : isNearFire ? InCorners : AwayFromFire;
        }
        const GlProgram InPixels, InCorners;
        const GlProgram AwayFromFire;        // in corners too
        const GlProgram AroundWatched, Thin; // the same for what gives way
    };
    /// All that is lit, for views with so many maps of the sun.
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
    // Those of the present view.
    LitPrograms* m_now = nullptr;
    const StillPrograms* m_still = nullptr;
    PixelArea m_area{}; // which it fills
    const PictureProgram m_sky, m_nightSky, m_besideSunMap, m_bright, m_blur, m_develop, m_developWithGlow, m_smooth,
        m_smoothStretched, m_smoothWithDepths, m_copy;
    MeshCalls m_meshes;
    Vector2i m_sunSize;       // of all maps together, which lie side by side
    int32_t m_besideSun = -1; // the lightmap that lies beside the only one
    GlTexture m_sunDepth;
    GlFramebuffer m_sunFrame;
    std::list<Buffers> m_buffers; // for the last sizes of targets, the present one first
};

}
