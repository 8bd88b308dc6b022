#pragma once

#include "screens/challenges/ChallengeIcons.h"
#include "screens/shared/players/PlayerCard.h"

/// The line below a row. The gold one marks the end of the ranks that receive rewards.
ENUM(SeparatorLineType, int32_t, None, Common, Gold)

/// A player in a challenge, a past challenge or a season. When selected, the row shows a button for the player's
/// context menu.
class ChallengeLeaderScrollItem final : public UIBehaviourBase {
public:
    ActionNative<ChallengeLeaderScrollItem&> EventOnClick;

    void OnInit() override;
    void OnDeInit() override;

    void SetChallengeLeader(const ZR_Core::ZRChallengeLeaderboardDesc& leader);
    void SetSeasonLeader(const ZR_Core::ZRChallengeSeasonLeaderboardDesc& leader);
    void SetLastChampionLeader(const ZR_Core::ZRChallengeLastChampionsLeadearboardDesc& champion,
                               const ChallengeIcons& icons);

    void SelectPlayer(bool isSelected);
    void ShowSeparatorLine(SeparatorLineType line);
    bool IsLocalPlayer() const;
    void OnInfoClick();
    RECORD(ChallengeLeaderScrollItem)

private:
    void OnClick();
    template <class Entry> void SetInfo(const Entry& entry, StatisticsOpenerType opener);

    engine::Handle<ZR_Client::UI::Village::UILeaderboardPlace> m_place;
    engine::Handle<engine::SceneObject> m_placeDummy;
    engine::Handle<UIAvatar> m_playerAvatar;
    engine::Handle<engine::Image> m_ringIcon, m_localPlayerMark;
    engine::Handle<ZRText> m_playerName, m_clanName, m_summaryPoints;
    engine::Handle<engine::SceneObject> m_attemptsDummy; // contains the next three
    BXList<engine::Handle<ZRText>> m_attempts;           // the points of the best battles
    engine::Handle<ZRText> m_allAttempts;                // the points of all battles together
    engine::Handle<ZRText> m_currentAttempt;             // the current attempt's points; only in monthly challenges
    engine::Handle<engine::SceneObject> m_championsInfoDummy, m_iconRootObject; // the challenge that the player has won
    engine::Handle<ZRText> m_challengeNameLabel, m_dateLabel;
    engine::Handle<engine::SceneObject> m_figures; // contains m_attemptsDummy and m_championsInfoDummy;
                                                   // hidden while m_infoButton is shown
    engine::Handle<engine::SceneObject> m_selectedMask, m_separationCommonLine, m_separationGoldLine;
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_infoButton;
    engine::Handle<ContextMenuOpener> m_contextMenuOpener;
    BXList<ContextItemType> m_contextItems;

    ZR_Core::ExtendedPlayerInfo m_player;
    StatisticsOpenerType m_statisticsOpenerType{}; // where closing the player's statistics leads
};
