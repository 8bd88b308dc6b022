#pragma once

#include "engine/scene/SceneObject.h"

namespace BX::Core::Engine::UILegacy {

/// What designers let a touch do: an operation of another object, by its name.
struct UIMessage {
    engine::Handle<engine::SceneObject> m_targetObject;
    engine::Handle<engine::SceneObject> m_argument;
    std::string m_methodname;
    bool m_disableArgument = false; ///< the operation takes none

    /// Nothing without a target or a name. The log tells when the target has no such operation.
    void SafeInvoke() const {
        if (!m_targetObject || m_methodname.empty()) return;
        if (m_disableArgument)
            m_targetObject->Call(m_methodname);
        else
            m_targetObject->Call(m_methodname, m_argument);
    }
    void SafeInvoke(const engine::Handle<engine::Object>& argument) const {
        if (m_targetObject && !m_methodname.empty()) m_targetObject->Call(m_methodname, argument);
    }
    RECORD(UIMessage)
};

}

using BX::Core::Engine::UILegacy::UIMessage;
