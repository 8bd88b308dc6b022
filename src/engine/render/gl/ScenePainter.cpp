#include "engine/render/gl/ScenePainter.h"

#include "base/File.h"
#include "engine/device/Folders.h"
#include "engine/render/Lightmaps.h"
#include "engine/render/Quality.h"
#include "engine/render/gl/SceneShaders.h"

namespace engine {

namespace {
// The textures that the programs take, beside those of FlatTextures.
constexpr int PictureUnit = 3, NearGlowUnit = 4, FarGlowUnit = 5, SunUnit = 6, LitGroundUnit = 7, LitHeightsUnit = 8,
              SurroundingsUnit = 10;

std::string ReadShader(const char* name) { return base::ReadTextFile(Folders::Content / "shaders" / name); }
std::string InLight(const std::string& source) { return ReadShader("light.glsl") + source; }
std::string OfThings(const std::string& source) { return InLight(ReadShader("plain.glsl") + source); }
const std::string HasBones = "#define HAS_BONES\n";
std::string OfMeshes(const char* source) { return std::string(SceneShaders::Look) + SceneShaders::Places + source; }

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
    : Still(choices + OfMeshes(SceneShaders::PlaceThing), fragmentSource),
      Boned(choices + HasBones + OfMeshes(SceneShaders::PlaceThing), HasBones + fragmentSource) {}

ScenePainter::PlainPrograms::PlainPrograms(const std::string& choices)
    : InPixels(choices + OfMeshes(SceneShaders::PlaceThing), choices + OfThings(SceneShaders::Plain)),
      InCorners(choices + "#define IS_LIT_IN_CORNERS\n" +
                    OfThings(std::string(SceneShaders::Places) + SceneShaders::PlaceThing),
                choices + InLight(SceneShaders::LitInCorners)) {
    MeshCalls::BindBlocks(InPixels);
    MeshCalls::BindBlocks(InCorners);
}

ScenePainter::ScenePainter()
    : m_depth("void main() {}"), m_things(OfThings(ReadShader("things.glsl"))),
      m_thin("#define IS_THIN\n" + OfThings(ReadShader("things.glsl"))), m_figures(HasBones),
      m_outline(SceneShaders::OneColour, "#define IS_OUTLINE\n"),
      m_water(OfMeshes(SceneShaders::PlaceWater), InLight(ReadShader("water.glsl"))),
      m_simpleWater(OfMeshes(SceneShaders::PlaceWater), "#define IS_SIMPLE\n" + InLight(ReadShader("water.glsl"))),
      m_sky(InLight(SceneShaders::Sky)), m_bright(SceneShaders::Bright), m_blur(SceneShaders::Blurred),
      m_develop(InLight(SceneShaders::Developed)),
      m_developWithGlow("#define HAS_GLOW\n" + InLight(SceneShaders::Developed)), m_smooth(SceneShaders::Smoothed) {
    for (const GlProgram* program : {&m_depth.Still, &m_depth.Boned, &m_things.Still, &m_things.Boned, &m_thin.Still,
                                     &m_thin.Boned, &m_outline.Still, &m_outline.Boned, &m_water, &m_simpleWater})
        MeshCalls::BindBlocks(*program);
}

ScenePainter::Samples::Samples(Vector2i size, int count) : Count(count) {
    glBindRenderbuffer(GL_RENDERBUFFER, Colors);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, count, GL_RGBA16F, size.X, size.Y);
    glBindRenderbuffer(GL_RENDERBUFFER, Depths);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, count, GL_DEPTH24_STENCIL8, size.X, size.Y);
    glBindFramebuffer(GL_FRAMEBUFFER, Frame);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, Colors);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, Depths);
}

/// Makes the maps of what the sun sees as large as the quality wants them, side by side. A view without shadows leaves
/// them as they are: they would be made anew twice in each frame that has views of both kinds.
void ScenePainter::PrepareSun(int mapCount) {
    if (mapCount == 0 && m_sunSize != Vector2i()) return;
    constexpr int MostWidth = 8192;
    const int count = std::max(mapCount, 1);
    const int wanted = 1024 << std::clamp(Quality::Current().ShadowResolution - 1, 0, 2);
    const int side = mapCount == 0 ? 1 : std::min(wanted, MostWidth / count);
    const Vector2i size{side * count, side};
    if (std::exchange(m_sunSize, size) == size) return;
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
}

static Vector2i HalfOf(Vector2i size) { return {std::max(size.X / 2, 1), std::max(size.Y / 2, 1)}; }

/// A picture for the target may be smaller than that is.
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
    glBindRenderbuffer(GL_RENDERBUFFER, Now().Depths.emplace(GlRenderbuffer::New()));
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, size.X, size.Y);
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
    program.Set("lit_heights", LitHeightsUnit);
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

