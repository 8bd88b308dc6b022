/*
 * Lists static events and singletons and offers debug menu actions to print, clear or free them.
 * Collect builds the shared list in StaticMembers from Services and a few events; the list starts
 * empty, so it has to run before PrintAll, NeedClear and FreeSingletons have anything to work on.
 * Each entry carries its own functions to test and reset it, so these actions need not know the
 * classes. Other actions work without the list: they destroy scene roots, clear server events, or
 * log threads and method counts.
 */
#include "devtools/memory/StaticReferencesAnalizer.h"

#include "app/crashes/ZRCrashReporter.h"
#include "app/profile/Profile.h"
#include "app/singletons/TickableManager.h"
#include "app/streaming/StreamAssetMaterial.h"
#include "app/streaming/ZRStreamingManager.h"
#include "app/texts/ObsceneCensorManager.h"
#include "app/texts/TextManager.h"
#include "base/Text.h"
#include "client/avatars/AvatarManager.h"
#include "client/connection/DelayedController.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "core/serialization/BinarySerializator.h"
#include "devtools/memory/ObjectCounter.h"
#include "devtools/menus/ZRDebugMenu.h"
#include "devtools/profiler/BXProfiler.h"
#include "engine/resources/Scenes.h"
#include "engine/scene/Scene.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/session/TimeManager.h"
#include "game/characters/animation/AnimMarkers.h"
#include "game/characters/animation/CharacterLocomotionManager.h"
#include "logging/Logger.h"
#include "services/analytics/DeviceInfoManager.h"
#include "services/social/BXFacebook.h"
#include "services/social/BXGameCenter.h"
#include "services/social/BXVK.h"
#include "tutorial/comics/ComicsManager.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/panels/UISpin.h"
#include "ui/screens/UIVillageFrontend.h"

#include <fstream>

using BX::Core::Logger;

// ---- The table

/// A service that can't report whether it exists counts as existing.
template <class T> static constexpr StaticService Service(const char* className) {
    // TryInstance is looked for at compile time, so a new service needs only a row in Services.
    // Where it is missing, FreeSingletons calls FreeInstance in any case, so that method must cope
    // with having no instance.
    return {className, &T::FreeInstance, [] {
                if constexpr (requires { T::TryInstance(); })
                    return T::TryInstance() != nullptr;
                else
                    return true;
            }};
}

std::span<const StaticService> StaticReferencesAnalizer::Services() {
    // Static, because the members that AllMembers creates refer to these entries. The order of the
    // rows is the order in which FreeSingletons frees the services. The names are plain text for
    // the reports and need not match the C++ names, but BuildDebugMenu recognises the debug menu
    // by the end of its name.
    static const StaticService services[] = {
        Service<BX::Core::Engine::BXProfiler>("ZRProfiler"),
        Service<BX::Analytics::Client::DeviceInfoManager>("BX.Analytics.Client.DeviceInfoManager"),
        Service<BX::Core::Engine::UISpin>("ZR_Client.UI.UISpin"),
        Service<UIMessageBoard>("ZR_Client.UI.UIMessageBoard"),
        Service<BattleRenderer>("BattleRenderer"),
        Service<ComicsManager>("ComicsManager"),
        Service<Profile>("Profile"),
        Service<DelayedController>("DelayedController"),
        Service<ZR_Core::Managers::BalanceManager>("ZR_Core.Managers.BalanceManager"),
        Service<CharacterLocomotionManager>("CharacterLocomotionManager"),
        Service<AnimInfoStorage>("AnimInfoStorage"),
        Service<ZRCrashReporter>("BX.Analytics.Client.CrashReporter"),
        Service<ZRDebugMenu>("ZR_Client.DebugMenu.ZRDebugMenu"),
        Service<ZRStreamingManager>("ZRStreamingManager"),
        Service<BX::Core::Engine::TextManager>("BX.Core.Engine.TextManager"),
        Service<ObsceneCensorManager>("ObsceneCensorManager"),
        Service<BXFacebook>("BXFacebook"),
        Service<BXGameCenter>("BXGameCenter"),
        Service<BXVK>("BXVK"),
        Service<AvatarManager>("AvatarManager"),
        Service<PanelContainerRegistrator>("BX.Core.Engine.UILegacy.PanelContainerRegistrator"),
        Service<BX::Core::Engine::TickableManager>("BX.Core.Engine.TickableManager"),
    };
    return services;
}

