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

/// Why the player can't fight there now. The level is too low for what isn't available.
FLAGS(ArenaLockReason, int32_t, NotAvailableForPlayer = 1, NotPartyLeader = 2, ArenaDisabled = 4,
      InvalidPartyMembersCount = 8, InvalidBattleMode = 16, NoviceLeagueLocked = 32, PenaltyIsActive = 64,
      RatedOnlySolo = 128)

/// A card that the player chooses for his next battle. One is chosen at a time, and each has a button that begins.
class ArenaViewBase : public UIBehaviourBase {
public:
    INNER_ENUM(WinConditionType, int32_t, Drakkars, ControlPoints, Combat)
    struct WinConditionSettings {
        WinConditionType Condition{};
        base::Ref<engine::Sprite> Icon;
        RECORD(WinConditionSettings)
    };

    ActionNative<ArenaViewBase&> EventOnConfirmed; ///< he wants to fight there

    void OnInit() override;
    void OnDeInit() override;

    // ---- What it stands for

    virtual std::string Title() const = 0;
    virtual std::string PreviewPath() const = 0;
    virtual std::string Description() const = 0;
    virtual std::string Duration() const = 0;
    virtual std::string LockMessage() const { return ""; }
    virtual bool IsAvailable() const { return true; }
    virtual BXList<ArenaType> ArenaTypes() const = 0;

    virtual void SetBattleMode(::BattleMode mode);
    ::BattleMode BattleMode() const noexcept { return m_battleMode; }
    /// Shows all of that anew.
    virtual void UpdateInfo();

    // ---- Whether it can be chosen

    ArenaLockReason LockReason() const noexcept { return m_lockReason; }
    bool IsLockedBy(ArenaLockReason reason) const { return HasAnyFlag(m_lockReason, reason); }
    /// Locks the arena for as long as any reason holds.
    void UpdateLock(bool isLocked, ArenaLockReason reason);
    void ForceSelection();
    bool IsSelected() const { return _toggle->IsChecked(); }

    // ---- Its bubbles

    /// Shows it until the player touches anything.
    void ShowHint(const std::string& text);
    void HideContextMenu() { _contextMenuOpener->Hide(); }
    void OnGroupLeaderSelectionIconClick() { _groupLeaderSelectionHintDummy->SetActive(true); }

    const engine::Handle<engine::Toggle>& Toggle() const noexcept { return _toggle; }
    const engine::Handle<engine::SceneObject>& EffectTag() const noexcept { return _effectTag; }
    RECORD(ArenaViewBase)

protected:
    /// "10 min"
    static std::string InMinutes(const std::string& minutes);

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
    engine::Handle<engine::Image> _arenaPreview; // grey while it is locked
    engine::Handle<MaterialDuplicator> _materialDuplicator;
    engine::Handle<ZR_Client::UI::ContextMenu::ContextMenuElasticTextOpener> _contextMenuOpener; // tells more
    Button _playButton, _lockButton;                                                             // one of them is there

    engine::Handle<engine::Image> _lockImage;
    Part _lockDummy;
    engine::Handle<ZRText> _lockText;
    Part _lockHint;
    engine::Handle<ZRText> _lockHintText;
    Part _groupLeaderSelectionDummy, _groupLeaderSelectionHintDummy; // the leader of the group has chosen it
    Part _waitingForGroupDummy;                                      // on the play button, which takes it back
    Part _effectTag;                                                 // where an arrow points at it

    double m_confirmedAt = 0;  // since the start
    int32_t m_confirmedIn = 0; // the frame
    ArenaLockReason m_lockReason{};
    ::BattleMode m_battleMode{};
};

/// A card of one arena, with its rules of today.
class SingleArenaView : public ArenaViewBase {
public:
    /// None only in a week without an arena.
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
    /// Throws KeyNotFoundException for an arena without rules.
    void SetArenaType(::ArenaType arena);
    ::ArenaType ArenaType() const { return m_settings->ArenaType; }
    std::string Duration() const override;
    RECORD(ArenaView)

private:
    engine::Handle<ZR_Client::UI::PlayArenaNotification> m_new;
};

/// The arena of this week. It is there in that mode alone.
class WeeklyArenaView final : public SingleArenaView {
public:
    void OnInit() override;
    int32_t MaxPlayersPerTeam() const { return m_settings ? m_settings->MaxPlayersPerTeam : 0; }
    void SetBattleMode(::BattleMode mode) override;
    void UpdateInfo() override;
    RECORD(WeeklyArenaView)
};

/// Any arena where the player may fight.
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
