#include "client/hud/result/HeroPicture.h"

#include "app/assets/AssetPathProvider.h"
#include "base/Describe.h"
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

void HeroPicture::Tick() { m_look->SetActive(!m_hero.Get() || m_hero.Get()->Dead()); }

void HeroPicture::Show(CharacterViewType type) { SetSprite(m_image, AssetPathProvider::CharacterBigIcon(type)); }
