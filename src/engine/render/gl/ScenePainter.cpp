#include "engine/render/gl/ScenePainter.h"

#include "base/File.h"
#include "engine/device/Device.h"
#include "engine/device/Folders.h"
#include "engine/render/Lightmaps.h"
#include "engine/render/Quality.h"
#include "engine/render/gl/SceneShaders.h"

namespace engine {

namespace {
// The texture units of the programs, in addition to those of Textures2D.
constexpr int ScenePictureUnit = 3, NearGlowUnit = 4, FarGlowUnit = 5, ShadowMapUnit = 6, LightmapUnit = 7,
              ReflectionUnit = 10, DepthUnit = 11;

std::string ReadShader(const char* name) { return base::ReadTextFile(Folders::Content / "shaders" / name); }
std::string LitShader(const std::string& source) { return ReadShader("light.glsl") + source; }
std::string ObjectShader(const std::string& source) { return LitShader(ReadShader("plain.glsl") + source); }
/// Meshes with bones are smooth-shaded. All others are flat-shaded: the last vertex of each triangle defines its normal
/// and surface, so that neighbours can share vertices.
const std::string HasBones = "#define HAS_BONES\n#define facet\n", HasFacets = "#define facet flat\n";
std::string MeshShader(const char* source) {
    return std::string(SceneShaders::Look) + SceneShaders::Transforms + source;
}
std::string GeneralObjectShader() { return ObjectShader(ReadShader("sight.glsl") + ReadShader("things.glsl")); }
std::string FadingShader(const char* rest) { return SceneShaders::Look + ReadShader("sight.glsl") + rest; }
/// Creates a program that computes the light per vertex. `pixelMain` is the main function of the fragment shader.
GlProgram PerVertexProgram(const std::string& defines, const char* vertexSource, const char* pixelSource,
                           const std::string& pixelMain) {
    const std::string transforms = std::string(SceneShaders::Transforms) + SceneShaders::PlaceObject;
    return {defines + "#define IS_LIT_PER_VERTEX\n" +
                ObjectShader(transforms + SceneShaders::FindOnShadowMap + vertexSource),
            defines + LitShader(std::string(SceneShaders::InSun) + pixelSource) + "\n" + pixelMain};
}
GlProgram LitObjectProgram(const std::string& defines, const std::string& pixelMain = SceneShaders::FullyLit) {
    return PerVertexProgram(defines, SceneShaders::LightVertex, SceneShaders::LitPerVertex, pixelMain);
}
GlProgram LitCharacterProgram(const std::string& defines, const std::string& pixelMain = SceneShaders::FullyLit) {
    return PerVertexProgram(HasBones + defines, SceneShaders::LightCharacterVertex, SceneShaders::LitCharacterPerVertex,
                            pixelMain);
}

Vector3f LinearOf(const Color& color) {
    const auto part = [&](float value) { return std::pow(value, 2.2f) * color.Opacity; };
    return {part(color.Red), part(color.Green), part(color.Blue)};
}
}

ScenePainter::HdrPicture::HdrPicture(Vector2i size) : Size(size) {
    glActiveTexture(GL_TEXTURE0 + ScenePictureUnit);
    glBindTexture(GL_TEXTURE_2D, Picture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA16F, size.X, size.Y, 0, GL_RGBA, GL_HALF_FLOAT, nullptr);
    Smooth();
    glBindFramebuffer(GL_FRAMEBUFFER, Framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, Picture, 0);
}

ScenePainter::ObjectPrograms::ObjectPrograms(const std::string& fragmentSource, const std::string& defines)
    : Static(HasFacets + defines + MeshShader(SceneShaders::PlaceObject), HasFacets + fragmentSource),
      Boned(HasBones + defines + MeshShader(SceneShaders::PlaceObject), HasBones + fragmentSource) {
    MeshBatches::BindBlocks(Static);
    MeshBatches::BindBlocks(Boned);
}

ScenePainter::StaticPrograms::StaticPrograms(const std::string& defines)
    : PerPixel(defines + MeshShader(SceneShaders::PlaceObject), defines + ObjectShader(SceneShaders::Plain)),
      PerVertex(LitObjectProgram(defines)), AwayFromFire(LitObjectProgram("#define HAS_NO_FIRE\n" + defines)),
      AroundFocus(LitObjectProgram(defines, FadingShader(SceneShaders::Solid))),
      Faded(LitObjectProgram(defines, FadingShader(SceneShaders::Faded))) {
    for (const GlProgram* program : {&PerPixel, &PerVertex, &AwayFromFire, &AroundFocus, &Faded})
        MeshBatches::BindBlocks(*program);
}

ScenePainter::LitPrograms::LitPrograms(std::string defines)
    : Defines(std::move(defines)), Objects(Defines + GeneralObjectShader()),
      Faded(Defines + "#define IS_THIN\n" + GeneralObjectShader()), Characters(LitCharacterProgram(Defines)),
      FadedCharacters(LitCharacterProgram(Defines, FadingShader(SceneShaders::Faded))),
      Water(MeshShader(SceneShaders::PlaceWater), Defines + LitShader(ReadShader("water.glsl"))),
      SimpleWater(MeshShader(SceneShaders::PlaceWater),
                  Defines + "#define IS_SIMPLE\n" + LitShader(ReadShader("water.glsl"))) {
    for (const GlProgram* program : {&Characters, &FadedCharacters, &Water, &SimpleWater})
        MeshBatches::BindBlocks(*program);
}

const ScenePainter::StaticPrograms& ScenePainter::LitPrograms::ForStatic(bool hasSnow, bool hasPatches) {
    std::optional<StaticPrograms>& programs = Static[hasSnow][hasPatches];
    if (programs) return *programs;
    std::string defines = HasFacets + Defines;
    if (!hasSnow) defines += "#define HAS_NO_SNOW\n";
    if (!hasPatches) defines += "#define HAS_NO_PATCHES\n";
    return programs.emplace(defines);
}

ScenePainter::LitPrograms& ScenePainter::ProgramsFor(ShadowMapCount maps) {
    static constexpr std::array Defines{"#define HAS_NO_SUN_MAP\n", "#define HAS_ONE_SUN_MAP\n", ""};
    return m_lit[maps] ? *m_lit[maps] : m_lit[maps].emplace(Defines[maps]);
}

ScenePainter::ScenePainter()
    : m_depth("void main() {}"), m_outline(SceneShaders::SingleColor, "#define IS_OUTLINE\n"),
      m_sky("#define HAS_NO_NIGHT\n" + LitShader(SceneShaders::Sky)), m_nightSky(LitShader(SceneShaders::Sky)),
      m_lightmapShadow(SceneShaders::LightmapShadow), m_bright(SceneShaders::Bright), m_blur(SceneShaders::Blurred),
      m_toneMap(LitShader(SceneShaders::ToneMapped)),
      m_toneMapWithGlow("#define HAS_GLOW\n" + LitShader(SceneShaders::ToneMapped)), m_smooth(SceneShaders::Smoothed),
      m_smoothStretched(std::string("#define IS_STRETCHED\n") + SceneShaders::Smoothed),
      m_smoothWithDepths(std::string("#define IS_STRETCHED\n#define HAS_DEPTHS\n") + SceneShaders::Smoothed),
      m_copy(SceneShaders::Copied) {}

ScenePainter::Samples::Samples(Vector2i size, int count) : Count(count), Lines(size, /*hasDepthBuffer*/ false) {
    const auto allocate = [&](GLuint buffer, GLenum format) {
        glBindRenderbuffer(GL_RENDERBUFFER, buffer);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, count, format, size.X, size.Y);
    };
    allocate(Colors, GL_RGBA16F);
    allocate(LineColors, GL_RGBA8);
    allocate(Depths, GL_DEPTH24_STENCIL8);
    for (const auto& [framebuffer, colors] :
         {std::pair<GLuint, GLuint>{Framebuffer, Colors}, {LineFramebuffer, LineColors}}) {
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, colors);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, Depths);
    }
}

