/*
 * Reads JSON texts as templates, scenes and data assets, and compares the resulting objects and
 * the exact error messages. The small classes at the top are described with DESCRIBE, which gives
 * the reader their fields by name. A text and a DesignFile go into a read call; the DesignFile
 * supplies the path for messages and the function that finds assets, and collects the errors. An
 * error in a field doesn't end the reading, so one call can report many. Errors also stay in the
 * list from one call to the next.
 */
#include "engine/template/DesignFile.h"

#include "TempFolder.h"
#include "base/Describe.h"
#include "base/File.h"
#include "engine/scene/Layers.h"

#include <gmock/gmock.h>

namespace engine::spin {

using testing::ElementsAre;

// This is an asset and not a component. Files can refer to it with "res:", but naming it in a list
// of components is an error.
struct Colors : Object {
    std::string Title;
    BXList<Vector3f> Shades;
    const std::string& Name() const override { return Title; }
    RECORD(Colors)
};
DESCRIBE(Colors, Base<Object>, Title, Shades)

ENUM(SpinMode, int32_t, Slow, Fast)

struct ISpinning {
    // The interface isn't a component itself. A field of type Handle<ISpinning> takes a component
    // that implements it, and the tests have to cast it to Component to reach its object.
    virtual ~ISpinning() = default;
};
struct SpinPicture : Component, ISpinning {
    float Speed = 1;
    RECORD(SpinPicture)
};
DESCRIBE(SpinPicture, Base<Component>, Speed)

struct SpinStep {
    // The order in DESCRIBE matters for this struct: a file may write it as a plain list, whose
    // values are then assigned in that order. [0.5, "@"] sets Seconds to 0.5 and Shown to the
    // root.
    float Seconds = 0;
    Handle<SceneObject> Shown;
    RECORD(SpinStep)
};
DESCRIBE(SpinStep, Seconds, Shown)

struct Spin : Component {
    // A field that the file leaves out keeps this initial value.
    float m_timeToShow = 1.5f;
    SpinMode m_mode = SpinMode::Slow;
    LayerMask m_layers;
    Handle<SceneObject> m_holder;
    Handle<ISpinning> m_picture;
    Handle<SpinPicture> m_neighbour;
    BXList<SpinStep> m_steps;
    base::Ref<Colors> m_colors;
    base::Ref<SpinPicture> m_prototype;
    void OnDeserialization() {
        // A reference from the file takes precedence. The search needs the object's other
        // components to exist already: in the first test, the SpinPicture is listed after the Spin
        // and is still found.
        if (!m_neighbour) m_neighbour = GetObject().Get<SpinPicture>();
    }
    RECORD(Spin)
};
DESCRIBE(Spin, Base<Component>, m_timeToShow, m_mode, m_layers, m_holder, m_picture, m_neighbour, m_steps, m_colors,
         m_prototype)

struct DesignFiles : testing::Test {
    const base::Ref<Colors> Palette = base::Make<Colors>();
    const base::Ref<SceneObject> Prototype = base::Make<SceneObject>();
    // The return type is spelled out because the branches return references to different classes.
    // The path arrives without its "res:" prefix, and a null result means that there is no such
    // asset.
    DesignFile File{.Path = "ui/Spin", .FindAsset = [this](auto path, auto&) -> base::Ref<Object> {
                        if (path == "colors") return Palette;
                        return path == "prototype" ? Prototype : nullptr;
                    }};
};

TEST_F(DesignFiles, ATemplateHasItsObjectsFieldsAndReferences) {
    Prototype->Add<SpinPicture>();
    // Comments and a comma after the last element are accepted. "@" alone is the root, and the
    // path after it starts at the root's children. The Spin refers to objects that are described
    // further down in the text, so references can only be resolved once those objects exist.
    const auto root = ReadTemplate(R"({
        "name": "Spin", "layer": "UI", "tag": "Water", "position": [0, 1.5, 0], // metres
        "components": [
            { "type": "Spin", "m_mode": "Fast", "m_layers": "UI, Terrain", "m_holder": "@holder",
              "m_picture": "@holder/picture", "m_steps": [[0.5, "@"], { "Shown": "@holder/picture" }],
              "m_colors": "res:colors", "m_prototype": "res:prototype" },
            { "type": "SpinPicture", "enabled": false },
        ],
        "children": [ { "name": "holder", "active": false,
                        "children": [ { "name": "picture", "components": [ { "type": "SpinPicture", "Speed": 3 } ] } ] } ]
    })",
                                   File);
    // Comparing with an empty list, rather than checking the count, prints the unexpected messages
    // when the test fails.
    EXPECT_THAT(File.Errors, ElementsAre());
    EXPECT_EQ(root->Name(), "Spin");
    EXPECT_EQ(root->Tag(), "Water");
    EXPECT_EQ(root->Layer(), Layers::Number("UI"));
    EXPECT_EQ(root->LocalPosition(), (Vector3f{0, 1.5f, 0}));

    const Handle<Spin> spin = root->Get<Spin>();
    const Handle<SceneObject> holder = root->Find("holder"), picture = root->Find("holder/picture");
    EXPECT_FALSE(holder->IsActive());
    EXPECT_EQ(spin->m_timeToShow, 1.5f);
    EXPECT_EQ(spin->m_mode, SpinMode::Fast);
    // The file names the layers in the other order, which makes no difference to a mask.
    EXPECT_EQ(spin->m_layers, LayerMask::Of({"Terrain", "UI"}));
    EXPECT_EQ(spin->m_holder, holder);
    EXPECT_EQ(As<Component>(spin->m_picture)->GetObject().Name(), "picture");
    EXPECT_EQ(spin->m_steps[0].Shown, Handle<SceneObject>(*root));
    EXPECT_EQ(spin->m_steps[1].Shown, picture);
    EXPECT_EQ(spin->m_colors, Palette);
    EXPECT_EQ(spin->m_prototype.Owner(), Prototype.Get()) << "the reference keeps the whole template loaded";
    EXPECT_EQ(spin->m_neighbour, root->Get<SpinPicture>())
        << "OnDeserialization has set the field, which isn't in the file";
    // The component is switched off in the file, yet Get has found it.
    EXPECT_FALSE(spin->m_neighbour->IsOn());
}

