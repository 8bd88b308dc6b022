#include "engine/render/gl/ScenePainter.h"

#include "base/File.h"
#include "engine/device/Device.h"
#include "engine/device/Folders.h"
#include "engine/render/Lightmaps.h"
#include "engine/render/Quality.h"
#include "engine/render/gl/SceneShaders.h"

namespace engine {

namespace {
// The texture units of the programs, in addition to those of FlatTextures.
constexpr int PictureUnit = 3, NearGlowUnit = 4, FarGlowUnit = 5, SunUnit = 6, LitGroundUnit = 7, SurroundingsUnit = 10,
              DepthUnit = 11;

std::string ReadShader(const char* name) { return base::ReadTextFile(Folders::Content / "shaders" / name); }
std::string InLight(const std::string& source) { return ReadShader("light.glsl") + source; }
std::string OfThings(const std::string& source) { return InLight(ReadShader("plain.glsl") + source); }
/// Meshes with bones are smooth-shaded. All others are flat-shaded: the last vertex of each triangle defines its normal
/// and surface, so that neighbours can share vertices.
const std::string HasBones = "#define HAS_BONES\n#define facet\n", HasFacets = "#define facet flat\n";
std::string OfMeshes(const char* source) { return std::string(SceneShaders::Look) + SceneShaders::Places + source; }
std::string OfChangingThings() { return OfThings(ReadShader("sight.glsl") + ReadShader("things.glsl")); }
std::string OfWhatGivesWay(const char* rest) { return SceneShaders::Look + ReadShader("sight.glsl") + rest; }
/// Creates a program that computes the light per vertex. `pixels` contains the main function of the fragment shader.
GlProgram LitInCorners(const std::string& choices, const char* corner, const char* pixel, const std::string& pixels) {
    const std::string places = std::string(SceneShaders::Places) + SceneShaders::PlaceThing;
    return {choices + "#define IS_LIT_IN_CORNERS\n" + OfThings(places + SceneShaders::FindOnSunMap + corner),
            choices + InLight(std::string(SceneShaders::InSun) + pixel) + "\n" + pixels};
}
GlProgram LitThing(const std::string& choices, const std::string& pixels = SceneShaders::Whole) {
    return LitInCorners(choices, SceneShaders::LightCorner, SceneShaders::LitInCorners, pixels);
}
GlProgram LitFigure(const std::string& choices, const std::string& pixels = SceneShaders::Whole) {
    return LitInCorners(HasBones + choices, SceneShaders::LightFigureCorner, SceneShaders::LitFigureInCorners, pixels);
}

Vector3f LinearOf(const Color& color) {
    const auto part = [&](float value) { return std::pow(value, 2.2f) * color.Opacity; };
    return {part(color.Red), part(color.Green), part(color.Blue)};
}
}

ScenePainter::Bright::Bright(Vector2i size) : Size(size) {
    glActiveTexture(GL_TEXTURE0 + PictureUnit);
    glBindTexture(GL_TEXTURE_2D, Picture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA16F, size.X, size.Y, 0, GL_RGBA, GL_HALF_FLOAT, nullptr);
    Smooth();
    glBindFramebuffer(GL_FRAMEBUFFER, Frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, Picture, 0);
}

ScenePainter::ThingPrograms::ThingPrograms(const std::string& fragmentSource, const std::string& choices)
    : Still(HasFacets + choices + OfMeshes(SceneShaders::PlaceThing), HasFacets + fragmentSource),
      Boned(HasBones + choices + OfMeshes(SceneShaders::PlaceThing), HasBones + fragmentSource) {
    MeshCalls::BindBlocks(Still);
    MeshCalls::BindBlocks(Boned);
}

ScenePainter::StillPrograms::StillPrograms(const std::string& choices)
    : InPixels(choices + OfMeshes(SceneShaders::PlaceThing), choices + OfThings(SceneShaders::Plain)),
      InCorners(LitThing(choices)), AwayFromFire(LitThing("#define HAS_NO_FIRE\n" + choices)),
      AroundWatched(LitThing(choices, OfWhatGivesWay(SceneShaders::Solid))),
      Thin(LitThing(choices, OfWhatGivesWay(SceneShaders::Thin))) {
    for (const GlProgram* program : {&InPixels, &InCorners, &AwayFromFire, &AroundWatched, &Thin})
        MeshCalls::BindBlocks(*program);
}

ScenePainter::LitPrograms::LitPrograms(std::string choices)
    : Choices(std::move(choices)), Things(Choices + OfChangingThings()),
      Thin(Choices + "#define IS_THIN\n" + OfChangingThings()), Figures(LitFigure(Choices)),
      ThinFigures(LitFigure(Choices, OfWhatGivesWay(SceneShaders::Thin))),
      Water(OfMeshes(SceneShaders::PlaceWater), Choices + InLight(ReadShader("water.glsl"))),
      SimpleWater(OfMeshes(SceneShaders::PlaceWater),
                  Choices + "#define IS_SIMPLE\n" + InLight(ReadShader("water.glsl"))) {
    for (const GlProgram* program : {&Figures, &ThinFigures, &Water, &SimpleWater}) MeshCalls::BindBlocks(*program);
}

const ScenePainter::StillPrograms& ScenePainter::LitPrograms::ForStill(bool hasSnow, bool hasPatches) {
    std::optional<StillPrograms>& programs = Still[hasSnow][hasPatches];
    if (programs) return *programs;
    std::string choices = HasFacets + Choices;
    if (!hasSnow) choices += "#define HAS_NO_SNOW\n";
    if (!hasPatches) choices += "#define HAS_NO_PATCHES\n";
    return programs.emplace(choices);
}

ScenePainter::LitPrograms& ScenePainter::ProgramsFor(SunMaps maps) {
    static constexpr std::array Choices{"#define HAS_NO_SUN_MAP\n", "#define HAS_ONE_SUN_MAP\n", ""};
    return m_lit[maps] ? *m_lit[maps] : m_lit[maps].emplace(Choices[maps]);
}

ScenePainter::ScenePainter()
    : m_depth("void main() {}"), m_outline(SceneShaders::OneColour, "#define IS_OUTLINE\n"),
      m_sky("#define HAS_NO_NIGHT\n" + InLight(SceneShaders::Sky)), m_nightSky(InLight(SceneShaders::Sky)),
      m_besideSunMap(SceneShaders::BesideSunMap), m_bright(SceneShaders::Bright), m_blur(SceneShaders::Blurred),
      m_develop(InLight(SceneShaders::Developed)),
      m_developWithGlow("#define HAS_GLOW\n" + InLight(SceneShaders::Developed)), m_smooth(SceneShaders::Smoothed),
      m_smoothStretched(std::string("#define IS_STRETCHED\n") + SceneShaders::Smoothed),
      m_smoothWithDepths(std::string("#define IS_STRETCHED\n#define HAS_DEPTHS\n") + SceneShaders::Smoothed),
      m_copy(SceneShaders::Copied) {}

ScenePainter::Samples::Samples(Vector2i size, int count) : Count(count), Lines(size, false) {
    const auto makeRoom = [&](GLuint buffer, GLenum format) {
        glBindRenderbuffer(GL_RENDERBUFFER, buffer);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, count, format, size.X, size.Y);
    };
    makeRoom(Colors, GL_RGBA16F);
    makeRoom(LineColors, GL_RGBA8);
    makeRoom(Depths, GL_DEPTH24_STENCIL8);
    for (const auto& [frame, colors] : {std::pair<GLuint, GLuint>{Frame, Colors}, {LineFrame, LineColors}}) {
        glBindFramebuffer(GL_FRAMEBUFFER, frame);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, colors);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, Depths);
    }
}