/// Creates the shadow maps, side by side, in the size that the quality settings define. A view without shadows keeps
/// the existing ones, otherwise they would be recreated twice per frame if there are views of both kinds.
void ScenePainter::PrepareShadowMaps(const SceneView& view) {
    const int mapCount = int(view.ShadowMaps.size());
    if (mapCount == 0 && m_shadowMapSize != Vector2i()) return;
    constexpr int MaxWidth = 8192;
    // `One` also needs space for the shadows stored in the lightmap, to the right of the shadow map.
    const int count = ShadowMapCountFor(view) == One ? 2 : std::max(mapCount, 1);
    const int wanted = 1024 << std::clamp(Quality::Current().ShadowResolution - 1, 0, 2);
    const int side = mapCount == 0 ? 1 : std::min(wanted, MaxWidth / count);
    const Vector2i size{side * count, side};
    if (std::exchange(m_shadowMapSize, size) == size) return;
    m_shadowLightmap = -1;
    m_shadowMapTexture = GlTexture::New();
    m_shadowMapFramebuffer = GlFramebuffer::New();
    glActiveTexture(GL_TEXTURE0 + ShadowMapUnit);
    glBindTexture(GL_TEXTURE_2D, m_shadowMapTexture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT24, size.X, size.Y, 0, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT,
                 nullptr);
    Smooth();
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glBindFramebuffer(GL_FRAMEBUFFER, m_shadowMapFramebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, m_shadowMapTexture, 0);
    glDrawBuffer(GL_NONE);
    glReadBuffer(GL_NONE); // otherwise some drivers reject the framebuffer as incomplete
}

