#pragma once

/// An object with a marker on the ground below it while the player aims at it.
struct IProjectorSelected {
    virtual ~IProjectorSelected() = default;
    virtual void SetProjectorState(bool isSelected) = 0;
};
