#pragma once

#include "app/effects/FlyTextEffects.h"
#include "app/sound/SoundItem.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/ScrollView.h"
#include "screens/results/BattleResultsCharacter.h"
#include "screens/results/TrophiesProgressAnimationController.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/VillagePanel.h"
#include "screens/shared/rewards/UIRewardItem.h"
#include "ui/context/ContextMenuDetails.h"

/// The rewards of a battle. They are added to the displayed values when the panel closes; the host has already recorded
/// them.
class BattleResultsPanel final : public ZROverlayPanel, public IBattleResultsPanel {
public:
    using Reward = ZR_Core::PlayerBattleRewardDesc;
    using Valor = BXDictionary<int32_t, ZR_Core::CharacterValorChangeData>; ///< by character ID

    void OnDeInit() override;
    void Show() override;
    void Hide() override;

    /// Called when the panel is shown.
    void SetBattleResultParams(const Reward& result, bool showRaidRewards) override;
    void OnCloseButtonClick();
    void OnRatedButtonClick();
    // Blocks all touches on the panel while a menu is open.
    void PopupShowed() { m_menuShade->SetActive(true); }
    void PopupHide() { m_menuShade->SetActive(false); }

    /// Ignores trophies, valor, fame and medals.
    static bool IsRewardEmpty(const Reward& reward);
    static bool IsBattleRewardEmpty(const ZR_Core::BattleRewardDesc& reward);
    /// True if the character has earned valor, even if all of it was lost because of the ship's level limit, and hasn't
    /// reached the maximum level.
    static bool IsCharacterShouldBeDisplayed(const ZR_Core::CharacterDesc& character,
                                             const ZR_Core::CharacterValorChangeData& change);
    static bool ContainsCharactersToDisaply(const BXDictionary<int32_t, base::Ref<ZR_Core::CharacterDesc>>& characters,
                                            const Valor& valor);
    RECORD(BattleResultsPanel)

private:
    using Object = engine::Handle<engine::SceneObject>;
    using Area = engine::Handle<engine::Rectangle>;
    using Token = base::CancellationToken;
    template <class T = void> using Task = Duskel::Async::Task<T>;
    using ScrollView = engine::Handle<engine::ScrollView>;
    using MenuOpener = engine::Handle<ZR_Client::UI::ContextMenu::ContextMenuUpgradeDrakkar>;

    void OnTick() override;

    void ShowPlayer();
    void ShowTrophies();
    void ShowBattle();
    void ShowRaid(bool isShown);
    void ShowNextReward();
    void ShowShipLevelLimit();
    /// The next goal that the player can look forward to.
    struct NextGoal {
        std::string Picture, Text;
    };
    std::optional<NextGoal> GetNextGoal() const;
    /// Returns a text about what the battle has unlocked. Empty if there is nothing.
    std::string GetUnlockedText() const;
    /// The list of characters that have gained valor in the battle or in the raid.
    struct HeroListView {
        const Object &Root, &Content;
        const Area& Viewport;
        const Object& UpgradeDrakkar; ///< shown if the ship's level has limited a character
    };
    /// `burnt` is the valor that was lost because of the ship's level limit. Returns false if there are no characters
    /// to show.
    bool ShowHeroes(const HeroListView& list, const BXDictionary<int32_t, base::Ref<ZR_Core::CharacterDesc>>& heroes,
                    const Valor& earned, const Valor& burnt);
    void DisplayCharacterProgress(const HeroListView& list, const Valor& valor, const Valor& burnt);
    void CenterContent(const ScrollView& view);

    Task<> PlayAnimations(Token token);
    Task<> PlayCharacters(Token token);

    /// Claims the reward and lets it fly to the header.
    void ApplyReward();
    /// Adds the reward to the displayed values and returns it. Nullopt if there is none or it was already claimed.
    std::optional<Reward> ClaimReward();
    void FlyToHeader(const ZR_Core::BattleRewardDesc& reward) const;
    void FlyNumber(const base::Ref<FlyTextReward>& number, const Object& from, int32_t value) const;

    // ---- Player

    engine::Handle<engine::CanvasGroup> m_window;                   // invisible until it is filled
    Object m_menuShade;                                             // above everything else; a touch closes the menu
    engine::Handle<ZRText> _blessingText, _blessingNotReceivedText; // shown with and without the premium bonus
    engine::Handle<ValorProgressAnimationController> _valorProgressAnimationController; // shows fame, not valor
    engine::Handle<TrophiesProgressAnimationController> _trophiesProgressAnimationController;
    Object m_toRated;            // leads to rated battles if this battle couldn't bring trophies
    Area _battleAndRaidViewport; // characters outside of it aren't animated yet

    // ---- The battle

    engine::Handle<ZRText> _isWonLabel;
    BXList<Object> m_victoryLook, m_defeatLook, m_drawLook; // one of them is visible
    Object _noProgressAndRewardLabel;
    Object m_noLoot;                   // shown if there is no loot, but characters have gained valor
    engine::Handle<ZRText> m_lootNote; // how the result has changed the loot
    Object _medalRoot;
    engine::Handle<ZRText> _medalCount;
    base::Ref<UIRewardItem> _rewardItemTemplate;
    Object _rewardRoot, _rewardHolder;
    Area _rewardContent;
    ScrollView _rewardScrollRect;
    engine::Handle<ZR_Client::UI::ContextMenu::ContextMenuOpenerBattleReward> _contextMenuOpenerBattleReward;
    base::Ref<BattleResultsCharacter> _characterTemplate;
    Object _charactersRoot, _characterContent;
    Area _charactersViewport;
    ScrollView _characterScrollRect;
    MenuOpener _contextMenuUpgradeDrakkar;
    Object _contextMenuUpgradeDrakkarRoot;

    // ---- Raid

    BXList<Object> _raidSceneObjects;
    engine::Handle<ZRText> _isRandWonLabel;            // the result of the raid
    engine::Handle<ZRText> _notEnoughtCharactersLabel; // why there was no raid
    Object _raidRewardRoot, _raidRewardHolder;
    ScrollView _raidScrollRect;
    Object _raidInfoButton;
    engine::Handle<ZR_Client::UI::ContextMenu::ContextMenuOpenerRaidReward> _contextMenuOpenerRaidReward;
    Object _raidCharactersRoot, _raidCharacterContent;
    Area _raidCharactersViewport;
    ScrollView _raidCharacterScrollRect;
    MenuOpener _contextMenuUpgradeRaidDrakkar;
    Object _contextMenuUpgradeRaidDrakkarRoot;

    // ---- Bottom row

    Object m_nextReward; // the player's next goal
    engine::Handle<engine::Image> m_nextRewardPicture;
    engine::Handle<ZRText> m_nextRewardText;
    engine::Handle<ZRText> m_heldByShip; // shown if the ship's level holds characters back

    // ---- Buttons and animations

    Object _collectButton, _okButton;                                 // one of them is visible
    float _delayBeforeAllAnimations = 0, _delatBetweenAnimations = 0; // seconds
    SoundItem _upSoundItem;
    base::Ref<FlyTextReward> _flyTextRewardValor, _flyTextRewardTrophyPositive, _flyTextRewardTrophyNegative,
        _flyTextRewardGold, _flyTextRewardSilver;
    Object _goldRewardPoint, _silverRewardPoint;

    std::optional<Reward> PlayerBattleRewardDesc; // until it is claimed
    BXList<engine::Handle<BattleResultsCharacter>> _charactersForAnimation;
    Subscriptions m_shownSubscriptions;
};
