#pragma once

#include "core/events/Event.h"
#include "engine/render/MeshRenderer.h"
#include "ui/texts/SpriteTextGeomGen.h"

namespace BX::Core::Engine {

/// Renders a text with a prerendered font. Most changes are collected and applied at the end of the frame; the size of
/// a new text is available immediately. Main thread only.
class SpriteText : public engine::MeshRenderer {
public:
    /// The parts that must be rebuilt.
    INNER_FLAGS(UpdateFlags, int32_t, UpdateNone = 0, UpdateText = 1, UpdateColors = 2, UpdateBuffers = 4)

    /// Raised when the characters of the engine's font have moved in its texture.
    [[clang::no_destroy]] static inline ZRAction<engine::Font&> EventEngineFontChanged;
    ZRAction<SpriteText&> EventTextChanged, EventColorChanged;

    // ---- Settings, see SpriteTextData

    const SpriteTextData& Data() const noexcept { return m_data; }
    const std::string& Text() const noexcept { return m_data.Text; }
    void SetText(std::string text);
    void SetFont(base::Ref<FontData> font);
    engine::Color Color() const noexcept { return m_data.Color; }
    void SetColor(engine::Color color);
    void SetColor2(engine::Color color) { Change(m_data.Color2, color, UpdateFlags::UpdateColors); }
    void SetColor3(engine::Color color) { Change(m_data.Color3, color, UpdateFlags::UpdateColors); }
    void SetUseGradient(bool value) { Change(m_data.UseGradient, value, UpdateFlags::UpdateColors); }
    void SetTextureGradient(int32_t index);
    /// False if the font has no material for outlines.
    bool NeedStroke() const { return m_data.NeedStroke && m_data.Font && m_data.Font->StrokeMaterial; }
    void SetNeedStroke(bool value);
    void SetInlineStyling(bool value) { Change(m_data.InlineStyling, value, UpdateFlags::UpdateText); }
    void SetMaxChars(int32_t value) { Change(m_data.MaxChars, value, UpdateFlags::UpdateBuffers); }
    void SetEnableTextFrame(bool value) { Change(m_data.EnableTextFrame, value, UpdateFlags::UpdateText); }
    void SetTextFrameWidth(int32_t value) { Change(m_data.TextFrameWidth, value, UpdateFlags::UpdateText); }
    void SetTextFrameHeight(int32_t value) { Change(m_data.TextFrameHeight, value, UpdateFlags::UpdateText); }
    void SetAnchor(engine::TextAnchor value) { Change(m_data.Anchor, value, UpdateFlags::UpdateText); }
    void SetScale(Vector3f value) { Change(m_data.Scale, value, UpdateFlags::UpdateText); }
    void SetCurrentScale(Vector3f value) { m_data.CurrentScale = value; }
    void SetKerning(bool value) { Change(m_data.Kerning, value, UpdateFlags::UpdateText); }
    void SetSpacing(float value) { Change(m_data.Spacing, value, UpdateFlags::UpdateText); }
    void SetLineSpacing(float value) { Change(m_data.LineSpacing, value, UpdateFlags::UpdateText); }
    bool IsDynamicTextEnabled() const { return m_data.Font && m_data.Font->EnableDynamicFont(); }
    bool UseInlineStyling() const { return m_data.InlineStyling && m_data.Font && m_data.Font->TextureGradients; }

    // ---- Rebuilding

    void SetNeedUpdate(UpdateFlags flags);
    void Init(bool isForced = false);
    void ForceBuild();
    /// Applies the pending changes of all texts now.
    static void Commit();

    // ---- Lines. Without a font, texts stay unformatted and have no size.

    const std::string& FormattedText() const noexcept { return m_formattedText; }
    std::string GetTranslatedText() const;
    void FormatText() { m_formattedText = FormatText(GetTranslatedText()); }
    std::string FormatText(std::string_view text) const;
    Vector2f GetMeshDimensionsForString(std::string_view text) const;
    engine::Bounds GetEstimatedMeshBoundsForString(std::string_view text) const;
    std::string GetLastLineString() const;
    float GetLinesCount() const { return float(1 + std::ranges::count(m_formattedText, '\n')); }
    int32_t NumTotalCharacters();
    int32_t NumDrawnCharacters() { return std::min(NumTotalCharacters(), m_data.MaxChars); }

    /// Sets the scale at which the main camera shows the pixels of the font unscaled.
    void MakePixelPerfect();
    static float CalculateScaleForPerspectiveCamera(float fieldOfView, float distance);
    /// Returns the bounds at the depth of the render layer.
    static engine::Bounds AdjustedMeshBounds(engine::Bounds bounds, int32_t renderLayer);
    RECORD(SpriteText)

private:
    friend class SpriteTextUpdater;
    void OnCreated() override;
    void OnStarted() override;
    void OnDestroyed() override;
    void OnEngineFontChanged(engine::Font& font);
    void OnLanguageChanged(std::string language);
    static void AnnounceFontChange(engine::Font& font);

    template <class T> void Change(T& setting, T value, UpdateFlags flags) {
        if (setting == value) return;
        setting = value;
        SetNeedUpdate(flags);
    }
    bool Needs(UpdateFlags flags) const { return HasAnyFlag(m_updateFlags, flags); }
    void CommitNow();
    void CheckForScale();
    void LayOut();
    void FillMesh();
    void UpdateMaterial();
    Vector2f TexCoordOf(size_t vertex) const;
    Color32 TintedColor(size_t vertex) const;

    SpriteTextData m_data;
    std::string m_formattedText;
    SpriteTextGeom m_geom;
    UpdateFlags m_updateFlags = UpdateFlags::UpdateBuffers;
    bool m_isQueued = false;
    bool m_initing = false, m_needReinit = false; // initialising a text can request another initialisation
    Subscriptions m_subscriptions;
};

/// Rebuilds all changed texts at the end of each frame.
class SpriteTextUpdater : public engine::Component {
public:
    static SpriteTextUpdater& Instance();
    static void QueueCommit(SpriteText& text) { Instance().m_textMeshes.Add(text); }
    static void FlushQueues();
    RECORD(SpriteTextUpdater)

private:
    void OnEnabled() override { FlushQueues(); }
    void OnLate() override { FlushQueues(); }

    BXList<engine::Handle<SpriteText>> m_textMeshes;
    [[clang::no_destroy]] static inline engine::Handle<SpriteTextUpdater> s_instance;
};

}

using BX::Core::Engine::SpriteText;