/// Creates the shadow maps, side by side, in the size that the quality settings define. A view without shadows keeps
/// the existing ones, otherwise they would be recreated twice per frame if there are views of both kinds.
void ScenePainter::PrepareSun(const SceneView& view) {
    const int mapCount = int(view.SunMaps.size());
    if (mapCount == 0 && m_sunSize != Vector2i()) return;
    constexpr int MostWidth = 8192;
    const int count = SunMapsOf(view) == One ? 2 : std::max(mapCount, 1);
    const int wanted = 1024 << std::clamp(Quality::Current().ShadowResolution - 1, 0, 2);
    const int side = mapCount == 0 ? 1 : std::min(wanted, MostWidth / count);
    const Vector2i size{side * count, side};
    if (std::exchange(m_sunSize, size) == size) return;
    m_besideSun = -1;
    m_sunDepth = GlTexture::New();
    m_sunFrame = GlFramebuffer::New();
    glActiveTexture(GL_TEXTURE0 + SunUnit);
    glBindTexture(GL_TEXTURE_2D, m_sunDepth);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT24, size.X, size.Y, 0, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT,
                 nullptr);
    Smooth();
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glBindFramebuffer(GL_FRAMEBUFFER, m_sunFrame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, m_sunDepth, 0);
    glDrawBuffer(GL_NONE);
    glReadBuffer(GL_NONE); // otherwise some drivers call it incomplete
}

