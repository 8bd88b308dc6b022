#pragma once

#include "client/presentation/outlines/OutlineAnimationController.h"
#include "core/utils/Singleton.h"

/// The player's quality settings, registered as SingletonManual<IOutlineQuality>. Without them, outlines are drawn by
/// materials (OutlineQuality::Geometry).
struct IOutlineQuality {
    virtual ~IOutlineQuality() = default;
    virtual ::OutlineQuality Outline() const = 0;
};

/// Animates the outlines of a scene: those of the type that the player's quality settings select. Owned by the class
/// that renders the scene.
class OutlineManager : public BX::Core::SingletonManual<OutlineManager> {
public:
    /// Replaces a material that can't draw an outline.
    class MaterialAlternaitveOutline {
    public:
        MaterialAlternaitveOutline() = default;
        MaterialAlternaitveOutline(std::string originalPath, std::string outlineAlternativePath)
            : m_originalPath(std::move(originalPath)), m_outlineAlternativePath(std::move(outlineAlternativePath)) {}
        const base::Ref<engine::Material>& Original() const noexcept { return m_originalMaterial; }

        void Init();
        void DeInit() { m_originalMaterial = m_outlineAlternativeMaterial = nullptr; }
        void ApplyOutlineSharedMaterial(engine::Renderer& renderer);
        void RestoreOriginalSharedMaterial(engine::Renderer& renderer, const base::Ref<engine::Material>& original);
        RECORD(MaterialAlternaitveOutline)

    private:
        std::string m_originalPath, m_outlineAlternativePath;
        base::Ref<engine::Material> m_originalMaterial, m_outlineAlternativeMaterial;
    };

    OutlineManager() = default;
    /// If `useOutlineMaterials` is false, renderers keep their materials.
    explicit OutlineManager(bool useOutlineMaterials) : m_useOutlineMaterials(useOutlineMaterials) {}

    void Init();
    void DeInit();
    void Tick();

    void Register(IOutlineAnimated& outline);
    void Deregister(IOutlineAnimated& outline);
    /// Does nothing if the quality settings select another type of outline.
    void Register(OutlineAnimationControllerBase& controller);
    void Deregister(OutlineAnimationControllerBase& controller) { DeregisterImmidiate(controller); }
    /// Registers the controller whatever the quality settings are. Does nothing if it is already registered.
    void RegisterImmidiate(OutlineAnimationControllerBase& controller);
    void DeregisterImmidiate(OutlineAnimationControllerBase& controller);

    /// Enables or disables an outline. If the settings turn outlines off, `force` still shows those that are drawn by
    /// materials.
    void ResetAnimation(IOutlineAnimated& outline, bool startPlay, bool force);
    void ResetAnimation(OutlineAnimationControllerBase& controller, bool startPlay, bool force);
    void PauseAll();
    void ResumeAll();

    // The next two are called by controllers, and return false if the renderer keeps its material.

    bool ApplyOutlineSharedMaterial(engine::Renderer& renderer, const base::Ref<engine::Material>& original);
    bool RestoreOriginalSharedMaterial(engine::Renderer& renderer, const base::Ref<engine::Material>& original);
    /// Adds a replacement for a material. Must be called before Init.
    void SetAlternativeOutlineSharedMaterial(std::string originalPath, std::string alternativePath);
    RECORD(OutlineManager)

private:
    MaterialAlternaitveOutline* FindAlternative(const base::Ref<engine::Material>& original);
    template <class F> void ForEachRegistered(F action);

    bool m_useOutlineMaterials = true;
    BXList<MaterialAlternaitveOutline> m_alternaitveOutlines;
    BXList<engine::Handle<OutlineAnimationControllerBase>> m_controllersList;
};
