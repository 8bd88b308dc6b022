#include <fstream>
#include <regex>

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

// A folder of src/ may include the folders in its own row and in those above it. If it needs something from a later
// folder, it declares a small interface, which the later code implements and registers.
const std::vector<std::vector<std::string>> Layers = {
    {"base", "core", "async", "logging"},
    {"net", "engine"},
    {"game"},
    {"village"},
    {"protocol"},
    {"servers"},
    {"app"},
    {"services"},
    {"arena"},
    {"battlehost"},
    {"ui"},
    {"client"},
    {"screens"},
    {"tutorial"},
    {"devtools"},
    {"main"},
};

// Within that order, these rows restrict which folders may include which others. The first matching row counts.
struct IncludeRule {
    std::string From, To; // folders; an empty one matches any
    bool IsAllowed = false;
};
const std::vector<IncludeRule> IncludeRules = {
    {"net", "engine"},
    {"engine", "net"},
    // Code that runs without a window, also in tests and servers.
    {"game", "engine"},
    {"village", "engine"},
    {"protocol", "engine"},
    {"servers", "engine"},
    // Prices and records don't depend on the battle, and the village depends on them.
    {"game/data", "game/data", true},
    {"game/data", "game"},
    {"game/balance", "game/data", true},
    {"game/balance", "game/balance", true},
    {"game/balance", "game"},
    {"village", "game/data", true},
    {"village", "game/balance", true},
    {"village", "game/effects/formulas", true},
    {"village", "game"},
    // Battle logic doesn't depend on the village, nor does the general code in app/ and ui/.
    {"app", "village"},
    {"arena", "village"},
    {"battlehost", "village"},
    {"ui", "village"},
    // The servers are a separate program. Only tests run them in the same process.
    {"servers", "servers", true},
    {"", "servers"},
};

// How the subfolders of a folder may include each other.
enum class Order : uint8_t {
    Strict,  // each subfolder only includes those before it
    Headers, // only headers have to follow the order, since the subfolders are parts of one unit
    Apart,   // each subfolder only includes the first one
    Free,
};
struct FolderRules {
    Order IncludeOrder;
    std::vector<std::string> Subfolders;
};
const std::map<std::string, FolderRules> AllFolderRules = {
    {"core",
     {Order::Headers,
      {"diagnostics", "collections", "events", "math", "utils", "serialization", "storage", "threading"}}},
    {"net", {Order::Strict, {"core", "connections", "transports", "websockets", "udp", "masterserver"}}},
    {"engine",
     {Order::Strict,
      {"routine", "device", "scene", "assets", "template", "animation", "tree", "audio", "input", "render", "devgui",
       "physics", "navigation", "resources", "text", "ui", "app", "web"}}},
    {"game", {Order::Headers, {"data", "balance", "battle", "characters", "effects", "servers"}}},
    {"village",
     {Order::Headers, {"items", "buildings", "heroes", "trade", "cards", "rewards", "challenges", "tasks", "session"}}},
    {"protocol", {Order::Strict, {"core", "login", "services", "lobby", "metagame", "battle"}}},
    {"servers", {Order::Strict, {"accounts", "village", "lobby", "sites", "program"}}},
    {"app",
     {Order::Strict,
      {"device", "utils", "singletons", "launch", "settings", "profile", "web", "assets", "crashes", "benchmark",
       "texts", "loading", "effects", "sound", "memory", "streaming"}}},
    {"services", {Order::Strict, {"support", "analytics", "adverts", "voice", "social", "reminders"}}},
    {"arena", {Order::Strict, {"bridge", "scenario", "bots", "session"}}},
    {"ui", {Order::Headers, {"panels",     "touch",    "devices",     "lists",    "texts", "toggles",
                             "navigation", "manager",  "boards",      "context",  "locks", "inputs",
                             "items",      "bars",     "timers",      "feedback", "kit",   "scrollviews",
                             "places",     "measures", "diagnostics", "screens"}}},
    {"client",
     {Order::Strict,
      {"input", "battle", "connection", "village", "avatars", "clans", "lobby", "login", "presentation", "commentary",
       "workflow", "hud"}}},
    // Screens open each other by their PanelType.
    {"screens",
     {Order::Apart, {"shared",  "village",  "popups", "smithy",  "shrine",     "arsenal",  "hall",   "trader",
                     "sacks",   "shipyard", "chests", "tasks",   "challenges", "rankings", "queue",  "results",
                     "replays", "clans",    "chat",   "friends", "account",    "profile",  "options"}}},
    {"tutorial", {Order::Strict, {"steps", "battle", "comics", "village"}}},
    {"devtools", {Order::Free, {"menus", "console", "profiler", "memory"}}},
};
const std::set<std::string> IncludesLaterSubfolders = {
    // These start and stop code of later subfolders.
    "app/launch/Launcher.cpp",
    "app/launch/MainManagerBase.cpp",
    "arena/bridge/Bridge.cpp",
    "arena/bridge/SceneController.cpp",
    "client/connection/MultiPlayerManager.cpp",
    "client/connection/MultiPlayerManagerVillage.cpp",
    "client/village/VillageSessionClient.cpp",
    // Loads services from their templates.
    "app/singletons/SingletonSceneObjectManual.cpp",
};