static Vector2i HalfOf(Vector2i size) { return {std::max(size.X / 2, 1), std::max(size.Y / 2, 1)}; }

/// The picture may be drawn smaller than its target.
static Vector2i DrawnSizeFor(const GlTarget& target) {
    const int32_t maximum = Quality::Current().MaxRenderHeight;
    const auto [width, height] = target.Size();
    return maximum > 0 && height > maximum ? Vector2i{std::max(width * maximum / height, 1), maximum} : target.Size();
}

void ScenePainter::PrepareFor(const GlTarget& target, bool hasFaded) {
    constexpr size_t MaxBuffers = 3;
    const Vector2i size = DrawnSizeFor(target);
    const auto existing =
        std::ranges::find_if(m_buffers, [&](const Buffers& buffers) { return buffers.Picture.Size == size; });
    if (existing == m_buffers.end())
        m_buffers.emplace_front(size);
    else
        m_buffers.splice(m_buffers.begin(), m_buffers, existing);
    if (m_buffers.size() > MaxBuffers) m_buffers.pop_back();

    GLint maxSamples = 1;
    glGetIntegerv(GL_MAX_SAMPLES, &maxSamples);
    const int count = std::min(Quality::Current().Samples, maxSamples);
    auto& samples = m_buffers.front().Samples;
    if (count <= 1)
        samples.reset();
    else if (!samples || samples->Count != count)
        samples.emplace(size, count);
    CurrentBuffers().IsStretched = size != target.Size();
    CurrentBuffers().HasOwnDepths = CurrentBuffers().IsStretched || (hasFaded && !samples);
    if (!CurrentBuffers().HasOwnDepths || CurrentBuffers().Depths) return;
    glActiveTexture(GL_TEXTURE0 + DepthUnit);
    glBindTexture(GL_TEXTURE_2D, CurrentBuffers().Depths.emplace(GlTexture::New()));
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH24_STENCIL8, size.X, size.Y, 0, GL_DEPTH_STENCIL, GL_UNSIGNED_INT_24_8,
                 nullptr);
    SetFilter(GL_NEAREST);
}

void ScenePainter::SetWind(const GlProgram& program, const SceneView& view) {
    program.Set("time", view.Time);
    program.Set("wind", view.Wind, view.GrassWaving);
}

static void SetAir(const GlProgram& program, const Atmosphere& air, bool hasFog) {
    program.Set("sky_top", LinearOf(air.SkyTop));
    program.Set("sky_horizon", LinearOf(air.SkyHorizon));
    program.Set("glow", LinearOf(air.Glow));
    program.Set("light_above", LinearOf(air.LightAbove));
    program.Set("light_below", LinearOf(air.LightBelow));
    program.Set("fog_colour", LinearOf(air.Fog));
    program.Set("fog_density", hasFog ? air.FogDensity : 0);
    program.Set("fog_height", hasFog ? air.FogHeight : 0);
    program.Set("fog_start", Quality::Current().FogStart);
    program.Set("fog_end", hasFog ? Quality::Current().FogEnd : 0);
    program.Set("exposure", air.Exposure);
    program.Set("saturation", air.Saturation);
    program.Set("night", air.Night);
    program.Set("snow", air.Snow);
}