// Keeps a reference to the event, so the event must outlive the list, as static ones do. An event
// without a handler counts as default, and clearing it drops its handlers.
template <class E> static StaticMember MakeEventMember(const char* declaringType, const char* name, E& event) {
    return {declaringType,
            name,
            "ActionNative",
            StaticMember::Event,
            [&event] { return !event; },
            [&event] { event = nullptr; }};
}

static std::vector<StaticMember> AllMembers() {
    using BX::Analytics::Client::CrashReporter;
    // An event is only known to the other actions if it has a row here.
    std::vector<StaticMember> members{
        MakeEventMember("BX.Analytics.Client.CrashReporter", "EventFinallyStatic", CrashReporter::EventFinallyStatic),
        MakeEventMember("UIVillageFrontend", "EventPanelShown", UIVillageFrontend::EventPanelShown),
        MakeEventMember("StreamAssetMaterial", "EventUnload", StreamAssetMaterial::EventUnload),
        MakeEventMember("ZR_Core.TimeManager", "EventTimeScale", TimeManager::EventTimeScale),
    };
    // The lambda refers to the entry in the static table, not to a copy. The row "Profile" becomes
    // the member "s_instance" of "Singleton of Profile", with "Profile" as its data type.
    for (const StaticService& service : StaticReferencesAnalizer::Services())
        members.push_back({std::string("Singleton of ") + service.ClassName, "s_instance", service.ClassName,
                           StaticMember::Singleton, [&service] { return !service.Exists(); }, service.Free});
    return members;
}

std::vector<StaticMember>& StaticReferencesAnalizer::StaticMembers() {
    // One list for all actions. It isn't destroyed at exit.
    [[clang::no_destroy]] static std::vector<StaticMember> members;
    return members;
}

// ---- Actions

void StaticReferencesAnalizer::Log(const std::string& text) { Logger::LogWarning(LogLayer, text); }

void StaticReferencesAnalizer::Collect() {
    // Replaces the list, so collecting twice gives no duplicates. The number logged below is that
    // of the members: 4 events and 22 services give 26.
    StaticMembers() = AllMembers();
    Log(base::Format("Collect. Total assemblies: 1\nRimehold Types count: {0}", StaticMembers().size()));
}

void StaticReferencesAnalizer::PrintAll(const Filter& filter) {
    std::string report = base::Format("Fields count total {0}\n", StaticMembers().size());
    int count = 0;
    for (const StaticMember& member : StaticMembers()) {
        // An empty filter selects every member. The first line of the report has the total, the
        // last one the number selected.
        if (filter && !filter(member)) continue;
        report += base::Format("Rimehold - {0} - {1}({2})\n", member.DeclaringType, member.Name, member.DataType);
        ++count;
    }
    Log(report + base::Format("Fields count selected {0}", count));
}

// Events don't pass this test, even if they have handlers. A service that can't tell whether it
// exists does.
bool StaticReferencesAnalizer::IsInited(const StaticMember& member) {
    return member.MemberKind == StaticMember::Singleton && !member.IsDefault();
}

/// Decides whether NeedClear clears members of this kind.
static bool NeedClearStaticAnalizer(StaticMember::Kind kind, int32_t mode) {
    // The mode is compared with the numbers of the kinds. Event or Collection restricts clearing
    // to that kind; any other number selects every kind except singletons.
    const bool isForOneKind = mode == StaticMember::Event || mode == StaticMember::Collection;
    return kind != StaticMember::Singleton && (!isForOneKind || kind == mode);
}