/// Files may come from untrusted sources.
TEST_F(DesignFiles, SmallFilesThatNeedMuchMemoryAreRejected) {
    // With its children, the prototype has 1001 objects. A text of about 3 kB that uses it 100
    // times would therefore create about 100,000. The limit has to count copied objects, not the
    // length of the text, and it is reported once instead of for each remaining child.
    for (int i = 0; i < 1000; ++i) Prototype->AddChild(base::Make<SceneObject>());
    std::string children;
    for (int i = 0; i < 100; ++i) children += R"({ "template": "prototype" },)";
    ReadTemplate(R"({ "children": [)" + children + "] }", File);
    EXPECT_THAT(File.Errors, ElementsAre(testing::HasSubstr("too many objects")));

    // Without this, the error from the first half would still be in the list.
    File.Errors.Clear();
    base::Ref<SceneObject> inner = base::Make<SceneObject>();
    File.FindAsset = [&](auto, auto&) { return inner; };
    // The finder captures inner by reference, so each round wraps the result of the previous one
    // in another object. No single text is deeper than two levels, which means that the depth has
    // to be counted through the templates.
    for (int i = 0; i < 200; ++i) inner = ReadTemplate(R"({ "children": [ { "template": "inner" } ] })", File);
    EXPECT_THAT(File.Errors, testing::Contains(testing::HasSubstr("too deep")));
}

TEST_F(DesignFiles, ATemplateCanExtendAnother) {
    Prototype->Add<SpinPicture>().Speed = 2;
    const auto holder = base::Make<SceneObject>(), knob = base::Make<SceneObject>();
    holder->SetName("holder");
    knob->SetName("knob");
    // AddChild returns the added child. The chain therefore puts the knob under the holder, and
    // the picture on the knob.
    Prototype->AddChild(holder).AddChild(knob).Add<SpinPicture>().Speed = 4;
    // The object "first" starts as a copy of the prototype, and its entry is applied on top. The
    // child "holder" meets a copied child of that name and changes it, as does "knob", while "new"
    // has no counterpart and is added. The holder ends up with two children instead of a second
    // holder beside the first.
    const auto root = ReadTemplate(R"({ "name": "Row", "children": [ { "name": "first", "template": "prototype",
        "components": [ { "type": "Spin", "m_holder": "@first/holder/new" } ],
        "children": [ { "name": "holder", "children": [ { "name": "knob", "active": false }, { "name": "new" } ] } ] },
        { "name": "second", "template": "nothing" } ] })",
                                   File);
    EXPECT_THAT(File.Errors, ElementsAre("ui/Spin: second.template: There is no template \"nothing\"."));
    const Handle<SceneObject> first = root->Find("first");
    EXPECT_EQ(first->Get<SpinPicture>()->Speed, 2);
    EXPECT_EQ(first->Get<Spin>()->m_holder, first->Find("holder/new"));
    EXPECT_EQ(first->Find("holder")->ChildCount(), 2) << "children with the same name are merged";
    EXPECT_FALSE(first->Find("holder/knob")->IsActive());
    EXPECT_EQ(first->Find("holder/knob")->Get<SpinPicture>()->Speed, 4);
    // The file switches off the copied knob. The prototype itself mustn't change, since other
    // templates may use it.
    EXPECT_TRUE(knob->IsActive());
}