static void SetLightmap(const GlProgram& program) {
    const BXList<Lightmap>& lightmaps = Lightmaps::Current();
    const Lightmap lightmap = lightmaps.empty() ? Lightmap() : lightmaps[0];
    program.Set("lit_ground", LightmapUnit);
    program.Set("lit_area", Vector3f(lightmap.Corner.X, lightmap.Corner.Y, lightmap.Side),
                lightmap.Direction ? 1.0f : 0.0f);
}

static void SetFires(const GlProgram& program, const SceneView& view) {
    program.Set("fire_count", std::clamp(int(view.Fires.size()), 1, 8)); // without fires, the first one is dark
    for (size_t i = 0; i < 8; ++i) {
        const bool isLit = i < view.Fires.size();
        const std::string number = "[" + std::to_string(i) + "]";
        const Vector3f position = isLit ? view.Fires[i].Position : Vector3f();
        program.Set(("fire_places" + number).c_str(), position, isLit ? view.Fires[i].Range : 0);
        program.Set(("fire_colours" + number).c_str(),
                    isLit ? LinearOf(view.Fires[i].Color) * view.Atmosphere->Fire : Vector3f());
    }
}

/// At the lowest resolution, the pixels of the shadow map are soft enough by themselves.
static bool HasSoftShadows() {
    return Quality::Current().Shadows == ShadowQuality::Soft && Quality::Current().ShadowResolution > 0;
}

void ScenePainter::SetSun(const GlProgram& program, const SceneView& view) const {
    program.Set("sun_direction", view.ToSun);
    program.Set("sun", LinearOf(view.Sun));
    program.Set("sun_depth", ShadowMapUnit);
    program.Set("sun_map_count", int(view.ShadowMaps.size()));
    for (size_t i = 0; i < view.ShadowMaps.size(); ++i)
        program.Set(("sun_views[" + std::to_string(i) + "]").c_str(), view.ShadowMaps[i].View);
    const auto margin = [&](size_t map) { return map < view.ShadowMaps.size() ? view.ShadowMaps[map].Margin : 0; };
    program.Set("sun_margins", Vector3f(margin(0), margin(1), margin(2)), margin(3));
    program.Set("texel", HasSoftShadows() ? 1.0f / float(m_shadowMapSize.Y) : 0.0f);
    program.Set("sun_samples", HasSoftShadows() ? 4 : 1);
}

void ScenePainter::SetView(const GlProgram& program, const SceneView& view) const {
    program.Use();
    program.Set("view", view.WorldToPicture);
    program.Set("eye", view.Eye);
    program.Set("forward", view.Forward);
    program.Set("right", view.Right);
    program.Set("up", view.Up);
    SetWind(program, view);
    SetAir(program, *view.Atmosphere, view.HasFog);
    SetSun(program, view);
    SetLightmap(program);
    SetFires(program, view);
}

/// Sets the viewport and clips everything outside.
static void DrawInto(const PixelArea& area) {
    const auto [left, bottom, width, height] = area;
    glViewport(left, bottom, width, height);
    glScissor(left, bottom, width, height);
}
static PixelArea Scaled(const PixelArea& area, Vector2f scale) {
    const int left = int(area[0] * scale.X), bottom = int(area[1] * scale.Y),
              right = int((area[0] + area[2]) * scale.X), top = int((area[1] + area[3]) * scale.Y);
    return {left, bottom, right - left, top - bottom};
}

