/*
 * Shows a character's stats, valor and luck, and lets the owner throw dice for a new level, throw
 * single dice again, apply the result or reset the levels. Clicks send requests through
 * PlayerActions, and the arsenal's events then bring the new values to the handlers that Show
 * subscribes. Most of the display is drawn from m_heroStats, so ReadStats has to run before dice
 * or history are shown. m_isThrowing locks the buttons from a started throw until the last die
 * stops. Callbacks that run later hold a handle to the tab and the hero's ID, and look both up
 * again.
 */
#include "screens/arsenal/dice/ArsenalCharacterStatsTab.h"

#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/ITutorialFlow.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/HeroActions.h"
#include "game/balance/BalanceManager.h"
#include "game/data/util/LuckCalculator.h"
#include "screens/arsenal/dice/HeroCardOptions.h"
#include "screens/shared/prices/Purchase.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/navigation/GamepadPanelBehaviour.h"
#include "village/buildings/SmallBuildings.h"
#include "village/session/TutorialController.h"

namespace ZR_Client::UI::Village {

using ZR_Core::CharacterDesc;

DESCRIBE(ArsenalCharacterStatsTab, Base<UITabBehaviour>, m_statsPanel, m_backToSelectCharacters, m_diceHistoryPanel,
         m_stats, m_valorBar, m_valorCount, m_currentLevel, m_nextLevel, m_nextLevelDummy, m_increaseLevelButton,
         m_resetProgressButton, m_applyDicesButton, m_contextMenuOpener, m_canIncreaseCount, m_attemptsCountFree,
         m_attemptsCountPaid, m_totalCharacterLuck, OPERATION(OnIncreaseLevelClick), OPERATION(OnApplyDicesClick),
         OPERATION(OnResetProgressClick), OPERATION(OnBackToStatsPanel))

static ::Arsenal& PlayerArsenal() { return ::Village().Arsenal(); }
// Searches only the local player's arsenal, so the result is null for an ID that isn't there.
// Delayed callbacks use it to get the hero's present state instead of keeping a pointer.
static const CharacterDesc* FindOwnHero(int32_t id) {
    const auto* const hero = PlayerArsenal().Characters().Find(id);
    return hero ? hero->Get() : nullptr;
}

// The count is ignored while the label is hidden, so callers needn't guard it. With 1 attempt left
// and 3 paid throws, the free label is passed -2 but stays hidden.
static void ShowCount(ZRText& label, bool isShown, const char* text, int32_t count) {
    label.GetObject().SetActive(isShown);
    if (isShown) label.SetText(StringExt::SetMessageArgs(StringExt::Translate(text), count));
}

// ---- Showing and hiding

void ArsenalCharacterStatsTab::OnInit() {
    // The reference cast throws if the panel has another type. It comes first because Hero() and
    // OwnHero() dereference m_subpanel, and both can be reached from the subscriptions made below.
    m_subpanel = &dynamic_cast<IDiceSubpanel&>(*Panel());
    UITabBehaviour::OnInit();
    SubscribeToPanel();
    m_subscriptions.Add(EventToggle, Method<&ArsenalCharacterStatsTab::OnToggled>(this));
    // The hero is looked up on each call, so the options follow the character that is shown at
    // that time. Without an own hero the menu gets no options.
    m_contextMenuOpener->SetButtonSettingsesProvider([this] {
        const auto* const hero = OwnHero();
        return hero ? HeroCardOptions::ForHero(hero->DBID) : ContextMenuOpener::Options();
    });
    // These go into m_subscriptions, which Hide leaves alone. Handlers for village events go into
    // m_tabSubscriptions and are made anew by Show.
    for (const auto& stat : m_stats) {
        m_subscriptions.Add(stat->EventThrow, Method<&ArsenalCharacterStatsTab::OnThrowClick>(this));
        m_subscriptions.Add(stat->EventShowLuck, Method<&ArsenalCharacterStatsTab::ShowLuckInfo>(this));
        m_subscriptions.Add(stat->Die().EventStopped, Method<&ArsenalCharacterStatsTab::OnDieStopped>(this));
    }
}

void ArsenalCharacterStatsTab::OnToggled(UIToggleBehaviour&) {
    // A toggle that changes while the panel is not visible does nothing here; OnAppearStart calls
    // Show later.
    if (!IsVisible(Panel()->State())) return;
    Toggled() ? Show() : Hide();
}

void ArsenalCharacterStatsTab::Show() {
    // Drops the handlers of an earlier Show, so calling it again for another character doesn't
    // subscribe twice. It also ends the wait for that character's dice and closes the history.
    Hide();
    UpdateStats(/*isInstant*/ true);
    UpdateValor();
    const CharacterDesc* const hero = OwnHero();
    // Needs the stats that UpdateStats has just read. The dice are set without rolling, and are
    // cleared for a character that the player doesn't own.
    for (const auto& stat : m_stats) hero ? stat->ShowDie(m_heroStats, *hero, /*isInstant*/ true) : stat->Die().Clear();
    // Only an own hero on the selected tab follows the village's events.
    if (hero && Toggled()) SubscribeToVillage();
    UpdateButtons();
}

void ArsenalCharacterStatsTab::Hide() {
    m_tabSubscriptions.Clear();
    // The throw itself isn't undone. Its result is kept in the hero's data, and the next Show
    // displays it at once.
    m_isThrowing = false;
    SwitchPanels(/*isShowStatsPanel*/ true);
}

void ArsenalCharacterStatsTab::SubscribeToVillage() {
    ::Arsenal& arsenal = PlayerArsenal();
    // The slot is captured by value because the handler outlives this call. The hero's dice have
    // separate events, and the slot tells OnDieChanged which one to roll.
    const auto subscribeToDie = [this](auto& event, Slot slot) {
        m_tabSubscriptions.Add(event, [this, slot](CharacterDesc& hero) { OnDieChanged(hero, slot); });
    };
    subscribeToDie(arsenal.EventHealthDiceValueChanged, Slot::Health);
    subscribeToDie(arsenal.EventDamageDiceValueChanged, Slot::Damage);
    subscribeToDie(arsenal.EventAbility1DiceValueChanged, Slot::Ability1);
    subscribeToDie(arsenal.EventAbility2DiceValueChanged, Slot::Ability2);
    // Takes any arguments, so that one handler fits events with different signatures.
    const auto refresh = [this](auto&&...) { Refresh(); };
    m_tabSubscriptions.Add(arsenal.EventCharacterLevelIncreased, refresh);
    m_tabSubscriptions.Add(arsenal.EventCharacterResetProgress, refresh);
    m_tabSubscriptions.Add(arsenal.EventCharacterValorChanged, refresh);
    // A higher ship level can raise the level limit that UpdateValor compares with.
    m_tabSubscriptions.Add(::Village().Drakkar().EventUpgradeFinished, refresh);
    m_tabSubscriptions.Add(arsenal.EventCharacterLevelRethrowDice,
                           Method<&ArsenalCharacterStatsTab::OnLevelRethrown>(this));
    // Tutorial progress decides whether throws and cards are available, and UpdateButtons asks for
    // both.
    m_tabSubscriptions.Add(PlayerTutorial().EventTutorialScreenPlay, [this](int32_t, int32_t) { UpdateButtons(); });
}

void ArsenalCharacterStatsTab::SwitchPanels(bool isShowStatsPanel) {
    m_statsPanel->SetActive(isShowStatsPanel);
    m_diceHistoryPanel->GetObject().SetActive(!isShowStatsPanel);
    if (m_backToSelectCharacters) m_backToSelectCharacters->SetActive(isShowStatsPanel);
}

const CharacterDesc* ArsenalCharacterStatsTab::OwnHero() const {
    const auto* const hero = Hero().Character;
    // The panel's character is exchanged for the arsenal's record with the same ID. The result is
    // null without a character, on another player's panel, or if the arsenal doesn't have the ID.
    return hero && !m_subpanel->IsOtherPlayer() ? FindOwnHero(hero->DBID) : nullptr;
}

// ---- Stats

void ArsenalCharacterStatsTab::Refresh() {
    UpdateStats(/*isInstant*/ false);
    UpdateValor();
    UpdateButtons();
}

void ArsenalCharacterStatsTab::ReadStats() {
    const auto* const ownHero = OwnHero();
    // An own hero is read from the arsenal's record; for others the panel's information is used,
    // together with the other player's heroes.
    m_heroStats.Refresh(ownHero ? ZR_Core::ICharacterInfo(*ownHero) : Hero(), m_subpanel->OtherPlayerHeroes().Get());
}

void ArsenalCharacterStatsTab::UpdateStats(bool isInstant) {
    ReadStats();
    for (const auto& stat : m_stats) stat->ShowValue(m_heroStats, isInstant);
    UpdateLuck();
}

/// If the character has reached the level limit of its owner's ship, shows the progress to the current level as
/// complete.
void ArsenalCharacterStatsTab::UpdateValor() {
    const auto others = m_subpanel->OtherPlayerHeroes();
    // Another player's character is limited by that player's ship, not by the local one.
    const int32_t shipLevel = others ? others->DrakkarLevel : ::Village().Drakkar().Level();
    const auto& levels = Balance().CharacterLevels;
    const int32_t level = Hero().Level(), needed = levels[level]->NeededValor;
    const auto format = [](int32_t value) { return Utils::StringUtils::FormatNumberByDigitNumber3(value); };
    const auto formatPair = [&](int32_t valor, int32_t span) {
        return base::Format("{0} / {1}", format(valor), format(span));
    };
    // The bar is full and covers the step that led to this level. If level 5 needs 300 valor and
    // level 4 needs 100, it shows levels 4 and 5 with "200 / 200". Without an entry for the
    // previous level, the span is the whole needed valor.
    if (level >= Balance().GetCharacterMaxLevelByDrakar(shipLevel)) {
        const auto* const previous = levels.Find(level - 1);
        const int32_t span = needed - (previous ? (*previous)->NeededValor : 0);
        return ShowValor(level - 1, level, 1, formatPair(span, span));
    }
    const auto* const hero = Hero().Character;
    // Without a character record there is no valor to read, so the balance's value for the level
    // stands in.
    const int32_t valor = hero ? hero->Valor : Balance().GetCharacterValorByLevel(level);
    const auto* const next = levels.Find(level + 1);
    // The table ends here: the bar is full, the next level is hidden and the valor is shown
    // without a span.
    if (!next) return ShowValor(level, {}, 1, format(valor));
    const int32_t span = (*next)->NeededValor - needed;
    // Both numbers count from the start of the current level. If it needs 100 valor, the next one
    // 300 and the hero has 150, the text is "50 / 200" and the bar is at 0.25. The casts prevent
    // an integer division, which would give 0.
    ShowValor(level, level + 1, float(valor - needed) / float(span), formatPair(valor - needed, span));
}

void ArsenalCharacterStatsTab::ShowValor(int32_t level, std::optional<int32_t> next, float fraction,
                                         const std::string& valor) {
    m_currentLevel->SetText(base::ToText(level));
    m_nextLevelDummy->SetActive(next.has_value());
    if (next) m_nextLevel->SetText(base::ToText(*next));
    m_valorBar->SetValue(fraction);
    m_valorCount->SetText(valor);
}

// ---- Luck

CharacterSkillLuckInfo::LevelUps ArsenalCharacterStatsTab::LevelUps() const {
    const auto* const hero = Hero().Character;
    if (!hero || hero->Level() == 1) return {}; // a reset raises its event before it deletes the level-ups
    if (const auto others = m_subpanel->OtherPlayerHeroes()) {
        auto levels = others->LevelUps;
        // The other player's list covers several heroes, so entries with another character's ID
        // are removed.
        levels.RemoveAll([&](const auto& level) { return level.CharacterID != hero->DBID; });
        return levels;
    }
    const auto* const levels = PlayerArsenal().CharacterLevelUps().Find(hero->DBID);
    return levels ? *levels : CharacterSkillLuckInfo::LevelUps();
}

/// While there are dice, they replace the luck texts.
void ArsenalCharacterStatsTab::UpdateLuck() {
    auto levels = LevelUps();
    const auto* const hero = OwnHero();
    // Decided before the current dice are added below. A hero at level 1 has no level-ups yet, so
    // its first throw doesn't make the total luck appear.
    const bool isShown = IsOpenedFrom(OpenSourceType::Arsenal) && !levels.empty();
    const bool isThrown = hero && hero->IsDicesThrown();
    for (const auto& stat : m_stats) {
        const float luck = LuckHelper::GetLuckForStatsSlot(levels, stat->Slot());
        stat->ShowLuck(isShown && !isThrown && !m_isThrowing ? base::Format("{0}%", int32_t(luck)) : "");
    }
    // The thrown dice count towards the total as if the next level had been taken: a hero at level
    // 4 gets an entry for level 5. The luck of each stat was computed above, without them.
    if (isThrown)
        levels.Add({hero->DBID, hero->Level() + 1, hero->CurrentHealthDiceValue, hero->CurrentDamageDiceValue,
                    hero->CurrentAbility1DiceValue, hero->CurrentAbility2DiceValue});
    ShowCount(*m_totalCharacterLuck, isShown, "lbl_luck_of_hero",
              int32_t(ZR_Core::Utils::LuckCalculator::GetLuckForCharacter(levels)));
}

void ArsenalCharacterStatsTab::ShowLuckInfo(HeroStat& stat) {
    // Remembered so that OnLevelRethrown can fill the history again for the same stat.
    m_historySlot = stat.Slot();
    SwitchPanels(/*isShowStatsPanel*/ false);
    ShowHistory(nullptr);
    m_diceHistoryPanel->ScrollToStart();
}

void ArsenalCharacterStatsTab::ShowHistory(const RethrowDiceResult* rethrown) {
    m_diceHistoryPanel->Show(m_heroStats, m_historySlot, LevelUps(), OwnHero() != nullptr, rethrown);
}

void ArsenalCharacterStatsTab::OnLevelRethrown(const RethrowDiceResult& result) {
    // Has to come first, because the history takes its totals and pip values from m_heroStats.
    Refresh();
    if (m_diceHistoryPanel->GetObject().IsActive()) ShowHistory(&result);
}

// ---- Buttons

/// Returns the cost of throwing one of the character's dice again, or nullopt if that isn't possible.
static std::optional<Cost> RethrowCost(const CharacterDesc& hero) {
    // Needs thrown dice, a level to take and an attempt left. A free throw is a cost with a count
    // of 0, not nullopt. Whether a certain die can still improve is left to the callers, which
    // leave out those showing 6.
    if (!hero.IsDicesThrown() || hero.CanIncreaseParamsCount < 1 || hero.CurThrowDicesAttemptsCount <= 0) return {};
    return Cost{Balance().GeneralSettings->ReThrowDiceCostResourceType, PlayerArsenal().ThrowDicesCost(hero)};
}

void ArsenalCharacterStatsTab::UpdateButtons() {
    // On a panel opened from the statistics even an own hero is treated as not editable, which
    // hides all the controls below.
    const CharacterDesc* const ownHero = IsOpenedFrom(OpenSourceType::Statistics) ? nullptr : OwnHero();
    const int32_t levels = ownHero ? ownHero->CanIncreaseParamsCount : 0;
    // Uses ownHero rather than hero, so the number of levels stays visible while the dice roll.
    ShowCount(*m_canIncreaseCount, levels > 0, "lbl_levels_to_take", levels);
    const CharacterDesc* const hero = m_isThrowing ? nullptr : ownHero; // nothing can be changed during a throw
    const bool isEditable = hero != nullptr;
    const bool isThrown = isEditable && hero->IsDicesThrown(),
               hasNewLevel = isEditable && hero->CanIncreaseParamsCount > 0;
    // The tutorial can hold back the first throw, but not further throws once the dice have
    // values.
    const bool canThrow = hasNewLevel && (isThrown || PlayerTutorial().IsDiceThrowAvailable());
    const bool canIncrease = canThrow && !isThrown;
    // canApply needs thrown dice and canIncrease needs none, so the two buttons are never shown
    // together.
    const bool canApply = hasNewLevel && isThrown, canReset = isEditable && IsCanResetProgress();
    m_contextMenuOpener->GetObject().SetActive(isEditable && !isThrown && PlayerTutorial().IsCardsAvailable());
    m_increaseLevelButton->SetActive(canIncrease);
    m_applyDicesButton->SetActive(canApply);
    m_resetProgressButton->SetActive(canReset);

    const auto cost = canApply ? RethrowCost(*hero) : std::nullopt;
    for (const auto& stat : m_stats) {
        // A 6 can't be improved, so its die gets no button even if a throw could be paid for.
        stat->ShowRethrowButton(cost && HeroStats::GetDie(*hero, stat->Slot()) < 6 ? cost : std::nullopt);
        canApply ? stat->ShowGain(m_heroStats) : stat->HideGain();
    }
    const int32_t attempts = hero ? hero->CurThrowDicesAttemptsCount : 0,
                  paid = hero ? PlayerArsenal().PaidThrowsCount(*hero) : 0;
    // The paid throws are the last ones. With 5 attempts of which 3 are paid, this shows 2 free
    // throws; from 3 attempts down, the other label shows what is left.
    ShowCount(*m_attemptsCountFree, canThrow && attempts > paid, "lbl_free_throws", attempts - paid);
    ShowCount(*m_attemptsCountPaid, canThrow && attempts <= paid, "lbl_throws_left", attempts);

    const auto gamepad = Panel()->GetObject().Get<Common::GamepadBase>();
    const Part next = canApply ? m_applyDicesButton : m_increaseLevelButton;
    // Moves the gamepad's selection to whichever button has just become usable. If neither is, the
    // selection stays where it was.
    if (gamepad && (canApply || canIncrease)) gamepad->SelectItem(next->Get<SelectableItem>());
}

// ---- Dice throws

void ArsenalCharacterStatsTab::WaitForDice() {
    // Set before the updates, since both read it to hide the buttons and the luck texts.
    m_isThrowing = true;
    UpdateButtons();
    UpdateLuck();
}

/// Throws all four dice for the first time.
void ArsenalCharacterStatsTab::OnIncreaseLevelClick() {
    const auto* const hero = OwnHero();
    if (!hero || m_isThrowing || hero->IsDicesThrown() || hero->CanIncreaseParamsCount < 1) return;
    // The tab is locked only if the action reports success; otherwise no dice would stop and
    // unlock it.
    if (PlayerActions::ThrowDices(hero->DBID, ThrowMode::All)) WaitForDice();
}

void ArsenalCharacterStatsTab::OnThrowClick(HeroStat& stat) {
    const auto* const hero = OwnHero();
    if (!hero || m_isThrowing) return;
    const engine::Handle<ArsenalCharacterStatsTab> tab(*this);
    // Passed to the purchase as a function, so the price can be worked out again from the hero's
    // state at that time. It gives nullopt if the hero is gone or the die has reached 6.
    const auto cost = [id = hero->DBID, slot = stat.Slot()]() -> std::optional<Cost> {
        const auto* const currentHero = FindOwnHero(id);
        return currentHero && HeroStats::GetDie(*currentHero, slot) < 6 ? RethrowCost(*currentHero) : std::nullopt;
    };
    // The cast relies on ThrowMode having the same values as the slot type. By the time this runs,
    // the tab may be gone or show another hero; the throw still counts, but this tab doesn't wait
    // for it.
    const auto buy = [=, id = hero->DBID, mode = ThrowMode(stat.Slot())] {
        if (PlayerActions::ThrowDices(id, mode) && tab && tab->OwnHero() == FindOwnHero(id)) tab->WaitForDice();
    };
    const Purchase purchase{.Cost = cost, .SourceID = "ThrowDice", .Buy = buy};
    const auto currentCost = cost();
    if (!currentCost) return;
    if (currentCost->Count == 0) return purchase.Pay(); // a free throw
    // The purchase is captured by value because the confirmation can come after this method has
    // returned.
    HeroCardOptions::ConfirmAndSpend(hero->DBID, [purchase] { purchase.Pay(); });
}

// The events are raised for any of the player's heroes, so others are ignored. A die with the
// value 0 has no result and doesn't end the wait.
void ArsenalCharacterStatsTab::OnDieChanged(const CharacterDesc& hero, Slot slot) {
    const auto* const ownHero = OwnHero();
    if (!ownHero || ownHero->DBID != hero.DBID) return;
    ReadStats();
    for (const auto& stat : m_stats)
        if (stat->Slot() == slot) stat->ShowDie(m_heroStats, *ownHero, /*isInstant*/ false);
    // While the stats are hidden, their dice show the result without rolling, and don't report that they have stopped.
    if (HeroStats::GetDie(*ownHero, slot) != 0) OnDieStopped();
}

void ArsenalCharacterStatsTab::OnDieStopped() {
    // Reached once for each die that stops. While another one still rolls nothing happens, so the
    // last of them unlocks the buttons.
    if (m_stats.Exists([](const auto& stat) { return stat->Die().IsRolling(); })) return;
    m_isThrowing = false;
    UpdateButtons();
    UpdateLuck();
}

void ArsenalCharacterStatsTab::OnApplyDicesClick() {
    const auto* const hero = OwnHero();
    if (!hero) return;
    const auto cost = RethrowCost(*hero);
    // There is nothing to warn about if no further throw is possible or if all the dice show 6.
    const bool canBeBetter =
        cost && m_stats.Exists([&](const auto& stat) { return HeroStats::GetDie(*hero, stat->Slot()) < 6; });
    // No confirmation is needed if this is a step of the tutorial.
    if (!canBeBetter || CallIfRegistered(&ZR_Client::ITutorialFlow::IsPackagePlaying)) return Apply();
    const engine::Handle<ArsenalCharacterStatsTab> tab(*this);
    // The board can outlast the tab, so it is hidden in any case, and the level is applied only if
    // the tab still exists.
    const auto apply = [tab] {
        UIMessageBoard::Instance().HidePanel();
        if (tab) tab->Apply();
    };
    const std::string price =
        cost->Count == 0 ? StringExt::Translate("lbl_throw_is_free")
                         : TextProvider::GetRewardName(cost->Type) + ": " + Numbers::FormatGrouped(cost->Count);
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ConfirmCharacterLevelUp,
                                           {.FirstButtonCallback = apply, .Args = {price}});
}

