#pragma once

#include "core/collections/BXDictionary.h"
#include "core/utils/IGameSession.h"
#include "village/Forward.h"

#include <typeindex>

namespace BX::Core {

/// A part that a server can add to its sessions. Modules that implement ITickable tick with the session.
struct IGameSessionModule {
    virtual ~IGameSessionModule() = default;
    virtual void Init(IGameSession& session) = 0;
    virtual void DeInit() = 0;
};

}

/// The modules of a session. Their classes are registered once for the process. So far, only tests register any.
class VillageSessionModuleContainer : public base::Object {
public:
    using Creator = std::function<base::Ref<BX::Core::IGameSessionModule>()>;

    // These functions can be called from any thread. Changes apply to sessions that start later.

    /// Throws ArgumentException if the class is already registered.
    template <class T> static void AddModule(Creator create) { AddModule(typeid(T), std::move(create)); }
    /// Returns whether it was registered.
    template <class T> static bool RemoveModule() { return RemoveModule(typeid(T)); }

    void Init(VillageSessionBase& session);
    void Tick();
    void DeInit();

    /// Returns the first module that is a T, or null.
    template <class T> base::Ref<T> FindModule() const {
        for (const auto& module : m_modules)
            if (auto found = base::As<T>(module)) return found;
        return nullptr;
    }
    const BXList<base::Ref<BX::Core::IGameSessionModule>>& Modules() const { return m_modules; }

private:
    static void AddModule(std::type_index type, Creator create);
    static bool RemoveModule(std::type_index type);

    BXList<base::Ref<BX::Core::IGameSessionModule>> m_modules; // in the order in which their classes were added
};
