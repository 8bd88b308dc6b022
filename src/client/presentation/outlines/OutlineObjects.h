#pragma once

#include "engine/render/Highlighter.h"
#include "engine/routine/Routine.h"

class OutlineManager;

/// A renderer and its outline.
class OutlineObjects {
public:
    OutlineObjects() = default;
    explicit OutlineObjects(engine::Handle<engine::Renderer> renderer, bool isSeenThrough = true)
        : m_seeThrugh(isSeenThrough), m_renderer(std::move(renderer)) {}
    virtual ~OutlineObjects() = default;

    virtual void Init(OutlineManager& outlineManager) { PostInit(outlineManager); }
    /// Like OutlineObjects::Init, for a renderer that gets its material later. The caller has to stop the routine
    /// before either object is destroyed.
    static engine::Routine<> InitAsync(OutlineObjects* objects, OutlineManager* outlineManager);
    /// Restores the renderer to its state before Init.
    virtual void DeInit(OutlineManager& outlineManager);
    /// Restores the look that the outline has without an animation.
    virtual void Reset() = 0;
    virtual void SetParams(engine::Color targetColor, float targetWidth) = 0;

    /// The colour without an animation.
    virtual engine::Color Color() const { return m_startOutlineColor; }
    virtual float Width() const { return m_startOutlineWidth; }
    const engine::Handle<engine::Renderer>& Renderer() const noexcept { return m_renderer; }
    RECORD(OutlineObjects)

protected:
    void PostInit(OutlineManager& outlineManager) { ApplyOutlineGeometryMaterial(outlineManager); }

    bool m_seeThrugh = true; // visible through objects in front of it, where the type of outline supports that

private:
    void ApplyOutlineGeometryMaterial(OutlineManager& outlineManager);
    void RestoreMaterial(OutlineManager& outlineManager);

    engine::Handle<engine::Renderer> m_renderer;
    engine::Color m_startOutlineColor{0, 0, 0, 1};
    float m_startOutlineWidth = -1;
    base::Ref<engine::Material> m_originalMaterial; // null unless it was replaced by one with an outline
};

/// An outline drawn by the renderer's material. Its colour and width are set in the renderer's property block, so
/// that materials stay shared.
class OutlineObjectsGeometry final : public OutlineObjects {
public:
    using OutlineObjects::OutlineObjects;
    void DeInit(OutlineManager& outlineManager) override;
    void Reset() override { SetParams(Color(), Width()); }
    void SetParams(engine::Color targetColor, float targetWidth) override;
    RECORD(OutlineObjectsGeometry)
};

/// An outline drawn by a highlighter. The width is fixed: SetParams ignores it.
class OutlineObjectsPixel final : public OutlineObjects {
public:
    static constexpr engine::Color StartColor{1, 1, 1, 0};

    using OutlineObjects::OutlineObjects;
    void Init(OutlineManager& outlineManager) override;
    void DeInit(OutlineManager& outlineManager) override;
    void Reset() override;
    void SetParams(engine::Color targetColor, float targetWidth) override;
    engine::Color Color() const override { return StartColor; }
    float Width() const override { return 0; }
    RECORD(OutlineObjectsPixel)

private:
    engine::Handle<engine::Highlighter> m_highlighter;
};
