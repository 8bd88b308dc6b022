#include "game/battle/world/InteractiveObject.h"

#include "base/DescribeWire.h"
#include "game/battle/IMainManager.h"
#include "game/battle/loot/LootObject.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Fires.h"
#include "game/battle/world/Grail.h"
#include "game/battle/world/Keys.h"
#include "game/battle/world/ThorHammer.h"
#include "game/characters/BotManager.h"
#include "game/characters/CharacterManager.h"

namespace ZR_Core::Interactive {

DESCRIBE_WIRE(InteractiveObjectRespawnData, UID, IsSynced, Position, Rotation, ScenarioInteractivePointId, Name,
              InteractiveType)
DESCRIBE_WIRE(InteractiveObjectInfo, UID, InteractingCharacterUID)

// ---- The classes of each object type

namespace {

struct TypeInfo {
    base::Ref<InteractiveObject> (*Make)();
    base::Ref<InteractiveObjectInfo> (*MakeInfo)();
    base::Ref<InteractiveObjectRespawnData> (*MakeRespawnData)();
};

template <class Object, class Info, class RespawnData = InteractiveObjectRespawnData>
constexpr TypeInfo TypeInfoOf{[]() -> base::Ref<InteractiveObject> { return base::Make<Object>(); },
                              []() -> base::Ref<InteractiveObjectInfo> { return base::Make<Info>(); },
                              []() -> base::Ref<InteractiveObjectRespawnData> { return base::Make<RespawnData>(); }};

const TypeInfo& GetTypeInfo(InteractiveType type) {
    static constexpr TypeInfo TypeInfos[]{
        // in numeric order of the types
        TypeInfoOf<Key, KeyInfo, KeyRespawnData>,
        TypeInfoOf<KeyGate, KeyGateInfo>,
        TypeInfoOf<Fireplace, FireplaceInfo, FireplaceRespawnData>,
        TypeInfoOf<Grail, GrailInfo>,
        TypeInfoOf<LootObject, LootObjectInfo, LootRespawnData>,
        TypeInfoOf<ThorHammer, ThorHammerInfo, ThorHammerRespawnData>,
        TypeInfoOf<Torch, TorchSyncData, TorchRespawnData>,
    };
    const auto number = static_cast<size_t>(type);
    if (number < std::size(TypeInfos)) return TypeInfos[number];
    throw base::NotImplementedException("Unknown InteractiveType " + base::ToText(type));
}

}

base::Ref<InteractiveObject> InteractiveFactory::Create(InteractiveType type) { return GetTypeInfo(type).Make(); }
base::Ref<InteractiveObjectInfo> InteractiveFactory::CreateObjectInfo(InteractiveType type) {
    auto info = GetTypeInfo(type).MakeInfo();
    info->Type = type;
    return info;
}
base::Ref<InteractiveObjectRespawnData> InteractiveFactory::CreateRespawnData(InteractiveType type) {
    return GetTypeInfo(type).MakeRespawnData();
}

// ---- Common behaviour

void InteractiveObject::Init(IConfigurationPoint& configPoint) {
    auto& point = PointAs<InteractiveObjectRespawnData>(configPoint);
    CreateControllerFunc.Invoke(*this, point);
    IsSynced = point.IsSynced;
    m_position = point.Position;
    m_rotation = point.Rotation;
    Name = point.Name;
    InteractiveType = point.InteractiveType;
    ScenarioInteractivePointId = point.ScenarioInteractivePointId;
    IsInited = true;
}

void InteractiveObject::DeInit() {
    IsInited = false;
    InteractingCharacter = nullptr;
    DestroyControllerFunc.Invoke(*this);
}

bool InteractiveObject::IsPossibleToInteractBy(const Character& character) const {
    const BattleSessionBase& session = *GameProgram().Session();
    if (!IsInited || Locked || IsAnyFinish(session.SessionState())) return false;
    if (character.IsControlledByAI() && !session.BotManager->IsInteractionAllowed(InteractiveType)) return false;
    if (InteractingCharacter && InteractingCharacter.Get() != &character) return false;
    return !character.StateIsInteracting();
}

void InteractiveObject::BeginProcessInteract(CharacterHuman& human) {
    InteractingCharacter = &human;
    EventBeginProcessInteract.SafeInvoke(*this);
}

void InteractiveObject::EndProcessInteract(CharacterHuman& character, bool isSuccess) {
    EventEndProcessInteract.SafeInvoke(*this, isSuccess);
    // A failed attempt doesn't end the interaction of another character.
    if (isSuccess || IsInteracting(character)) InteractingCharacter = nullptr;
}

base::Ref<InteractiveObjectInfo> InteractiveObject::GetSyncData() const {
    auto info = InteractiveFactory::CreateObjectInfo(InteractiveType);
    info->UID = m_uid;
    if (InteractingCharacter) info->InteractingCharacterUID = InteractingCharacter->UID();
    return info;
}

void InteractiveObject::ApplySyncData(const InteractiveObjectInfo& info) {
    InteractingCharacter =
        info.InteractingCharacterUID == NoUID
            ? nullptr
            : GameProgram().BattleController()->CharacterManager->GetCharacterHuman(info.InteractingCharacterUID);
}

std::string InteractiveObject::ToString() const { return base::TypeName(typeid(*this)) + "_" + base::ToText(m_uid); }

}

namespace ZR_Core::Managers {

base::Ptr<InteractiveObject> InteractivObjectManager::Create(IConfigurationPoint& config) {
    auto object = InteractiveFactory::Create(PointAs<InteractiveObjectRespawnData>(config).InteractiveType);
    Register(object, config);
    return object.Get();
}

void InteractivObjectManager::Tick() {
    TargetManager::Tick();
    for (int32_t i = Objects.Count() - 1; i >= 0; i--) { // expired objects are removed immediately
        if (i >= Objects.Count()) continue;
        const auto object = Objects[i];
        object->Tick();
        if (!object->IsExpired()) continue;
        if (const auto listener = GameProgram().SceneController()->ScenarioManager()->Listener)
            listener->OnInteractiveExpired(*object);
    }
}

base::Ptr<InteractiveObject> InteractivObjectManager::FindByType(InteractiveType type) const {
    const auto* found = Objects.Find([&](const auto& object) { return object->InteractiveType == type; });
    return found ? found->Get() : nullptr;
}

}
