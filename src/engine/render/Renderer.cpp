/*
 * Enters a renderer in the current Drawing while it is enabled, and keeps its sorting layer as a
 * number that is translated from and to names.
 */
#include "engine/render/Renderer.h"

#include "base/Describe.h"
#include "base/Errors.h"
#include "engine/render/Drawing.h"
#include "engine/routine/Time.h"
#include "engine/scene/Layers.h"

namespace engine {

DESCRIBE(Renderer, Base<Component>, Materials, SortingOrder, PROPERTY(SortingLayer))

void Renderer::OnEngineEnabled() { Drawing::Current().Add(*this); }
void Renderer::OnEngineDisabled() { Drawing::Current().Remove(*this); }

const std::string& Renderer::SortingLayer() const { return SortingLayers::All()[m_sortingLayer]; }
void Renderer::SetSortingLayer(std::string name) {
    const int32_t number = name.empty() ? 0 : SortingLayers::Number(name);
    if (number < 0) throw base::ArgumentException("There is no sorting layer \"" + name + "\".");
    m_sortingLayer = number;
}

// Allows for the previous frame, as cameras may not have drawn yet in this one.
bool Renderer::IsVisible() const { return m_seenInFrame >= Time::Frame() - 1; }

}