void ScenePainter::SetSun(const GlProgram& program, const SceneView& view) const {
    program.Set("sun_direction", view.ToSun);
    program.Set("sun", LinearOf(view.Sun));
    program.Set("sun_depth", SunUnit);
    program.Set("sun_map_count", int(view.SunMaps.size()));
    for (size_t i = 0; i < view.SunMaps.size(); ++i)
        program.Set(("sun_views[" + std::to_string(i) + "]").c_str(), view.SunMaps[i].View);
    const auto margin = [&](size_t map) { return map < view.SunMaps.size() ? view.SunMaps[map].Margin : 0; };
    program.Set("sun_margins", Vector3f(margin(0), margin(1), margin(2)), margin(3));
    const Quality& quality = Quality::Current();
    // The pixels of the smallest maps are soft edges by themselves.
    const bool isSoftened = quality.Shadows == ShadowQuality::Soft && quality.ShadowResolution > 0;
    program.Set("texel", isSoftened ? 1.0f / float(m_sunSize.Y) : 0.0f);
    program.Set("sun_samples", isSoftened ? 4 : 1);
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

/// Nothing is drawn outside of these pixels.
static void DrawInto(const std::array<GLint, 4>& area, Vector2f scale = {1, 1}) {
    const int left = int(area[0] * scale.X), below = int(area[1] * scale.Y), right = int((area[0] + area[2]) * scale.X),
              above = int((area[1] + area[3]) * scale.Y);
    glViewport(left, below, right - left, above - below);
    glScissor(left, below, right - left, above - below);
}

void ScenePainter::Draw(const SceneView& view, const DrawList& list, std::span<const DrawList> casters,
                        const GlTarget& target, FlatTextures& textures) {
    std::array<GLint, 4> viewport;
    glGetIntegerv(GL_VIEWPORT, viewport.data());
    glDisable(GL_BLEND);
    glEnable(GL_CULL_FACE);
    glFrontFace(GL_CW);
    PrepareSun(int(view.SunMaps.size()));
    DrawSun(view, casters);
    PrepareFor(target, HasThin(list));
    BindLightmap(textures);

    // What comes later has to know how far off things are.
    const Vector2i size = Now().Picture.Size, shown = target.Size();
    const GlFramebuffer& frame = Now().Samples ? Now().Samples->Frame : Now().Picture.Frame;
    glBindFramebuffer(GL_FRAMEBUFFER, Now().Picture.Frame);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER,
                              Now().HasOwnDepths ? *Now().Depths : target.Depth());
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    const auto drawInto = [&] { DrawInto(viewport, {float(size.X) / float(shown.X), float(size.Y) / float(shown.Y)}); };
    drawInto();
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT | GL_STENCIL_BUFFER_BIT |
            (Now().Samples || Now().HasOwnDepths ? GL_DEPTH_BUFFER_BIT : 0));
    DrawThings(view, list, textures);
    if (Now().Samples) CopyPixels(frame, size, Now().Picture.Frame, size, GL_DEPTH_BUFFER_BIT);
    DrawInto(viewport);
    if (Now().HasOwnDepths) CopyPixels(Now().Picture.Frame, size, target.Frame(), shown, GL_DEPTH_BUFFER_BIT);
    drawInto();
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    DrawThin(view, list); // flat things are seen behind it, since it leaves no depths
    if (Now().Samples) CopyPixels(frame, size, Now().Picture.Frame, size, GL_COLOR_BUFFER_BIT);
    DrawInto(viewport);
    glDisable(GL_CULL_FACE);
    Finish(view, target);
    DrawInto(viewport);
    glEnable(GL_DEPTH_TEST);
    glEnable(GL_BLEND);
    if (view.HasOutlines) DrawOutlines(view, list);
}

void ScenePainter::BindLightmap(FlatTextures& textures) {
    if (Lightmaps::Current().empty()) return;
    const Lightmap& lightmap = Lightmaps::Current()[0];
    for (const auto& [unit, texture] :
         {std::pair(LitGroundUnit, lightmap.Color), std::pair(LitHeightsUnit, lightmap.Direction)}) {
        if (!texture) continue;
        glActiveTexture(GL_TEXTURE0 + unit);
        glBindTexture(GL_TEXTURE_2D, textures.NameOf(*texture));
    }
}