void ScenePainter::Draw(const SceneView& view, const DrawList& list, const GlTarget& target, Textures2D& textures) {
    PixelArea viewport;
    glGetIntegerv(GL_VIEWPORT, viewport.data());
    glDisable(GL_BLEND);
    glEnable(GL_CULL_FACE);
    glFrontFace(GL_CW);
    PrepareFor(target, HasFaded(list));

    // The depths of the scene must reach the target, for the 2D content that is drawn later.
    const Vector2i size = CurrentBuffers().Picture.Size, targetSize = target.Size();
    const GlFramebuffer& framebuffer =
        CurrentBuffers().Samples ? CurrentBuffers().Samples->Framebuffer : CurrentBuffers().Picture.Framebuffer;
    glBindFramebuffer(GL_FRAMEBUFFER, CurrentBuffers().Picture.Framebuffer);
    if (CurrentBuffers().HasOwnDepths)
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D, *CurrentBuffers().Depths, 0);
    else
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, target.Depth());
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    m_area = Scaled(viewport, {float(size.X) / float(targetSize.X), float(size.Y) / float(targetSize.Y)});
    DrawInto(m_area);
    glClearColor(0, 0, 0, 0);
    // GraphicsCard has already cleared the target's own depths, unless the camera keeps them.
    glClear(GL_COLOR_BUFFER_BIT | GL_STENCIL_BUFFER_BIT |
            (CurrentBuffers().Samples || CurrentBuffers().HasOwnDepths ? GL_DEPTH_BUFFER_BIT : 0));
    DrawObjects(view, list, textures);
    if (CurrentBuffers().Samples)
        CopyPixels(framebuffer, size, CurrentBuffers().Picture.Framebuffer, size, GL_DEPTH_BUFFER_BIT);
    if (CurrentBuffers().Samples && view.HasOutlines && list.HasOutlines()) {
        glBindFramebuffer(GL_FRAMEBUFFER, CurrentBuffers().Samples->LineFramebuffer);
        glClear(GL_COLOR_BUFFER_BIT);
        DrawOutlinesNow(view, list);
        CopyPixels(CurrentBuffers().Samples->LineFramebuffer, size, CurrentBuffers().Samples->Lines.Framebuffer(), size,
                   GL_COLOR_BUFFER_BIT);
        glDisable(GL_BLEND);
        glEnable(GL_CULL_FACE);
    }
    DrawInto(viewport);
    // Faded objects change the depths, so the depths must be copied first. Without faded objects, and with one sample
    // per pixel, Finish writes the depths instead, which avoids waiting here.
    const bool lacksDepths = CurrentBuffers().HasOwnDepths && !HasFaded(list) && !CurrentBuffers().Samples;
    if (CurrentBuffers().HasOwnDepths && !lacksDepths)
        CopyPixels(CurrentBuffers().Picture.Framebuffer, size, target.Framebuffer(), targetSize, GL_DEPTH_BUFFER_BIT);
    DrawInto(m_area);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    DrawFaded(view, list); // their depths aren't copied, so 2D content behind them stays visible
    if (CurrentBuffers().Samples)
        CopyPixels(framebuffer, size, CurrentBuffers().Picture.Framebuffer, size, GL_COLOR_BUFFER_BIT);
    DrawInto(viewport);
    glDisable(GL_CULL_FACE);
    Finish(view, target, lacksDepths);
    DrawInto(viewport);
    glEnable(GL_DEPTH_TEST);
    glEnable(GL_BLEND);
}

void ScenePainter::BindLightmap(Textures2D& textures) {
    if (Lightmaps::Current().empty()) return;
    const Lightmap& lightmap = Lightmaps::Current()[0];
    const auto& texture = lightmap.Direction ? lightmap.Direction : lightmap.Color;
    if (!texture) return;
    glActiveTexture(GL_TEXTURE0 + LightmapUnit);
    glBindTexture(GL_TEXTURE_2D, textures.NameOf(*texture));
}

void ScenePainter::DrawShadowMaps(const SceneView& view, std::span<const DrawList> casters, Textures2D& textures) {
    glDisable(GL_BLEND);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glEnable(GL_CULL_FACE);
    glFrontFace(GL_CW);
    glEnable(GL_SCISSOR_TEST);
    PrepareShadowMaps(view);
    BindLightmap(textures);
    glBindFramebuffer(GL_FRAMEBUFFER, m_shadowMapFramebuffer);
    if (ShadowMapCountFor(view) == One) DrawLightmapShadow();
    glScissor(0, 0, m_shadowMapSize.Y * GLsizei(casters.size()), m_shadowMapSize.Y);
    glClear(GL_DEPTH_BUFFER_BIT);
    for (size_t map = 0; map < casters.size(); ++map) {
        const DrawList& list = casters[map];
        m_meshes.Prepare(list, view.ShadowMaps[map].View);
        glViewport(int(map) * m_shadowMapSize.Y, 0, m_shadowMapSize.Y, m_shadowMapSize.Y);
        for (const GlProgram* program : {&m_depth.Static, &m_depth.Boned}) {
            program->Use();
            program->Set("view", view.ShadowMaps[map].View);
            SetWind(*program, view);
        }
        for (const size_t first : m_meshes.FirstParts()) {
            m_depth.GetProgram(list.Meshes()[first]).Use();
            m_meshes.Draw(first);
        }
    }
    glDisable(GL_SCISSOR_TEST);
    glActiveTexture(GL_TEXTURE0 + ScenePictureUnit); // each new GlTarget binds its texture to the active unit
}

