/*
 * Builds a template path from the type, in lower case with underscores, and the name of the
 * object.
 */
#include "client/presentation/objects/interactives/InteractivObjectsRenderer.h"

#include "game/data/util/TypeNames.h"

std::string InteractivObjectsRenderer::RendererPath(InteractiveType type, const std::string& name) {
    return "entity/renderers/interactive/" + ZR_Core::Utils::ToLowerInvariantWithUnderscores(base::EnumText(type)) +
           "/" + name;
}