static Vector2i HalfOf(Vector2i size) { return {std::max(size.X / 2, 1), std::max(size.Y / 2, 1)}; }

/// The picture may be drawn smaller than its target.
static Vector2i DrawnSizeFor(const GlTarget& target) {
    const int32_t most = Quality::Current().MostRows;
    const auto [width, height] = target.Size();
    return most > 0 && height > most ? Vector2i{std::max(width * most / height, 1), most} : target.Size();
}

void ScenePainter::PrepareFor(const GlTarget& target, bool hasThin) {
    constexpr size_t MostSizes = 3;
    const Vector2i size = DrawnSizeFor(target);
    const auto known =
        std::ranges::find_if(m_buffers, [&](const Buffers& buffers) { return buffers.Picture.Size == size; });
    if (known == m_buffers.end())
        m_buffers.emplace_front(size);
    else
        m_buffers.splice(m_buffers.begin(), m_buffers, known);
    if (m_buffers.size() > MostSizes) m_buffers.pop_back();

    GLint most = 1;
    glGetIntegerv(GL_MAX_SAMPLES, &most);
    const int count = std::min(Quality::Current().Samples, most);
    auto& samples = m_buffers.front().Samples;
    if (count <= 1)
        samples.reset();
    else if (!samples || samples->Count != count)
        samples.emplace(size, count);
    Now().IsStretched = size != target.Size();
    Now().HasOwnDepths = Now().IsStretched || (hasThin && !samples);
    if (!Now().HasOwnDepths || Now().Depths) return;
    glActiveTexture(GL_TEXTURE0 + DepthUnit);
    glBindTexture(GL_TEXTURE_2D, Now().Depths.emplace(GlTexture::New()));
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
    program.Set("lit_ground", LitGroundUnit);
    program.Set("lit_area", Vector3f(lightmap.Corner.X, lightmap.Corner.Y, lightmap.Side),
                lightmap.Direction ? 1.0f : 0.0f);
}

