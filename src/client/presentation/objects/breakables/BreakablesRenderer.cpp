/*
 * Builds the template path of a breakable from its view type, in lower case with underscores, and
 * its name.
 */
#include "client/presentation/objects/breakables/BreakablesRenderer.h"

#include "game/data/util/TypeNames.h"

std::string BreakablesRenderer::RendererPath(BreakableViewType type, const std::string& name) {
    return "entity/renderers/breakable/" + ZR_Core::Utils::ToLowerInvariantWithUnderscores(base::EnumText(type)) + "/" +
           name;
}
