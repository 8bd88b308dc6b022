/*
 * Sorts hits with fixed lists of types; IsReactable builds on IsBleeding, so a type added there
 * also stops causing reactions.
 */
#include "game/data/kinds/Combat.h"

namespace ZR_Core::Enums {

using enum PunchType;

bool IsBleeding(PunchType type) { return type == Bleeding || type == OverhealthBleeding || type == Valhalla; }

bool IsInterruptAttack(PunchType type) { return type == Stunning || type == BreakAttack || type == Interrupt; }

bool IsReactable(PunchType type) { return !IsBleeding(type) && type != Reflection; }

}