void ScenePainter::DrawLightmapShadow() {
    const int32_t lightmap = Lightmaps::Current().empty() ? 0 : Lightmaps::Current()[0].Color->Id();
    if (std::exchange(m_shadowLightmap, lightmap) == lightmap) return;
    DrawInto({m_shadowMapSize.Y, 0, m_shadowMapSize.Y, m_shadowMapSize.Y});
    glClear(GL_DEPTH_BUFFER_BIT); // everything is in the sun
    if (lightmap == 0) return;
    glDisable(GL_CULL_FACE);
    glDepthFunc(GL_ALWAYS);
    m_lightmapShadow.Use();
    m_lightmapShadow.Set("lit_ground", LightmapUnit);
    m_lightmapShadow.Fill();
    glDepthFunc(GL_LEQUAL);
    glEnable(GL_CULL_FACE);
}

void ScenePainter::SetView(const ObjectPrograms& programs, const SceneView& view) const {
    for (const GlProgram* program : {&programs.Static, &programs.Boned}) {
        SetView(*program, view);
        program->Set("is_last", 0);
        program->Set("surroundings", ReflectionUnit);
        program->Set("surroundings_share", view.ReflectionTexture ? view.ReflectionIntensity : 0.0f);
    }
}

/// Returns `Any` for graphics chips, because the programs for fewer shadow maps are only faster in software.
ScenePainter::ShadowMapCount ScenePainter::ShadowMapCountFor(const SceneView& view) {
    if (Device::Current().Facts.HasGraphicsChip || view.ShadowMaps.size() > 1) return Any;
    if (view.ShadowMaps.empty()) return None;
    // The shadows of a lightmap with heights can't be drawn beside the shadow map, see Lightmap::Direction.
    const bool hasHeights = !Lightmaps::Current().empty() && Lightmaps::Current()[0].Direction;
    return HasSoftShadows() || hasHeights ? Any : One;
}

/// True if no special effects apply to it.
bool ScenePainter::IsPlain(const SceneView& view, const DrawList::MeshPart& part) {
    const bool burns = part.Look.Dissolved > 0 && part.Look.Dissolved <= 1; // above 1 it only fades
    return !burns && part.Look.Rim.Opacity <= 0 && !view.ReflectionTexture;
}

void ScenePainter::DrawObjects(const SceneView& view, const DrawList& list, Textures2D& textures) {
    m_meshes.Prepare(list, view.WorldToPicture, &view);
    m_viewPrograms = &ProgramsFor(ShadowMapCountFor(view));
    // In a picture that is scaled up, the patches on the ground would be blurred anyway.
    m_staticPrograms = &m_viewPrograms->ForStatic(view.Atmosphere->Snow > 0, !CurrentBuffers().IsStretched);
    for (const GlProgram* program : {&m_staticPrograms->PerPixel, &m_staticPrograms->PerVertex,
                                     &m_staticPrograms->AwayFromFire, &m_viewPrograms->Characters})
        SetView(*program, view);
    if (view.FocusPoint) SetView(m_staticPrograms->AroundFocus, view);
    SetView(m_viewPrograms->Objects, view);
    if (view.ReflectionTexture) {
        glActiveTexture(GL_TEXTURE0 + ReflectionUnit);
        glBindTexture(GL_TEXTURE_2D, textures.NameOf(*view.ReflectionTexture));
    }
    const auto draw = [&](const DrawList::MeshPart& part, size_t first) {
        const GlProgram& plain = part.BoneCount > 1 ? m_viewPrograms->Characters
                                                    : m_staticPrograms->GetProgram(m_meshes.IsLitPerVertex(first),
                                                                                   m_meshes.IsNearFire(first));
        (IsPlain(view, part) ? plain : m_viewPrograms->Objects.GetProgram(part)).Use();
        m_meshes.Draw(first);
    };
    const auto drawAll = [&](OcclusionRole role, const auto& drawOne) {
        for (const size_t first : m_meshes.FirstParts()) {
            const DrawList::MeshPart& part = list.Meshes()[first];
            if (part.OcclusionRole == role && !part.IsTransparent && part.Kind != ShaderKind::Water)
                drawOne(part, first);
        }
    };
    MarkFocus(view, list);
    drawAll(OcclusionRole::Focus, draw);
    drawAll(OcclusionRole::Occluder, [&](const DrawList::MeshPart& part, size_t first) {
        KeepFocusVisible(part);
        draw(part, first);
        if (part.BoneCount == 1) DrawAroundFocus(view, part, first);
    });
    glDisable(GL_STENCIL_TEST);
    glStencilMask(~0u);
    drawAll(OcclusionRole::Unaffected, draw);
    if (view.HasSky) DrawSky(view);
    const auto isWater = [](const DrawList::MeshPart& part) { return part.Kind == ShaderKind::Water; };
    if (std::ranges::any_of(list.Meshes(), isWater)) DrawWater(view, list, textures);
}

