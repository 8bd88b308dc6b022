/*
 * Shows how much valor a battle brought, as stacked bars that fill level by level, for the
 * player's account and for a character. SetInfo comes first: it stores the amounts, creates the
 * level chain in _data and draws the state before the battle. PlayAnimationAsync then works on
 * that chain, so it and HasAnimation need an earlier SetInfo. While the bars fill, level changes
 * arrive in OnLevelChanged, where the two derived classes differ: an account goes on until its
 * last level, while a character can also be stopped by the level of the ship.
 */
#include "screens/results/ValorProgressAnimationControllers.h"

#include "app/texts/Numbers.h"
#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "base/Rounding.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "game/data/records/CharacterRecords.h"
#include "screens/results/LevelLook.h"

using ZR_Client::Utils::StringUtils;

DESCRIBE(ValorProgressAnimationControllerBase, Base<UIBehaviourBase>, CurrentLevelText, NextLevelText, ProgressText,
         CurrentLevelImage, NextLevelImage, CurrentValorSlider, PreBattleValorSlider, PremiumValorSlider, LevelUpEffect,
         AnimationDuration)
DESCRIBE(ValorProgressAnimationController, Base<ValorProgressAnimationControllerBase>, ProgressLabelText)
DESCRIBE(CharacterValorProgressAnimationController, Base<ValorProgressAnimationControllerBase>,
         _maxCharacterProgressObject, _levelUpEffectNext, _dice, _deltaValor)

template <class T> static std::optional<int32_t> GetLevelNumber(const T* level) {
    // No record means no number, and ShowLevels hides the next level for an empty value.
    return level ? std::optional(level->Level) : std::nullopt;
}

// ---- Base class

void ValorProgressAnimationControllerBase::OnInit() { ColorSettings = &UIManager::Instance().ColorSettings(); }

void ValorProgressAnimationControllerBase::SetInfo(int32_t beforeBattle, int32_t receivedValor,
                                                   int32_t premiumBonusValor) {
    BeforeBattle = beforeBattle;
    ReceivedValor = receivedValor;
    PremiumBonusValor = premiumBonusValor;
}

void ValorProgressAnimationControllerBase::SetAllSlider(float value) {
    for (const auto& bar : {CurrentValorSlider, PreBattleValorSlider, PremiumValorSlider}) bar->SetValue(value);
}

Duskel::Async::Task<> ValorProgressAnimationControllerBase::Play(SliderProgressUtils::Chain data, Token token) {
    const int32_t total = TotalValor();
    // There is nothing to animate, and the division by total below needs a value other than zero.
    if (total == 0) co_return;
    const auto add = [&, this](const SliderProgressUtils::Bar& bar, int32_t valor) {
        return SliderProgressUtils::ProcessProgressAnimation(
            bar, data, ProgressText, valor, AnimationDuration * float(valor) / float(total),
            [this](IProgressDataBase&, bool) {
                OnLevelChanged();
                return Task<>();
            },
            token);
    };
    co_await add(PreBattleValorSlider, ReceivedValor); // in spite of its name, the bar for the received valor
    // A cancellation by this point ends the task with an exception, so the second bar doesn't
    // start.
    token.ThrowIfCancellationRequested();
    co_await add(PremiumValorSlider, PremiumBonusValor);
}

void ValorProgressAnimationControllerBase::ShowLevels(int32_t current, std::optional<int32_t> next) {
    CurrentLevelText->SetText(base::ToText(current));
    NextLevelText->GetObject().SetActive(next.has_value());
    NextLevelImage->GetObject().SetActive(next.has_value());
    if (next) NextLevelText->SetText(base::ToText(*next));
}

void ValorProgressAnimationControllerBase::ShowNewLevel(const IProgressDataBase& data, int32_t current,
                                                        std::optional<int32_t> next) {
    SliderProgressUtils::UpdateProgressView(*ProgressText, 0, data.LevelRange());
    LevelLook::SetColor(ColorSettings->LevelUpColor(), {CurrentLevelText}, {CurrentLevelImage});
    LevelLook::Replay(*LevelUpEffect);
    // The bar starts empty for the new level. All three sliders go to 0, because even the valor
    // from before the battle belongs to the level just finished.
    SetAllSlider(0);
    ShowLevels(current, next);
}

// ---- Player, whose fame is called "valor" here