static void SetFires(const GlProgram& program, const SceneView& view) {
    program.Set("fire_count", std::clamp(int(view.Fires.size()), 1, 8));
    for (size_t i = 0; i < 8; ++i) {
        const bool isLit = i < view.Fires.size();
        const std::string number = "[" + std::to_string(i) + "]";
        const Vector3f place = isLit ? view.Fires[i].Place : Vector3f();
        program.Set(("fire_places" + number).c_str(), place, isLit ? view.Fires[i].Range : 0);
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
    program.Set("sun_depth", SunUnit);
    program.Set("sun_map_count", int(view.SunMaps.size()));
    for (size_t i = 0; i < view.SunMaps.size(); ++i)
        program.Set(("sun_views[" + std::to_string(i) + "]").c_str(), view.SunMaps[i].View);
    const auto margin = [&](size_t map) { return map < view.SunMaps.size() ? view.SunMaps[map].Margin : 0; };
    program.Set("sun_margins", Vector3f(margin(0), margin(1), margin(2)), margin(3));
    program.Set("texel", HasSoftShadows() ? 1.0f / float(m_sunSize.Y) : 0.0f);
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
    const auto [left, below, width, height] = area;
    glViewport(left, below, width, height);
    glScissor(left, below, width, height);
}
static PixelArea Scaled(const PixelArea& area, Vector2f scale) {
    const int left = int(area[0] * scale.X), below = int(area[1] * scale.Y), right = int((area[0] + area[2]) * scale.X),
              above = int((area[1] + area[3]) * scale.Y);
    return {left, below, right - left, above - below};
}

void ScenePainter::Draw(const SceneView& view, const DrawList& list, const GlTarget& target, FlatTextures& textures) {
    PixelArea viewport;
    glGetIntegerv(GL_VIEWPORT, viewport.data());
    glDisable(GL_BLEND);
    glEnable(GL_CULL_FACE);
    glFrontFace(GL_CW);
    PrepareFor(target, HasThin(list));

    // The 2D content that follows needs the depths of the scene.
    const Vector2i size = Now().Picture.Size, shown = target.Size();
    const GlFramebuffer& frame = Now().Samples ? Now().Samples->Frame : Now().Picture.Frame;
    glBindFramebuffer(GL_FRAMEBUFFER, Now().Picture.Frame);
    if (Now().HasOwnDepths)
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D, *Now().Depths, 0);
    else
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, target.Depth());
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    m_area = Scaled(viewport, {float(size.X) / float(shown.X), float(size.Y) / float(shown.Y)});
    DrawInto(m_area);
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT | GL_STENCIL_BUFFER_BIT |
            (Now().Samples || Now().HasOwnDepths ? GL_DEPTH_BUFFER_BIT : 0));
    DrawThings(view, list, textures);
    if (Now().Samples) CopyPixels(frame, size, Now().Picture.Frame, size, GL_DEPTH_BUFFER_BIT);
    if (Now().Samples && view.HasOutlines && list.HasLines()) {
        glBindFramebuffer(GL_FRAMEBUFFER, Now().Samples->LineFrame);
        glClear(GL_COLOR_BUFFER_BIT);
        DrawLines(view, list);
        CopyPixels(Now().Samples->LineFrame, size, Now().Samples->Lines.Frame(), size, GL_COLOR_BUFFER_BIT);
        glDisable(GL_BLEND);
        glEnable(GL_CULL_FACE);
    }
    DrawInto(viewport);
    // Faded objects change the depths, so these must be copied first. Otherwise the last pass writes them, which avoids
    // waiting here.
    const bool lacksDepths = Now().HasOwnDepths && !HasThin(list) && !Now().Samples;
    if (Now().HasOwnDepths && !lacksDepths)
        CopyPixels(Now().Picture.Frame, size, target.Frame(), shown, GL_DEPTH_BUFFER_BIT);
    DrawInto(m_area);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    DrawThin(view, list); // leaves no depths, so 2D content behind it stays visible
    if (Now().Samples) CopyPixels(frame, size, Now().Picture.Frame, size, GL_COLOR_BUFFER_BIT);
    DrawInto(viewport);
    glDisable(GL_CULL_FACE);
    Finish(view, target, lacksDepths);
    DrawInto(viewport);
    glEnable(GL_DEPTH_TEST);
    glEnable(GL_BLEND);
}

void ScenePainter::BindLightmap(FlatTextures& textures) {
    if (Lightmaps::Current().empty()) return;
    const Lightmap& lightmap = Lightmaps::Current()[0];
    const auto& texture = lightmap.Direction ? lightmap.Direction : lightmap.Color;
    if (!texture) return;
    glActiveTexture(GL_TEXTURE0 + LitGroundUnit);
    glBindTexture(GL_TEXTURE_2D, textures.NameOf(*texture));
}