void ScenePainter::WarmUp(std::string_view variant) {
    for (const bool hasSnow : {false, true})
        for (const bool hasPatches : {false, true})
            if (variant.empty() || variant == std::string(hasSnow ? "Snow" : "Plain") + (hasPatches ? "Patches" : ""))
                for (const ShadowMapCount maps : {None, One, Any}) ProgramsFor(maps).ForStatic(hasSnow, hasPatches);
}

/// Draws the sky where no object hides it.
void ScenePainter::DrawSky(const SceneView& view) const {
    glDisable(GL_CULL_FACE);
    const FullScreenProgram& sky = view.Atmosphere->Night < 0.5f ? m_sky : m_nightSky;
    SetView(sky, view);
    sky.Set("tint", LinearOf(view.SkyTint));
    sky.Fill();
    glEnable(GL_CULL_FACE);
}

void ScenePainter::DrawWater(const SceneView& view, const DrawList& list, Textures2D& textures) {
    const bool isSimple = Shader::IsSwitchedOn("WATER_SIMPLE"), isMirror = Shader::IsSwitchedOn("WATER_REFLECTIVE");
    const GlProgram& program = isSimple ? m_viewPrograms->SimpleWater : m_viewPrograms->Water;
    SetView(program, view);
    glEnable(GL_BLEND);
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    const auto bindTexture = [&](const char* name, const char* strengthName, int unit,
                                 const base::Ref<const Texture>& texture) {
        program.Set(name, unit);
        program.Set(strengthName, texture ? 1.0f : 0.0f);
        glActiveTexture(GL_TEXTURE0 + unit);
        if (texture) glBindTexture(GL_TEXTURE_2D, textures.NameOf(*texture));
    };
    for (size_t i = 0; i < list.Meshes().size(); ++i) {
        const DrawList::MeshPart& part = list.Meshes()[i];
        if (part.Kind != ShaderKind::Water) continue;
        // These texture units are free until the post-processing.
        if (!isSimple) bindTexture("mirror", "mirror_share", ScenePictureUnit, part.Reflection);
        if (!isSimple) bindTexture("ground", "ground_share", NearGlowUnit, isMirror ? nullptr : part.Refraction);
        m_meshes.Draw(i);
    }
}

void ScenePainter::DrawTransparent(const DrawList& list, size_t part) {
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glEnable(GL_CULL_FACE);
    const GlProgram& program = m_viewPrograms->Objects.GetProgram(list.Meshes()[part]);
    program.Use();
    program.Set("is_last", 1); // the shader then does its own tone mapping
    m_meshes.Draw(part);
    glDisable(GL_CULL_FACE);
}

void ScenePainter::DrawOutlines(const SceneView& view, const DrawList& list, const GlTarget& target) {
    if (!CurrentBuffers().Samples) return DrawOutlinesNow(view, list);
    PixelArea viewport;
    glGetIntegerv(GL_VIEWPORT, viewport.data());
    target.UseFullViewport();
    glDisable(GL_DEPTH_TEST);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glActiveTexture(GL_TEXTURE0 + ScenePictureUnit);
    glBindTexture(GL_TEXTURE_2D, CurrentBuffers().Samples->Lines.Texture());
    m_copy.Use();
    m_copy.Set("picture", ScenePictureUnit);
    m_copy.Fill();
    glEnable(GL_DEPTH_TEST);
    glViewport(viewport[0], viewport[1], viewport[2], viewport[3]);
}