void StaticReferencesAnalizer::NeedClear(int32_t mode) {
    int defaults = 0, skipped = 0, cleared = 0, crashed = 0;
    std::string report = "NeedClearByStaticAnalizer:\n";
    // The try block is the body of the loop, so a member that throws is logged and the loop goes
    // on with the next one.
    for (const StaticMember& member : StaticMembers()) try {
            // Singletons bypass this check and end up as skipped, whether they exist or not. If
            // one of the 4 events has a handler and the mode doesn't restrict the kind, the result
            // is 3 default, 22 skipped and 1 cleared.
            if (member.MemberKind != StaticMember::Singleton && member.IsDefault()) {
                ++defaults;
            } else if (NeedClearStaticAnalizer(member.MemberKind, mode)) {
                // Counted before the call, so a member that throws while it is reset counts as
                // both cleared and crashed.
                ++cleared;
                member.SetDefault();
                report += "SetDefault " + member.ToString() + "\n";
            } else {
                ++skipped;
            }
        } catch (...) {
            ++crashed;
            Logger::LogError(LogLayer, "NeedClearByStaticAnalizer. Error while SetDefault for " + member.ToString() +
                                           " Exception: " + base::ErrorText(std::current_exception()));
        }
    Log(base::Format("m_clearMode {0} defaultCount {1} skippedCount {2} clearedCount {3} crashedCount {4}\n", mode,
                     defaults, skipped, cleared, crashed) +
        report);
}

// Catches everything, so that one failing service doesn't stop FreeSingletons from freeing the
// rest.
void StaticReferencesAnalizer::SingletonFreeInstance(const StaticMember& member) {
    try {
        member.SetDefault();
    } catch (...) {
        Logger::LogError(LogLayer, "SingletonFreeInstance " + member.ToString() + " Exception " +
                                       base::ErrorText(std::current_exception()));
    }
}

void StaticReferencesAnalizer::FreeSingletons(const std::string& title, const Filter& filter) {
    std::string report = title + "\n";
    for (const StaticMember& member : StaticMembers()) {
        // Tested right before each call, so a singleton that has already gone together with an
        // earlier one is skipped if it can report that.
        if (!IsInited(member) || !filter(member)) continue;
        SingletonFreeInstance(member);
        // Also lists a member whose release failed; the error has its own log entry.
        report += member.ToString() + "\n";
    }
    Log(report);
}

// ---- The menu

static void DestroyRoots() {
    const auto roots = engine::Scene::Roots();
    // The total includes the objects that are kept.
    std::string report = base::Format("Destroy RootSceneObjects total {0}:\n", roots.Count());
    for (const auto& root : roots) {
        // Objects that outlive a scene change stay.
        if (root->IsKeptAcrossScenes()) continue;
        // The name is read while the object still exists.
        report += "SceneObject.Destroy " + root->Name() + "\n";
        engine::Destroy(*root);
    }
    StaticReferencesAnalizer::Log(report);
}

/// Logs one line for each thread of the process. The start times are in clock ticks since the system's start.
static void LogThreads() {
    int count = 0;
    // With an error code, a directory that can't be opened gives an empty loop instead of an
    // exception, and the count is 0.
    std::error_code ignored;
    for (const auto& thread : std::filesystem::directory_iterator("/proc/self/task", ignored)) {
        std::string line; // "4711 (audio) S 1 ...", see proc_pid_stat(5)
        std::getline(std::ifstream(thread.path() / "stat"), line);
        // A thread name can itself contain spaces and parentheses, so it ends at the last closing
        // one. If the line is empty, the end is npos and the thread is left out.
        const size_t name = line.find('(') + 1, end = line.rfind(')');
        if (end == line.npos) continue; // the thread has just ended
        // Starts after ") ", so index 0 is the state, the third field of the line. Index 19 is
        // therefore field 22, the start time.
        const auto values = base::Split(std::string_view(line).substr(end + 2), " ");
        ++count;
        StaticReferencesAnalizer::Log(base::Format("Thread {0} Id {1} ThreadState {2} StartTime {3}",
                                                   line.substr(name, end - name), thread.path().filename().string(),
                                                   values[0], values[19]));
    }
    StaticReferencesAnalizer::Log(base::Format("Threads started {0}", count));
}