void ArsenalCharacterStatsTab::Apply() {
    const auto* const hero = OwnHero();
    // Checked again because the hero may have changed while the confirmation was open.
    if (!hero || m_isThrowing || !hero->IsDicesThrown() || hero->CanIncreaseParamsCount < 1) return;
    for (const auto& stat : m_stats) stat->PlayGainApplied();
    PlayerActions::IncreaseCharacterLevel(hero->DBID);
}

// ---- Resetting the levels

bool ArsenalCharacterStatsTab::IsCanResetProgress() const {
    // A level still to be taken or any die with a value blocks the reset, as does level 1, where
    // there is nothing to give back. The button's visibility, the click and the confirmed reset
    // all use this check.
    const auto* const hero = OwnHero();
    return hero && IsPremiumCharacter(hero->Type) && hero->CanIncreaseParamsCount < 1 && hero->Level() != 1 &&
           !m_stats.Exists([&](const auto& stat) { return HeroStats::GetDie(*hero, stat->Slot()) != 0; });
}

void ArsenalCharacterStatsTab::OnResetProgressClick() {
    if (!IsCanResetProgress()) return;
    // OwnHero can't be null here, since IsCanResetProgress has just tested it.
    const CharacterDesc& hero = *OwnHero();
    const auto reset = [tab = engine::Handle<ArsenalCharacterStatsTab>(*this), id = hero.DBID] {
        UIMessageBoard::Instance().HidePanel();
        // The tab may show another hero by now. Comparing the ID ensures that only the hero named
        // in the message is reset.
        if (!tab || !tab->IsCanResetProgress() || tab->OwnHero()->DBID != id) return;
        PlayerActions::ResetCharacterProgress(id);
    };
    UIMessageBoard::Instance().ShowMessage(
        UIMessageBoardType::ResetProgress,
        {.FirstButtonCallback = reset, .Args = {TextProvider::GetCharacterName(ZR_Core::ICharacterInfo(hero))}});
}

}
