#pragma once

/// An object that has a marker on the ground while the player aims at it.
struct IProjectorSelected {
    virtual ~IProjectorSelected() = default;
    virtual void SetProjectorState(bool isSelected) = 0;
};
