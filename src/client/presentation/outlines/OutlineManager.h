#pragma once

#include "client/presentation/outlines/OutlineAnimationController.h"
#include "core/utils/Singleton.h"

/// What the player's quality settings allow. They register themselves as SingletonManual<IOutlineQuality>; until then
/// materials draw the outlines.
struct IOutlineQuality {
    virtual ~IOutlineQuality() = default;
    virtual ::OutlineQuality Outline() const = 0;
};

/// Animates the outlines of a scene: those of the kind that the player's quality settings ask for. Whoever shows the
/// scene has it.
class OutlineManager : public BX::Core::SingletonManual<OutlineManager> {
public:
    /// Stands in for a material that can't draw a line.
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
    /// Without outline materials, every renderer keeps its own.
    explicit OutlineManager(bool useOutlineMaterials) : m_useOutlineMaterials(useOutlineMaterials) {}

    void Init();
    void DeInit();
    void Tick();

    void Register(IOutlineAnimated& outline);
    void Deregister(IOutlineAnimated& outline);
    void Register(OutlineAnimationControllerBase& controller);
    /// Whatever the settings are by now.
    void Deregister(OutlineAnimationControllerBase& controller) { DeregisterImmidiate(controller); }
    /// Whatever the settings are. Nothing happens when it is registered.
    void RegisterImmidiate(OutlineAnimationControllerBase& controller);
    void DeregisterImmidiate(OutlineAnimationControllerBase& controller);

    /// Switches an outline on or off. `force` shows one by materials even where the settings allow none.
    void ResetAnimation(IOutlineAnimated& outline, bool startPlay, bool force);
    void ResetAnimation(OutlineAnimationControllerBase& controller, bool startPlay, bool force);
    void PauseAll();
    void ResumeAll();

    // What controllers call. Both are false when the renderer keeps its material.

    bool ApplyOutlineSharedMaterial(engine::Renderer& renderer, const base::Ref<engine::Material>& original);
    bool RestoreOriginalSharedMaterial(engine::Renderer& renderer, const base::Ref<engine::Material>& original);
    /// Before Init.
    void SetAlternativeOutlineSharedMaterial(std::string originalPath, std::string alternativePath);
    RECORD(OutlineManager)

private:
    MaterialAlternaitveOutline* FindAlternative(const base::Ref<engine::Material>& original);
    template <class F> void ForEachRegistered(F action);

    bool m_useOutlineMaterials = true;
    BXList<MaterialAlternaitveOutline> m_alternaitveOutlines;
    BXList<engine::Handle<OutlineAnimationControllerBase>> m_controllersList;
};
