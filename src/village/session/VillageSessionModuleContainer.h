#pragma once

#include "core/collections/BXDictionary.h"
#include "core/utils/IGameSession.h"
#include "village/Forward.h"

#include <typeindex>

namespace BX::Core {

/// A part of a session that a server adds. One that is an ITickable too ticks with the session.
struct IGameSessionModule {
    virtual ~IGameSessionModule() = default;
    virtual void Init(IGameSession& session) = 0;
    virtual void DeInit() = 0;
};

}

/// The modules of one session. Which there are is decided once for the process; in the client there are none.
class VillageSessionModuleContainer : public base::Object {
public:
    using Creator = std::function<base::Ref<BX::Core::IGameSessionModule>()>;

    // Any thread. Sessions that begin later have a T, or have it no longer.

    /// Throws ArgumentException for a class that is there already.
    template <class T> static void AddModule(Creator create) { AddModule(typeid(T), std::move(create)); }
    /// Whether it was there.
    template <class T> static bool RemoveModule() { return RemoveModule(typeid(T)); }

    void Init(VillageSessionBase& session);
    void Tick();
    void DeInit();

    /// The first that is a T, or none.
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