// Headers that may include a library, because they wrap it for the code in their own folder and for no other.
const std::set<std::string> InnerHeaders = {"engine/navigation/NavigationMesh.h", "engine/physics/Solid.h",
                                            "engine/render/gl/GlObject.h", "services/voice/VoiceSoundCard.h"};

// Code that changes the player's village must call the functions in client/village/actions/, which also notify the
// host. So only client/village/ may include the session, and screens may not send such messages themselves.
const std::string SessionHeader = "client/village/VillageSessionClient.h";
const std::string HostCall = "SendToHost(";

// Code mustn't assume that a container exists: see ZRPanelContainer.h.
const std::vector<std::string> UncheckedContainers = {"Container::Current()->", "Frontend::Current()->",
                                                      "Panel::Current()->", "Subpanels::Current()->"};

// Code that only shows a battle or a village mustn't end it with an error. So it subscribes with ViewSubscriptions,
// ViewRegistrySubscriber and ViewMethod: see docs/basics.md. Widgets may subscribe to presses as usual.
struct UnsafeView {
    std::string Folder;
    std::regex Pattern;
};
const std::regex AnyUnsafe(R"(\bSubscriptions m_|\bRegistrySubscriber<|\+= Method<|Collection\w*\(Method<)");
const std::regex
    UnsafeInWidget(R"(\bRegistrySubscriber<|Collection\w*\(Method<|StartRoutine\((?!engine::VisualRoutine)|)"
                   R"(\bm_(s|shownS)ubscriptions\.Add\(((Main|Session|Battle)\(\)|(_?session|battle)\b))");
const std::vector<UnsafeView> UnsafeViews = {
    {"client/presentation", AnyUnsafe}, {"client/avatars", AnyUnsafe},  {"client/battle/narration", AnyUnsafe},
    {"client/commentary", AnyUnsafe},   {"client/hud", UnsafeInWidget}, {"screens/replays", UnsafeInWidget},
};

size_t LayerOf(const std::string& folder) {
    return std::ranges::find_if(Layers, [&](auto& layer) { return std::ranges::count(layer, folder); }) -
           Layers.begin();
}

std::string FirstFolder(const std::string& path) { return path.substr(0, path.find('/')); }

bool IsStandardHeader(const std::string& name) {
    return std::ranges::all_of(name, [](char c) { return std::islower(c) || std::isdigit(c) || c == '_'; });
}

bool IsIn(const std::string& path, const std::string& folder) {
    return folder.empty() || path.starts_with(folder + '/');
}

/// Returns the subfolder of a path, or an empty text for files that belong to the whole folder.
std::string SubfolderOf(const std::string& path) {
    const size_t begin = path.find('/') + 1, end = path.find('/', begin);
    return end == std::string::npos ? "" : path.substr(begin, end - begin);
}

/// Returns what is wrong with the location of src/`file`, or an empty text.
std::string FindPlacementFault(const std::string& file) {
    const std::string folder = FirstFolder(file), subfolder = SubfolderOf(file);
    if (LayerOf(folder) == Layers.size()) return "its folder isn't in Layers";
    const auto rules = AllFolderRules.find(folder);
    const bool isKnown =
        rules == AllFolderRules.end() || subfolder.empty() || std::ranges::count(rules->second.Subfolders, subfolder);
    return isKnown ? "" : "its subfolder isn't in AllFolderRules";
}

