#include "client/hud/frontend/FadeDuringFinisher.h"

#include "base/Describe.h"
#include "engine/routine/Time.h"
#include "engine/ui/CanvasGroup.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"

DESCRIBE(FadeDuringFinisher, Base<UIBehaviourBase>, _showsOutcome)

void FadeDuringFinisher::OnInit() {
    m_hero.Start([](CharacterHuman&, ViewSubscriptions&) {}, {}, LocalHeroTracker::IsWatched);
}

void FadeDuringFinisher::Tick() {
    constexpr float Speed = 6; // per second
    float& opacity = GetObject().Get<engine::CanvasGroup>()->Opacity;
    if (IsAnyFinish(Session().SessionState())) {
        if (_showsOutcome) opacity = 1;
        return;
    }
    const float step = Speed * engine::Time::FrameTime();
    const bool isFinishing = m_hero.Get() && IsMakingFinishingMove(*m_hero.Get());
    opacity = std::clamp(isFinishing ? 0.0f : 1.0f, opacity - step, opacity + step);
}