void ValorProgressAnimationController::SetInfo(int32_t beforeBattle, int32_t receivedValor, int32_t premiumBonusValor) {
    SetLabelText(receivedValor, premiumBonusValor);
    ValorProgressAnimationControllerBase::SetInfo(beforeBattle, receivedValor, premiumBonusValor);
    // Undoes the level-up color that ShowNewLevel may have left from an earlier animation.
    LevelLook::SetColor(LevelLook::White, {CurrentLevelText}, {CurrentLevelImage});
    LevelUpEffect->SetActive(false);
    _data = base::Make<PlayerValorProgress>(Balance().GetPlayerLevelDescByPoints(beforeBattle), beforeBattle);
    ShowCurrentValor();
}

/// Shows the premium bonus only if there is one. So far there never is, because premium time doesn't increase the
/// player's fame.
void ValorProgressAnimationController::SetLabelText(int32_t receivedValor, int32_t premiumBonusValor) {
    const engine::Color color =
        receivedValor > 0 ? ColorSettings->ProgressValorColor() : ColorSettings->InactiveRewardColor();
    std::string text = StringExt::Translate("lblAccountProgress") + ": " +
                       LevelLook::AddColorTag(color, Numbers::FormatGrouped(receivedValor));
    if (premiumBonusValor > 0)
        text += " " + LevelLook::AddColorTag(ColorSettings->PremiumProgressValorColor(),
                                             base::Format("(+{0})", Numbers::FormatGrouped(premiumBonusValor)));
    ProgressLabelText->SetText(std::move(text));
}

void ValorProgressAnimationController::ShowCurrentValor() {
    // All bars start at the same point. Play then moves the two rear ones, and the front one keeps
    // marking the valor before the battle.
    SetAllSlider(_data->GetLevelProgress(_data->CurrentValue()));
    UpdateDataInfo(*_data->Current(), _data->Next().Get());
    // On the last level there is no range left to fill, so the text is the total instead of the
    // progress within the level.
    if (_data->CanUpgrade())
        SliderProgressUtils::UpdateProgressView(*ProgressText, _data->CurrentLevelValue(), _data->LevelRange());
    else
        ShowValor(_data->CurrentValue());
}
void ValorProgressAnimationController::ShowValor(int32_t valor) {
    ProgressText->SetText(StringUtils::FormatNumberByDigitNumber3(valor));
}
void ValorProgressAnimationController::UpdateDataInfo(const ZR_Core::PlayerLevelDesc& current,
                                                      const ZR_Core::PlayerLevelDesc* next) {
    ShowLevels(current.Level, GetLevelNumber(next));
}

Duskel::Async::Task<> ValorProgressAnimationController::PlayAnimationAsync(Token token) {
    const int32_t end = BeforeBattle + TotalValor();
    if (_data->CanUpgrade()) {
        co_await Play(_data, token);
        // Asked again, because Play may have moved _data up to the last level. If so, the total
        // has to replace the progress within the level.
        if (_data->CanUpgrade()) co_return;
        _data->SetCurrentValue(end); // the player has reached the last level
        ShowCurrentValor();
    } else {
        // On the last level just the number counts up, and the bars stay as they are. From 1000 to
        // 1400, a progress of 0.25 shows 1100. The interpolation uses double, because float can't
        // represent every int32_t above 16,777,216.
        const auto count = [=, this, from = BeforeBattle](float progress) {
            ShowValor(base::Rounded(std::lerp(double(from), double(end), double(progress))));
        };
        co_await SliderProgressUtils::AnimationAction(count, AnimationDuration, token);
    }
}

void ValorProgressAnimationController::OnLevelChanged() {
    // Nothing is drawn for the last level here: PlayAnimationAsync does that itself once Play has
    // finished.
    if (_data->CanUpgrade()) ShowNewLevel(*_data, _data->Current()->Level, GetLevelNumber(_data->Next().Get()));
}

// ---- Character