void ScenePainter::DrawSun(const SceneView& view, std::span<const DrawList> casters, FlatTextures& textures) {
    glDisable(GL_BLEND);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glEnable(GL_CULL_FACE);
    glFrontFace(GL_CW);
    glEnable(GL_SCISSOR_TEST);
    PrepareSun(view);
    BindLightmap(textures);
    glBindFramebuffer(GL_FRAMEBUFFER, m_sunFrame);
    if (SunMapsOf(view) == One) DrawBesideSunMap();
    glScissor(0, 0, m_sunSize.Y * GLsizei(casters.size()), m_sunSize.Y);
    glClear(GL_DEPTH_BUFFER_BIT);
    for (size_t map = 0; map < casters.size(); ++map) {
        const DrawList& seen = casters[map];
        m_meshes.Prepare(seen, view.SunMaps[map].View);
        glViewport(int(map) * m_sunSize.Y, 0, m_sunSize.Y, m_sunSize.Y);
        for (const GlProgram* program : {&m_depth.Still, &m_depth.Boned}) {
            program->Use();
            program->Set("view", view.SunMaps[map].View);
            SetWind(*program, view);
        }
        for (const size_t first : m_meshes.Firsts()) {
            m_depth.For(seen.Meshes()[first]).Use();
            m_meshes.Draw(first);
        }
    }
    glDisable(GL_SCISSOR_TEST);
    glActiveTexture(GL_TEXTURE0 + PictureUnit); // the next new target binds its texture there
}

void ScenePainter::DrawBesideSunMap() {
    const int32_t lightmap = Lightmaps::Current().empty() ? 0 : Lightmaps::Current()[0].Color->Id();
    if (std::exchange(m_besideSun, lightmap) == lightmap) return;
    DrawInto({m_sunSize.Y, 0, m_sunSize.Y, m_sunSize.Y});
    glClear(GL_DEPTH_BUFFER_BIT); // everything is in the sun
    if (lightmap == 0) return;
    glDisable(GL_CULL_FACE);
    glDepthFunc(GL_ALWAYS);
    m_besideSunMap.Use();
    m_besideSunMap.Set("lit_ground", LitGroundUnit);
    m_besideSunMap.Fill();
    glDepthFunc(GL_LEQUAL);
    glEnable(GL_CULL_FACE);
}

void ScenePainter::SetView(const ThingPrograms& programs, const SceneView& view) const {
    for (const GlProgram* program : {&programs.Still, &programs.Boned}) {
        SetView(*program, view);
        program->Set("is_last", 0);
        program->Set("surroundings", SurroundingsUnit);
        program->Set("surroundings_share", view.Surroundings ? view.SurroundingsShare : 0.0f);
    }
}

ScenePainter::SunMaps ScenePainter::SunMapsOf(const SceneView& view) {
    if (Device::Current().Facts.HasGraphicsChip || view.SunMaps.size() > 1) return Any;
    if (view.SunMaps.empty()) return None;
    const bool hasHeights = !Lightmaps::Current().empty() && Lightmaps::Current()[0].Direction;
    return HasSoftShadows() || hasHeights ? Any : One;
}

/// True if no special effects apply to it.
bool ScenePainter::IsPlain(const SceneView& view, const DrawList::MeshPart& part) {
    const bool burns = part.Look.Dissolved > 0 && part.Look.Dissolved <= 1; // above 1 it only fades
    return !burns && part.Look.Rim.Opacity <= 0 && !view.Surroundings;
}

