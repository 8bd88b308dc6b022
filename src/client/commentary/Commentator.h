#pragma once

#include "core/events/ViewSubscriptions.h"

#include <functional>

/// Tells who has no window how it goes, as a match is told on the radio: a line for each thing that he wants to know.
class Commentator final : public base::Object {
public:
    /// Takes the lines. Without it nobody listens, and there is no commentator.
    static inline std::function<void(const std::string& line)> Say;

    Commentator();

private:
    void OnVillage();
    void OnBattle();

    ViewSubscriptions m_program, m_village, m_battle;
};
