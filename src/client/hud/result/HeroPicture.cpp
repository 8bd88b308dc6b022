#include "client/hud/result/HeroPicture.h"

#include "app/assets/AssetPathProvider.h"
#include "base/Describe.h"
#include "client/presentation/camera/CameraManager.h"
#include "client/presentation/camera/IntellectualCameraController.h"
#include "client/presentation/characters/CharacterRenderer.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"

DESCRIBE(HeroPicture, Base<UIBehaviourBase>, m_look, m_image)

void HeroPicture::OnInit() {
    const auto& heroes = Session().LocalPlayerGameplayInfo().Characters;
    if (!heroes.empty()) Show(heroes[0].Type);
    m_hero.Start([this](CharacterHuman& hero, ViewSubscriptions&) { Show(hero.ViewType); }, {},
                 LocalHeroTracker::IsWatched);
}

/// If the hero has fallen, the camera shows a survivor, whom the picture would cover.
static bool IsSurvivorShown() {
    const auto cameras = CameraManager::Instance();
    const auto follow = cameras ? cameras->IntellectualCameraController() : nullptr;
    const auto shown = engine::As<CharacterRenderer>(follow ? follow->RenderPlayer() : nullptr);
    return shown && !shown->Character().Dead();
}

void HeroPicture::Tick() {
    const bool isAlive = m_hero.Get() && !m_hero.Get()->Dead();
    m_look->SetActive(!isAlive && !IsSurvivorShown());
}

void HeroPicture::Show(CharacterViewType type) { SetSprite(m_image, AssetPathProvider::CharacterBigIcon(type)); }
