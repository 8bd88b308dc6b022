#pragma once

#include "client/presentation/utils/MaterialBehaviours.h"
#include "engine/ui/Toggle.h"
#include "game/balance/BalanceRecords.h"
#include "game/data/balance/BattleBalance.h"
#include "game/data/kinds/Metagame.h"
#include "screens/shared/Notifications.h"
#include "ui/context/ContextMenuDetails.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"
#include "ui/touch/Control.h"

/// Why the player can't select the arena now. NotAvailableForPlayer means that their level is too low.
FLAGS(ArenaLockReason, int32_t, NotAvailableForPlayer = 1, NotPartyLeader = 2, ArenaDisabled = 4,
      InvalidPartyMembersCount = 8, InvalidBattleMode = 16, NoviceLeagueLocked = 32, PenaltyIsActive = 64,
      RatedOnlySolo = 128)

/// An arena card in the battle menu. One card is selected at a time, and each has a button that starts the battle.
class ArenaViewBase : public UIBehaviourBase {
public:
    INNER_ENUM(WinConditionType, int32_t, Drakkars, ControlPoints, Combat)
    struct WinConditionSettings {
        WinConditionType Condition{};
        base::Ref<engine::Sprite> Icon;
        RECORD(WinConditionSettings)
    };

    ActionNative<ArenaViewBase&> EventOnConfirmed; ///< the player wants to start a battle in this arena

    void OnInit() override;
    void OnDeInit() override;

    // ---- Content

    virtual std::string Title() const = 0;
    virtual std::string PreviewPath() const = 0;
    virtual std::string Description() const = 0;
    virtual std::string Duration() const = 0;
    virtual std::string LockMessage() const { return ""; }
    virtual bool IsAvailable() const { return true; }
    virtual BXList<ArenaType> ArenaTypes() const = 0;

    virtual void SetBattleMode(::BattleMode mode);
    ::BattleMode BattleMode() const noexcept { return m_battleMode; }
    /// Refreshes the title, picture, description and win condition.
    virtual void UpdateInfo();

    // ---- Selection and locks

    ArenaLockReason LockReason() const noexcept { return m_lockReason; }
    bool IsLockedBy(ArenaLockReason reason) const { return HasAnyFlag(m_lockReason, reason); }
    /// Adds or removes a lock reason. The arena is locked while there is at least one.
    void UpdateLock(bool isLocked, ArenaLockReason reason);
    void ForceSelection();
    bool IsSelected() const { return _toggle->IsChecked(); }

    // ---- Hints

    /// Shows a hint until the player touches the screen.
    void ShowHint(const std::string& text);
    void HideContextMenu() { _contextMenuOpener->Hide(); }
    void OnGroupLeaderSelectionIconClick() { _groupLeaderSelectionHintDummy->SetActive(true); }

    const engine::Handle<engine::Toggle>& Toggle() const noexcept { return _toggle; }
    const engine::Handle<engine::SceneObject>& EffectTag() const noexcept { return _effectTag; }
    RECORD(ArenaViewBase)

protected:
    /// "10 min"
    static std::string FormatMinutes(const std::string& minutes);

private:
    using Button = engine::Handle<BX::Core::Engine::UILegacy::Control>;
    using Part = engine::Handle<engine::SceneObject>;

    void Choose();
    void UpdateLockView();
    void UpdateWinCondition();
    void HideHints();
    void OnLockClick();
    void OnPlayClick();

    engine::Handle<ZRText> _arenaTitle, _durationLabel, _arenaWinConditionLabel;
    engine::Handle<engine::Image> _arenaWinConditionIcon;
    BXList<WinConditionSettings> _arenaWinConditionLabelSettings;
    engine::Handle<engine::Toggle> _toggle;
    engine::Handle<engine::Image> _arenaPreview; // grey while the arena is locked
    engine::Handle<MaterialDuplicator> _materialDuplicator;
    engine::Handle<ZR_Client::UI::ContextMenu::ContextMenuElasticTextOpener> _contextMenuOpener; // shows details
    Button _playButton, _lockButton;                                                             // one is visible

    engine::Handle<engine::Image> _lockImage;
    Part _lockDummy; // behind _lockText, which shows the required level
    engine::Handle<ZRText> _lockText;
    Part _lockHint;
    engine::Handle<ZRText> _lockHintText;
    Part _groupLeaderSelectionDummy, _groupLeaderSelectionHintDummy; // the group leader has selected this arena
    Part _waitingForGroupDummy; // covers the play button while the player is ready for the group's battle
    Part _effectTag;            // where the tutorial arrow points

    // When EventOnConfirmed was last raised. Used to ignore the second click of a double click.
    double m_confirmationTime = 0;   // engine::Time::SinceStart()
    int32_t m_confirmationFrame = 0; // engine::Time::Frame()
    ArenaLockReason m_lockReason{};
    ::BattleMode m_battleMode{};
};

/// A card for one arena, with its current rules.
class SingleArenaView : public ArenaViewBase {
public:
    /// Only null for a WeeklyArenaView, in a week without an arena.
    const ZR_Core::BalanceRecord<ZR_Core::BattleSettingsDesc>& BattleSettingsDesc() const noexcept {
        return m_settings;
    }

    std::string Title() const override;
    std::string PreviewPath() const override;
    std::string Description() const override;
    std::string Duration() const override;
    std::string LockMessage() const override;
    bool IsAvailable() const override;
    BXList<::ArenaType> ArenaTypes() const override;
    RECORD(SingleArenaView)

protected:
    ZR_Core::BalanceRecord<ZR_Core::BattleSettingsDesc> m_settings;
};

class ArenaView final : public SingleArenaView {
public:
    /// Throws KeyNotFoundException if the arena has no settings.
    void SetArenaType(::ArenaType arena);
    ::ArenaType ArenaType() const { return m_settings->ArenaType; }
    std::string Duration() const override;
    RECORD(ArenaView)

private:
    engine::Handle<ZR_Client::UI::PlayArenaNotification> m_new;
};

/// The arena of this week. Only shown in the weekly mode.
class WeeklyArenaView final : public SingleArenaView {
public:
    void OnInit() override;
    int32_t MaxPlayersPerTeam() const { return m_settings ? m_settings->MaxPlayersPerTeam : 0; }
    void SetBattleMode(::BattleMode mode) override;
    void UpdateInfo() override;
    RECORD(WeeklyArenaView)
};

/// A random arena out of those that are available.
class RandomArenaView final : public ArenaViewBase {
public:
    void OnInit() override;

    std::string Title() const override;
    std::string PreviewPath() const override;
    std::string Description() const override;
    std::string Duration() const override;
    BXList<ArenaType> ArenaTypes() const override;
    void SetBattleMode(::BattleMode mode) override;
    RECORD(RandomArenaView)
};
