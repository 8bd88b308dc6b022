#pragma once

#include "core/utils/Singleton.h"
#include "engine/render/Camera.h"

/// The cameras of the village, by name. Whoever has them registers them as SingletonManual.
struct IVillageCameras {
    virtual ~IVillageCameras() = default;
    virtual engine::Handle<engine::Camera> SetMainCamera(const std::string& name) = 0;
};
