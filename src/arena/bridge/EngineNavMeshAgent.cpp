/*
 * Computes a path within the call and assigns it to the agent.
 */
#include "arena/bridge/EngineNavMeshAgent.h"

namespace Vevozu::Engine {

bool EngineNavMeshAgent::ForceCalculatePath(Vector3f targetPos) {
    if (!Agent->IsActiveAndEnabled()) return false;
    if (!Agent->CalculatePath(targetPos, m_meshPath)) {
        // Accepts a substitute up to 12 away, limited to areas the agent may use.
        const auto nearest = engine::Navigation::NearestPoint(targetPos, MaxNearestPointDistance, Agent->Areas);
        if (!nearest || !Agent->CalculatePath(*nearest, m_meshPath)) return false;
    }
    return Agent->SetPath(m_meshPath);
}

}