// ---- Post-processing

void ScenePainter::Blur(const HdrPicture& from, const HdrPicture& between, const HdrPicture& to, float width) {
    m_blur.Use();
    m_blur.Set("picture", ScenePictureUnit);
    const auto blur = [&](const HdrPicture& source, const HdrPicture& result, Vector3f stepSize) {
        glBindFramebuffer(GL_FRAMEBUFFER, result.Framebuffer);
        glBindTexture(GL_TEXTURE_2D, source.Picture);
        m_blur.Set("step_size", stepSize);
        m_blur.Fill();
    };
    blur(from, between, {width / from.Size.X, 0, 0});
    blur(between, to, {0, width / from.Size.Y, 0});
}

/// Draws the glow around very bright areas.
void ScenePainter::MakeGlow() {
    if (!CurrentBuffers().Glow) CurrentBuffers().Glow.emplace(HalfOf(CurrentBuffers().Picture.Size));
    const auto& [near, far, between] = *CurrentBuffers().Glow;
    glActiveTexture(GL_TEXTURE0 + ScenePictureUnit);
    glBindFramebuffer(GL_FRAMEBUFFER, near.Framebuffer);
    glViewport(0, 0, near.Size.X, near.Size.Y);
    glBindTexture(GL_TEXTURE_2D, CurrentBuffers().Picture.Picture);
    SetFilter(GL_LINEAR);
    m_bright.Use();
    m_bright.Set("picture", ScenePictureUnit);
    m_bright.Fill();
    Blur(near, between, near, 0.8f);
    Blur(near, between, far, 4);
}

void ScenePainter::ToneMap(const SceneView& view, const GlTarget& target) {
    target.UseFullViewport();
    const bool hasGlow = Quality::Current().HasGlow;
    const FullScreenProgram& program = hasGlow ? m_toneMapWithGlow : m_toneMap;
    SetView(program, view);
    const auto bindPicture = [&](const char* name, int unit, const HdrPicture& picture) {
        program.Set(name, unit);
        glActiveTexture(GL_TEXTURE0 + unit);
        glBindTexture(GL_TEXTURE_2D, picture.Picture);
    };
    bindPicture("picture", ScenePictureUnit, CurrentBuffers().Picture);
    // At the same size each pixel maps to exactly one, so no interpolation is needed.
    SetFilter(target.Size() == CurrentBuffers().Picture.Size ? GL_NEAREST : GL_LINEAR);
    if (hasGlow) {
        bindPicture("near_glow", NearGlowUnit, CurrentBuffers().Glow->Near);
        bindPicture("far_glow", FarGlowUnit, CurrentBuffers().Glow->Far);
    }
    program.Fill();
}

void ScenePainter::Finish(const SceneView& view, const GlTarget& target, bool lacksDepths) {
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_BLEND);
    glDisable(GL_SCISSOR_TEST);
    if (Quality::Current().HasGlow) MakeGlow();
    std::optional<GlTarget>& aliased = CurrentBuffers().Aliased;
    if (!CurrentBuffers().Samples) {
        if (!aliased) aliased.emplace(CurrentBuffers().Picture.Size, /*hasDepthBuffer*/ false);
        ToneMap(view, *aliased);
    }
    glEnable(GL_SCISSOR_TEST);
    if (!view.HasSky) glEnable(GL_BLEND); // keeps the existing picture in the background
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    if (CurrentBuffers().Samples) return ToneMap(view, target);
    target.UseFullViewport();
    glActiveTexture(GL_TEXTURE0 + ScenePictureUnit);
    glBindTexture(GL_TEXTURE_2D, aliased->Texture());
    const FullScreenProgram& smooth = lacksDepths                    ? m_smoothWithDepths
                                      : CurrentBuffers().IsStretched ? m_smoothStretched
                                                                     : m_smooth;
    smooth.Use();
    smooth.Set("picture", ScenePictureUnit);
    if (lacksDepths) {
        glActiveTexture(GL_TEXTURE0 + DepthUnit);
        glBindTexture(GL_TEXTURE_2D, *CurrentBuffers().Depths);
        smooth.Set("depths", DepthUnit);
        glEnable(GL_DEPTH_TEST);
        glDepthFunc(GL_ALWAYS);
    }
    smooth.Fill();
    glDepthFunc(GL_LEQUAL);
}

}
