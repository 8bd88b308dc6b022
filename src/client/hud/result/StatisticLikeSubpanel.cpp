#include "client/hud/result/StatisticLikeSubpanel.h"

#include "base/Describe.h"
#include "engine/routine/VisualRoutine.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "ui/touch/Control.h"

DESCRIBE(LikeControl, Base<UIBehaviour>, m_control, m_type, m_animation)
DESCRIBE(StatisticLikeSubpanel, Base<UIBehaviour>, m_likeButtons, m_avatar, m_name, m_lvl, m_clips, m_avatarAnimation,
         OPERATION(Hide))

void LikeControl::OnInit() {
    m_subscriptions.Add(m_control->EventClick, [this] {
        m_animation->Play("rate_ring_hide_chosen_button");
        EventClickWithSender.SafeInvoke(*this);
    });
}
void LikeControl::Hide() { m_animation->Play("rate_ring_hide_not_chosen_button"); }

void StatisticLikeSubpanel::OnInit() {
    for (const auto& button : m_likeButtons) {
        button->Init();
        m_subscriptions.Add(button->EventClickWithSender, Method<&StatisticLikeSubpanel::OnChosen>(this));
    }
}
void StatisticLikeSubpanel::OnDeInit() {
    for (const auto& button : m_likeButtons) button->DeInit();
}

void StatisticLikeSubpanel::Show(SessionInfoPlayer& player) {
    StopAllRoutines(); // it may be disappearing
    m_playerInfo = base::Ref(&player);
    const auto& account = *GameProgram().Session()->PlayersGameplayInfo[player.AccountID];
    m_name->SetText(player.Name());
    m_lvl->SetText(base::ToText(account.AccountLevel));
    m_avatar->SetAvatar(account.Avatar.Type, account.Avatar.Url);
    GetObject().SetActive(true);
}

void StatisticLikeSubpanel::Hide() {
    m_playerInfo = nullptr;
    GetObject().SetActive(false);
}

void StatisticLikeSubpanel::OnChosen(LikeControl& chosen) {
    EventLikeClick.SafeInvoke(m_playerInfo, chosen.Type());
    for (const auto& button : m_likeButtons)
        if (button.Get() != &chosen) button->Hide();
    m_avatarAnimation->Play("rate_ring_avatar_hide");
    StopAllRoutines();
    StartRoutine(engine::VisualRoutine(HideAfterClips()));
}

engine::Routine<> StatisticLikeSubpanel::HideAfterClips() {
    float longest = 0;
    for (const auto& clip : m_clips) longest = std::max(longest, clip->Length);
    co_await engine::Seconds(longest);
    Hide();
}
