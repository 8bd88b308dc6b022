#pragma once

#include "client/clans/ClanModels.h"
#include "screens/shared/players/PlayerCard.h"
#include "ui/boards/ClanEmblems.h"

/// A clan in a list. When it is selected, it shows a button that opens the clan.
class ClanScrollItem : public SelectableRow, public ILeaderboardItem {
public:
    void SetData(const ClanRecords::DetailedClanDto& clan, Handler<int32_t> onInfoClick);
    int32_t ClanId() const noexcept { return m_clanId; }
    /// True for the local player's clan.
    bool IsLocalClan() const;
    void OnInfoClick() override { m_onInfoClick.SafeInvoke(m_clanId); }

    engine::SceneObject& Root() const override { return GetObject(); }
    void SetToggleGroup(const engine::Handle<engine::ToggleGroup>& group) override { SetGroup(group); }
    void DisplayUnderline(bool isShown) override { _line->SetActive(isShown); }
    RECORD(ClanScrollItem)

private:
    engine::Handle<ZRText> _clanName, _clanInvitePolicy, _clanTrophies, _clanMetascore, _clanMembers;
    engine::Handle<ZRText> _clanActivity; // optional
    engine::Handle<ZR_Client::UI::Village::ClanEmblemVisualizer> _clanEmblem;
    engine::Handle<engine::SceneObject> _line;
    engine::Color _localClanColor, _normalClanColor; // colours of the name

    int32_t m_clanId = 0;
    Handler<int32_t> m_onInfoClick;
};

/// A clan in a ranking, with its rank.
class LeaderboardClanScrollItem final : public ClanScrollItem {
public:
    void OnInit() override;
    void OnDeInit() override { _leaderboardPlace->DeInit(); }
    void SetData(const ClanRecords::ClanLeaderboardData& clan, Handler<int32_t> onInfoClick);
    RECORD(LeaderboardClanScrollItem)

private:
    engine::Handle<ZR_Client::UI::Village::UILeaderboardPlace> _leaderboardPlace;
    engine::Handle<engine::SceneObject> _localClanDummy; // marks the local player's clan
};