void ScenePainter::DrawThings(const SceneView& view, const DrawList& list, FlatTextures& textures) {
    m_meshes.Prepare(list, view.WorldToPicture, &view);
    m_now = &ProgramsFor(SunMapsOf(view));
    // In a picture that is scaled up, the fine colour variation would be blurred anyway.
    m_still = &m_now->ForStill(view.Atmosphere->Snow > 0, !Now().IsStretched);
    for (const GlProgram* program : {&m_still->InPixels, &m_still->InCorners, &m_still->AwayFromFire, &m_now->Figures})
        SetView(*program, view);
    if (view.Watched) SetView(m_still->AroundWatched, view);
    SetView(m_now->Things, view);
    if (view.Surroundings) {
        glActiveTexture(GL_TEXTURE0 + SurroundingsUnit);
        glBindTexture(GL_TEXTURE_2D, textures.NameOf(*view.Surroundings));
    }
    const auto draw = [&](const DrawList::MeshPart& part, size_t first) {
        const GlProgram& plain =
            part.BoneCount > 1 ? m_now->Figures : m_still->For(m_meshes.IsLitEvenly(first), m_meshes.IsNearFire(first));
        (IsPlain(view, part) ? plain : m_now->Things.For(part)).Use();
        m_meshes.Draw(first);
    };
    const auto drawAll = [&](Sight sight, const auto& drawOne) {
        for (const size_t first : m_meshes.Firsts()) {
            const DrawList::MeshPart& part = list.Meshes()[first];
            if (part.Sight == sight && !part.IsClear && part.Kind != ShaderKind::Water) drawOne(part, first);
        }
    };
    MarkWatched(view, list);
    drawAll(Sight::Watched, draw);
    drawAll(Sight::Before, [&](const DrawList::MeshPart& part, size_t first) {
        KeepWatchedFree(part);
        draw(part, first);
        if (part.BoneCount == 1) DrawAroundWatched(view, part, first);
    });
    glDisable(GL_STENCIL_TEST);
    glStencilMask(~0u);
    drawAll(Sight::Free, draw);
    if (view.HasSky) DrawSky(view);
    const auto isWater = [](const DrawList::MeshPart& part) { return part.Kind == ShaderKind::Water; };
    if (std::ranges::any_of(list.Meshes(), isWater)) DrawWater(view, list, textures);
}

void ScenePainter::WarmUp(std::string_view variant) {
    for (const bool hasSnow : {false, true})
        for (const bool hasPatches : {false, true})
            if (variant.empty() || variant == std::string(hasSnow ? "Snow" : "Plain") + (hasPatches ? "Patches" : ""))
                for (const SunMaps maps : {None, One, Any}) ProgramsFor(maps).ForStill(hasSnow, hasPatches);
}

/// Draws the sky where no object hides it.
void ScenePainter::DrawSky(const SceneView& view) const {
    glDisable(GL_CULL_FACE);
    const PictureProgram& sky = view.Atmosphere->Night < 0.5f ? m_sky : m_nightSky;
    SetView(sky, view);
    sky.Set("tint", LinearOf(view.SkyTint));
    sky.Fill();
    glEnable(GL_CULL_FACE);
}

void ScenePainter::DrawWater(const SceneView& view, const DrawList& list, FlatTextures& textures) {
    const bool isSimple = Shader::IsSwitchedOn("WATER_SIMPLE"), isMirror = Shader::IsSwitchedOn("WATER_REFLECTIVE");
    const GlProgram& program = isSimple ? m_now->SimpleWater : m_now->Water;
    SetView(program, view);
    glEnable(GL_BLEND);
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    const auto show = [&](const char* name, const char* share, int unit, const base::Ref<const Texture>& texture) {
        program.Set(name, unit);
        program.Set(share, texture ? 1.0f : 0.0f);
        glActiveTexture(GL_TEXTURE0 + unit);
        if (texture) glBindTexture(GL_TEXTURE_2D, textures.NameOf(*texture));
    };
    for (size_t i = 0; i < list.Meshes().size(); ++i) {
        const DrawList::MeshPart& part = list.Meshes()[i];
        if (part.Kind != ShaderKind::Water) continue;
        if (!isSimple) show("mirror", "mirror_share", PictureUnit, part.Mirrored);
        if (!isSimple) show("ground", "ground_share", NearGlowUnit, isMirror ? nullptr : part.Below);
        m_meshes.Draw(i);
    }
}

void ScenePainter::DrawClear(const DrawList& list, size_t part) {
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glEnable(GL_CULL_FACE);
    const GlProgram& program = m_now->Things.For(list.Meshes()[part]);
    program.Use();
    program.Set("is_last", 1);
    m_meshes.Draw(part);
    glDisable(GL_CULL_FACE);
}

void ScenePainter::DrawOutlines(const SceneView& view, const DrawList& list, const GlTarget& target) {
    if (!Now().Samples) return DrawLines(view, list);
    PixelArea viewport;
    glGetIntegerv(GL_VIEWPORT, viewport.data());
    target.UseWhole();
    glDisable(GL_DEPTH_TEST);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glActiveTexture(GL_TEXTURE0 + PictureUnit);
    glBindTexture(GL_TEXTURE_2D, Now().Samples->Lines.Texture());
    m_copy.Use();
    m_copy.Set("picture", PictureUnit);
    m_copy.Fill();
    glEnable(GL_DEPTH_TEST);
    glViewport(viewport[0], viewport[1], viewport[2], viewport[3]);
}

