/*
 * Copies a template with Instantiate and checks what the copy shares with its source. Door has a
 * field for each kind of reference: into the template, out of it, to an asset and to an object of
 * its own. Its OnCreated writes a line to the CallLog, so the tests can see what was already set
 * up when the first callback ran.
 */
#include "engine/Headless.h"

namespace engine {
namespace {

using testing::ElementsAre;

struct TestPicture : Object {
    std::string Title;
    const std::string& Name() const override { return Title; }
    RECORD(TestPicture)
};
DESCRIBE(TestPicture, Base<Object>, Title)

struct IHinge {
    virtual ~IHinge() = default;
};

// Unlike TestPicture, this isn't an asset with a name. The copy of a Door therefore gets a Lock of
// its own, while both doors share the picture.
struct Lock : base::Object, base::IRecord {
    int32_t Pins = 5;
    RECORD(Lock)
};
DESCRIBE(Lock, Pins)

struct Leaf : Component, IHinge {
    RECORD(Leaf)
};
DESCRIBE(Leaf, Base<Component>)

struct Door : Component {
    Handle<SceneObject> Knob;
    BXList<Handle<IHinge>> Hinges;
    Handle<SceneObject> House;
    base::Ref<TestPicture> Sign;
    base::Ref<Lock> OwnLock;
    int32_t Width = 1;
    int32_t Opened = 0; // designers can't set this field
    RECORD(Door)

private:
    void OnCreated() override {
        const SceneObject& object = GetObject();
        // The line holds the object's name, its parent, its world position and the parent of its
        // knob. If one of them were set after the callback, the line would differ.
        CallLog::Add(object.Name() + " " + object.Parent()->Name() + " " + object.Position().ToString() + " " +
                     Knob->Parent()->Name());
    }
};
DESCRIBE(Door, Base<Component>, Knob, Hinges, House, Sign, OwnLock, Width)

struct Instantiating : Headless {
    // The template is made without the scene, so it isn't found there and gets no callbacks. It
    // has to be declared before Source, which refers to a component in it.
    base::Ref<SceneObject> Template = base::Make<SceneObject>();
    SceneObject& House = Scene::Create("house");
    Door& Source = Template->Add<Door>();

    Instantiating() {
        Template->SetName("door");
        Template->SetLocalPosition({1, 2, 3});
        SceneObject& knob = Template->AddChild(base::Make<SceneObject>());
        Source.Knob = knob;
        // One hinge is on the child and one on the template's root, so references in a list are
        // tested in both places.
        Source.Hinges = {knob.Add<Leaf>(), Template->Add<Leaf>()};
        Source.House = House;
        Source.Sign = base::Make<TestPicture>();
        Source.OwnLock = base::Make<Lock>();
        Source.OwnLock->Pins = 6;
        Source.Width = 7;
        Source.Opened = 3;
    }
};

TEST_F(Instantiating, MakesADeepCopyWithInternalReferences) {
    Door& copy = Instantiate(Source, {.Parent = House});
    // The last name would be "door" if the copied Knob still pointed into the template.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("door(Clone) house (1.0, 2.0, 3.0) door(Clone)"));
    EXPECT_EQ(copy.Knob->Parent(), Handle(copy.GetObject()));
    EXPECT_EQ(As<Component>(copy.Hinges[0])->GetObject().Parent(), Handle(copy.GetObject()));
    EXPECT_EQ(copy.House, Handle(House));
    EXPECT_EQ(copy.Sign, Source.Sign);
    EXPECT_NE(copy.OwnLock, Source.OwnLock);
    EXPECT_EQ(copy.OwnLock->Pins, 6);
    EXPECT_EQ(copy.Width, 7);
    // Opened isn't in DESCRIBE, so the 3 of the source isn't copied and the initial value stays.
    EXPECT_EQ(copy.Opened, 0);
    EXPECT_EQ(Instantiate(copy).GetObject().Name(), "door(Clone)(Clone)");
}

TEST_F(Instantiating, MovesTheCopyBeforeItsFirstCallback) {
    House.SetPosition({10, 0, 0});
    House.SetLocalScale({2, 2, 2});
    Instantiate(Source, {.Parent = House});
    Instantiate(Source, {.Parent = House, .Keep = Keep::WorldTransform});
    Instantiate(Source, {.Parent = House, .Position = Vector3f{5, 5, 5}});
    // In the first copy, (1, 2, 3) is a local position: doubled by the house and moved by 10, it
    // is (12, 4, 6). The second keeps the same numbers as a world position. In the third, the
    // given position is in world space too.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("door(Clone) house (12.0, 4.0, 6.0) door(Clone)",
                                                 "door(Clone) house (1.0, 2.0, 3.0) door(Clone)",
                                                 "door(Clone) house (5.0, 5.0, 5.0) door(Clone)"));
    // This is the second copy. It keeps its world scale of 1 although the house is scaled by 2.
    EXPECT_EQ(House.Child(1).Scale(), (Vector3f{1, 1, 1}));
}

TEST_F(Instantiating, TemplatesAndInactiveCopiesGetNoCallbacks) {
    // A step gives callbacks an opportunity to run, so the empty log means something.
    App->Step(0.1);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre());
    EXPECT_FALSE(Scene::FindFirst<Door>(Inactive::Included));
    Template->SetActive(false);
    // The copy is inactive like its template, which is why OnCreated doesn't run.
    EXPECT_FALSE(Instantiate(*Template).IsActive());
    EXPECT_THAT(CallLog::PopLines(), ElementsAre());
}

TEST_F(Instantiating, AssetsAreCopiedByTheirFields) {
    Source.Sign->Title = "Beware";
    const auto copy = CopyAsset(Source.Sign);
    EXPECT_NE(copy, Source.Sign);
    EXPECT_EQ(copy->Title, "Beware");
}

}
}
