#pragma once

#include "core/events/ViewSubscriptions.h"

#include <functional>

/// Reports on the game to users who play without a window: one line for each event that interests them.
class Commentator final : public base::Object {
public:
    /// Receives the lines. If it is empty, there is no commentator.
    static inline std::function<void(const std::string& line)> Say;

    Commentator();

private:
    void OnVillage();
    void OnBattle();

    ViewSubscriptions m_program, m_village, m_battle;
};
