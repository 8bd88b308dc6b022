#include "engine/template/DesignFile.h"

#include "TempFolder.h"
#include "base/Describe.h"
#include "base/File.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

ENUM(Mood, int32_t, Calm, Angry)

struct Lamp : Object {
    float Watts = 40;
    const std::string& Name() const override { return m_name; }
    RECORD(Lamp)

private:
    std::string m_name = "lamp";
};
DESCRIBE(Lamp, Base<Object>, Watts)

struct Step {
    Mood Feeling{};
    Handle<SceneObject> Goal;
    RECORD(Step)
};
DESCRIBE(Step, Feeling, Goal)

struct Walker : Component {
    float Speed = 2;
    BXList<Step> Steps;
    Vector3f Start;
    Handle<Walker> Friend;
    Handle<SceneObject> Home;
    base::Ref<Lamp> Light;
    base::Ref<SceneObject> Shadow;
    int32_t ReadCount = 0;
    void OnFieldsRead() override { ++ReadCount; }
    RECORD(Walker)
};
DESCRIBE(Walker, Base<Component>, Speed, Steps, Start, Friend, Home, Light, Shadow)

DesignFile MakeFile() {
    return {.Path = "walker", .FindAsset = [](std::string_view path, const std::type_info& type) -> base::Ref<Object> {
                if (path == "lamps/red" && type == typeid(Lamp)) return base::Make<Lamp>();
                if (path == "shadow") return base::Make<SceneObject>();
                return nullptr;
            }};
}

TEST(DesignFile, ATemplateSetsFieldsOfAllKinds) {
    DesignFile file = MakeFile();
    const auto root = ReadTemplate(R"({
        "name": "walker", "layer": "UI", "tag": "Camera", "position": [1, 2, 3], "rotation": [0, 90, 0], // a comment
        "components": [ {
            "type": "Walker", "enabled": false, "Speed": 3.5, "Start": [4, 5, 6], "Home": "@", "Friend": "@path/end",
            "Steps": [ { "Feeling": "Angry", "Goal": "@path" }, { "Goal": "@path/end:Walker" } ],
            "Light": "res:lamps/red", "Shadow": "res:shadow"
        } ],
        "children": [ { "name": "path", "active": false,
            "children": [ { "name": "end", "components": [ { "type": "Walker", "Speed": 1 } ] } ] } ]
    })",
                                   file);
    EXPECT_THAT(file.Mistakes, ElementsAre("walker: walker: Walker: Steps.Goal: There is no engine.SceneObject at "
                                           "\"@path/end:Walker\"."));
    const Handle<Walker> walker = root->Get<Walker>();
    EXPECT_EQ(root->Layer(), 1);
    EXPECT_EQ(root->Tag(), "Camera");
    EXPECT_EQ(root->Position(), (Vector3f{1, 2, 3}));
    EXPECT_EQ(root->Forward(), Vector3f::right);
    EXPECT_FALSE(walker->IsEnabled());
    EXPECT_EQ(walker->Speed, 3.5f);
    EXPECT_EQ(walker->Start, (Vector3f{4, 5, 6}));
    EXPECT_EQ(walker->Home, Handle(*root));
    EXPECT_EQ(walker->Friend->Name(), "end");
    EXPECT_EQ(walker->Friend->Speed, 1);
    EXPECT_EQ(walker->Steps[0].Feeling, Mood::Angry);
    EXPECT_EQ(walker->Steps[0].Goal, root->Find("path"));
    EXPECT_TRUE(walker->Light);
    EXPECT_TRUE(walker->Shadow);
    EXPECT_EQ(walker->ReadCount, 1);
    EXPECT_FALSE(root->Find("path")->IsActive());
}

TEST(DesignFile, EachMistakeNamesItsFieldAndTheRestIsRead) {
    DesignFile file = MakeFile();
    const auto root = ReadTemplate(R"({ "name": "a", "colour": 1, "components": [
        { "type": "Runner" },
        { "type": "Walker", "Sped": 1, "Speed": "fast", "Start": [1, 2], "Steps": [ { "Feeling": "Sad" } ],
          "Home": "@nowhere", "Light": "res:lamps/blue", "Shadow": "@", "Friend": "res:shadow" },
        { "type": "Walker", "Speed": 9 } ] })",
                                   file);
    EXPECT_THAT(file.Mistakes,
                ElementsAre("walker: a: There is no \"colour\".",
                            "walker: a: There is no class \"Runner\", or several have this name.",
                            "walker: a: Walker: There is no \"Sped\".",
                            "walker: a: Walker: Speed: The value doesn't fit its type.",
                            "walker: a: Walker: Start: 3 values were expected.",
                            "walker: a: Walker: Steps.Feeling: \"Sad\" is no Mood.",
                            "walker: a: Walker: Home: There is no engine.SceneObject at \"@nowhere\".",
                            "walker: a: Walker: Light: There is no engine.(anonymous namespace).Lamp \"lamps/blue\".",
                            "walker: a: Walker: Shadow: A field that holds a Ref can't name a part of its own file.",
                            "walker: a: Walker: Friend: Only a field that holds a Ref can name an asset."));
    EXPECT_EQ(root->GetAll<Walker>()[1]->Speed, 9);
    EXPECT_FALSE(ReadTemplate("{", file));
    EXPECT_EQ(file.Mistakes.Count(), 11);
}

TEST(DesignFile, ObjectsOfASceneReferToEachOther) {
    DesignFile file = MakeFile();
    const auto roots = ReadScene(R"({ "objects": [
        { "name": "a", "components": [ { "type": "Walker", "Home": "@/b/c", "Friend": "@/a" } ] },
        { "name": "b", "children": [ { "name": "c" } ] } ] })",
                                 file);
    EXPECT_THAT(file.Mistakes, IsEmpty());
    EXPECT_EQ(roots[0]->Get<Walker>()->Home, Handle(roots[1]->Child(0)));
    EXPECT_EQ(roots[0]->Get<Walker>()->Friend, roots[0]->Get<Walker>());
}

TEST(DesignFile, ADataAssetHasTheFieldsOfItsClass) {
    DesignFile file = MakeFile();
    EXPECT_EQ(base::As<Lamp>(ReadDataAsset(R"({ "type": "Lamp", "Watts": 60 })", file))->Watts, 60);
    EXPECT_FALSE(ReadDataAsset(R"({ "type": "Torch" })", file));
    EXPECT_EQ(file.Mistakes.Count(), 1);
}

TEST(DesignFile, ACheckFindsTheMistakesOfAFolder) {
    const TempFolder folder;
    std::filesystem::create_directory(folder / "ui");
    const auto write = [&](const char* name, std::string_view text) {
        base::WriteFile(folder / name, base::AsBytes(text));
    };
    write("ui/a.json", R"({ "name": "a", "children": [ { "name": "b", "size": 1 } ] })");
    write("scene.json", R"({ "objects": [ { "layer": "Sky" } ] })");
    write("lamp.json", R"({ "type": "Lamp", "Volts": 1 })");
    write("prices.json", R"([ 1, 2 ])");
    write("broken.json", R"({ "name": )");
    const auto mistakes = CheckDesignFiles(folder.Path, nullptr);
    EXPECT_THAT(mistakes, ElementsAre(testing::StartsWith("broken.json: "), "lamp.json: There is no \"Volts\".",
                                      testing::StartsWith("scene.json: : "), "ui/a.json: a/b: There is no \"size\"."));
}

}
}
