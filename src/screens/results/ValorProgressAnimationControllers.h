#pragma once

#include "engine/ui/Image.h"
#include "screens/results/ProgressChains.h"
#include "screens/results/SliderProgressUtils.h"

namespace ZR_Client::UI::Common {
class ColorSettings;
}
namespace ZR_Core {
struct CharacterDesc;
}

/// Fills a valor progress bar, starting at the value before the battle: first with the received valor, then with the
/// premium bonus.
class ValorProgressAnimationControllerBase : public UIBehaviourBase {
public:
    using Token = base::CancellationToken;
    template <class T = void> using Task = SliderProgressUtils::Task<T>;

    void OnInit() override;
    virtual void SetInfo(int32_t beforeBattle, int32_t receivedValor, int32_t premiumBonusValor);
    virtual Task<> PlayAnimationAsync(Token token) = 0;
    void SetAllSlider(float value);
    RECORD(ValorProgressAnimationControllerBase)

protected:
    Task<> Play(SliderProgressUtils::Chain data, Token token);
    virtual void OnLevelChanged() = 0;
    int32_t TotalValor() const { return ReceivedValor + PremiumBonusValor; }
    /// Hides the next level if there is none.
    void ShowLevels(int32_t current, std::optional<int32_t> next);
    void ShowNewLevel(const IProgressDataBase& data, int32_t current, std::optional<int32_t> next);

    engine::Handle<ZRText> CurrentLevelText, NextLevelText, ProgressText;
    engine::Handle<engine::Image> CurrentLevelImage, NextLevelImage;
    // Bars on top of each other, the first one in front. The first two names are misleading.
    SliderProgressUtils::Bar CurrentValorSlider;   // the valor before the battle
    SliderProgressUtils::Bar PreBattleValorSlider; // plus the received valor
    SliderProgressUtils::Bar PremiumValorSlider;   // plus the received valor and the premium bonus
    engine::Handle<engine::SceneObject> LevelUpEffect;
    float AnimationDuration = 2; // seconds

    const ZR_Client::UI::Common::ColorSettings* ColorSettings = nullptr;
    int32_t BeforeBattle = 0, ReceivedValor = 0, PremiumBonusValor = 0;
};

/// The progress of the player's account. Here, "valor" in the names means fame.
class ValorProgressAnimationController final : public ValorProgressAnimationControllerBase {
public:
    void SetInfo(int32_t beforeBattle, int32_t receivedValor, int32_t premiumBonusValor) override;
    Task<> PlayAnimationAsync(Token token) override;
    void SetLabelText(int32_t receivedValor, int32_t premiumBonusValor);
    void UpdateDataInfo(const ZR_Core::PlayerLevelDesc& current, const ZR_Core::PlayerLevelDesc* next);
    RECORD(ValorProgressAnimationController)

private:
    void ShowCurrentValor();
    void ShowValor(int32_t valor);
    void OnLevelChanged() override;

    engine::Handle<ZRText> ProgressLabelText;
    base::Ref<PlayerValorProgress> _data;
};

/// The progress of a character. The ship limits its level until the player upgrades the ship.
class CharacterValorProgressAnimationController final : public ValorProgressAnimationControllerBase {
public:
    using ValorProgressAnimationControllerBase::SetInfo;
    /// `currentValor` includes the valor of this battle, even what the character has lost because of the ship's level.
    /// `needUpgradeDrakkar` is shown if the ship's level limits the character.
    void SetInfo(int32_t currentValor, int32_t receivedValor, int32_t premiumBonusValor,
                 base::Ref<ZR_Core::CharacterDesc> character, engine::Handle<engine::SceneObject> needUpgradeDrakkar);
    Task<> PlayAnimationAsync(Token token) override { return Play(_data, std::move(token)); }
    bool HasAnimation() const { return _data->CanUpgrade(); }
    /// Shows the dice if there are any to throw for the character.
    void UpdateDice();
    void UpdateDataInfo(const CharacterValorProgress& data);
    RECORD(CharacterValorProgressAnimationController)

private:
    void ShowCurrentValor();
    void ShowShipLevelLimit(); ///< replaces the progress text
    void OnLevelChanged() override;

    engine::Handle<engine::SceneObject> _maxCharacterProgressObject, _levelUpEffectNext, _dice;
    engine::Handle<ZRText> _deltaValor;

    base::Ref<CharacterValorProgress> _data;
    base::Ref<ZR_Core::CharacterDesc> _characterDesc;
    engine::Handle<engine::SceneObject> _needUpgradeDrakkar;
};