static void ClearServerEvents() {
    auto& servers = MultiPlayerManager::Instance();
    std::string report;
    int count = 0;
// Joined by commas, so that each use is a single statement. CLEAR(EventTeamsReady) empties that
// event, adds "Clear EventTeamsReady" to the report and raises the count by one. The 25 uses below
// end in "Done 25", whether or not the events had handlers. A new event needs its own line.
#define CLEAR(Event) servers.Event = nullptr, report += "Clear " #Event "\n", ++count
    CLEAR(EventVillageReceived);
    CLEAR(EventLobbyServerAvailable);
    CLEAR(EventCommunicationServerAvailable);
    CLEAR(EventDisconnectedFromHost);
    CLEAR(EventFindHostControllerCreated);
    CLEAR(EventFindHostControllerDestroyed);
    CLEAR(EventFindHostCompleted);
    CLEAR(EventStartedFindBattle);
    CLEAR(EventFindBattleWaitingForPings);
    CLEAR(EventStartedFindBattleWithWorstPing);
    CLEAR(EventNoAvailableClustersInRegion);
    CLEAR(EventBattleQueueSizeChanged);
    CLEAR(EventTeamsCreated);
    CLEAR(EventPlayerReadyForBattle);
    CLEAR(EventTeamsReady);
    CLEAR(EventChangeLobbyState);
    CLEAR(EventFindBattleHost);
    CLEAR(EventFailedFindBattleHost);
    CLEAR(EventLeaveBattleQueue);
    CLEAR(EventPlayerStartBattleGroupLobby);
    CLEAR(EventBattleStopped);
    CLEAR(EventDisconnectedFromBattleHost);
    CLEAR(EventLoadingScreenHided);
    CLEAR(EventBattleOnlineChanged);
    CLEAR(EventTotalOnlineChanged);
#undef CLEAR
    StaticReferencesAnalizer::Log(report + base::Format("Done {0}", count));
}

void StaticReferencesAnalizer::StaticAnalizeCustomDo(int32_t mode) {
    try {
        // The number comes from the same text field as the mode of NeedClear but has its own
        // meaning here: 0 logs the method counts, 1 clears the server events, and any other number
        // logs the threads.
        switch (mode) {
        case 0: return Log(BX::Core::ObjectCounter::ToStringMethod(/*orderByName*/ false, /*limit*/ -1));
        case 1: return ClearServerEvents();
        default: return LogThreads();
        }
    } catch (...) {
        // An exception ends here and is logged, so it doesn't reach the menu.
        Logger::LogError(LogLayer,
                         "JusdDoIt. Error while doing Exception: " + base::ErrorText(std::current_exception()));
    }
}

void StaticReferencesAnalizer::BuildDebugMenu(DebugSubMenu& parent) {
    // Static, because the menu's functions use it long after this method has returned. It starts
    // with the same value as the text field.
    static int32_t clearMode = 0;
    // Works on the data type, which AllMembers sets to the service's name from the table.
    const auto isMenu = [](const StaticMember& member) { return member.DataType.ends_with(".ZRDebugMenu"); };
    DebugSubMenu& menu = parent.AddMenu("StaticReferencesAnalizer");
    menu.Add("Collect", Method<&Collect>());
    menu.Add("PrintAll", [] { PrintAll(); });
    menu.Add("Print Inited Singletons", [] { PrintAll(&IsInited); });
    menu.Add("Fake Init", [] { BX::Core::Serialization::BinarySerializator::InitInstance(); }); // an empty service
    menu.Add("LoadEmptyScene", [] { engine::Scenes::LoadAsync("loading"); });
    menu.Add("JusdDoIt", [] { StaticAnalizeCustomDo(clearMode); });
    // Text that isn't a number leaves the previous mode in force.
    menu.Add(base::Make<BX::Core::Engine::DebugMenuTextField>(
        menu.Parent, "ClearMode ",
        [](const std::string& text) { clearMode = base::TryParse<int32_t>(text).value_or(clearMode); }, "0"));
    menu.Add("NeedClearByStaticAnalizer", [] { NeedClear(clearMode); });
    menu.Add("Destroy RootSceneObjects", Method<&DestroyRoots>());
    // Takes a copy of isMenu, since the local variable is gone when the button is tapped. The
    // debug menu stays, so its other actions remain available.
    menu.Add("SingletonFreeInstance all without ZRDebugMenu:", [isMenu] {
        FreeSingletons("SingletonFreeInstance all without ZRDebugMenu",
                       [=](const auto& singleton) { return !isMenu(singleton); });
    });
    // Includes the debug menu itself.
    menu.Add("SingletonFreeInstance all",
             [] { FreeSingletons("SingletonFreeInstance all:", [](const auto&) { return true; }); });
}
