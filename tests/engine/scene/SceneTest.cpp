/*
 * Tests searches, calls by name, handles as keys, scene changes and layer names on a tree in which
 * two objects are both called "barrel". `Far` sits in the shed and `Near` directly in the yard, so
 * a result shows which one a search reaches first. Several tests then deactivate the shed, which
 * hides `Far` from some searches and not from others.
 */
#include "engine/Headless.h"
#include "engine/scene/Layers.h"
#include "engine/scene/World.h"

namespace engine {
namespace {

using testing::ElementsAre;

struct ITarget {
    virtual ~ITarget() = default;
};
struct Barrel : Component, ITarget {
    std::string Hits;
    RECORD(Barrel)

private:
    void Hit() { Hits += "!"; }
    void HitWith(std::string weapon) { Hits += weapon; }
    void HitBy(Handle<SceneObject> by) { Hits += by ? by->Name() : "nobody"; }
};
// Makes the private methods callable by name through `Call` and `CallBelow`.
DESCRIBE(Barrel, Base<Component>, Hits, OPERATION(Hit), OPERATION(HitWith), OPERATION(HitBy))

struct Searches : Headless {
    SceneObject& Yard = Scene::Create("yard");
    SceneObject& Shed = Scene::Create("shed", Yard);
    SceneObject& Far = Scene::Create("barrel", Shed);
    // Created after the shed, so a search going depth first meets `Far` before this one.
    SceneObject& Near = Scene::Create("barrel", Yard);
    Searches() {
        for (SceneObject* object : {&Far, &Near}) object->Add<Barrel>();
    }
    static BXList<std::string> Names(const BXList<Handle<ITarget>>& targets) {
        BXList<std::string> names;
        // Both barrels have the same name, so the parent's name tells them apart: "shed" stands
        // for `Far` and "yard" for `Near`. `ITarget` knows nothing of objects, so the handle is
        // cast to `Component` first.
        for (const auto& target : targets) names.Add(As<Component>(target)->Object().Parent()->Name());
        return names;
    }
};

TEST_F(Searches, GoDepthFirstAndSeeInactiveOnesWhenAsked) {
    EXPECT_THAT(Names(Yard.GetAllBelow<ITarget>()), ElementsAre("shed", "yard"));
    EXPECT_EQ(Yard.GetBelow<Barrel>(), Far.Get<Barrel>());
    Shed.SetActive(false);
    EXPECT_THAT(Names(Yard.GetAllBelow<ITarget>()), ElementsAre("yard"));
    EXPECT_THAT(Names(Scene::FindAll<ITarget>()), ElementsAre("yard"));
    EXPECT_THAT(Names(Yard.GetAllBelow<ITarget>(Inactive::Included)), ElementsAre("shed", "yard"));
    // The search begins at `Far` itself, which is inactive through the shed, and the yard above
    // has no barrel component.
    EXPECT_FALSE(Far.GetAbove<Barrel>());
    EXPECT_EQ(Far.GetAbove<Barrel>(Inactive::Included), Far.Get<Barrel>());
    // `FindBelow` includes inactive objects and goes depth first, so it returns `Far` although
    // `Near` is a direct child.
    EXPECT_EQ(Yard.FindBelow("barrel"), Handle(Far));
}

TEST_F(Searches, FindObjectsByPath) {
    EXPECT_EQ(Scene::Find("/yard/shed/barrel"), Handle(Far));
    EXPECT_EQ(Scene::Find("shed/barrel"), Handle(Far));
    EXPECT_EQ(Scene::Find("barrel"), Handle(Far));
    EXPECT_FALSE(Scene::Find("/barrel"));
    Shed.SetActive(false);
    EXPECT_FALSE(Scene::Find("/yard/shed"));
    // With the shed inactive, `Far` drops out and the same name now leads to `Near`.
    EXPECT_EQ(Scene::Find("barrel"), Handle(Near));
    EXPECT_EQ(Yard.Find("shed/barrel"), Handle(Far));

    // This second shed is empty, so the path has to be resolved through the first one.
    Scene::Create("shed", Yard);
    EXPECT_EQ(Yard.Find("shed/barrel"), Handle(Far)) << "of two sheds, the one that has it";
}

TEST_F(Searches, OperationsAreCalledByName) {
    Near.Call("Hit");
    Near.Call("HitWith", "axe");
    Near.Call("HitBy", Handle(Yard));
    // `Near` has no children, so `Find` gives an empty handle and `HitBy` adds "nobody".
    Near.Call("HitBy", Near.Get<Barrel>()->Object().Find("nobody"));
    EXPECT_EQ(Near.Get<Barrel>()->Hits, "!axeyardnobody");
    // `Call` does not go down the tree, so no barrel is hit. `CallBelow` does, but leaves out the
    // inactive shed: `Near` gets one more "!" and `Far` stays untouched.
    Yard.Call("Hit"); // logs an error
    Shed.SetActive(false);
    Yard.CallBelow("Hit");
    EXPECT_EQ(Near.Get<Barrel>()->Hits, "!axeyardnobody!");
    EXPECT_EQ(Far.Get<Barrel>()->Hits, "");
}

TEST_F(Searches, AHandleOutlivesItsObjectAsAKey) {
    const Handle<Barrel> barrel = Near.Get<Barrel>();
    // Handles of different types to the same component compare equal and share a hash, so either
    // finds the entry in the map.
    const Handle<Component> same = barrel;
    const int32_t hash = barrel.HashCode();
    std::unordered_map<Handle<Component>, int> seen{{same, 1}};
    DestroyNow(Near);
    App->Step(0);
    EXPECT_TRUE(barrel == nullptr);
    EXPECT_EQ(barrel, same);
    EXPECT_EQ(seen.count(barrel), 1);
    EXPECT_EQ(barrel.HashCode(), hash);
    EXPECT_EQ(barrel.ClassName(), base::TypeName<Barrel>());
    // Although it equals `nullptr`, a dead handle keeps its identity and is not the same as one
    // that never had a target.
    EXPECT_NE(barrel, Handle<Barrel>());
    EXPECT_THROW(barrel->Name(), base::NullReferenceException);
}

TEST_F(Searches, ANewSceneTakesThePlaceOfAllButTheKeptObjects) {
    SceneObject& keeper = Scene::Create("keeper");
    keeper.KeepAcrossScenes();
    // Moved below a kept object, the barrel is kept as well, while the yard that it left is
    // destroyed.
    Near.SetParent(keeper);
    const Handle<SceneObject> yard = Yard, barrel = Near;
    const auto hall = base::Make<SceneObject>();
    hall->SetName("hall");
    World::Current().Load("castle", {&hall, 1});
    EXPECT_EQ(Scene::Name(), "castle");
    EXPECT_FALSE(yard);
    EXPECT_TRUE(barrel);
    // Leaving the keeper does not undo this, so the barrel also survives the second load. The hall
    // does not, which leaves two roots.
    barrel->SetParent(nullptr);
    World::Current().Load("village", {});
    EXPECT_TRUE(barrel) << "it left a kept object";
    EXPECT_EQ(Scene::Roots().Count(), 2);
}

TEST_F(Searches, LayersHaveNamesAndNumbers) {
    EXPECT_EQ(Layers::Number("Ragdoll"), 13);
    // Names are case-sensitive, and an unknown one gives -1.
    EXPECT_EQ(Layers::Number("ragdoll"), -1);
    // Each layer sets the bit of its number: 1 and 8 give 2 + 256 = 258.
    EXPECT_EQ(LayerMask::Parse("UI, Terrain").Bits, 1u << 1 | 1u << 8);
    EXPECT_EQ(LayerMask::Of({"Terrain", "UI"}).ToString(), "UI, Terrain");
    Yard.SetLayerOfAll(Layers::Number("Terrain"));
    EXPECT_EQ(Far.Layer(), 8);
    EXPECT_THROW(Yard.SetLayer(-1), base::ArgumentOutOfRangeException);
    EXPECT_THROW(Yard.SetTag("Fire"), base::ArgumentException);
    EXPECT_EQ(SortingLayers::Number("VillageOverlay"), 1);
}

}
}
