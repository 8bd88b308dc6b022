/*
 * Turns a string and its settings into a mesh of glyph quads and keeps that mesh up to date.
 * Setters record what has changed in flags and queue the text with SpriteTextUpdater, which later
 * calls CommitNow; SetText and ForceBuild also rebuild at once through Init. LayOut chooses the
 * scale, formats the lines and generates m_geom, from which FillMesh makes vertices, colours and
 * parts. The materials from UpdateMaterial must be in the same order as these parts.
 */
#include "ui/texts/SpriteText.h"

#include "app/texts/StringExt.h"
#include "app/texts/TextManager.h"
#include "base/Describe.h"
#include "engine/render/Camera.h"
#include "engine/scene/Scene.h"
#include "logging/Logger.h"
#include "ui/panels/FirstError.h"

#include <map>
#include <numbers>

namespace BX::Core::Engine {

DESCRIBE(SpriteText, Base<engine::MeshRenderer>, m_data, EventTextChanged, EventColorChanged)
DESCRIBE(SpriteTextUpdater, Base<engine::Component>)

namespace {

Color32 ToBytes(engine::Color color) {
    // Adding 0.5 rounds to the nearest byte: 0.5 becomes 128.
    const auto byte = [](float part) { return uint8_t(std::clamp(part, 0.f, 1.f) * 255 + 0.5f); };
    return {byte(color.Red), byte(color.Green), byte(color.Blue), byte(color.Opacity)};
}

// Treats bytes as fractions of 255, so 255 changes nothing. The result is rounded down: 200 and
// 128 give 100.
uint8_t Multiply(uint8_t a, uint8_t b) { return uint8_t(a * b / 255); }
Color32 Multiply(Color32 a, Color32 b) {
    return {Multiply(a.Red, b.Red), Multiply(a.Green, b.Green), Multiply(a.Blue, b.Blue),
            Multiply(a.Opacity, b.Opacity)};
}

/// Returns the pixel at these texture coordinates.
Color32 PixelAt(const engine::Picture& picture, Vector2f uv) {
    if (picture.Pixels.empty()) return {};
    const auto index = [](float fraction, int32_t size) {
        // The clamp keeps a coordinate of 1 inside the picture: with 64 pixels, it gives index 63
        // instead of 64.
        return size_t(std::clamp(fraction * float(size), 0.f, float(size - 1)));
    };
    const auto [red, green, blue, opacity] =
        picture.Pixels[index(uv.Y, picture.Size.Y) * size_t(picture.Size.X) + index(uv.X, picture.Size.X)];
    return {red, green, blue, opacity};
}

}

// ---- Settings

void SpriteText::SetText(std::string text) {
    if (m_data.Text == text) return;
    m_data.Text = std::move(text);
    SetNeedUpdate(UpdateFlags::UpdateText);
    // Rebuilding comes before the event, so that handlers normally find the new mesh. The text
    // stays queued, but CommitNow does nothing if no flags are left.
    Init(true);
    EventTextChanged.SafeInvoke(*this);
}

void SpriteText::SetFont(base::Ref<FontData> font) {
    m_data.Font = std::move(font);
    SetNeedUpdate(UpdateFlags::UpdateText);
    UpdateMaterial();
}

void SpriteText::SetColor(engine::Color color) {
    if (m_data.Color == color) return;
    m_data.Color = color;
    SetNeedUpdate(UpdateFlags::UpdateColors);
    EventColorChanged.SafeInvoke(*this);
}

void SpriteText::SetTextureGradient(int32_t index) {
    const int32_t count = m_data.Font ? m_data.Font->GradientCount : 0;
    // Indices beyond the end wrap around: with 4 gradients, 6 becomes 2. Without a font, the index
    // is stored as it is.
    m_data.TextureGradient = count == 0 ? index : index % count;
    SetNeedUpdate(UpdateFlags::UpdateText);
}

void SpriteText::SetNeedStroke(bool value) {
    const bool hadStroke = NeedStroke();
    m_data.NeedStroke = value;
    m_data.NeedStroke = NeedStroke(); // false if the font has no outlines
    // Compares the effective values, so that asking for an outline that the font lacks doesn't
    // cause a rebuild.
    if (m_data.NeedStroke == hadStroke) return;
    UpdateMaterial();
    SetNeedUpdate(UpdateFlags::UpdateBuffers);
}

void SpriteText::UpdateMaterial() {
    Materials.clear();
    if (!m_data.Font) return;
    // Inst() also prepares the shared material of the engine's font, which is added last.
    FontData& font = m_data.Font->Inst();
    if (NeedStroke()) Materials.Add(font.GetRenderedMaterial(font.StrokeMaterial));
    Materials.Add(font.GetRenderedMaterial(font.MainMaterial));
    if (font.EnableDynamicFont()) Materials.Add(FontData::DFontMaterial());
}

// ---- Rebuilding

void SpriteText::SetNeedUpdate(UpdateFlags flags) {
    m_updateFlags = m_updateFlags | flags;
    // A text is queued once, however many settings change before CommitNow.
    if (std::exchange(m_isQueued, true)) return;
    SpriteTextUpdater::QueueCommit(*this);
}

void SpriteText::Init(bool isForced) {
    if (isForced) SetNeedUpdate(UpdateFlags::UpdateBuffers);
    // A call during a rebuild only requests another pass, since m_geom and the mesh are in use.
    // The outer call makes that pass when it has finished.
    if (m_initing) {
        m_needReinit = true;
        return;
    }
    m_initing = true;
    FirstError error;
    error.Try([this] {
        // Without the buffer flag, an existing mesh is left as it is.
        if (!m_data.Font || (Mesh && !Needs(UpdateFlags::UpdateBuffers))) return;
        LayOut();
        FillMesh();
        m_updateFlags = UpdateFlags::UpdateNone;
    });
    // The state is reset before the error is rethrown, or a failed rebuild would block all later
    // ones. The update flags stay set after a failure.
    m_initing = false;
    const bool needsMore = std::exchange(m_needReinit, false);
    error.Throw();
    if (needsMore) Init(true);
}

void SpriteText::ForceBuild() {
    UpdateMaterial();
    Init(true);
}

// Updates all queued texts, not just this one.
void SpriteText::Commit() { SpriteTextUpdater::FlushQueues(); }

void SpriteText::CommitNow() {
    // Cleared first, so that a change made during the rebuild can queue the text again.
    m_isQueued = false;
    if (!m_data.Font || m_updateFlags == UpdateFlags::UpdateNone) return;
    if (!Mesh || Needs(UpdateFlags::UpdateBuffers)) return Init();
    // If only colours have changed, the existing m_geom is reused and just the mesh is filled
    // again.
    if (Needs(UpdateFlags::UpdateText)) LayOut();
    FillMesh();
    m_updateFlags = UpdateFlags::UpdateNone;
}

void SpriteText::LayOut() {
    // The scale must be known before the lines are formatted and the glyphs are placed.
    CheckForScale();
    FormatText();
    SpriteTextGeomGen(m_data, *m_data.Font).SetTextMeshGeom(m_formattedText, m_geom);
}

/// Scales the text down until it fits into its frame.
void SpriteText::CheckForScale() {
    constexpr float Tolerance = 0.3f, Step = 0.95f;
    constexpr int32_t MaxSteps = 200; // by then the text is invisibly small
    // Starts from the full scale each time, so that a text can grow again after it becomes
    // shorter. If the size shrinks in proportion, a width of 100 in a frame of 90 takes two steps:
    // 95, then 90.25, which is within the tolerance.
    m_data.CurrentScale = m_data.Scale;
    if (!m_data.EnableTextFrame) return;
    const SpriteTextGeomGen layout(m_data, *m_data.Font);
    const std::string text = GetTranslatedText();
    const Vector2f frame = layout.FrameSize();
    for (int32_t i = 0; i < MaxSteps; ++i) {
        const Vector2f size = layout.GetMeshDimensionsForString(layout.FormatText(text));
        if (frame.X >= std::abs(size.X) - Tolerance && frame.Y >= std::abs(size.Y) - Tolerance) return;
        m_data.CurrentScale *= Step;
    }
}

void SpriteText::FillMesh() {
    if (!Mesh) Mesh = base::Make<engine::Mesh>();
    const size_t count = m_geom.Vertices.size();
    Mesh->Vertices.resize(count);
    // Maps the full range of a byte to 16 bits: 255 * 257 = 65535.
    const auto widen = [](uint8_t part) { return uint16_t(part * 257); };
    const auto paint = [&](engine::Mesh::Vertex& vertex, Color32 color) {
        vertex.Color = {widen(color.Red), widen(color.Green), widen(color.Blue), widen(color.Opacity)};
    };
    for (size_t i = 0; i < count; ++i) {
        Mesh->Vertices[i].Position = m_geom.Vertices[i];
        Mesh->Vertices[i].TexCoord = TexCoordOf(i);
        paint(Mesh->Vertices[i], TintedColor(i));
    }
    Mesh->Parts.clear();
    if (NeedStroke()) { // a copy of the font's own glyphs, rendered first
        // With room reserved, the vector isn't reallocated while its own elements are being copied
        // to its end.
        Mesh->Vertices.reserve(2 * count);
        for (size_t i = 0; i < count; ++i)
            paint(Mesh->Vertices.emplace_back(Mesh->Vertices[i]), ToBytes(m_data.Color3));
        // The copies follow the originals, so their indices are shifted: with 8 vertices, corner 2
        // becomes 10.
        for (uint32_t& corner : Mesh->Parts.emplace_back(m_geom.Triangles[0])) corner += uint32_t(count);
    }
    Mesh->Parts.push_back(m_geom.Triangles[0]);
    if (IsDynamicTextEnabled()) Mesh->Parts.push_back(m_geom.Triangles[1]); // glyphs of the engine's font
    Mesh->OnChanged();
    Mesh->SetBox(AdjustedMeshBounds(Mesh->Box(), m_data.RenderLayer));
}

/// The rendered texture of a packed font has the four channels one above the other, see FontData::GetRenderedMaterial.
Vector2f SpriteText::TexCoordOf(size_t vertex) const {
    const Vector2f texCoord = m_geom.Uvs[vertex];
    const auto& engineLetters = m_geom.Triangles[1];
    // Each glyph has four vertices in a row. For vertex 6 the quad starts at 4, so this is 5.
    const auto secondCorner = uint32_t(vertex / 4 * 4 + 1); // not the first: unused triangles contain only 0
    if (!m_data.Font->IsPacked || std::ranges::find(engineLetters, secondCorner) != engineLetters.end())
        return texCoord;
    const auto& channels = SpriteTextGeomGen::ChannelSelectColors;
    const auto channel = std::ranges::find(channels, m_geom.Colors[vertex]) - channels.begin();
    // Each channel fills a quarter of the height: in channel 2, a coordinate of 0.5 becomes (0.5 +
    // 2) / 4 = 0.625.
    return {texCoord.X, (texCoord.Y + float(channel)) / 4};
}

Color32 SpriteText::TintedColor(size_t vertex) const {
    if (m_data.Font->IsPacked) return {}; // white: packed fonts have no colours. m_geom.Colors selects their channel
    const Color32 vertexColor = m_geom.Colors[vertex];
    // True for the third and fourth vertex of each quad, for example 6 and 7 but not 4 and 5.
    const bool isLower = vertex & 2;
    const Color32 tint = ToBytes(isLower && m_data.UseGradient ? m_data.Color2 : m_data.Color);
    Color32 color = Multiply(tint, vertexColor);
    if (const auto& gradients = m_data.Font->GradientTexture; gradients && !m_geom.Uvs2.empty())
        color = Multiply(color, PixelAt(gradients->Picture(), m_geom.Uvs2[vertex]));
    // Must come last, because it needs the final opacity.
    if (m_data.Font->PremultipliedAlpha)
        for (uint8_t* part : {&color.Red, &color.Green, &color.Blue}) *part = Multiply(*part, color.Opacity);
    return color;
}

// ---- Lines

std::string SpriteText::GetTranslatedText() const {
    return m_data.IsTranslate ? StringExt::Translate(m_data.Text) : m_data.Text;
}

std::string SpriteText::FormatText(std::string_view text) const {
    return m_data.Font ? SpriteTextGeomGen(m_data, *m_data.Font).FormatText(text) : std::string(text);
}

Vector2f SpriteText::GetMeshDimensionsForString(std::string_view text) const {
    return m_data.Font ? SpriteTextGeomGen(m_data, *m_data.Font).GetMeshDimensionsForString(text) : Vector2f();
}

engine::Bounds SpriteText::GetEstimatedMeshBoundsForString(std::string_view text) const {
    if (!m_data.Font) return {};
    const SpriteTextGeomGen layout(m_data, *m_data.Font);
    const Vector2f size = layout.GetMeshDimensionsForString(layout.FormatText(text)); // the height is negative
    // The centre is half the size away from the anchor. With a height of -2, it is 1 below it
    // before the line step is added, and the vertical extent is 1.
    return {{layout.GetXAnchorForWidth(size.X) + size.X / 2,
             layout.GetYAnchorForHeight(size.Y) + size.Y / 2 + layout.LineStep(), 0},
            {size.X / 2, -size.Y / 2, 0}};
}

// Without a line break, rfind returns npos, and adding 1 wraps to 0, so the whole text is
// returned.
std::string SpriteText::GetLastLineString() const { return m_formattedText.substr(m_formattedText.rfind('\n') + 1); }

int32_t SpriteText::NumTotalCharacters() {
    // The formatted text may be out of date while an update is pending. The flags stay set, so the
    // mesh is still rebuilt later.
    if (Needs(UpdateFlags::UpdateText | UpdateFlags::UpdateBuffers)) FormatText();
    return m_data.Font ? SpriteTextGeomGen(m_data, *m_data.Font).CountLetters(m_formattedText) : 0;
}

void SpriteText::MakePixelPerfect() {
    // The scale stays 1 if there is no main camera or no font.
    float scale = 1;
    const auto cameras = engine::Scene::FindAll<engine::Camera>();
    const auto main =
        std::ranges::find(cameras, "MainCamera", [](const auto& camera) { return camera->GetObject().Tag(); });
    if (main != cameras.end() && m_data.Font) {
        const engine::Camera& camera = **main;
        const float distance = GetObject().Position().Z - camera.GetObject().Position().Z;
        scale = camera.IsOrthographic ? camera.OrthographicSize
                                      : CalculateScaleForPerspectiveCamera(camera.FieldOfView, distance);
        scale *= m_data.Font->InvOrthoSize;
    }
    // Keeps the sign of each axis, so that mirrored texts stay mirrored.
    for (float* axis : {&m_data.CurrentScale.X, &m_data.CurrentScale.Y, &m_data.CurrentScale.Z})
        *axis = *axis < 0 ? -scale : scale;
}

float SpriteText::CalculateScaleForPerspectiveCamera(float fieldOfView, float distance) {
    // This is half the height visible at that distance: 60 degrees at a distance of 10 give about
    // 5.77. The sign of the distance doesn't matter.
    return std::abs(std::tan(fieldOfView * std::numbers::pi_v<float> / 180 / 2) * distance);
}

engine::Bounds SpriteText::AdjustedMeshBounds(engine::Bounds bounds, int32_t renderLayer) {
    // Moves only the centre of the box, not the vertices: layer 3 gives a z of -0.03.
    bounds.Center.Z = float(-renderLayer) * 0.01f;
    return bounds;
}

// ---- Lifecycle

void SpriteText::OnCreated() {
    // The initialiser of a static variable runs once, so a single handler serves all texts.
    static const bool isSubscribed = (
        engine::Font::EventTextureRebuilt += [](engine::Font& font) { AnnounceFontChange(font); }, true);
    static_cast<void>(isSubscribed);
    if (m_data.Font) ForceBuild();
}

void SpriteText::OnStarted() {
    if (IsDynamicTextEnabled())
        m_subscriptions.Add(EventEngineFontChanged, Method<&SpriteText::OnEngineFontChanged>(this));
    if (m_data.IsTranslate)
        m_subscriptions.Add(TextManager::EventLanguageChanged, Method<&SpriteText::OnLanguageChanged>(this));
    Init(true);
}

void SpriteText::OnDestroyed() {
    m_subscriptions.Clear();
    Mesh = nullptr;
}

void SpriteText::OnEngineFontChanged(engine::Font&) {
    // The cached glyphs hold old texture coordinates, so they must be dropped before the layout
    // asks for them again.
    if (m_data.Font) m_data.Font->ClearDynamicChars();
    Init(true);
}

// The source text is the same, but its translation differs, so a full layout is queued.
void SpriteText::OnLanguageChanged(std::string) { SetNeedUpdate(UpdateFlags::UpdateText | UpdateFlags::UpdateBuffers); }

/// Rebuilding texts can change the font again. In this case, they are notified once more.
void SpriteText::AnnounceFontChange(engine::Font& font) {
    static std::map<engine::Font*, int32_t> waiting;
    // A font stays in the map while its handlers run, so a nested call sees that an announcement
    // is in progress. It only raises the count and leaves the work to the outer loop.
    const bool isAnnouncing = !waiting.empty();
    ++waiting[&font];
    if (isAnnouncing) return;
    FirstError error;
    while (!waiting.empty()) {
        const auto next = waiting.begin();
        // Reset before the handlers run, so that the count afterwards shows only the changes they
        // caused.
        next->second = 0;
        const bool hasSucceeded = error.Try([&] { EventEngineFontChanged.SafeInvoke(*next->first); });
        // A font whose handlers failed is removed too, or the loop might never end. The error is
        // rethrown once the other fonts are done.
        if (next->second == 0 || !hasSucceeded) {
            waiting.erase(next);
            continue;
        }
        Logger::LogWarning("Font '" + next->first->Name() + "' is changed again (" + std::to_string(next->second) +
                           ")... and EventEngineFontChanged.Invoke() is needed again..");
    }
    error.Throw();
}

// ---- SpriteTextUpdater

SpriteTextUpdater& SpriteTextUpdater::Instance() {
    if (!s_instance) {
        engine::SceneObject& object = engine::Scene::Create("@SpriteTextUpdater");
        // The queue belongs to this object, so it has to outlive scene changes.
        object.KeepAcrossScenes();
        s_instance = object.Add<SpriteTextUpdater>();
    }
    return *s_instance;
}

void SpriteTextUpdater::FlushQueues() {
    if (!s_instance) return;
    FirstError error;
    // The list is taken out first, so texts queued during the flush wait for the next one.
    // Destroyed texts are skipped, and an error in one text doesn't stop the others.
    for (const auto& text : std::exchange(s_instance->m_textMeshes, {}))
        if (text) error.Try([&] { text->CommitNow(); });
    error.Throw();
}

}
