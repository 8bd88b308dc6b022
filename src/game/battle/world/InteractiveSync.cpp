#include "game/balance/BalanceManager.h"
#include "game/battle/loot/LootObject.h"
#include "game/battle/world/Fires.h"
#include "game/battle/world/Keys.h"
#include "game/battle/world/ThorHammer.h"

using namespace ZR_Core::Interactive;

namespace {

/// The name that determines how a bag looks.
std::string GetBagName(const LootObjectInfo& bag) {
    if (bag.LootType == ZR_Core::LootType::Common) return "loot_common";
    if (bag.GoldCount > 0) return "loot_gold";
    return bag.LootType == ZR_Core::LootType::Rich ? "loot_rich" : "loot";
}

/// The data for creating an object that isn't part of the scene. Returns null for types that always are part of it.
base::Ref<InteractiveObjectRespawnData> ToRespawnData(const InteractiveObjectInfo& info) {
    const auto make = [&]<class Info, class Data>(const Info& from, base::Ref<Data> data, std::string name) {
        data->IsSynced = true;
        data->UID = from.UID;
        data->Position = from.Position;
        data->Rotation = Quaternion::identity;
        data->ScenarioInteractivePointId = NoUID;
        data->InteractiveType = from.Type;
        data->Name = std::move(name);
        return data;
    };
    if (const auto* key = dynamic_cast<const KeyInfo*>(&info)) return make(*key, base::Make<KeyRespawnData>(), "key");
    if (const auto* loot = dynamic_cast<const LootObjectInfo*>(&info)) {
        const auto data = make(*loot, base::Make<LootRespawnData>(), GetBagName(*loot));
        data->Rotation = loot->Rotation;
        data->LootType = loot->LootType;
        data->SilverCount = loot->SilverCount;
        data->GoldCount = loot->GoldCount;
        return data;
    }
    if (const auto* hammer = dynamic_cast<const ThorHammerInfo*>(&info)) {
        const auto data = make(*hammer, base::Make<ThorHammerRespawnData>(), "thor_hammer");
        data->CharacterEffects = hammer->CharacterEffects;
        data->CooldownTime = hammer->CooldownTime;
        return data;
    }
    if (const auto* torch = dynamic_cast<const TorchSyncData*>(&info)) {
        const auto data = make(*torch, base::Make<TorchRespawnData>(), "torch");
        data->CooldownTime = torch->CooldownTime;
        data->AliveTime = Rules().TorchAliveTime; // the time left isn't sent: the host decides when it burns out
        return data;
    }
    return nullptr;
}

}

InteractivObjectManagerExtensions::Infos
InteractivObjectManagerExtensions::GetInteractivObjectInfos(const InteractivObjectManager& objects) {
    Infos infos;
    for (const auto& object : objects.Objects) infos.Add(object->GetSyncData());
    return infos;
}

void InteractivObjectManagerExtensions::SyncInteractivObjects(InteractivObjectManager& objects, const Infos& infos) {
    for (const auto& info : infos) {
        auto object = objects.TargetController->TryGetUidTarget<InteractiveObject>(info->UID);
        if (!object) {
            const auto data = ToRespawnData(*info);
            if (!data)
                throw base::Exception(
                    base::Format("InteractivObject has not been found for synchronization, type = {0}, UID = {1}",
                                 info->Type, info->UID));
            object = objects.Create(*data);
        }
        object->ApplySyncData(*info);
    }
}
