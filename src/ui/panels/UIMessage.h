#pragma once

#include "engine/scene/SceneObject.h"

namespace BX::Core::Engine::UILegacy {

/// A call of another object's function by its name. Designers can assign it to a touch.
struct UIMessage {
    engine::Handle<engine::SceneObject> m_targetObject;
    engine::Handle<engine::SceneObject> m_argument;
    std::string m_methodname;
    bool m_disableArgument = false; ///< the function has no parameter

    /// Does nothing without a target or a name. Logs a message if the target has no such function.
    void SafeInvoke() const {
        if (!m_targetObject || m_methodname.empty()) return;
        if (m_disableArgument)
            m_targetObject->Call(m_methodname);
        else
            m_targetObject->Call(m_methodname, m_argument);
    }
    /// Passes `argument` instead of m_argument, even if m_disableArgument is set.
    void SafeInvoke(const engine::Handle<engine::Object>& argument) const {
        if (m_targetObject && !m_methodname.empty()) m_targetObject->Call(m_methodname, argument);
    }
    RECORD(UIMessage)
};

}

using BX::Core::Engine::UILegacy::UIMessage;
