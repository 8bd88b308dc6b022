#pragma once

#include "client/avatars/UIAvatar.h"
#include "core/collections/BXDictionary.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/ui/Image.h"
#include "game/battle/Forward.h"
#include "game/battle/session/SessionInfo.h"
#include "game/data/kinds/Metagame.h"
#include "ui/panels/Panel.h"
#include "ui/texts/FontReplacementSettings.h"
#include "ui/texts/ZRText.h"

namespace ZR_Core {
class RewardDesc;
}
class StatisticsSubpanel;

/// A value with its icon.
class StatisticsResourceBehaviour final : public UIBehaviourBase {
public:
    void SetResourceText(std::string text) { m_resourceText->SetText(std::move(text)); }
    /// If false, another icon replaces the value and its icon.
    void SetActive(bool isActive);
    // For rows that colour their values. No row does so yet.
    void SetColors(engine::Color color);
    void SetResourceTextColor(engine::Color color);
    void SetActiveIconColor(engine::Color color);
    void SetInactiveIconColor(engine::Color color);
    RECORD(StatisticsResourceBehaviour)

private:
    engine::Handle<ZRText> m_resourceText;
    engine::Handle<engine::Image> m_inactiveIcon, m_activeIcon;
};

/// A player's row in the tables of a battle: the player and their statistics. Follows the battle while the page is
/// shown.
class ResultContainer final : public UIBehaviourBase {
public:
    /// Raised when the row's like button is clicked.
    ActionNative<ResultContainer&, SessionInfoPlayer&> EventPlayerChangedForLike;

    /// Resources that the tutorial adds to those that the player has found.
    BXDictionary<ResourceType, int32_t> FakeResources;

    /// Throws AssertionException if the page isn't a StatisticsSubpanel.
    void OnInit() override;
    void OnDeInit() override;

    void Configure(SessionInfoPlayer& player);
    /// Removes the player from the row.
    void Reset();
    void RefreshInfo();
    void UpdateLikeButtons();
    void AddFakeReward(const ZR_Core::RewardDesc& reward);
    /// Always false in replays.
    bool IsLocalPlayer() const;
    const base::Ref<SessionInfoPlayer>& SessionInfo() const noexcept { return m_player; }
    void ChangeSpriteInButtonShowLikePanel(base::Ref<engine::Sprite> sprite);
    RECORD(ResultContainer)

private:
    using Cell = engine::Handle<StatisticsResourceBehaviour>;

    void OnAppearStart() override;
    ::StatisticsSubpanel& StatisticsSubpanel() const;
    ZR_Core::Team& OwnTeam() const;
    ZR_Core::Team& OtherTeam() const;

    void ShowIdentity();
    void ShowTrophies();
    void ShowGold();
    void ShowSilver();
    void ShowBattleSilver();
    void ShowLoot();
    void ShowAchievements();
    void ShowState();
    void ShowDetails(bool isShown);

    engine::Handle<UIAvatar> m_playerAvatar;
    engine::Handle<ZRText> m_name, m_level, m_trophiesOnBattleStart;
    engine::Handle<engine::SceneObject> m_detailedStatisticsDummy;
    float m_widthWithoutDetails = 0;
    Cell m_valor, m_gold, m_silver, m_gainedTrophies, m_metascore, m_materials, m_runes, m_kills, m_deaths,
        m_drakkarsBurned;
    engine::Handle<engine::SceneObject> m_unbrokenDrakkarIcon, m_burnedDrakkarIcon;
    engine::Handle<engine::SceneObject> m_disconnectedIcon, m_surrenderedIcon, m_deadIcon;
    float m_width = 0; // with the details
    engine::Handle<engine::SceneObject> m_localPlayerBackground, m_playerInfoButton;
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_btnShowLikePanel;
    engine::Handle<engine::Image> m_spriteButtonLike, m_ringIcon;
    engine::Handle<engine::SceneObject> m_playerTypeGroup, m_playerTypeBot; // joined with a group, or is a bot
    base::Ref<FontReplacementSettings> _premiumFontReplacementSettings;

    base::Ref<SessionInfoPlayer> m_player;
    ViewSubscriptions m_playerSubscriptions;
};
