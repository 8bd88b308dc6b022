#pragma once

#include "app/singletons/SingletonSceneObjectManual.h"
#include "core/collections/BXList.h"
#include "core/threading/DdMonitor.h"
#include "logging/Logger.h"
#include "net/core/MPLogger.h"

#include <map>

namespace BX::Network::Engine {

/// Chooses which lines about messages the log shows, by their kind and by the class of the message. "Trap" means that a
/// line isn't shown. The template has the first choice; what developers switch counts until the program ends. Any
/// thread may ask.
class MPLogFilter : public Core::Engine::SingletonSceneObjectManual<MPLogFilter>, public IMPLogFilter {
public:
    using LogType = Core::LogType;

    /// What is shown of one class.
    struct CmdDescSettings {
        std::string CommandName;
        bool Visible = true; ///< it is listed as shown
        bool Enabled = true; ///< and without this, nothing is
        bool EnabledCmdReceived = true, EnabledCmdSended = true, EnabledCmdOther = true;
        RECORD(CmdDescSettings)
    };

    bool Enabled = true; ///< without it there are no lines at all
    bool EnabledInfo = false;
    bool ShowAllWarnings = true, ShowAllErrors = true;

    // ---- May a line be shown?

    bool IsTrapCmdExecute(LogType level, const CmdDesc& message) { return IsTrapOther(level, message); }
    bool IsTrapCmdHandle(LogType level, const CmdDesc& message) override { return IsTrapOther(level, message); }
    bool IsTrapCmdValidate(LogType level, const CmdDesc& message) { return IsTrapOther(level, message); }
    bool IsTrapCmdReceived(const CmdDesc& message) override;
    bool IsTrapCmdSended(const CmdDesc& message) override;
    bool IsTrapInfoMessages(LogType level) const { return level != LogType::Info || !EnabledInfo; }
    bool NeedShowAllErrorsOrWarnings(LogType level) const;

    // ---- Switches, for developers

    /// What is shown of a class. Of one that nobody has named yet, it is everything.
    CmdDescSettings& GetSettings(const NetMessageTypeInfo& type);
    /// Null for a name that no message has.
    static const NetMessageTypeInfo* GetTypeByCommandName(std::string_view name);
    void ClearAllCmdToShow();
    void DelCmdToShow(const NetMessageTypeInfo& type);
    /// "ALL" stands for every message.
    void AddCmdToShow(std::string_view name);
    void EnableAllCommands() { SetAllCommands(true); }
    void DisableAllCommands() { SetAllCommands(false); }
    void EnableAllCommandsWithoutSpam();
    /// Messages that flood the log.
    virtual std::vector<std::string_view> GetSpamCommandsTypeName() const { return {}; }

    RECORD(MPLogFilter)

protected:
    Duskel::Async::Task<> InitAsync() override;

private:
    void ClearTemplateFromBadCommands();
    bool IsTrapOther(LogType level, const CmdDesc& message);
    void SetAllCommands(bool isOn);

    BXList<CmdDescSettings> m_cmdSettings; // of the template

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
