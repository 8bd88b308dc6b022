/*
 * Tests the tree of scene objects: searching it by type, path and name, moving objects, calling
 * operations by name, handles to destroyed objects, and loading a new scene. The fixture builds
 * one small tree with an inactive branch, and its components carry single letters as labels.
 * `Titles` joins the labels of a result into a string, so one comparison checks both what was
 * found and in which order.
 */
#include "engine/Headless.h"
#include "engine/scene/Layers.h"
#include "engine/scene/World.h"
#include "logging/Debug.h"

namespace engine {
namespace {

using testing::ElementsAre;

// Not a component type itself, so searches for it must look at what each component implements.
struct INamed {
    virtual ~INamed() = default;
    virtual std::string Title() const = 0;
};

struct Tool : Component, INamed {
    std::string Label;
    std::string Title() const override { return Label; }
    void Rename(std::string_view label) { Label = label; }
    void SetNumber(int32_t number) { Label = std::to_string(number); }
    void PointTo(Handle<SceneObject> target) { Label = target ? "to " + target->Name() : "to none"; }
    void DestroyItself() { DestroyNow(*this); }
    RECORD(Tool)
};
// Only methods listed as operations here can be reached through `Call` and `CallInChildren`.
DESCRIBE(Tool, Base<Component>, OPERATION(Rename), OPERATION(SetNumber), OPERATION(PointTo), OPERATION(DestroyItself))

struct Hammer : Tool {
    RECORD(Hammer)
};
DESCRIBE(Hammer, Base<Tool>)

/// A tree of objects, with the labels of their components in braces. "sleeping" is inactive.
///
/// root{a} - sleeping{b} - deep{c}
///         - awake{d, e}
struct SceneObjects : Headless {
    // Members are initialized in the order of their declaration, so a parent must stand above its
    // children.
    SceneObject& Root = CreateObject("root", nullptr, {"a"});
    SceneObject& Sleeping = CreateObject("sleeping", Root, {"b"});
    SceneObject& Deep = CreateObject("deep", Sleeping, {"c"});
    SceneObject& Awake = CreateObject("awake", Root, {"d", "e"});

