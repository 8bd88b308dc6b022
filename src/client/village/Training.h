#pragma once

namespace Deeds {

/// He has fought a training battle to its end.
void FinishTraining();

}
