#include "village/buildings/Smithy.h"

int32_t Smithy::NotFinishedBecauseOfSlots() const { return 0; }
void Smithy::ReduseProcessTime(int32_t, int32_t) { throw base::NotImplementedException(); }