    // Deactivated only once the tree is complete, so the components "b" and "c" were created while
    // their objects were active.
    SceneObjects() { Sleeping.SetActive(false); }
    static SceneObject& CreateObject(std::string name, Handle<SceneObject> parent,
                                     std::initializer_list<std::string> labels) {
        SceneObject& object = Scene::Create(std::move(name), parent);
        // Adds the derived type, so that searches for `Tool` and `INamed` have to match through a
        // base.
        for (const std::string& label : labels) object.Add<Hammer>().Label = label;
        return object;
    }
    template <class T> static std::string Titles(const BXList<Handle<T>>& found) {
        std::string titles;
        for (const Handle<T>& tool : found) titles += tool ? tool->Title() : "-";
        return titles;
    }
};

TEST_F(SceneObjects, ComponentsAreFoundInTheOrderOfTheTree) {
    EXPECT_EQ(Titles(Root.GetAllInChildren<INamed>(Inactive::Included)), "abcde");
    // By default a search skips "sleeping" and everything below it, which leaves out "b" and "c".
    EXPECT_EQ(Titles(Root.GetAllInChildren<Tool>()), "ade");
    EXPECT_EQ(Titles(Deep.GetAllInParents<Hammer>(Inactive::Included)), "cba");
    // The walk starts at the object itself. "deep" is inactive through its parent, so both are
    // skipped and only the root's "a" is left.
    EXPECT_EQ(Titles(Deep.GetAllInParents<Hammer>()), "a");
    EXPECT_EQ(Deep.GetInParents<Tool>()->Title(), "a");
    EXPECT_EQ(Titles(Awake.GetAll<INamed>()), "de");
    EXPECT_EQ(Sleeping.Get<Tool>()->Title(), "b");
    EXPECT_EQ(Titles(Scene::FindAll<INamed>()), "ade");
    EXPECT_EQ(Scene::FindFirst<Tool>(Inactive::Included)->Title(), "a");
}

TEST_F(SceneObjects, AreFoundByPathAndName) {
    EXPECT_EQ(Scene::Find("/root/awake"), Handle(Awake));
    // Without a leading slash the name may be anywhere in the scene. With one, the path starts at
    // a root.
    EXPECT_EQ(Scene::Find("awake"), Handle(Awake));
    EXPECT_FALSE(Scene::Find("/awake"));
    EXPECT_FALSE(Scene::Find("/root/sleeping")) << "the object is inactive";
    // Searching from an object also finds inactive ones, unlike `Scene::Find`. `Find` looks only
    // along the given path, so "deep" alone is not found.
    EXPECT_EQ(Root.Find("sleeping/deep"), Handle(Deep));
    EXPECT_FALSE(Root.Find("deep"));
    EXPECT_EQ(Root.FindInChildren("deep"), Handle(Deep));
    // Lies in the first branch, so a search going depth first would meet it before the direct
    // child `Awake`.
    Scene::Create("awake", Deep);
    EXPECT_EQ(Root.FindInChildren("awake"), Handle(Awake)) << "children come first";
    SceneObject& twin = Scene::Create("sleeping", Root);
    SceneObject& other = Scene::Create("other", twin);
    EXPECT_EQ(Root.Find("sleeping/other"), Handle(other)) << "the second object of that name has this child";
}

TEST_F(SceneObjects, KnowTheirPositionInTheTree) {
    Awake.SetSiblingIndex(0);
    EXPECT_EQ(Handle(Root.Child(0)), Handle(Awake));
    EXPECT_EQ(Sleeping.SiblingIndex(), 1);
    // An index past the end is clamped: of two children the last has index 1.
    Awake.SetSiblingIndex(99);
    EXPECT_EQ(Awake.SiblingIndex(), 1);
    EXPECT_TRUE(Deep.IsPartOf(Root));
    EXPECT_FALSE(Root.IsPartOf(Deep));
    // The root would end up below its own descendant, so the move is refused.
    EXPECT_THROW(Root.SetParent(Deep), base::ArgumentException);
    EXPECT_THROW(Root.Child(2), base::ArgumentOutOfRangeException);
    Sleeping.SetParent(nullptr);
    EXPECT_EQ(Root.ChildCount(), 1);
    EXPECT_EQ(Scene::Roots(), (BXList<Handle<SceneObject>>{Root, Sleeping}));
}

TEST_F(SceneObjects, OperationsAreCalledByName) {
    std::vector<std::string> log;
    // Declared after `log`, so it is destroyed before the vector that its callback writes to.
    Subscriptions subscriptions;
    subscriptions.Add(Debug::EventLog, [&](const std::string& text, auto, auto) { log.push_back(text); });
    // Reaches both components of the object, hence "xx".
    Awake.Call("Rename", "x");
    EXPECT_EQ(Titles(Awake.GetAll<Tool>()), "xx");
    // The float is converted for the `int32_t` parameter and gives "7". The inactive "b" and "c"
    // are passed over.
    Root.CallInChildren("SetNumber", 7.0f);
    EXPECT_EQ(Titles(Root.GetAllInChildren<Tool>(Inactive::Included)), "7bc77");
    Awake.Call("PointTo", Handle(Root));
    EXPECT_EQ(Awake.Get<Tool>()->Title(), "to root");
    Awake.Call("PointTo", Handle<SceneObject>());
    EXPECT_EQ(Awake.Get<Tool>()->Title(), "to none");
    // An unknown name is ignored when calling a whole tree, but logged when calling a single
    // object.
    Root.CallInChildren("Unknown");
    EXPECT_THAT(log, ElementsAre());
    Root.Call("Unknown");
    EXPECT_EQ(log.size(), 1);
    EXPECT_THROW(Root.Call("SetNumber", "many"), base::ArgumentException);
    Awake.Call("DestroyItself");
    EXPECT_FALSE(Awake.Get<Tool>()) << "each component has destroyed itself";
}

TEST_F(SceneObjects, HandlesOutliveTheirObjects) {
    const Handle<Hammer> handle = Awake.Get<Hammer>(), same = handle, other = Root.Get<Hammer>();
    const int32_t hash = handle.HashCode();
    const std::string name = handle.ClassName();
    // Used as a key, a handle must keep its hash and its equality after the object is gone, or the
    // lookup below would miss the entry.
    std::unordered_map<Handle<Hammer>, int32_t> counts{{handle, 1}, {other, 2}};
    DestroyNow(Awake);
    App->Step(0);
    EXPECT_FALSE(handle);
    // A dead handle equals `nullptr`, yet it still differs from handles to other objects.
    EXPECT_EQ(handle, nullptr);
    EXPECT_EQ(handle, same);
    EXPECT_NE(handle, other);
    EXPECT_EQ(counts.at(same), 1);
    EXPECT_EQ(handle.HashCode(), hash);
    EXPECT_EQ(handle.ClassName(), name);
    EXPECT_THROW(handle->Title(), base::NullReferenceException);
    EXPECT_FALSE(As<INamed>(handle));
    SceneObject& next = CreateObject("next", nullptr, {"f"});
    EXPECT_NE(next.Get<Hammer>(), handle) << "even if it reuses the same memory";
}

TEST_F(SceneObjects, ANewSceneReplacesAllObjectsExceptKeptOnes) {
    // Called on a child, but the root, its other children and objects added later stay too.
    Sleeping.KeepAcrossScenes(); // applies to its whole tree, from the root
    SceneObject& child = Scene::Create("child", Root);
    const Handle<SceneObject> other = Scene::Create("other"), root = Root;
    // Now a root of its own, it survives because it came from a kept tree. `other` never belonged
    // to one and is destroyed.
    child.SetParent(nullptr); // objects that leave a kept parent are kept as well
    const auto object = base::Make<SceneObject>();
    object->SetName("hut");
    World::Current().Load("village", {{object}});
    EXPECT_EQ(Scene::Name(), "village");
    EXPECT_FALSE(other);
    EXPECT_TRUE(root);
    EXPECT_EQ(Scene::Roots(), (BXList<Handle<SceneObject>>{Root, child, *object}));
}

TEST_F(SceneObjects, LayersAndTagsHaveNames) {
    Root.SetLayerWithChildren(Layers::Number("UI"));
    EXPECT_EQ(Deep.Layer(), 1);
    EXPECT_EQ(Layers::Number("Moon"), -1);
    EXPECT_THROW(Root.SetLayer(32), base::ArgumentOutOfRangeException);
    Root.SetTag("Water");
    EXPECT_EQ(Root.Tag(), "Water");
    EXPECT_THROW(Root.SetTag("Fire"), base::ArgumentException);
    const LayerMask mask = LayerMask::Of({"Terrain", "UI"});
    // Names come in the order of the layer numbers, not of the arguments: "UI" is 1 and "Terrain"
    // is 8.
    EXPECT_EQ(mask.ToString(), "UI, Terrain");
    EXPECT_EQ(LayerMask::Parse("Terrain,UI"), mask);
    EXPECT_EQ(LayerMask::Parse(""), LayerMask());
}

}
}
