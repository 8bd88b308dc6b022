#pragma once

#include "client/avatars/UIAvatar.h"
#include "engine/animation/Animation.h"
#include "engine/routine/Routine.h"
#include "game/battle/session/SessionInfo.h"
#include "game/data/records/AccountRecords.h"
#include "ui/texts/ZRText.h"

/// A button that gives another player a certain rating.
class LikeControl final : public UIBehaviour {
public:
    ActionNative<LikeControl&> EventClickWithSender;

    void OnInit() override;
    /// Hides this button, since another one was clicked.
    void Hide();
    const engine::Handle<BX::Core::Engine::UILegacy::Control>& Control() const noexcept { return m_control; }
    ZR_Core::RateAccountType Type() const noexcept { return m_type; }
    RECORD(LikeControl)

private:
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_control;
    ZR_Core::RateAccountType m_type{};
    engine::Handle<engine::Animation> m_animation;
};

/// Asks the player to rate another player.
class StatisticLikeSubpanel final : public UIBehaviour {
public:
    ActionNative<base::Ptr<SessionInfoPlayer>, ZR_Core::RateAccountType> EventLikeClick;

    void OnInit() override;
    void OnDeInit() override;
    void Show(SessionInfoPlayer& player);
    void Hide();
    RECORD(StatisticLikeSubpanel)

private:
    void OnChosen(LikeControl& chosen);
    engine::Routine<> HideAfterClips();

    BXList<engine::Handle<LikeControl>> m_likeButtons;
    engine::Handle<UIAvatar> m_avatar;
    engine::Handle<ZRText> m_name, m_lvl;
    BXList<base::Ref<engine::AnimationClip>> m_clips; // play after a choice; the panel closes after the longest
    engine::Handle<engine::Animation> m_avatarAnimation;
    base::Ref<SessionInfoPlayer> m_playerInfo;
};
