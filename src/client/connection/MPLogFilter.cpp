/*
 * Decides which log lines about network messages appear. InitAsync moves the template's settings
 * into m_settings, a map with one entry per message class, and the developer functions change the
 * same entries later. The checks ask the filter's own switches first and then the class's entry,
 * which GetSettings creates with the defaults if it is missing.
 */
#include "client/connection/MPLogFilter.h"

#include "base/Describe.h"
#include "logging/Debug.h"
#include "net/core/CmdDesc.h"

DESCRIBE(ZRMPLogFilter, Base<BX::Network::Engine::MPLogFilter>)

std::vector<std::string_view> ZRMPLogFilter::GetSpamCommandsTypeName() const {
    // Each name has to equal the Name() of its class, or EnableAllCommandsWithoutSpam leaves that
    // class on.
    return {"CmdWantMoveDesc",         "CmdSignificantChangeMoveDesc", "CmdPingAnswerDesc", "CmdPingDesc",
            "CmdPingServerAnswerDesc", "CmdCharacterSynchDesc",        "CmdResetComboDesc", "CmdSetStateDesc",
            "CmdSetIsRunToTargetDesc", "CmdSetPointTargetDesc",        "CmdSetTargetDesc"};
}

namespace BX::Network::Engine {

DESCRIBE(MPLogFilter::CmdDescSettings, Named(CommandName, "m_name"), Named(Visible, "m_visible"),
         Named(Enabled, "m_enabledCmd"), Named(EnabledCmdReceived, "m_enabledCmdReceived"),
         Named(EnabledCmdSended, "m_enabledCmdSended"), Named(EnabledCmdOther, "m_enabledCmdOther"))
DESCRIBE(MPLogFilter, Base<engine::Component>, Named(Enabled, "m_enabledLogger"), Named(EnabledInfo, "m_enabledInfo"),
         Named(ShowAllWarnings, "m_enabledWarning"), Named(ShowAllErrors, "m_enabledError"), m_cmdSettings)

Duskel::Async::Task<> MPLogFilter::InitAsync() {
    ClearTemplateFromBadCommands();
    return {};
}

void MPLogFilter::ClearTemplateFromBadCommands() {
    const auto lock = m_locker.Lock();
    for (const CmdDescSettings& settings : m_cmdSettings) {
        const NetMessageTypeInfo* type = GetTypeByCommandName(settings.CommandName);
        // The first entry of a class wins: for a repetition, emplace changes nothing and returns
        // false. An unknown name gives null and is skipped without a warning.
        if (type && !m_settings.emplace(type, settings).second)
            Debug::LogWarning("MPLogFilter. Remove duplicated " + settings.CommandName);
    }
    m_cmdSettings.Clear();
}

// ---- Checks. "Trap" means that the line isn't shown in the log.

bool MPLogFilter::NeedShowAllErrorsOrWarnings(LogType level) const {
    return (level == LogType::Warning && ShowAllWarnings) || (level == LogType::Error && ShowAllErrors);
}

bool MPLogFilter::IsTrapOther(LogType level, const CmdDesc& message) {
    if (!Enabled) return true;
    // Comes before the class's settings, so that a warning appears even if its class is off. If
    // ShowAllWarnings is false, the warning is hidden in any case, because IsTrapInfoMessages lets
    // only LogType::Info through.
    if (NeedShowAllErrorsOrWarnings(level)) return false;
    const CmdDescSettings& settings = GetSettings(message.TypeInfo());
    return !settings.Enabled || !settings.EnabledCmdOther || IsTrapInfoMessages(level);
}

bool MPLogFilter::IsTrapCmdReceived(const CmdDesc& message) {
    if (!Enabled) return true;
    const CmdDescSettings& settings = GetSettings(message.TypeInfo());
    // There is no level here, so the line counts as information: with the defaults it is hidden,
    // because EnabledInfo is false.
    return !settings.Enabled || !settings.EnabledCmdReceived || !EnabledInfo;
}

bool MPLogFilter::IsTrapCmdSended(const CmdDesc& message) {
    if (!Enabled) return true;
    const CmdDescSettings& settings = GetSettings(message.TypeInfo());
    return !settings.Enabled || !settings.EnabledCmdSended || !EnabledInfo;
}

// ---- Settings

MPLogFilter::CmdDescSettings& MPLogFilter::GetSettings(const NetMessageTypeInfo& type) {
    const auto lock = m_locker.Lock();
    // The returned reference outlasts later insertions, because a std::map doesn't move its
    // entries.
    const auto [found, isNew] = m_settings.try_emplace(&type);
    if (isNew) found->second.CommandName = type.Name();
    return found->second;
}

const NetMessageTypeInfo* MPLogFilter::GetTypeByCommandName(std::string_view name) {
    for (const auto& type : NetMessageModule::EnumerateNetMessageTypeInfos())
        if (type->Name() == name) return type.get();
    return nullptr;
}

static void SetShown(MPLogFilter::CmdDescSettings& settings, bool isShown) {
    settings.Visible = settings.Enabled = isShown;
}
static void SetAllKindsShown(MPLogFilter::CmdDescSettings& settings, bool isShown) {
    SetShown(settings, isShown);
    settings.EnabledCmdReceived = settings.EnabledCmdSended = settings.EnabledCmdOther = isShown;
}

void MPLogFilter::ClearAllCmdToShow() {
    const auto lock = m_locker.Lock();
    for (auto& [type, settings] : m_settings) SetShown(settings, false);
}

void MPLogFilter::DelCmdToShow(const NetMessageTypeInfo& type) { SetShown(GetSettings(type), false); }

void MPLogFilter::AddCmdToShow(std::string_view name) {
    // Goes through all classes instead of m_settings, to reach those without an entry too. The
    // switches for received, sent and other lines stay as they were.
    for (const auto& type : NetMessageModule::EnumerateNetMessageTypeInfos())
        if (name == "ALL" || name == type->Name()) SetShown(GetSettings(*type), true);
}

void MPLogFilter::SetAllCommands(bool isOn) {
    const auto lock = m_locker.Lock();
    for (auto& [type, settings] : m_settings) SetAllKindsShown(settings, isOn);
}

void MPLogFilter::EnableAllCommandsWithoutSpam() {
    // SetAllCommands takes m_locker again, so the same thread must be able to lock it twice.
    // Holding it throughout makes a GetSettings call on another thread wait until the spam is off
    // again.
    const auto lock = m_locker.Lock();
    EnableAllCommands();
    const auto spam = GetSpamCommandsTypeName();
    for (auto& [type, settings] : m_settings)
        if (std::ranges::count(spam, settings.CommandName)) SetAllKindsShown(settings, false);
}

}