TEST_F(DesignFiles, EveryErrorIsReportedWithFileAndField) {
    const auto root = ReadTemplate(R"({ "name": "Spin", "layer": "Moon", "colour": 1,
        "components": [ { "type": "Spin", "m_speed": 1, "m_mode": "Rapid", "m_holder": "@nowhere",
                          "m_neighbour": "@holder", "m_picture": "@holder:Spin", "m_layers": "UI, Moon",
                          "m_steps": [{}, { "Seconds": "soon", "Shown": "res:colors" }],
                          "m_colors": "@holder", "m_prototype": "res:colors", "m_timeToShow": 7 } ],
        "children": [ { "name": "holder", "position": [1, 2], "components": [ { "type": "Colors" }, {} ] } ] })",
                                   File);
    // The order is part of the test. The errors of objects and component classes come first,
    // including those of the holder, and then the errors of component fields, because fields are
    // filled in when the whole tree exists. After the unknown field, the fields follow the order
    // of DESCRIBE and not that of the text: m_layers comes before m_holder. The empty step "{}" is
    // valid and keeps its initial values.
    EXPECT_THAT(
        File.Errors,
        ElementsAre("ui/Spin: colour: There is no such field.", //
                    "ui/Spin: layer: There is no layer \"Moon\".", "ui/Spin: holder.position: 3 values were expected.",
                    "ui/Spin: holder/Colors: Unknown component class.", "ui/Spin: holder/: Unknown component class.",
                    "ui/Spin: Spin.m_speed: There is no such field.",
                    "ui/Spin: Spin.m_mode: \"Rapid\" isn't a value of SpinMode.",
                    "ui/Spin: Spin.m_layers: There is no layer \"Moon\".",
                    "ui/Spin: Spin.m_holder: There is no object \"@nowhere\" in the file.",
                    "ui/Spin: Spin.m_picture: \"@holder:Spin\" isn't of type engine.spin.ISpinning.",
                    "ui/Spin: Spin.m_neighbour: \"@holder\" isn't of type engine.spin.SpinPicture.",
                    "ui/Spin: Spin.m_steps[1].Seconds: The value doesn't fit its type.",
                    "ui/Spin: Spin.m_steps[1].Shown: This field needs an object in the same file: \"@path\".",
                    "ui/Spin: Spin.m_colors: This field needs an asset: \"res:path\".",
                    "ui/Spin: Spin.m_prototype: \"res:colors\" isn't of type engine.spin.SpinPicture."));
    EXPECT_EQ(root->Get<Spin>()->m_timeToShow, 7) << "valid fields are read";
}

TEST_F(DesignFiles, ASceneHasManyObjects) {
    // A scene has no single root, so a path starts with the name of one of its top-level objects.
    // The reference points to an object that comes later in the list.
    const auto objects = ReadScene(R"({ "objects": [
        { "name": "launcher", "components": [ { "type": "Spin", "m_holder": "@island/hut" } ] },
        { "name": "island", "children": [ { "name": "hut" } ] } ] })",
                                   File);
    EXPECT_THAT(File.Errors, ElementsAre());
    ASSERT_EQ(objects.Count(), 2);
    EXPECT_EQ(objects[0]->Get<Spin>()->m_holder, objects[1]->Find("hut"));
    EXPECT_FALSE(objects[1]->Parent());
}

TEST_F(DesignFiles, ADataAssetIsOneObject) {
    const auto colors =
        base::As<Colors>(ReadDataAsset(R"({ "type": "Colors", "Shades": [[1, 0, 0], [0, 1, 0]] })", File));
    EXPECT_EQ(colors->Shades[1], Vector3f::up);
    EXPECT_THAT(File.Errors, ElementsAre());
    EXPECT_EQ(ReadDataAsset(R"({ "type": "Colours" })", File), nullptr);
    EXPECT_EQ(ReadTemplate("{ name }", File), nullptr);
    // One error is from the unknown class and one from the malformed text. In both cases there is
    // no object to return, so the result is null.
    EXPECT_EQ(File.Errors.Count(), 2);
}

TEST(DesignFileCheck, FindsTheErrorsOfAFolder) {
    const TempFolder folder;
    std::filesystem::create_directory(folder / "ui");
    // The names are relative to the temporary folder, as are the paths in the expected messages.
    const auto write = [&](const char* name, const char* text) { base::WriteFile(folder / name, base::AsBytes(text)); };
    write("ui/a.json", R"({ "name": "a", "children": [ { "name": "b", "size": 1 } ] })");
    write("scene.json", R"({ "objects": [ { "name": "c", "layer": "Sky" } ] })");
    write("colors.json", R"({ "type": "Colors", "Tone": 1 })");
    write("list.json", R"({ "children": [ { "name": "b", "components": { "type": "Spin" } } ] })");
    write("prices.json", R"([ 1, 2 ])"); // ignored, because it isn't a design file
    write("broken.json", R"({ "name": )");
    // Subfolders are searched too, and the errors are sorted by path, whatever order the files
    // were written in. A file that can't be parsed doesn't keep the others from being checked. No
    // finder is needed, because none of these files refers to an asset. The root of a template is
    // left out of the field's path, as in "b.size", but a top-level object of a scene is named, as
    // in "c.layer".
    EXPECT_THAT(CheckDesignFiles(folder.Path, /*findAsset*/ nullptr),
                ElementsAre(testing::StartsWith("broken.json: "), "colors.json: Tone: There is no such field.",
                            "list.json: b.components: A list was expected.",
                            "scene.json: c.layer: There is no layer \"Sky\".",
                            "ui/a.json: b.size: There is no such field."));
}

}
