#include "engine/Headless.h"
#include "engine/navigation/NavigationAgent.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Layers.h"

#include <gmock/gmock.h>

namespace engine {
namespace {

MATCHER_P2(IsAt, x, z, "") { return std::hypot(arg.X - x, arg.Z - z) < 0.35f; }

/// An area of 40 x 40 m. The wall across the middle has a gate from x = 10 to 12. Paths stay 0.4 m away from walls and
/// edges.
struct NavigationTest : Headless {
    NavigationTest() {
        AddBox("ground", {0, -0.5f, 0}, {40, 1, 40});
        AddBox("left wall", {-5, 1, 0}, {30, 2, 1});
        AddBox("right wall", {16, 1, 0}, {8, 2, 1});
        Scene::Create("surface").Add<NavigationSurface>();
    }
    static SceneObject& AddBox(const char* name, Vector3f at, Vector3f size) {
        SceneObject& box = Scene::Create(name);
        box.SetPosition(at);
        box.Add<BoxCollider>().SetSize(size);
        return box;
    }
    static NavigationPath FindPath(Vector3f from, Vector3f to) {
        NavigationPath path;
        Navigation::FindPath(from, to, {}, path);
        return path;
    }
    static NavigationAgent& AddAgent(Vector3f at) {
        SceneObject& object = Scene::Create("agent");
        object.SetPosition(at);
        return object.Add<NavigationAgent>();
    }
    void Run(float seconds) {
        for (float time = 0; time < seconds; time += 0.02f) App->Step(0.02);
    }
};

TEST_F(NavigationTest, PathsLeadThroughTheGateWhileItIsOpen) {
    NavigationPath path = FindPath({0, 0, -5}, {0, 0, 5});
    EXPECT_EQ(path.Status, PathStatus::Complete);
    EXPECT_GE(path.Corners.Count(), 3);
    EXPECT_NEAR(path.Corners[1].X, 10.5f, 0.5f);
    EXPECT_THAT(*Navigation::FindBlock({0, 0, -5}, {0, 0, 5}), IsAt(0, -0.9f));
    EXPECT_FALSE(Navigation::FindBlock({0, 0, -5}, {5, 0, -5}));
    EXPECT_NEAR(Navigation::ClosestEdge({0, 0, -5})->Distance, 4.1f, 0.3f);
    EXPECT_FALSE(Navigation::NearestPoint({0, 0, 30}, 9));
    EXPECT_THAT(*Navigation::NearestPoint({0, 0, 30}, 12), IsAt(0, 19.6f));

    SceneObject& gate = Scene::Create("gate");
    gate.SetPosition({11, 1, 0});
    gate.Add<NavigationObstacle>().Size = {3, 2, 1};
    path = FindPath({0, 0, -5}, {0, 0, 5});
    EXPECT_EQ(path.Status, PathStatus::Partial);
    EXPECT_LT(path.Corners.Last().Z, 0);
    SceneObject &start = Scene::Create("start"), &end = Scene::Create("end");
    start.SetPosition({0, 0, -1.5f});
    end.SetPosition({0, 0, 1.5f});
    auto& ladder = Scene::Create("ladder").Add<NavigationLink>();
    ladder.Start = start;
    ladder.End = end;
    EXPECT_EQ(FindPath({0, 0, -5}, {0, 0, 5}).Status, PathStatus::Complete) << "the ladder leads over the wall";
    ladder.SetOn(false);
    gate.SetActive(false);
    EXPECT_EQ(FindPath({0, 0, -5}, {0, 0, 5}).Status, PathStatus::Complete);
}

TEST_F(NavigationTest, AnAgentWalksToItsDestination) {
    NavigationAgent& agent = AddAgent({0, 0, -5});
    EXPECT_TRUE(agent.SetDestination({0, 0, 5}));
    EXPECT_TRUE(agent.IsPathPending());
    Run(0.5f);
    EXPECT_TRUE(agent.HasPath());
    EXPECT_NEAR(agent.Velocity().magnitude(), agent.Speed, 0.1f);
    const Vector3f stopPosition = agent.GetObject().Position();
    agent.SetStopped(true);
    Run(1);
    EXPECT_LT(Vector3f::Distance(agent.GetObject().Position(), stopPosition), 0.5f);
    agent.SetStopped(false);
    Run(9);
    EXPECT_THAT(agent.GetObject().Position(), IsAt(0, 5));
    EXPECT_NEAR(agent.GetObject().Position().Y, 0, 0.01f) << "on the ground, not on the less exact navigation mesh";
    EXPECT_FALSE(agent.HasPath());

    agent.UpdatesPosition = false; // only the agent moves, without its object
    agent.SetDestination({5, 0, 5});
    Run(0.2f);
    EXPECT_THAT(agent.GetObject().Position(), IsAt(0, 5));
    agent.SetNextPosition({-8, 0, 5});
    App->Step(0.02);
    EXPECT_THAT(agent.NextPosition(), IsAt(-8, 5));
    EXPECT_TRUE(agent.HasPath());
    EXPECT_FALSE(agent.Warp({0, 0, 90}));
    EXPECT_TRUE(agent.Warp({3, 0, 3}));
    agent.SetOn(false);
    EXPECT_FALSE(agent.SetDestination({0, 0, 5}));
    EXPECT_FALSE(agent.Warp({0, 0, 5}));
}

TEST_F(NavigationTest, AgentsAboveTheGroundComeDown) {
    SceneObject& barrel = AddBox("barrel", {0, 0.5f, -8}, {0.8f, 1, 0.8f});
    barrel.SetLayer(Layers::Number("InteractiveObjects"));
    barrel.Add<NavigationObstacle>().Size = {1.6f, 3, 1.6f};
    NavigationAgent& agent = AddAgent({0, 1, -8}); // on top of the barrel
    agent.SetDestination({6, 0, -8});
    Run(4);
    EXPECT_THAT(agent.GetObject().Position(), IsAt(6, -8));
}

TEST_F(NavigationTest, AgentsAvoidEachOther) {
    NavigationAgent &one = AddAgent({-6, 0, -8}), &other = AddAgent({6, 0, -8});
    one.SetDestination({6, 0, -8});
    other.SetDestination({-6, 0, -8});
    float minDistance = 99;
    for (int i = 0; i < 250; ++i) {
        App->Step(0.02);
        minDistance =
            std::min(minDistance, Vector3f::Distance(one.GetObject().Position(), other.GetObject().Position()));
    }
    EXPECT_GT(minDistance, 0.8f);
    EXPECT_THAT(one.GetObject().Position(), IsAt(6, -8));
    EXPECT_THAT(other.GetObject().Position(), IsAt(-6, -8));
}

TEST_F(NavigationTest, AgentsDoNotOverlap) {
    std::vector<NavigationAgent*> crowd;
    for (int i = 0; i < 8; ++i) crowd.push_back(&AddAgent({float(i % 3), 0, -18}));
    for (NavigationAgent* agent : crowd) agent->SetDestination({0, 0, -6}); // all to the same position
    Run(8);
    for (const NavigationAgent* one : crowd)
        for (const NavigationAgent* other : crowd)
            EXPECT_TRUE(one == other ||
                        Vector3f::Distance(one->GetObject().Position(), other->GetObject().Position()) > 0.8f);
}

}
}
