#pragma once

#include "async/Task.h"
#include "client/village/LeaderboardControllerClient.h"
#include "engine/ui/ScrollView.h"
#include "screens/shared/Timers.h"
#include "screens/shared/players/PlayerCard.h"

// The common parts of the rankings of players and clans.

/// The content of a tab on the LeaderboardsPanel.
class LeaderboardTab : public UIBehaviourBase {
public:
    virtual void Show() { GetObject().SetActive(true); }
    virtual void Hide() { GetObject().SetActive(false); }
    // Called when the whole panel is shown or hidden, even if another tab is active.
    virtual void OnPanelShown() {}
    virtual void OnPanelHidden() {}
    RECORD(LeaderboardTab)
};

/// A ranking of the world or of the player's country: the best entries, and those around the player. Rows are reused.
class LeaderboardBehaviour : public LeaderboardTab {
public:
    template <class T = void> using Task = Duskel::Async::Task<T>;
    using ButtonHandle = engine::Handle<BX::Core::Engine::UILegacy::Control>;

    void OnInit() override;
    void OnDeInit() override;
    void Show() override;
    void Hide() override;

    // Called by _findMeButton and _backToTopButton.

    void OnFindMeButtonClick();
    void OnBackToTopButtonClick() { _scrollRect->SetVerticalPosition(1); }
    RECORD(LeaderboardBehaviour)

protected:
    /// Returns the number of entries.
    virtual Task<int32_t> GetLeaderboardAsync(bool isGlobal, base::CancellationToken token) = 0;
    virtual void Bind(ILeaderboardItem& row, int32_t index) = 0;
    virtual int32_t GetRank(int32_t index) const = 0;
    /// True for the row of the player or their clan.
    virtual bool IsLocalItem(const ILeaderboardItem& row) const = 0;
    /// Cancels the previous request.
    virtual Task<> RefreshAsync(base::CancellationToken token);
    void StartRefresh();
    bool IsGlobal() const { return _worldToggle->IsChecked(); }

private:
    void CancelRefresh();
    void RemoveRows(int32_t count);
    void AddRow();
    void ShowRow(int32_t index, int32_t count);
    engine::SceneObject& Separator(int32_t index);
    engine::SceneObject& GetGapMarker();

    engine::Handle<engine::ScrollView> _scrollRect;
    engine::Handle<engine::SceneObject> _holder;
    engine::Handle<engine::SceneObject> m_empty; // shown if the ranking is empty
    base::Ref<engine::SceneObject> _itemTemplate, _separatorTemplate, _skippingTemplate;
    int32_t _separatorInterval = 0; // the number of rows between separators; 0 for none
    ButtonHandle _findMeButton, _backToTopButton;
    engine::Handle<engine::Toggle> _worldToggle, _localToggle;
    engine::Handle<engine::ToggleGroup> _scrollToggleGroup;

    base::CancellationSource m_refreshCancellation;
    BXList<ILeaderboardItem*> m_rows;
    BXList<engine::Handle<engine::SceneObject>> m_separators;
    engine::Handle<engine::SceneObject> m_gapMarker; // shown between ranks that aren't consecutive
    engine::Handle<engine::Rectangle> m_ownRow;      // of the player or their clan; null if it isn't listed
};

/// One of the best players or clans of the previous season.
class LeaderBehaviour final : public UIBehaviourBase {
public:
    void SetPlayer(const ZR_Core::PreviousSeasonLeader* leader);
    RECORD(LeaderBehaviour)

private:
    engine::Handle<ZRText> _place, _name, _trophies;
};

/// The best of the previous season, and the time until the current one ends.
class LeadersBehaviour : public UIBehaviourBase {
public:
    using Leaders = LeaderboardControllerClient::Leaders;
    void BeginRefresh(bool isGlobal);
    RECORD(LeadersBehaviour)

protected:
    virtual Duskel::Async::Task<Leaders> GetLeaders(bool isGlobal, base::CancellationToken token) = 0;

private:
    engine::Handle<VillageTimerBehaviour> _resetTimer;
    engine::Handle<ZRText> _resetValue; // the trophies that the best players keep when the season ends
    BXList<engine::Handle<LeaderBehaviour>> _previousSeasonLeaders;
};
