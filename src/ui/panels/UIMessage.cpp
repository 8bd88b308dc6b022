/*
 * Describes the fields of UIMessage by name; the calls are made in the header.
 */
#include "ui/panels/UIMessage.h"

#include "base/Describe.h"

namespace BX::Core::Engine::UILegacy {

DESCRIBE(UIMessage, m_targetObject, m_argument, m_methodname, m_disableArgument)

}
