#pragma once

#include "app/singletons/SingletonSceneObjectManual.h"
#include "core/collections/BXList.h"
#include "core/threading/DdMonitor.h"
#include "logging/Logger.h"
#include "net/core/MPLogger.h"

#include <map>

namespace BX::Network::Engine {

/// Decides which lines about messages appear in the log, by their kind and by the message's class. "Trap" means that a
/// line isn't shown. The initial settings come from the template; changes by developers last until the program ends.
/// May be called from any thread.
class MPLogFilter : public Core::Engine::SingletonSceneObjectManual<MPLogFilter>, public IMPLogFilter {
public:
    using LogType = Core::LogType;

    /// The settings of one class.
    struct CmdDescSettings {
        std::string CommandName;
        bool Visible = true; ///< changes with Enabled, but has no effect
        bool Enabled = true; ///< if false, only warnings and errors can be shown
        bool EnabledCmdReceived = true, EnabledCmdSended = true, EnabledCmdOther = true;
        RECORD(CmdDescSettings)
    };

    bool Enabled = true; ///< if false, no lines are shown at all
    bool EnabledInfo = false;
    bool ShowAllWarnings = true, ShowAllErrors = true;

    // ---- Checks

    bool IsTrapCmdExecute(LogType level, const CmdDesc& message) { return IsTrapOther(level, message); }
    bool IsTrapCmdHandle(LogType level, const CmdDesc& message) override { return IsTrapOther(level, message); }
    bool IsTrapCmdValidate(LogType level, const CmdDesc& message) { return IsTrapOther(level, message); }
    bool IsTrapCmdReceived(const CmdDesc& message) override;
    bool IsTrapCmdSended(const CmdDesc& message) override;
    /// Called after NeedShowAllErrorsOrWarnings has returned false. Then only LogType::Info can still be shown.
    bool IsTrapInfoMessages(LogType level) const { return level != LogType::Info || !EnabledInfo; }
    bool NeedShowAllErrorsOrWarnings(LogType level) const;

    // ---- Settings for developers

    /// The settings of a class. If there are none yet, everything is shown.
    CmdDescSettings& GetSettings(const NetMessageTypeInfo& type);
    /// Returns null if no message has this name.
    static const NetMessageTypeInfo* GetTypeByCommandName(std::string_view name);
    void ClearAllCmdToShow();
    void DelCmdToShow(const NetMessageTypeInfo& type);
    /// "ALL" selects all messages.
    void AddCmdToShow(std::string_view name);
    void EnableAllCommands() { SetAllCommands(true); }
    void DisableAllCommands() { SetAllCommands(false); }
    void EnableAllCommandsWithoutSpam();
    /// Messages that are too frequent for the log.
    virtual std::vector<std::string_view> GetSpamCommandsTypeName() const { return {}; }

    RECORD(MPLogFilter)

protected:
    Duskel::Async::Task<> InitAsync() override;

private:
    /// Moves the template's settings to m_settings. Skips unknown messages and repetitions.
    void ClearTemplateFromBadCommands();
    bool IsTrapOther(LogType level, const CmdDesc& message);
    void SetAllCommands(bool isOn);

    BXList<CmdDescSettings> m_cmdSettings; // from the template

    Core::DdMonitor m_locker{"MPLogFilter"};
    std::map<const NetMessageTypeInfo*, CmdDescSettings> m_settings;
};

}

/// The filter of this game.
class ZRMPLogFilter final : public BX::Network::Engine::MPLogFilter {
public:
    std::vector<std::string_view> GetSpamCommandsTypeName() const override;
    RECORD(ZRMPLogFilter)
};
