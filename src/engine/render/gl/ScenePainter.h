#pragma once

#include "engine/render/SceneView.h"
#include "engine/render/gl/GlProgram.h"
#include "engine/render/gl/GlTarget.h"
#include "engine/render/gl/MeshBatches.h"
#include "engine/render/gl/Textures2D.h"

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
    void DrawShadowMaps(const SceneView& view, std::span<const DrawList> casters, Textures2D& textures);
    /// Draws all opaque meshes, the sky and the water into the current viewport of the target.
    void Draw(const SceneView& view, const DrawList& list, const GlTarget& target, Textures2D& textures);
    /// Draws a transparent part directly into the finished picture.
    void DrawTransparent(const DrawList& list, size_t part);
    /// Draws outlines after everything else, otherwise sparks and smoke would hide them.
    void DrawOutlines(const SceneView& view, const DrawList& list, const GlTarget& target);
    // See WarmUpShaders and Upload in Drawing.
    void WarmUp(std::string_view variant);
    void Upload(const Mesh& mesh) { m_meshes.Upload(mesh); }

private:
    struct HdrPicture { // a picture in high dynamic range
        explicit HdrPicture(Vector2i size);
        Vector2i Size;
        GlTexture Picture = GlTexture::New();
        GlFramebuffer Framebuffer = GlFramebuffer::New();
    };
    /// Buffers with several samples per pixel, for antialiasing.
    struct Samples {
        Samples(Vector2i size, int count);
        int Count;
        GlRenderbuffer Colors = GlRenderbuffer::New(), Depths = GlRenderbuffer::New();
        GlFramebuffer Framebuffer = GlFramebuffer::New();
        // The outlines, before and after their samples are resolved.
        GlRenderbuffer LineColors = GlRenderbuffer::New();
        GlFramebuffer LineFramebuffer = GlFramebuffer::New();
        GlTarget Lines;
    };
    struct Glow { // around very bright areas, at half the resolution
        explicit Glow(Vector2i size) : Near(size), Far(size), Between(size) {}
        HdrPicture Near, Far, Between;
    };
    /// The buffers needed in addition to the target.
    struct Buffers {
        explicit Buffers(Vector2i size) : Picture(size) {}
        HdrPicture Picture;
        std::optional<ScenePainter::Glow> Glow;       // created on demand
        std::optional<GlTexture> Depths;              // created on demand
        bool HasOwnDepths = false;                    // true if Depths replaces the target's depth buffer
        bool IsStretched = false;                     // true if the current target is larger than Picture
        std::optional<ScenePainter::Samples> Samples; // empty for one per pixel
        std::optional<GlTarget> Aliased;              // used with one sample per pixel, before the edges are smoothed
    };
    /// Faded objects need a separate depth buffer.
    void PrepareFor(const GlTarget& target, bool hasFaded);
    Buffers& CurrentBuffers() noexcept { return m_buffers.front(); }
    void PrepareShadowMaps(const SceneView& view);
    /// Draws the lightmap's shadows into the area to the right of the shadow map. Only for ShadowMapCount::One.
    void DrawLightmapShadow();
    static void BindLightmap(Textures2D& textures);
    void DrawObjects(const SceneView& view, const DrawList& list, Textures2D& textures);
    static bool HasFaded(const DrawList& list);
    /// The focus is the character that must stay visible, see OcclusionRole.
    void MarkFocus(const SceneView& view, const DrawList& list) const;
    static void KeepFocusVisible(const DrawList::MeshPart& part);
    /// `first` is the index of `part`, see MeshBatches::FirstParts.
    void DrawAroundFocus(const SceneView& view, const DrawList::MeshPart& part, size_t first) const;
    static bool IsPlain(const SceneView& view, const DrawList::MeshPart& part);
    void DrawFaded(const SceneView& view, const DrawList& list);
    /// Called by Draw if there are several samples per pixel. DrawOutlines then only copies the result.
    void DrawOutlinesNow(const SceneView& view, const DrawList& list);
    void DrawSky(const SceneView& view) const;
    void DrawWater(const SceneView& view, const DrawList& list, Textures2D& textures);
    void MakeGlow();
    void ToneMap(const SceneView& view, const GlTarget& target);
    /// `lacksDepths`: the depths of the scene haven't been copied to the target yet.
    void Finish(const SceneView& view, const GlTarget& target, bool lacksDepths);
    void SetSun(const GlProgram& program, const SceneView& view) const;
    static void SetWind(const GlProgram& program, const SceneView& view);
    void Blur(const HdrPicture& from, const HdrPicture& between, const HdrPicture& to, float width);

    /// Software renderers evaluate all branches of a shader, so rigid meshes (BoneCount 1) have a separate program.
    struct ObjectPrograms {
        explicit ObjectPrograms(const std::string& fragmentSource, const std::string& defines = "");
        const GlProgram& GetProgram(const DrawList::MeshPart& part) const {
            return part.BoneCount > 1 ? Boned : Static;
        }
        const GlProgram Static, Boned;
    };
    void SetView(const GlProgram& program, const SceneView& view) const;
    void SetView(const ObjectPrograms& programs, const SceneView& view) const;

    /// The programs for most static objects, without special effects. Light is computed per pixel, or per vertex where
    /// the difference is invisible.
    struct StaticPrograms {
        explicit StaticPrograms(const std::string& defines);
        const GlProgram& GetProgram(bool isLitPerVertex, bool isNearFire) const {
            return !isLitPerVertex ? PerPixel : isNearFire ? PerVertex : AwayFromFire;
        }
        const GlProgram PerPixel, PerVertex;
        const GlProgram AwayFromFire;       // per vertex too
        const GlProgram AroundFocus, Faded; // for objects that fade
    };
    /// The programs for all lit objects, for a certain number of shadow maps.
    struct LitPrograms {
        explicit LitPrograms(std::string defines);
        /// Patches are small differences in the brightness of the ground.
        const StaticPrograms& ForStatic(bool hasSnow, bool hasPatches);
        const std::string Defines;
        const ObjectPrograms Objects, Faded;
        const GlProgram Characters, FadedCharacters, Water, SimpleWater;
        std::optional<StaticPrograms> Static[2][2];
    };
    /// `Any` works for every number; the others are faster in software.
    enum ShadowMapCount : uint8_t { None, One, Any };
    static ShadowMapCount ShadowMapCountFor(const SceneView& view);
    LitPrograms& ProgramsFor(ShadowMapCount maps);

    const ObjectPrograms m_depth, m_outline;
    std::optional<LitPrograms> m_lit[3];
    // The programs for the current view.
    LitPrograms* m_viewPrograms = nullptr;
    const StaticPrograms* m_staticPrograms = nullptr;
    PixelArea m_area{}; // the area that the view fills
    const FullScreenProgram m_sky, m_nightSky, m_lightmapShadow, m_bright, m_blur, m_toneMap, m_toneMapWithGlow,
        m_smooth, m_smoothStretched, m_smoothWithDepths, m_copy;
    MeshBatches m_meshes;
    Vector2i m_shadowMapSize;      // of all shadow maps together, side by side
    int32_t m_shadowLightmap = -1; // the ID of the lightmap that DrawLightmapShadow last used
    GlTexture m_shadowMapTexture;
    GlFramebuffer m_shadowMapFramebuffer;
    std::list<Buffers> m_buffers; // for the most recent picture sizes, the current one first
};

}
