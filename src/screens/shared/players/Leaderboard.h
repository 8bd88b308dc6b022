#pragma once

#include "async/Task.h"
#include "client/village/LeaderboardControllerClient.h"
#include "engine/ui/ScrollView.h"
#include "screens/shared/Timers.h"
#include "screens/shared/players/PlayerCard.h"

// What rankings have in common, of players and of clans.

/// What one of the toggles of the screen LeaderboardsPanel shows.
class LeaderboardTab : public UIBehaviourBase {
public:
    virtual void Show() { GetObject().SetActive(true); }
    virtual void Hide() { GetObject().SetActive(false); }
    // The whole screen comes and goes; the tab may lie behind another one.
    virtual void OnPanelShown() {}
    virtual void OnPanelHidden() {}
    RECORD(LeaderboardTab)
};

/// A ranking of the world or of the player's country: the best, and then those around him. Rows are kept for the next
/// ranking.
class LeaderboardBehaviour : public LeaderboardTab {
public:
    template <class T = void> using Task = Duskel::Async::Task<T>;
    using Touched = engine::Handle<BX::Core::Engine::UILegacy::Control>;

    void OnInit() override;
    void OnDeInit() override;
    void Show() override;
    void Hide() override;

    // What the template's buttons do.

    void OnFindMeButtonClick();
    void OnBackToTopButtonClick() { _scrollRect->SetVerticalPosition(1); }
    RECORD(LeaderboardBehaviour)

protected:
    /// How many there are.
    virtual Task<int32_t> GetLeaderboardAsync(bool isGlobal, base::CancellationToken token) = 0;
    virtual void Bind(ILeaderboardItem& row, int32_t index) = 0;
    virtual int32_t PlaceOf(int32_t index) const = 0;
    virtual bool IsLocalItem(const ILeaderboardItem& row) const = 0;
    /// Cancels the one that is under way.
    virtual Task<> RefreshAsync(base::CancellationToken token);
    void StartRefresh();
    bool IsGlobal() const { return _worldToggle->IsChecked(); }

private:
    void CancelRefresh();
    void RemoveRows(int32_t count);
    void AddRow();
    void ShowRow(int32_t index, int32_t count);
    engine::SceneObject& Separator(int32_t index);
    engine::SceneObject& Skipping();

    engine::Handle<engine::ScrollView> _scrollRect;
    engine::Handle<engine::SceneObject> _holder;
    engine::Handle<engine::SceneObject> m_empty; // says that nobody is there
    base::Ref<engine::SceneObject> _itemTemplate, _separatorTemplate, _skippingTemplate;
    int32_t _separatorInterval = 0; // a separator after so many rows; 0: none
    Touched _findMeButton, _backToTopButton;
    engine::Handle<engine::Toggle> _worldToggle, _localToggle;
    engine::Handle<engine::ToggleGroup> _scrollToggleGroup;

    base::CancellationSource m_refresh;
    BXList<ILeaderboardItem*> m_rows;
    BXList<engine::Handle<engine::SceneObject>> m_separators;
    engine::Handle<engine::SceneObject> m_skipping; // stands for the places that are left out
    engine::Handle<engine::Rectangle> m_ownRow;     // or none
};

/// One of the best of the season before.
class LeaderBehaviour final : public UIBehaviourBase {
public:
    void SetPlayer(const ZR_Core::PreviousSeasonLeader* leader);
    RECORD(LeaderBehaviour)

private:
    engine::Handle<ZRText> _place, _name, _trophies;
};

/// The best of the season before, and when this one ends.
class LeadersBehaviour : public UIBehaviourBase {
public:
    using Leaders = LeaderboardControllerClient::Leaders;
    void BeginRefresh(bool isGlobal);
    RECORD(LeadersBehaviour)

protected:
    virtual Duskel::Async::Task<Leaders> GetLeaders(bool isGlobal, base::CancellationToken token) = 0;

private:
    engine::Handle<VillageTimerBehaviour> _resetTimer;
    engine::Handle<ZRText> _resetValue; // what the best keep of their trophies
    BXList<engine::Handle<LeaderBehaviour>> _previousSeasonLeaders;
};
