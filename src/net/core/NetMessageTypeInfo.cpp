/*
 * Collects the declarations of message classes and makes them searchable by type ID and by class.
 * Declare merely appends to a list; the first lookup or enumeration builds the registry from it,
 * and later ones read that registry without a lock. A declaration made after that point has no
 * effect, so all of them have to come before the first lookup.
 */
#include "net/core/NetMessageTypeInfo.h"

#include "base/Errors.h"
#include "base/RecordType.h"
#include "net/core/NetMessagePool.h"

namespace BX::Network {

namespace {
struct Declaration {
    // A function instead of a reference, so the record type isn't needed until the registry is
    // built.
    const base::RecordType& (*Type)(); // if null, the class is found by its name
    const char* ClassName;
    int32_t TypeId;
    NetMessageSettings Settings;

    const base::RecordType* FindType() const { return Type ? &Type() : base::RecordType::Find(ClassName); }
};
std::vector<Declaration>& Declarations() {
    // Created by the first call, so Declare works from static initialisers whatever the order in
    // which source files are initialised.
    static std::vector<Declaration> declarations;
    return declarations;
}

/// All message classes. Created on first use, and immutable afterwards.
struct Registry {
    std::vector<std::unique_ptr<const NetMessageTypeInfo>> All;
    std::unordered_map<int32_t, const NetMessageTypeInfo*> ById;
    std::unordered_map<const base::RecordType*, const NetMessageTypeInfo*> ByType;

    Registry() {
        for (const Declaration& declared : Declarations())
            if (const base::RecordType* type = declared.FindType())
                Add(std::make_unique<NetMessageTypeInfo>(*type, declared.TypeId, declared.Settings));
    }
    void Add(std::unique_ptr<const NetMessageTypeInfo> info) {
        // try_emplace keeps an existing entry and returns it. If a second class declares ID 1, the
        // result is the info of the first class, the addresses differ, and RequireUnique throws.
        RequireUnique(*info, ById.try_emplace(info->TypeId, info.get()).first->second);
        RequireUnique(*info, ByType.try_emplace(&info->Type, info.get()).first->second);
        // Moves just the owning pointer; the object stays where it is, so the pointers in both
        // maps remain valid.
        All.push_back(std::move(info));
    }
    static void RequireUnique(const NetMessageTypeInfo& info, const NetMessageTypeInfo* registered) {
        if (registered != &info)
            throw base::InvalidOperationException("Failed to register network message " + info.ToString() +
                                                  " because there is already " + registered->ToString() + ".");
    }
    /// Never destroyed, since other threads may still return messages to their pools while the process ends.
    static const Registry& Instance() {
        // If the constructor throws, the static stays uninitialised, and the next call builds the
        // registry again.
        static const Registry& instance = *new Registry;
        return instance;
    }
};
}

// The pool reads PoolSize from this unfinished object, which works because the base class is
// initialised first. If the name has no dot, rfind returns npos, and adding 1 gives 0, so the
// whole name is kept.
NetMessageTypeInfo::NetMessageTypeInfo(const base::RecordType& type, int32_t typeId, const NetMessageSettings& settings)
    : NetMessageSettings(settings), Type(type), TypeId(typeId), Pool(std::make_unique<NetMessagePool>(*this)),
      m_text(type.Name().substr(type.Name().rfind('.') + 1) + "[" + std::to_string(typeId) + "]") {}

// Defined here because the header only declares NetMessagePool, and deleting the pool needs the
// complete class.
NetMessageTypeInfo::~NetMessageTypeInfo() = default;

namespace NetMessageModule {

bool Declare(const base::RecordType& (*type)(), int32_t typeId, const NetMessageSettings& settings) {
    Declarations().push_back({type, nullptr, typeId, settings});
    return true;
}
void Declare(const char* className, int32_t typeId, const NetMessageSettings& settings) {
    Declarations().push_back({nullptr, className, typeId, settings});
}

const std::vector<std::unique_ptr<const NetMessageTypeInfo>>& EnumerateNetMessageTypeInfos() {
    return Registry::Instance().All;
}

const NetMessageTypeInfo* MayGetNetMessageTypeInfo(int32_t typeId) {
    const auto& infos = Registry::Instance().ById;
    const auto found = infos.find(typeId);
    return found == infos.end() ? nullptr : found->second;
}

const NetMessageTypeInfo& GetNetMessageTypeInfo(const base::RecordType& type) {
    const auto& infos = Registry::Instance().ByType;
    const auto found = infos.find(&type);
    if (found == infos.end())
        throw base::InvalidOperationException("Network message '" + type.Name() + "' is not registered.");
    return *found->second;
}

}

}