/// Returns what is wrong with an include within a folder, or an empty text. Files outside of the subfolders may be
/// included by all of them.
std::string FindSubfolderFault(const std::string& file, const std::string& included) {
    const std::string folder = FirstFolder(file), from = SubfolderOf(file), to = SubfolderOf(included);
    const auto rules = AllFolderRules.find(folder);
    if (rules == AllFolderRules.end() || from == to || from.empty() || to.empty() ||
        IncludesLaterSubfolders.contains(file))
        return "";
    const auto& [order, subfolders] = rules->second;
    if (order == Order::Apart)
        return to == subfolders.front()
                   ? ""
                   : folder + "/" + from + "/ may only include itself and " + folder + "/" + subfolders.front() + "/";
    const bool isOrdered = order == Order::Strict || (order == Order::Headers && file.ends_with(".h"));
    return isOrdered && std::ranges::find(subfolders, to) > std::ranges::find(subfolders, from)
               ? folder + "/" + from + "/ comes before " + folder + "/" + to + "/"
               : "";
}

/// Returns what is wrong with an include in src/`file`, or an empty text.
std::string FindIncludeFault(const std::string& file, char opening, const std::string& included) {
    if (opening == '<')
        return file.ends_with(".h") && !InnerHeaders.contains(file) && !IsStandardHeader(included)
                   ? "belongs in a .cpp, behind a header of ours"
                   : "";
    const std::string from = FirstFolder(file), to = FirstFolder(included);
    if (LayerOf(to) == Layers.size()) return "doesn't begin with a folder of src/";
    if (LayerOf(to) > LayerOf(from)) return from + "/ comes before " + to + "/";
    if (included == SessionHeader && !IsIn(file, "client/village"))
        return "call a function in client/village/actions/ instead";
    if (from == to)
        if (const std::string fault = FindSubfolderFault(file, included); !fault.empty()) return fault;
    const auto found = std::ranges::find_if(
        IncludeRules, [&](const IncludeRule& rule) { return IsIn(file, rule.From) && IsIn(included, rule.To); });
    if (found == IncludeRules.end() || found->IsAllowed) return "";
    return (found->From.empty() ? from : found->From) + "/ must not include " + found->To + "/";
}

std::vector<std::string> FindFaults(const std::string& file, std::istream& text) {
    std::vector<std::string> faults;
    if (const std::string fault = FindPlacementFault(file); !fault.empty())
        faults.push_back("src/" + file + ": " + fault);
    std::string line;
    for (int number = 1; std::getline(text, line); ++number) {
        if (IsIn(file, "screens") && line.find(HostCall) != std::string::npos)
            faults.push_back("src/" + file + ":" + std::to_string(number) +
                             ": player actions belong in client/village/actions/");
        if (std::ranges::any_of(UncheckedContainers, [&](const auto& use) { return line.find(use) != line.npos; }))
            faults.push_back("src/" + file + ":" + std::to_string(number) + ": the container may not exist");
        if (std::ranges::any_of(UnsafeViews, [&](const UnsafeView& view) {
                return IsIn(file, view.Folder) && std::regex_search(line, view.Pattern);
            }))
            faults.push_back("src/" + file + ":" + std::to_string(number) +
                             ": an error would end the battle, see docs/basics.md");
        const size_t opening = line.starts_with("#include") ? line.find_first_of("\"<") : std::string::npos;
        if (opening == std::string::npos) continue;
        const std::string included = line.substr(opening + 1, line.find_first_of("\">", opening + 1) - opening - 1);
        if (const std::string fault = FindIncludeFault(file, line[opening], included); !fault.empty())
            faults.push_back("src/" + file + ":" + std::to_string(number) + ": " + included + ": " + fault);
    }
    return faults;
}

TEST(Includes, FollowTheLayers) {
    const std::filesystem::path root = "src";
    std::vector<std::string> faults;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(root)) {
        if (!entry.is_regular_file()) continue;
        std::ifstream text(entry.path());
        std::ranges::move(FindFaults(entry.path().lexically_relative(root), text), std::back_inserter(faults));
    }
    EXPECT_THAT(faults, ElementsAre());
}