// ---- Post-processing

void ScenePainter::Blur(const Bright& from, const Bright& between, const Bright& to, float width) {
    m_blur.Use();
    m_blur.Set("picture", PictureUnit);
    const auto blur = [&](const Bright& source, const Bright& result, Vector3f way) {
        glBindFramebuffer(GL_FRAMEBUFFER, result.Frame);
        glBindTexture(GL_TEXTURE_2D, source.Picture);
        m_blur.Set("way", way);
        m_blur.Fill();
    };
    blur(from, between, {width / from.Size.X, 0, 0});
    blur(between, to, {0, width / from.Size.Y, 0});
}

/// Very bright areas glow.
void ScenePainter::MakeGlow() {
    if (!Now().Glow) Now().Glow.emplace(HalfOf(Now().Picture.Size));
    const auto& [near, far, between] = *Now().Glow;
    glActiveTexture(GL_TEXTURE0 + PictureUnit);
    glBindFramebuffer(GL_FRAMEBUFFER, near.Frame);
    glViewport(0, 0, near.Size.X, near.Size.Y);
    glBindTexture(GL_TEXTURE_2D, Now().Picture.Picture);
    SetFilter(GL_LINEAR);
    m_bright.Use();
    m_bright.Set("picture", PictureUnit);
    m_bright.Fill();
    Blur(near, between, near, 0.8f);
    Blur(near, between, far, 4);
}

void ScenePainter::Develop(const SceneView& view, const GlTarget& target) {
    target.UseWhole();
    const bool hasGlow = Quality::Current().HasGlow;
    const PictureProgram& program = hasGlow ? m_developWithGlow : m_develop;
    SetView(program, view);
    const auto show = [&](const char* name, int unit, const Bright& picture) {
        program.Set(name, unit);
        glActiveTexture(GL_TEXTURE0 + unit);
        glBindTexture(GL_TEXTURE_2D, picture.Picture);
    };
    show("picture", PictureUnit, Now().Picture);
    // At the same size each pixel maps to exactly one, so no interpolation is needed.
    SetFilter(target.Size() == Now().Picture.Size ? GL_NEAREST : GL_LINEAR);
    if (hasGlow) {
        show("near_glow", NearGlowUnit, Now().Glow->Near);
        show("far_glow", FarGlowUnit, Now().Glow->Far);
    }
    program.Fill();
}

void ScenePainter::Finish(const SceneView& view, const GlTarget& target, bool lacksDepths) {
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_BLEND);
    glDisable(GL_SCISSOR_TEST);
    if (Quality::Current().HasGlow) MakeGlow();
    std::optional<GlTarget>& rough = Now().Rough;
    if (!Now().Samples) {
        if (!rough) rough.emplace(Now().Picture.Size, false);
        Develop(view, *rough);
    }
    glEnable(GL_SCISSOR_TEST);
    if (!view.HasSky) glEnable(GL_BLEND); // keeps the existing picture in the background
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    if (Now().Samples) return Develop(view, target);
    target.UseWhole();
    glActiveTexture(GL_TEXTURE0 + PictureUnit);
    glBindTexture(GL_TEXTURE_2D, rough->Texture());
    const PictureProgram& smooth = lacksDepths ? m_smoothWithDepths : Now().IsStretched ? m_smoothStretched : m_smooth;
    smooth.Use();
    smooth.Set("picture", PictureUnit);
    if (lacksDepths) {
        glActiveTexture(GL_TEXTURE0 + DepthUnit);
        glBindTexture(GL_TEXTURE_2D, *Now().Depths);
        smooth.Set("depths", DepthUnit);
        glEnable(GL_DEPTH_TEST);
        glDepthFunc(GL_ALWAYS);
    }
    smooth.Fill();
    glDepthFunc(GL_LEQUAL);
}

}
