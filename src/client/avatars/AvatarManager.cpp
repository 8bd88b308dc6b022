#include "client/avatars/AvatarManager.h"

#include "app/assets/AssetPathProvider.h"
#include "base/Describe.h"
#include "engine/routine/Time.h"
#include "game/data/kinds/PlayerLooks.h"

DESCRIBE(AvatarManager, Base<engine::Component>, m_maxLoadCount, m_requestTime, m_maxLoads)

std::string AvatarManager::GetDefaultSpritePath(AvatarType type, bool halfResolution) {
    if (type == AvatarType::VK) return AssetPathProvider::DefaultVKAvatar(halfResolution);
    if (type == AvatarType::Facebook) return AssetPathProvider::DefaultFacebookAvatar(halfResolution);
    throw base::Exception("not found default resources from the AvatarType " + base::EnumText(type));
}

base::Ref<StreamAvatar> AvatarManager::GetAvatar(AvatarType type, const std::string& path, bool halfResolution) {
    if (const auto* existing = m_list.Find([&](const auto& each) { return each->AvatarPath() == path; }))
        return *existing;
    const auto avatar = base::Make<StreamAvatar>(type, path, halfResolution);
    if (!path.empty()) m_list.Add(avatar);
    return avatar;
}

void AvatarManager::ClearAllAvatars() {
    for (const auto& avatar : std::exchange(m_list, {})) avatar->DeInit();
}

void AvatarManager::Init() {
    SceneSingleton::Init();
    m_delta = float(engine::Time::SinceStart()); // usually more than m_requestTime, so the first check is immediate
}

void AvatarManager::DeInit() {
    ClearAllAvatars();
    SceneSingleton::DeInit();
}

void AvatarManager::OnFrame() {
    if (m_list.Count() > m_maxLoadCount) Prune();
    m_delta += engine::Time::RealFrameTime();
    if (m_delta >= m_requestTime) Download();
}

/// Unloads pictures without references, and removes avatars without users.
void AvatarManager::Prune() {
    m_list.RemoveAll([](const auto& avatar) {
        if (avatar->GetRefCount() == 0 && avatar->IsLoaded()) avatar->TryUnload(/*force*/ false);
        if (avatar->GetUseCount() != 0) return false;
        avatar->DeInit();
        return true;
    });
}

/// Loads requested pictures. Those that exceed the limit follow next time. A picture moves to the end of the list
/// before it is loaded: otherwise, a few dead addresses would keep all others from ever being shown.
void AvatarManager::Download() {
    m_delta = 0;
    auto freeSlots = m_maxLoads - std::ranges::count_if(m_list, [](const auto& avatar) { return avatar->IsLoading(); });
    for (const auto& avatar : BXList(m_list)) {
        if (freeSlots <= 0) return;
        if (avatar->GetRefCount() <= 0 || avatar->IsLoaded() || avatar->IsLoading()) continue;
        m_list.Remove(avatar);
        m_list.Add(avatar);
        avatar->LoadAsync();
        --freeSlots;
    }
}
