/*
 * Applies an outline's colour and width to one renderer, either through material properties or
 * through a highlighter component. Initialisation may take several frames, as it waits for the
 * renderer's material. The start colour and width are then read from that material, or from a
 * replacement obtained from the manager if it has no outline property. DeInit undoes both the look
 * and the replacement.
 */
#include "client/presentation/outlines/OutlineObjects.h"

#include "base/Describe.h"
#include "client/presentation/outlines/OutlineManager.h"
#include "engine/scene/SceneObject.h"
#include "engine/template/Instantiate.h"

DESCRIBE(OutlineObjects, m_renderer, m_startOutlineColor, m_startOutlineWidth)
DESCRIBE(OutlineObjectsGeometry, Base<OutlineObjects>)
DESCRIBE(OutlineObjectsPixel, Base<OutlineObjects>, m_seeThrugh)

static const engine::PropertyBlock::Key WidthKey = "_Outline", ColorKey = "_OutlineColor";

// ---- The material

engine::Routine<> OutlineObjects::InitAsync(OutlineObjects* objects, OutlineManager* outlineManager) {
    while (objects->m_renderer && !objects->m_renderer->FirstMaterial()) co_await engine::NextFrame();
    // Also reached if the renderer is destroyed during the wait, so the code from here on must
    // cope with a missing one.
    objects->PostInit(*outlineManager);
}
void OutlineObjects::DeInit(OutlineManager& outlineManager) { RestoreMaterial(outlineManager); }

void OutlineObjects::ApplyOutlineGeometryMaterial(OutlineManager& outlineManager) {
    // Set first, so that each early return below leaves a transparent outline of zero width.
    m_startOutlineColor = {0, 0, 0, 0};
    m_startOutlineWidth = 0;
    if (!m_renderer || !m_renderer->FirstMaterial()) return;
    if (const base::Ref<engine::Material> material = m_renderer->Materials[0]; !material->HasProperty(WidthKey)) {
        if (!outlineManager.ApplyOutlineSharedMaterial(*m_renderer, material)) return;
        // Remembered only after a successful replacement; for RestoreMaterial, null means that
        // there is nothing to undo.
        m_originalMaterial = material;
    }
    // Read after the possible replacement, because the original material lacks the width property.
    m_startOutlineColor = m_renderer->FirstMaterial()->ColorOf(ColorKey);
    m_startOutlineWidth = m_renderer->FirstMaterial()->Number(WidthKey);
}
void OutlineObjects::RestoreMaterial(OutlineManager& outlineManager) {
    if (m_renderer && m_originalMaterial) outlineManager.RestoreOriginalSharedMaterial(*m_renderer, m_originalMaterial);
    m_originalMaterial = nullptr;
}

// ---- Outlines drawn by materials

void OutlineObjectsGeometry::SetParams(engine::Color targetColor, float targetWidth) {
    if (!Renderer()) return;
    // Written to the renderer's own property block, not to the material, which other renderers may
    // share.
    Renderer()->Block().SetColor(ColorKey, targetColor);
    Renderer()->Block().SetNumber(WidthKey, targetWidth);
}
void OutlineObjectsGeometry::DeInit(OutlineManager& outlineManager) {
    if (Renderer()) {
        // The overrides are removed rather than set to start values, so the material's own values
        // apply again.
        Renderer()->Block().Remove(ColorKey);
        Renderer()->Block().Remove(WidthKey);
    }
    OutlineObjects::DeInit(outlineManager);
}

// ---- Outlines drawn by a highlighter

void OutlineObjectsPixel::Init(OutlineManager& outlineManager) {
    OutlineObjects::Init(outlineManager);
    if (!Renderer()) return;
    engine::SceneObject& object = Renderer()->GetObject();
    m_highlighter = object.Get<engine::Highlighter>();
    // Whether found or added, the highlighter is destroyed by DeInit.
    if (!m_highlighter) m_highlighter = object.Add<engine::Highlighter>();
    m_highlighter->SeeThrough = m_seeThrugh;
}
void OutlineObjectsPixel::DeInit(OutlineManager& outlineManager) {
    if (m_highlighter) {
        m_highlighter->ConstantOff(); // immediately: it is only destroyed at the end of the frame
        engine::Destroy(m_highlighter);
        // Later calls to SetParams and Reset then do nothing.
        m_highlighter = nullptr;
    }
    OutlineObjects::DeInit(outlineManager);
}
void OutlineObjectsPixel::SetParams(engine::Color targetColor, float) {
    // The width is ignored, so the width multipliers of the keys have no effect on this type.
    if (m_highlighter) m_highlighter->ConstantOn(targetColor);
}
void OutlineObjectsPixel::Reset() {
    if (!m_highlighter) return;
    // Replaces the last animated colour, which would otherwise stay in the highlighter while it is
    // off.
    m_highlighter->ConstantColor = Color();
    m_highlighter->ConstantOff();
}