TEST(Includes, ViolationsAreFound) {
    const auto faults = [](const std::string& file, const std::string& text) {
        std::istringstream stream(text);
        return FindFaults(file, stream);
    };
    EXPECT_THAT(faults("game/data/A.h", "#include \"game/data/B.h\"\n\n#include \"engine/C.h\"\n#include \"ui/D.h\"\n"),
                ElementsAre("src/game/data/A.h:3: engine/C.h: game/ must not include engine/",
                            "src/game/data/A.h:4: ui/D.h: game/ comes before ui/"));
    EXPECT_THAT(faults("base/A.h", "#include <curl/curl.h>\n#include <string_view>\n#include \"B.h\"\n"),
                ElementsAre("src/base/A.h:1: curl/curl.h: belongs in a .cpp, behind a header of ours",
                            "src/base/A.h:3: B.h: doesn't begin with a folder of src/"));
    EXPECT_THAT(faults("base/A.cpp", "#include <curl/curl.h>\n"), ElementsAre());
    EXPECT_THAT(faults("news/A.cpp", ""), ElementsAre("src/news/A.cpp: its folder isn't in Layers"));
    EXPECT_THAT(faults("screens/news/A.cpp", ""),
                ElementsAre("src/screens/news/A.cpp: its subfolder isn't in AllFolderRules"));
    EXPECT_THAT(
        faults("screens/chat/A.cpp", "#include \"screens/shared/B.h\"\n#include \"screens/clans/C.h\"\n"),
        ElementsAre(
            "src/screens/chat/A.cpp:2: screens/clans/C.h: screens/chat/ may only include itself and screens/shared/"));
    EXPECT_THAT(faults("client/village/actions/A.cpp", "#include \"client/village/VillageSessionClient.h\"\n"),
                ElementsAre());
    EXPECT_THAT(faults("screens/chat/A.cpp", "#include \"client/village/VillageSessionClient.h\"\n"),
                ElementsAre("src/screens/chat/A.cpp:1: client/village/VillageSessionClient.h: call a function in "
                            "client/village/actions/ instead"));
    EXPECT_THAT(faults("screens/chat/A.cpp", "    PlayerSession().SendToHost(std::move(message));\n"),
                ElementsAre("src/screens/chat/A.cpp:1: player actions belong in client/village/actions/"));
    EXPECT_THAT(faults("screens/chat/A.cpp", "    SubpanelsContainer::Current()->Back();\n"),
                ElementsAre("src/screens/chat/A.cpp:1: the container may not exist"));
    const std::string unsafe = ":1: an error would end the battle, see docs/basics.md";
    EXPECT_THAT(faults("client/presentation/A.h", "    Subscriptions m_events;\n    ViewSubscriptions m_hits;\n"),
                ElementsAre("src/client/presentation/A.h" + unsafe));
    EXPECT_THAT(faults("client/hud/A.cpp", "    m_subscriptions.Add(Session().EventTeamWin, show);\n"
                                           "    m_subscriptions.Add(button->EventClick, press);\n"
                                           "    StartRoutine(engine::VisualRoutine(Rise()));\n"),
                ElementsAre("src/client/hud/A.cpp" + unsafe));
    EXPECT_THAT(faults("client/hud/A.cpp", "    StartRoutine(Rise());\n"),
                ElementsAre("src/client/hud/A.cpp" + unsafe));
    EXPECT_THAT(
        faults("screens/replays/A.cpp", "    m_subscriptions.Add(Battle().ScoreController->EventScore, show);\n"),
        ElementsAre("src/screens/replays/A.cpp" + unsafe));
    EXPECT_THAT(faults("client/lobby/A.cpp", "#include \"client/B.h\"\n#include \"client/hud/C.h\"\n"),
                ElementsAre("src/client/lobby/A.cpp:2: client/hud/C.h: client/lobby/ comes before client/hud/"));
    EXPECT_THAT(faults("village/items/A.h", "#include \"village/tasks/B.h\"\n"),
                ElementsAre("src/village/items/A.h:1: village/tasks/B.h: village/items/ comes before village/tasks/"));
    EXPECT_THAT(faults("village/items/A.cpp", "#include \"village/tasks/B.h\"\n"), ElementsAre());
    EXPECT_THAT(
        faults("village/tasks/A.cpp", "#include \"game/effects/formulas/B.h\"\n#include \"game/effects/C.h\"\n"),
        ElementsAre("src/village/tasks/A.cpp:2: game/effects/C.h: village/ must not include game/"));
    EXPECT_THAT(faults("main/A.cpp", "#include \"servers/B.h\"\n"),
                ElementsAre("src/main/A.cpp:1: servers/B.h: main/ must not include servers/"));
}

}
