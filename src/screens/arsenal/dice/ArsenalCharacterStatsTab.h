#pragma once

#include "screens/arsenal/dice/CharacterSkillLuckInfo.h"
#include "screens/arsenal/dice/HeroStat.h"
#include "screens/arsenal/dice/IDiceSubpanel.h"
#include "ui/bars/UIProgressBarBase.h"
#include "ui/toggles/UITabBehaviour.h"

namespace ZR_Client::UI::Village {

/// The tab with a character's stats and the dice that the owner can throw for each new level. Its panel must be an
/// IDiceSubpanel.
class ArsenalCharacterStatsTab final : public UITabBehaviour {
public:
    void OnInit() override;

    void Show();
    /// Called by the panel, such as when it shows another character.
    void ForceShow() { Show(); }
    void Hide();
    /// Updates the stats, but not the dice.
    void Refresh();

    /// Returns the dice results of the shown character. Empty for one that is for sale.
    CharacterSkillLuckInfo::LevelUps LevelUps() const;
    // Includes the character's equipment. Null for a character for sale. Valid until the next update.
    const CharacterDescHealthCalculator* CharacterHealthCalculator() const { return m_heroStats.Health(); }
    const CharacterDescDamageCalculator* CharacterDamageCalculator() const { return m_heroStats.Damage(); }

    void OnIncreaseLevelClick();
    void OnApplyDicesClick();
    void OnResetProgressClick();
    void OnBackToStatsPanel() { SwitchPanels(/*isShowStatsPanel*/ true); }
    RECORD(ArsenalCharacterStatsTab)

private:
    using Part = engine::Handle<engine::SceneObject>;
    using Slot = SlotStatsInfoType;

    void OnAppearStart() override { Show(); }
    void OnHideStart() override { Hide(); }
    void OnToggled(UIToggleBehaviour&);

    // ---- Shown character

    ZR_Core::ICharacterInfo Hero() const { return m_subpanel->CharacterInfo(); }
    /// Null unless the character belongs to the local player.
    const ZR_Core::CharacterDesc* OwnHero() const;
    bool IsOpenedFrom(OpenSourceType source) const { return HasAnyFlag(m_subpanel->OpenSource(), source); }

    void SubscribeToVillage();
    void SwitchPanels(bool isShowStatsPanel);
    void ReadStats();
    void UpdateStats(bool isInstant);
    void UpdateValor();
    void ShowValor(int32_t level, std::optional<int32_t> next, float fraction, const std::string& valor);
    void UpdateLuck();
    void ShowLuckInfo(HeroStat& stat);
    void ShowHistory(const RethrowDiceResult* rethrown);
    void OnLevelRethrown(const RethrowDiceResult& result);

    // ---- Dice

    bool IsCanResetProgress() const;
    void UpdateButtons();
    void OnDieChanged(const ZR_Core::CharacterDesc& hero, Slot slot);
    void OnThrowClick(HeroStat& stat);
    void WaitForDice();
    void OnDieStopped();
    void Apply();

    Part m_statsPanel;
    Part m_backToSelectCharacters; // optional; returns to the character list
    engine::Handle<CharacterSkillLuckInfo> m_diceHistoryPanel;
    BXList<engine::Handle<HeroStat>> m_stats; // all four
    engine::Handle<BX::Core::Engine::UILegacy::UIProgressBarBase> m_valorBar;
    engine::Handle<ZRText> m_valorCount, m_currentLevel, m_nextLevel;
    Part m_nextLevelDummy;
    Part m_increaseLevelButton, m_resetProgressButton, m_applyDicesButton;
    engine::Handle<ContextMenuOpener> m_contextMenuOpener; // for cards that add valor
    engine::Handle<ZRText> m_canIncreaseCount, m_attemptsCountFree, m_attemptsCountPaid, m_totalCharacterLuck;

    IDiceSubpanel* m_subpanel = nullptr; // the panel that contains this tab
    HeroStats m_heroStats;
    Slot m_historySlot{};
    bool m_isThrowing = false; // true until all dice have stopped
    Subscriptions m_tabSubscriptions;
};

}