void ScenePainter::DrawSun(const SceneView& view, std::span<const DrawList> casters) {
    glBindFramebuffer(GL_FRAMEBUFFER, m_sunFrame);
    glDisable(GL_SCISSOR_TEST);
    glClear(GL_DEPTH_BUFFER_BIT);
    for (size_t map = 0; map < casters.size(); ++map) {
        const DrawList& seen = casters[map];
        m_meshes.Prepare(seen);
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
    glEnable(GL_SCISSOR_TEST);
}

void ScenePainter::SetView(const ThingPrograms& programs, const SceneView& view) const {
    for (const GlProgram* program : {&programs.Still, &programs.Boned}) {
        SetView(*program, view);
        program->Set("is_last", 0);
        program->Set("surroundings", SurroundingsUnit);
        program->Set("surroundings_share", view.Surroundings ? view.SurroundingsShare : 0.0f);
    }
}

void ScenePainter::DrawThings(const SceneView& view, const DrawList& list, FlatTextures& textures) {
    m_meshes.Prepare(list, &view);
    const PlainPrograms& still = ProgramsForStill(view);
    for (const PlainPrograms* programs : {&still, &m_figures})
        for (const bool isLitEvenly : {false, true}) SetView(programs->For(isLitEvenly), view);
    SetView(m_things, view);
    if (view.Surroundings) {
        glActiveTexture(GL_TEXTURE0 + SurroundingsUnit);
        glBindTexture(GL_TEXTURE_2D, textures.NameOf(*view.Surroundings));
    }
    const auto draw = [&](const DrawList::MeshPart& part, size_t first) {
        const bool isPlain = part.Look.Dissolved <= 0 && part.Look.Rim.Opacity <= 0 && !view.Surroundings;
        const PlainPrograms& plain = part.BoneCount > 1 ? m_figures : still;
        (isPlain ? plain.For(m_meshes.IsLitEvenly(first)) : m_things.For(part)).Use();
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
        if (part.BoneCount == 1) DrawAroundWatched(view, first);
    });
    glDisable(GL_STENCIL_TEST);
    glStencilMask(~0u);
    drawAll(Sight::Free, draw);
    if (view.HasSky) DrawSky(view);
    const auto isWater = [](const DrawList::MeshPart& part) { return part.Kind == ShaderKind::Water; };
    if (std::ranges::any_of(list.Meshes(), isWater)) DrawWater(view, list, textures);
}

/// A picture that will be stretched blurs patches.
const ScenePainter::PlainPrograms& ScenePainter::ProgramsForStill(const SceneView& view) {
    return ProgramsForStill(view.Atmosphere->Snow > 0, !Now().IsStretched, view.SunMaps.size() == 1);
}

const ScenePainter::PlainPrograms& ScenePainter::ProgramsForStill(bool hasSnow, bool hasPatches, bool hasOneSunMap) {
    std::optional<PlainPrograms>& programs = m_still[hasSnow][hasPatches][hasOneSunMap];
    if (programs) return *programs;
    std::string choices;
    if (!hasSnow) choices += "#define HAS_NO_SNOW\n";
    if (!hasPatches) choices += "#define HAS_NO_PATCHES\n";
    if (hasOneSunMap) choices += "#define HAS_ONE_SUN_MAP\n";
    return programs.emplace(choices);
}

void ScenePainter::WarmUp(std::string_view variant) {
    for (const bool hasSnow : {false, true})
        for (const bool hasPatches : {false, true})
            if (variant.empty() || variant == std::string(hasSnow ? "Snow" : "Plain") + (hasPatches ? "Patches" : ""))
                for (const bool hasOneSunMap : {false, true}) ProgramsForStill(hasSnow, hasPatches, hasOneSunMap);
}

/// Draws the sky where nothing hides it.
void ScenePainter::DrawSky(const SceneView& view) const {
    glDisable(GL_CULL_FACE);
    SetView(m_sky, view);
    m_sky.Set("tint", LinearOf(view.SkyTint));
    m_sky.Fill();
    glEnable(GL_CULL_FACE);
}

void ScenePainter::DrawWater(const SceneView& view, const DrawList& list, FlatTextures& textures) {
    const bool isSimple = Shader::IsSwitchedOn("WATER_SIMPLE"), isMirror = Shader::IsSwitchedOn("WATER_REFLECTIVE");
    const GlProgram& program = isSimple ? m_simpleWater : m_water;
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
    const GlProgram& program = m_things.For(list.Meshes()[part]);
    program.Use();
    program.Set("is_last", 1);
    m_meshes.Draw(part);
    glDisable(GL_CULL_FACE);
}

// ---- What is done to the whole picture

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

/// What is brighter than white shines on its surroundings.
void ScenePainter::MakeGlow() {
    if (!Now().Glow) Now().Glow.emplace(HalfOf(Now().Picture.Size));
    const auto& [near, far, between] = *Now().Glow;
    glActiveTexture(GL_TEXTURE0 + PictureUnit);
    glBindFramebuffer(GL_FRAMEBUFFER, near.Frame);
    glViewport(0, 0, near.Size.X, near.Size.Y);
    glBindTexture(GL_TEXTURE_2D, Now().Picture.Picture);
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
    if (hasGlow) {
        show("near_glow", NearGlowUnit, Now().Glow->Near);
        show("far_glow", FarGlowUnit, Now().Glow->Far);
    }
    program.Fill();
}

void ScenePainter::Finish(const SceneView& view, const GlTarget& target) {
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
    if (!view.HasSky) glEnable(GL_BLEND); // nothing covers what was there
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    if (Now().Samples) return Develop(view, target);
    target.UseWhole();
    glActiveTexture(GL_TEXTURE0 + PictureUnit);
    glBindTexture(GL_TEXTURE_2D, rough->Texture());
    m_smooth.Use();
    m_smooth.Set("picture", PictureUnit);
    m_smooth.Fill();
}

}
