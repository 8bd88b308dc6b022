/*
 * Times parts of a battle's frame: moving characters between boxes, with the engine and with
 * Bullet, following paths, and updating behaviour trees. Both walker benchmarks take positions and
 * horizontal movements from the same helpers, so that their work is comparable. Each benchmark
 * builds its world before the loop over the state, and only that loop is timed. Results that would
 * make a measurement meaningless, such as missing paths or unexpected allocations, are reported as
 * errors.
 */
#include "AllocationTracker.h"
#include "base/Describe.h"
#include "engine/app/Application.h"
#include "engine/navigation/NavigationAgent.h"
#include "engine/physics/CapsuleMover.h"
#include "engine/physics/DeterminismRun.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "engine/template/Instantiate.h"
#include "engine/tree/BehaviourTree.h"
#include "engine/tree/TreeComposites.h"

#include <BulletCollision/CollisionDispatch/btGhostObject.h>
#include <BulletDynamics/Character/btKinematicCharacterController.h>
#include <benchmark/benchmark.h>
#include <btBulletDynamicsCommon.h>

// The engine's work for a battle in each frame, without rendering: 40 characters among the objects of an arena.

namespace {

using namespace engine;

constexpr int Obstacles = 2000;
constexpr float Side = 100, FrameTime = 0.01f, Speed = 4;

// A grid with 45 columns, 2.2 apart. Number 47 is in column 2 and row 1, at x = -43.6 and z =
// -45.8. The last row, 44, is at z = 48.8, still on the ground, which ends at 50. The height of
// 0.5 is the middle of a box that is 1 high.
Vector3f ObstaclePosition(int i) { return {float(i % 45) * 2.2f - 48, 0.5f, float(i / 45) * 2.2f - 48}; }
// Half the grid's spacing is added, so a character starts in the gap between boxes. Each one is a
// row and two columns after the previous one, which keeps them apart.
Vector3f StartPosition(int64_t i) { return ObstaclePosition(int(i) * 47) + Vector3f(1.1f, 0, 1.1f); }
/// The characters run in circles, and into obstacles.
Vector3f MovementOf(int64_t i, int frame) {
    // The direction turns by 0.02 per frame and a step is 4 * 0.01 = 0.04 long, so the circle has
    // a radius of about 2 and takes about 314 frames. Adding i makes the characters run in
    // different directions.
    const float angle = float(i) + float(frame) * 0.02f;
    return Vector3f(std::cos(angle), 0, std::sin(angle)) * (Speed * FrameTime);
}

void AddBox(Vector3f position, Vector3f size) {
    SceneObject& box = Scene::Create("box");
    box.SetPosition(position);
    box.Add<BoxCollider>().SetSize(size);
}

void Walkers(benchmark::State& state) {
    // The result must be the same in every build, and the tests don't run in this one.
    if (DeterminismRun::Run() != DeterminismRun::ExpectedHash)
        state.SkipWithError("The simulation's result differs from that in the tests.");
    Application application({.IsHeadless = true});
    AddBox({0, -0.5f, 0}, {Side, 1, Side});
    for (int i = 0; i < Obstacles; ++i) AddBox(ObstaclePosition(i), {0.5f, 1, 0.5f});
    std::vector<CapsuleMover*> walkers;
    for (int64_t i = 0; i < state.range(0); ++i) {
        SceneObject& object = Scene::Create("walker");
        object.SetPosition(StartPosition(i));
        object.SetLayer(Layers::Number("ControllerCharacter"));
        auto& walker = *walkers.emplace_back(&object.Add<CapsuleMover>());
        // Half the height, so that the object's position is at the feet.
        walker.SetCenter({0, 0.9f, 0});
        walker.SetRadius(0.4f);
        walker.SetHeight(1.8f);
    }
    // Keeps the cost of the first step after building the scene out of the measurement.
    application.Step(FrameTime);
    int frame = 0;
    for (auto _ : state) {
        ++frame;
        // Calls the movers directly instead of stepping the application, so nothing else is timed.
        // The small downward part presses the characters to the ground.
        for (size_t i = 0; i < walkers.size(); ++i)
            walkers[i]->Move(MovementOf(int64_t(i), frame) + Vector3f::down * 0.05f);
    }
}

void Walkers_vs_bullet(benchmark::State& state) {
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher(&configuration);
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld world(&dispatcher, &broadphase, &solver, &configuration);
    // Without this callback, ghost objects don't learn which objects overlap them, and the
    // controllers would find no obstacles that way.
    btGhostPairCallback pairs;
    broadphase.getOverlappingPairCache()->setInternalGhostPairCallback(&pairs);
    // Bullet expects half the size: 0.25, 0.5, 0.25 is the same box as 0.5, 1, 0.5 in Walkers.
    btBoxShape ground({Side / 2, 0.5f, Side / 2}), box({0.25f, 0.5f, 0.25f});
    // Bullet's height excludes the round ends: 1 + 2 * 0.4 = 1.8, as in Walkers.
    btCapsuleShape capsule(0.4f, 1);
    // Owns the objects, while the world only keeps pointers to them. The pointers stay valid when
    // the vector grows, since only the unique_ptrs move.
    std::vector<std::unique_ptr<btCollisionObject>> objects;
    const auto add = [&](std::unique_ptr<btCollisionObject> object, btCollisionShape& shape, Vector3f position) {
        object->setCollisionShape(&shape);
        object->setWorldTransform(btTransform(btQuaternion::getIdentity(), {position.X, position.Y, position.Z}));
        return objects.emplace_back(std::move(object)).get();
    };
    // Used as group and mask. Boxes and ground only pair with characters, not with each other.
    constexpr int Fixed = btBroadphaseProxy::StaticFilter, Figure = btBroadphaseProxy::CharacterFilter;
    world.addCollisionObject(add(std::make_unique<btCollisionObject>(), ground, {0, -0.5f, 0}), Fixed, Figure);
    for (int i = 0; i < Obstacles; ++i)
        world.addCollisionObject(add(std::make_unique<btCollisionObject>(), box, ObstaclePosition(i)), Fixed, Figure);
    std::vector<std::unique_ptr<btKinematicCharacterController>> walkers;
    for (int64_t i = 0; i < state.range(0); ++i) {
        // Bullet places a capsule by its middle, not by its feet.
        const Vector3f middle = StartPosition(i) + Vector3f::up * 0.9f;
        auto* ghost =
            static_cast<btPairCachingGhostObject*>(add(std::make_unique<btPairCachingGhostObject>(), capsule, middle));
        ghost->setCollisionFlags(btCollisionObject::CF_CHARACTER_OBJECT);
        world.addCollisionObject(ghost, Figure, Fixed | Figure);
        walkers.push_back(std::make_unique<btKinematicCharacterController>(ghost, &capsule, 0.3f, btVector3(0, 1, 0)));
    }
    int frame = 0;
    for (auto _ : state) {
        ++frame;
        for (size_t i = 0; i < walkers.size(); ++i) {
            const Vector3f offset = MovementOf(int64_t(i), frame);
            // Bullet takes this as the distance for one step, not as a speed, so it isn't divided
            // by FrameTime.
            walkers[i]->setWalkDirection({offset.X, offset.Y, offset.Z});
            // The world itself is never stepped, so only the controllers are timed, as in Walkers.
            walkers[i]->updateAction(&world, FrameTime);
        }
    }
    // The objects are destroyed before the world, which must not keep pointers to them.
    for (const auto& object : objects) world.removeCollisionObject(object.get());
}

/// Each agent plans a new path every second.
void Agents(benchmark::State& state) {
    Application application({.IsHeadless = true});
    AddBox({0, -0.5f, 0}, {Side, 1, Side});
    // Every 16th position gives 125 wider boxes.
    for (int i = 0; i < Obstacles; i += 16) AddBox(ObstaclePosition(i), {2, 1, 1});
    Scene::Create("surface").Add<NavigationSurface>();
    std::vector<NavigationAgent*> agents;
    for (int64_t i = 0; i < state.range(0); ++i) {
        SceneObject& object = Scene::Create("agent");
        object.SetPosition(StartPosition(i));
        agents.push_back(&object.Add<NavigationAgent>());
    }
    int frame = 0;
    const auto step = [&] {
        ++frame;
        // Spreads the planning, so that at most one of 40 agents gets a destination in a frame:
        // agent 1 in frame 99, agent 0 in frame 100. Their next turns lead elsewhere: agent 0 gets
        // position 20 in frame 100 and position 0 in frame 200.
        for (size_t i = 0; i < agents.size(); ++i)
            if ((frame + int(i)) % 100 == 0) agents[i]->SetDestination(StartPosition(frame % 40));
        application.Step(FrameTime);
    };
    // In 100 frames, each agent has its turn once, so all must have a path afterwards.
    for (int i = 0; i < 100; ++i) step();
    if (!std::ranges::all_of(agents, &NavigationAgent::HasPath)) state.SkipWithError("Not all agents have a path.");
    for (auto _ : state) step();
}

struct BenchAsk final : TreeConditional {
    // Failing ends the branch before its BenchWait, so the selector has to try the next one.
    TreeStatus OnUpdate() override { return TreeStatus::Failure; }
    RECORD(BenchAsk)
};
DESCRIBE(BenchAsk, Base<TreeConditional>)

struct BenchWait final : TreeAction {
    // Never finishes, so the tree stays active and every update repeats the checks.
    TreeStatus OnUpdate() override { return TreeStatus::Running; }
    RECORD(BenchWait)
};
DESCRIBE(BenchWait, Base<TreeAction>)

/// Waiting trees with 60 tasks each. In each update, a tree checks whether one of 19 more urgent branches can run
/// instead.
void Trees(benchmark::State& state) {
    Application application({.IsHeadless = true});
    std::vector<BehaviourTree*> trees;
    for (int64_t i = 0; i < state.range(0); ++i) {
        SceneObject& root = Scene::Create("tree");
        trees.push_back(&root.Add<BehaviourTree>());
        SceneObject& choice = Scene::Create("choice", root);
        choice.Add<Selector>();
        // The 60 tasks are the selector, 19 branches of 3, and the 2 waits below.
        for (int j = 0; j < 19; ++j) {
            SceneObject& branch = Scene::Create("branch", choice);
            branch.Add<Sequence>();
            Scene::Create("ask", branch).Add<BenchAsk>();
            Scene::Create("act", branch).Add<BenchWait>();
        }
        for (int j = 0; j < 2; ++j) Scene::Create("wait", choice).Add<BenchWait>();
        // The first run happens here, so that what it allocates isn't counted below.
        trees.back()->Enable();
        trees.back()->Update();
    }
    const uint64_t before = ThreadAllocations();
    for (auto _ : state)
        for (BehaviourTree* tree : trees) tree->Update();
    if (ThreadAllocations() != before) state.SkipWithError("Updating the trees allocates memory.");
}

// The start positions suit 40 characters. Number 44 would be off the ground: 44 * 47 = 2068 is in
// row 45, at z = 52.1.
BENCHMARK(Walkers)->Arg(40);
BENCHMARK(Walkers_vs_bullet)->Arg(40);
BENCHMARK(Agents)->Arg(40);
BENCHMARK(Trees)->Arg(40);

}