void CharacterValorProgressAnimationController::SetInfo(int32_t currentValor, int32_t receivedValor,
                                                        int32_t premiumBonusValor,
                                                        base::Ref<ZR_Core::CharacterDesc> character,
                                                        engine::Handle<engine::SceneObject> needUpgradeDrakkar) {
    _characterDesc = std::move(character);
    _needUpgradeDrakkar = std::move(needUpgradeDrakkar);
    // Works back to the valor before the battle: 1500 now, with 300 received and 100 premium,
    // gives 1100. The result can't go below 0. This calls the SetInfo of the base class, which
    // just stores the three values.
    SetInfo(std::max(0, currentValor - receivedValor - premiumBonusValor), receivedValor, premiumBonusValor);
    const int32_t keptValor = _characterDesc->Valor - BeforeBattle; // the ship's level may have limited it
    // With 1100 before the battle and 1250 now, the character has kept 150 of 400, and the label
    // shows 150. If nothing was kept, it shows all 400, but in the inactive color.
    if (TotalValor() > 0) _deltaValor->SetText(StringUtils::ToSignedString(keptValor > 0 ? keptValor : TotalValor()));
    if (keptValor <= 0) _deltaValor->SetStyleColor(ColorSettings->InactiveRewardColor());
    for (const auto& object : {_maxCharacterProgressObject, LevelUpEffect, _levelUpEffectNext})
        object->SetActive(false);
    UpdateDice();

    const auto paint = [this](engine::Color color) {
        LevelLook::SetColor(color, {CurrentLevelText, NextLevelText, ProgressText},
                            {CurrentLevelImage, NextLevelImage});
    };
    const int32_t shipLimit = CharacterValorProgress::MaxLevel();
    const auto level = Balance().GetCharacterLevelDescByValor(BeforeBattle);
    // Below the limit, the chain starts at the character's real level and valor, for example at
    // level 7 with a limit of 10.
    if (level->Level < shipLimit) {
        _data = base::Make<CharacterValorProgress>(level, BeforeBattle);
        paint(LevelLook::White);
        return ShowCurrentValor();
    }
    // The character is at the ship's level limit or above it. So the bar is full: the end of the previous level.
    _data = base::Make<CharacterValorProgress>(Balance().GetCharacterLevelDescOrDefault(level->Level - 1),
                                               level->NeededValor);
    paint(ColorSettings->CharacterValorProgressCapColor());
    // This has to run before ToNextLevel, while _data still stands at the end of the previous
    // level. For a character of level 10, it draws the full bar of level 9; then _data moves on,
    // and the labels change to 10 and its next level. ShowShipLevelLimit comes last, because
    // ShowCurrentValor writes the progress text that it replaces.
    ShowCurrentValor();
    _data->ToNextLevel();
    UpdateDataInfo(*_data); // the level that the character had in the battle
    ShowShipLevelLimit();   // a larger ship would help: characters at the highest limit aren't in the results
}

void CharacterValorProgressAnimationController::ShowShipLevelLimit() {
    ProgressText->SetText(StringExt::Translate("lbl_ship_too_small"));
    _maxCharacterProgressObject->SetActive(true);
    _needUpgradeDrakkar->SetActive(true);
}

void CharacterValorProgressAnimationController::UpdateDice() {
    _dice->SetActive(_characterDesc->CanIncreaseParamsCount != 0);
}
void CharacterValorProgressAnimationController::UpdateDataInfo(const CharacterValorProgress& data) {
    ShowLevels(data.Current()->Level, GetLevelNumber(data.Next().Get()));
}
void CharacterValorProgressAnimationController::ShowCurrentValor() {
    UpdateDataInfo(*_data);
    SliderProgressUtils::UpdateProgressView(*ProgressText, _data->CurrentLevelValue(), _data->LevelRange());
    SetAllSlider(_data->GetLevelProgress(_data->CurrentValue()));
}

// Tells three cases apart: another level can be filled, the last level has been reached, or there
// is a next level but the ship doesn't allow it yet. The dice are refreshed in all of them.
void CharacterValorProgressAnimationController::OnLevelChanged() {
    UpdateDice();
    if (_data->CanUpgrade()) return ShowNewLevel(*_data, _data->Current()->Level, GetLevelNumber(_data->Next().Get()));
    const engine::Color levelUp = ColorSettings->LevelUpColor(), cap = ColorSettings->CharacterValorProgressCapColor();
    if (!_data->Next()) { // there are no more levels
        // The labels aren't updated here, so they still show the step just finished, such as 29
        // and 30. The level reached is therefore the right one. It gets the color and the effect,
        // while the left one goes back to white.
        LevelLook::SetColor(levelUp, {NextLevelText}, {NextLevelImage});
        LevelLook::SetColor(LevelLook::White, {CurrentLevelText}, {CurrentLevelImage});
        return LevelLook::Replay(*_levelUpEffectNext);
    }
    // There is a next level, so the labels move on and the level reached is now the left one. The
    // cap color marks the next level and the text, because the ship holds the character back.
    UpdateDataInfo(*_data);
    LevelLook::SetColor(levelUp, {CurrentLevelText}, {CurrentLevelImage});
    LevelLook::SetColor(cap, {NextLevelText, ProgressText}, {NextLevelImage});
    LevelLook::Replay(*LevelUpEffect);
    ShowShipLevelLimit();
}
