#include <fstream>

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

// A folder of src/ includes its own layer and the layers above it here, but for the exceptions. Where it needs
// something of a later layer, it declares the small interface that it asks for, and the later code installs itself.
const std::vector<std::vector<std::string>> Layers = {
    {"base", "core", "async", "logging"},
    {"net", "engine"},
    {"game"},
    {"village"},
    {"protocol"},
    {"app", "handlers", "ui", "client", "social", "tutorial", "platform", "devtools", "standin", "main"},
};
const std::set<std::pair<std::string, std::string>> Exceptions = {
    {"net", "engine"}, {"engine", "net"}, {"game", "engine"}, {"protocol", "engine"}};

// What the sources of one folder share of a library. Nobody outside of the folder includes these.
const std::set<std::string> InnerHeaders = {"engine/navigation/NavigationMesh.h", "engine/physics/Solid.h",
                                            "engine/render/gl/GlObject.h", "engine/render/gl/GlProgram.h"};

size_t LayerOf(const std::string& folder) {
    return std::ranges::find_if(Layers, [&](auto& layer) { return std::ranges::count(layer, folder); }) -
           Layers.begin();
}

std::string FirstFolder(const std::string& path) { return path.substr(0, path.find('/')); }

bool IsStandardHeader(const std::string& name) {
    return std::ranges::all_of(name, [](char c) { return std::islower(c) || std::isdigit(c) || c == '_'; });
}

/// What is wrong with an include in src/`file`, or nothing.
std::string Fault(const std::string& file, char opening, const std::string& included) {
    if (opening == '<')
        return file.ends_with(".h") && !InnerHeaders.contains(file) && !IsStandardHeader(included)
                   ? "belongs into a .cpp, behind a header of ours"
                   : "";
    const std::string from = FirstFolder(file), to = FirstFolder(included);
    if (LayerOf(to) == Layers.size()) return "doesn't begin with a folder of src/";
    if (LayerOf(to) > LayerOf(from)) return from + "/ comes before " + to + "/";
    return Exceptions.contains({from, to}) ? from + "/ doesn't know " + to + "/" : "";
}

std::vector<std::string> FaultsIn(const std::string& file, std::istream& text) {
    std::vector<std::string> faults;
    if (LayerOf(FirstFolder(file)) == Layers.size()) faults.push_back("src/" + file + ": its folder has no layer");
    std::string line;
    for (int number = 1; std::getline(text, line); ++number) {
        const size_t opening = line.starts_with("#include") ? line.find_first_of("\"<") : std::string::npos;
        if (opening == std::string::npos) continue;
        const std::string included = line.substr(opening + 1, line.find_first_of("\">", opening + 1) - opening - 1);
        if (const std::string fault = Fault(file, line[opening], included); !fault.empty())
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
        std::ranges::move(FaultsIn(entry.path().lexically_relative(root), text), std::back_inserter(faults));
    }
    EXPECT_THAT(faults, ElementsAre());
}

TEST(Includes, OffencesAreFound) {
    const auto faults = [](const std::string& file, const std::string& text) {
        std::istringstream stream(text);
        return FaultsIn(file, stream);
    };
    EXPECT_THAT(faults("game/data/A.h", "#include \"game/data/B.h\"\n\n#include \"engine/C.h\"\n#include \"ui/D.h\"\n"),
                ElementsAre("src/game/data/A.h:3: engine/C.h: game/ doesn't know engine/",
                            "src/game/data/A.h:4: ui/D.h: game/ comes before ui/"));
    EXPECT_THAT(faults("base/A.h", "#include <curl/curl.h>\n#include <string_view>\n#include \"B.h\"\n"),
                ElementsAre("src/base/A.h:1: curl/curl.h: belongs into a .cpp, behind a header of ours",
                            "src/base/A.h:3: B.h: doesn't begin with a folder of src/"));
    EXPECT_THAT(faults("base/A.cpp", "#include <curl/curl.h>\n"), ElementsAre());
    EXPECT_THAT(faults("news/A.cpp", ""), ElementsAre("src/news/A.cpp: its folder has no layer"));
}

}
