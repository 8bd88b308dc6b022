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

/// What a battle has brought the player. It becomes his when the screen hides; the host has booked it before.
class BattleResultsPanel final : public ZROverlayPanel, public IBattleResultsPanel {
public:
    using Reward = ZR_Core::PlayerBattleRewardDesc;
    using Valor = BXDictionary<int32_t, ZR_Core::CharacterValorChangeData>; ///< by hero

    void OnDeInit() override;
    void Show() override;
    void Hide() override;

    /// Called once it is shown.
    void SetBattleResultParams(const Reward& result, bool showRaidRewards) override;
    void OnCloseButtonClick();
    void OnRatedButtonClick();
    // While a menu is open, the screen takes no touches.
    void PopupShowed() { m_menuShade->SetActive(true); }
    void PopupHide() { m_menuShade->SetActive(false); }

    /// Trophies, valor and medals don't count.
    static bool IsRewardEmpty(const Reward& reward);
    static bool IsBattleRewardEmpty(const ZR_Core::BattleRewardDesc& reward);
    /// Whether his valor has grown, and he isn't at the end of all levels.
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
    void ShowHeldByShip();
    /// What he has to look forward to.
    struct Prospect {
        std::string Picture, Text;
    };
    std::optional<Prospect> NextProspect() const;
    /// What has opened with the battle. Empty when nothing has.
    std::string Opened() const;
    /// Where heroes stand who have grown in the battle, or in the raid.
    struct HeroesPlace {
        const Object &Root, &Content;
        const Area& Viewport;
        const Object& UpgradeDrakkar; ///< when the ship held one
    };
    /// False when nobody has grown.
    bool ShowHeroes(const HeroesPlace& place, const BXDictionary<int32_t, base::Ref<ZR_Core::CharacterDesc>>& heroes,
                    const Valor& earned, const Valor& burnt);
    void DisplayCharacterProgress(const HeroesPlace& place, const Valor& valor, const Valor& burnt);
    void Align(const ScrollView& view);

    Task<> PlayAnimations(Token token);
    Task<> PlayCharacters(Token token);

    void ApplyReward();
    /// Books it, once. None when there is nothing.
    std::optional<Reward> TakeReward();
    void FlyToHeader(const ZR_Core::BattleRewardDesc& reward) const;
    void FlyNumber(const base::Ref<FlyTextReward>& number, const Object& from, int32_t value) const;

    // ---- The player

    engine::Handle<engine::CanvasGroup> m_window;                   // nobody sees it before it is filled
    Object m_menuShade;                                             // over all else: whoever touches it closes the menu
    engine::Handle<ZRText> _blessingText, _blessingNotReceivedText; // whether he has got the premium bonus
    engine::Handle<ValorProgressAnimationController> _valorProgressAnimationController;
    engine::Handle<TrophiesProgressAnimationController> _trophiesProgressAnimationController;
    Object m_toRated;            // to battles that bring trophies, when this one couldn't
    Area _battleAndRaidViewport; // heroes below it wait

    // ---- The battle

    engine::Handle<ZRText> _isWonLabel;
    BXList<Object> m_victoryLook, m_defeatLook, m_drawLook; // one of them
    Object _noProgressAndRewardLabel;
    Object m_noLoot;                   // beside heroes who have grown
    engine::Handle<ZRText> m_lootNote; // what others have added to it, or taken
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

    // ---- The raid that went with it

    BXList<Object> _raidSceneObjects;
    engine::Handle<ZRText> _isRandWonLabel;
    engine::Handle<ZRText> _notEnoughtCharactersLabel; // why there was none
    Object _raidRewardRoot, _raidRewardHolder;
    ScrollView _raidScrollRect;
    Object _raidInfoButton;
    engine::Handle<ZR_Client::UI::ContextMenu::ContextMenuOpenerRaidReward> _contextMenuOpenerRaidReward;
    Object _raidCharactersRoot, _raidCharacterContent;
    Area _raidCharactersViewport;
    ScrollView _raidCharacterScrollRect;
    MenuOpener _contextMenuUpgradeRaidDrakkar;
    Object _contextMenuUpgradeRaidDrakkarRoot;

    // ---- The line below

    Object m_nextReward; // of his league
    engine::Handle<engine::Image> m_nextRewardPicture;
    engine::Handle<ZRText> m_nextRewardText;
    engine::Handle<ZRText> m_heldByShip; // beside it

    // ---- What moves

    Object _collectButton, _okButton;                                 // one of them
    float _delayBeforeAllAnimations = 0, _delatBetweenAnimations = 0; // seconds
    SoundItem _upSoundItem;
    base::Ref<FlyTextReward> _flyTextRewardValor, _flyTextRewardTrophyPositive, _flyTextRewardTrophyNegative,
        _flyTextRewardGold, _flyTextRewardSilver;
    Object _goldRewardPoint, _silverRewardPoint;

    std::optional<Reward> PlayerBattleRewardDesc; // until it is the player's
    BXList<engine::Handle<BattleResultsCharacter>> _charactersForAnimation;
    Subscriptions m_shown;
};
