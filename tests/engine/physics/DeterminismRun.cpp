#include "engine/physics/DeterminismRun.h"

#include "engine/app/Application.h"
#include "engine/navigation/NavigationAgent.h"
#include "engine/physics/Body.h"
#include "engine/physics/CapsuleMover.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"

namespace engine {

namespace {
SceneObject& AddObject(Vector3f position, const char* layer) {
    SceneObject& object = Scene::Create("object");
    object.SetPosition(position);
    object.SetLayer(Layers::Number(layer));
    return object;
}
SceneObject& AddBox(Vector3f position, Vector3f size, const char* layer = "Default") {
    SceneObject& box = AddObject(position, layer);
    box.Add<BoxCollider>().SetSize(size);
    return box;
}
}

uint64_t DeterminismRun::Run() {
    Application application({.IsHeadless = true});
    AddBox({0, -0.5f, 0}, {40, 1, 40}, "Terrain");
    for (int i = 0; i < 20; ++i) AddBox({float(i * 7 % 20) * 1.9f - 18, 0.5f, float(i) * 1.8f - 17}, {1.5f, 1, 0.7f});
    for (int i = 0; i < 5; ++i) AddBox({5, float(i) * 0.25f, 3 + float(i) * 0.5f}, {4, 0.25f, 0.5f});
    Scene::Create("surface").Add<NavigationSurface>();

    std::vector<SceneObject*> movingObjects;
    std::vector<CapsuleMover*> walkers;
    std::vector<NavigationAgent*> agents;
    for (int i = 0; i < 12; ++i) {
        SceneObject& walker = *movingObjects.emplace_back(&AddObject({float(i) * 3 - 17, 1, 1}, "ControllerCharacter"));
        walkers.push_back(&walker.Add<CapsuleMover>());
        agents.push_back(
            &movingObjects.emplace_back(&AddObject({float(i) * 3 - 16, 0, -18}, "Controller"))->Add<NavigationAgent>());
        SceneObject& box =
            *movingObjects.emplace_back(&AddBox({float(i % 4), 3 + float(i), 2}, {0.5f, 0.4f, 0.6f}, "Ragdoll"));
        box.Add<Body>().AddTorqueImpulse({0.1f, float(i) * 0.05f, 0});
    }

    uint64_t hash = 14695981039346656037u; // with the constants of FNV-1a
    for (int frame = 0; frame < 500; ++frame) {
        for (size_t i = 0; i < walkers.size(); ++i) {
            const float speed = float((frame / 50 + int(i)) % 5) - 2;
            walkers[i]->Move({speed * 0.03f, -0.1f, (2 - std::abs(speed)) * 0.05f});
            if (frame % 100 == int(i)) agents[i]->SetDestination({-agents[i]->Destination().X, 0, float(frame % 30)});
        }
        application.Step(0.02);
        for (const SceneObject* object : movingObjects) {
            const Vector3f position = object->Position();
            for (const float part : {position.X, position.Y, position.Z})
                hash = (hash ^ std::bit_cast<uint32_t>(part)) * 1099511628211u;
        }
    }
    return hash;
}

}
