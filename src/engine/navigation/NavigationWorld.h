#pragma once

#include "core/utils/Singleton.h"
#include "engine/navigation/NavigationMesh.h"

namespace engine {

class NavigationAgent;

/// The scene's navigation mesh and its agents. The application updates it in each frame.
class NavigationWorld {
public:
    NavigationWorld() = default;
    NavigationWorld(const NavigationWorld&) = delete;
    static NavigationWorld& Current() { return *BX::Core::SingletonManual<NavigationWorld>::Instance(); }

    void Step(float seconds);

    /// Returns the mesh with the current positions of all obstacles. Null if the scene has no ground.
    const NavigationMesh* UpdatedMesh();
    void SetSurface(Handle<NavigationSurface> surface);
    void Remove(const NavigationSurface& surface);

    void Add(NavigationObstacle& obstacle) { m_obstacles.push_back(&obstacle); }
    void Remove(NavigationObstacle& obstacle);
    void Add(NavigationLink& link);
    void Remove(NavigationLink& link);
    void Add(NavigationAgent& agent) { m_agents.push_back(&agent); }
    void Remove(NavigationAgent& agent) { std::erase(m_agents, &agent); }
    const std::vector<NavigationAgent*>& Agents() const noexcept { return m_agents; }

private:
    Ground CollectGround() const;
    void UpdateObstacles();

    Handle<NavigationSurface> m_surface;
    std::unique_ptr<NavigationMesh> m_mesh;
    bool m_isMeshValid = true; // false: the mesh has to be rebuilt from the surface
    std::vector<NavigationObstacle*> m_obstacles;
    std::vector<NavigationLink*> m_links;
    std::vector<NavigationAgent*> m_agents;
    BX::Core::Registered<NavigationWorld> m_registered{*this};
};

}
